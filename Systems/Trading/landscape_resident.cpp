#include "Systems/Trading/landscape_resident.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/bank_model.h"
#include "Data/Models/casino_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Systems/Character/pet_view.h"
#include "Systems/Crafting/teacher_view.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Gang/gang_registrar_view.h"
#include "Systems/Online/Gang/gang_vault_view.h"
#include "Systems/Trading/bank_view.h"
#include "Systems/Trading/casino_view.h"
#include "Systems/Trading/landscape_repair.h"
#include "Systems/Trading/npc_rumors.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/dialogue_art.h"
#include "Systems/UI/kit_style.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/npc_greeting.h"
#include "Systems/UI/npc_portrait.h"
#include "Systems/UI/npc_portrait_preview.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

using namespace FieldTheme;

namespace {

constexpr double GAP = 8;
constexpr double BOARD_GAP = 12;
// Of the talk: below it everything stands in one column.
constexpr double NARROW = 700;
// The portrait's part of the width; and its most width for each unit of height, beside one column and beside two.
constexpr double PORTRAIT = 0.48, WIDEST[] = {1.2, 1.05};
// Of the services, for each unit of his words.
constexpr double NARROW_LIST = 2.75;
constexpr double STRIP = 0.28, LOWEST_STRIP = 200;
// Of a service's button; below `ROOMY` there are two columns of them.
constexpr double HIGHEST = 84, ROOMY = 74, LOWEST = 63, ON_NARROW = 80;
// What he says keeps at least so much.
constexpr double WORDS = 96;
// Beside a service's caption stand its sign and an arrow.
constexpr double ICON = 44, AROUND_TITLE = ICON + 74, AROUND_LIST = 40;

// They say what they have to say at once, and have no quests.
bool is_plain(std::string_view npc) {
    return npc.starts_with("gang_") || npc.starts_with("registrar_") || npc.find("guide_") != std::string_view::npos;
}

}

void landscape_resident::assemble() {
    _npc = region["resident"]["npc_id"].text();
    auto* column = add<Column>();
    column->set_gap(GAP);
    // On a phone his services need that room.
    if (!safe_layout::phone())
        _add_heading(*column);
    _talk = column->add<Control>();
    _talk->set_stretch(1, 1);
    _add_portrait();
    _add_board();
    _add_services();
    _talk->resized.connect(this, &landscape_resident::_arrange_talk);
}

// Where one is, and who speaks there.
void landscape_resident::_add_heading(Control& parent) {
    auto* row = parent.add<Row>();
    row->set_gap(GAP);
    const auto add = [row](const std::string& words, double share, Align align) {
        auto* plate = row->add<Panel>();
        plate->set_style(std::make_shared<steel_style>(plaque()->look(), Sides{26, 8, 26, 8}));
        plate->set_stretch(share);
        auto* text = plate->add(label(text::upper(words), 24, MUTED));
        text->set_most_lines(1);
        text->set_align(align);
        text->set_tooltip(words);
    };
    add(region["name"].text(), PORTRAIT, Align::left);
    add(region["resident"]["role"].text(), 1 - PORTRAIT, Align::right);
}

void landscape_resident::_add_portrait() {
    auto* well = _talk->add<Panel>();
    _portrait = well;
    const std::string path = region["resident"]["portrait"].text();
    well->set_style(kit_style::has("panel_inset") ? kit_box("panel_inset", 6) : Style(plaque(6)));
    if (Picture::exists(path)) {
        auto* face = well->add<large_picture>(npc_portrait::talking(path));
        npc_portrait_preview::attach(*face, region["resident"]["name"].text(), path);
        return;
    }
    auto* nobody = well->add<Art>(icon("character"));
    nobody->set_tint(rgb(0xb3a894));
    nobody->set_opacity(0.35);
}

void landscape_resident::_add_board() {
    const Value& he = region["resident"];
    auto* plate = _talk->add<Panel>();
    _board = plate;
    plate->set_style(plaque(12));
    auto* column = plate->add<Column>();
    column->set_gap(BOARD_GAP);
    auto* heading = column->add<Row>();
    _name = heading;
    auto* name = heading->add(label(he["name"].text(), 45, GOLD));
    fit_caption(*name, 45, 24);
    name->set_stretch(3);
    if (safe_layout::phone()) {
        auto* role = heading->add(label(he["role"].text(), 24, MUTED));
        role->set_wrapped(true);
        role->set_most_lines(2);
        role->set_align(Align::right);
        role->set_stretch(2);
    }

    auto* words = concept_layout::hinted_scroll(*column);
    words->set_bars(Scroll::Bar::off, Scroll::Bar::hidden);
    auto* speech = words->add<Column>();
    speech->set_gap(6);
    _speech = speech;
    const std::string greeting(npc_greeting::line(_npc)), says = he["text"].text();
    if (!greeting.empty() && greeting != says)
        concept_layout::text(*speech, worded("«%s»", greeting), 30);
    _says = concept_layout::text(*speech, says, 24);

    _list = concept_layout::hinted_scroll(*column);
    _list->set_bars(Scroll::Bar::off, Scroll::Bar::hidden);
    _grid = _list->add<Grid>();
    _grid->set_even(true);
    _grid->set_gaps(GAP, GAP);
}

void landscape_resident::_add_services() {
    if (region["resident"]["kennel"].boolean())
        _add_service("kennel", "kennel", "ПИТОМНИК", "Подобрать верного спутника", [this] {
            if (pet_model::available(profile) && pet_model::kennel_available(profile, _npc))
                _open(make<pet_view>(_npc, profile), action_requested);
        });
    if (region["resident"]["casino"].boolean())
        _add_service("casino", "casino", "КАЗИНО", "Испытать удачу", [this] { _open_casino(); });
    _add_gang_offices();
    if (region["resident"]["bank"].boolean())
        _add_service("bank", "bank", "БАНК · СХРОН", "Оставить вещи на хранение", [this] {
            if (bank_model::available(profile, _npc))
                _open(make<bank_view>(_npc), action_requested);
        });
    if (!merchant_model::definition(_npc).empty())
        _add_service("trade", "trade", "ТОРГОВЛЯ", "Купить припасы или продать находки",
                     [this] { trade_requested.emit(); });
    if (region["resident"]["repair"].boolean())
        _add_service("repair", "repair", "РЕМОНТ СНАРЯЖЕНИЯ", "Привести вещи в порядок",
                     [this] { _open(make<landscape_repair>(profile), action_requested); });
    _add_lessons();
    if (!is_plain(_npc)) {
        _add_service("dialogue", "dialogue", "СЛУХИ", "Узнать, чем живёт Сектор", [this] {
            _open(make<npc_rumors>(_npc, region["resident"]["name"].text(), profile), action_requested);
        });
        _add_service("quests", "quests", "ПОГОВОРИТЬ · ЗАДАНИЯ", "Найти работу", [this] { quests_requested.emit(); });
    }
    _add_service("exit", "exit", "ВЕРНУТЬСЯ НА КАРТУ", "Продолжить путь", [this] { closed.emit(); });
}

void landscape_resident::_add_gang_offices() {
    const Value& he = region["resident"];
    if (he["gang_vault"].boolean())
        _add_service("gang_vault", "bank", "ОБЩАГ БАНДЫ", "Касса и ячейки на всех",
                     [this] { _open(make<gang_vault_view>()); });
    if (he["gang_registrar"].boolean()) {
        const Value& rules = gang_model::rules()["register"];
        _add_service("gang_registrar", "bank", "РЕГИСТРАЦИЯ БАНДЫ",
                     worded("%d-й уровень и %s: стать Боссом", rules["level"].whole(),
                            gang_model::money(rules["price"].whole())),
                     [this] { _open(make<gang_registrar_view>(_npc)); });
    }
    if (he["lands_out"].boolean())
        _add_service("lands_out", "exit", "В ХИЩНЫЕ ЗЕМЛИ", "Всегда PVP. Выйдете в зелёном лагере",
                     [this] { _ask_for_lands(); });
    if (he["lands_back"].boolean())
        _add_service("lands_back", "exit", "ВЫВЕСТИ ОБРАТНО", "Туда, откуда вы пришли", [this] {
            travel_requested.emit("gang_lands_leave", Value::record({{"npc", _npc}}));
        });
    if (he["hq_exit"].boolean())
        _add_service("hq_exit", "exit", "ВЫЙТИ ИЗ ШТАБА", "Туда, откуда вы пришли",
                     [this] { travel_requested.emit("gang_hq_leave", Value::record()); });
}

void landscape_resident::_ask_for_lands() {
    if (!_lands) {
        _lands = add<detail_dialog>();
        concept_layout::text(
            *_lands->body,
            "Там каждый стреляет в каждого, кроме своей банды. Убитого можно обыскать: что взяли с тела, то досталось "
            "убийце. Деньги останутся при вас.\n\nВы выйдете в одном из зелёных лагерей на краю земель: там урон не "
            "проходит. Вернуться можно только через проводника в зелёном лагере.",
            20);
        concept_layout::text(*_lands->body,
                             worded("Нужен %d уровень.", gang_model::rules()["hq"]["lands_level"].whole()), 20, GOLD);
        _lands->ok->set_text("ИДТИ");
        _lands->confirmed.connect(this, [this] {
            travel_requested.emit("gang_lands_enter", Value::record({{"npc", _npc}}));
        });
    }
    _lands->popup("ХИЩНЫЕ ЗЕМЛИ", 470, 620);
}

// Professions are learnt here, and beginners may work at the teacher's bench.
void landscape_resident::_add_lessons() {
    const Value teaches = region["resident"]["teaches"];
    if (teaches.empty())
        return;
    std::string names;
    for (const Value& profession : teaches.items())
        names += (names.empty() ? "" : ", ") +
                 profession_model::definition(profession.view())["name"].text(profession.text());
    _add_service("teach", "repair", "ОБУЧЕНИЕ · ПРОФЕССИИ", names + ": изучить, ранги, рецепты", [this, teaches] {
        _open(make<teacher_view>(_npc, region["resident"]["name"].text(), teaches, profile), workshop_requested);
    });
    for (const Value& profession : teaches.items()) {
        const std::string id = profession.text();
        const Value row = profession_model::active(profile, id);
        if (row.empty() || row["rank"].whole() != 0)
            continue;
        _add_service("bench_" + id, "repair",
                     "СТАНОК УЧИТЕЛЯ · " + text::upper(profession_model::definition(id)["name"].text(id)),
                     "Работать здесь на ранге «Ученик». Дальше: свой станок в убежище",
                     [this, id] { bench_requested.emit(id); });
    }
}

void landscape_resident::_open_casino() {
    const std::string reason = casino_model::unavailable_reason(profile, _npc);
    if (reason.empty())
        return _open(make<casino_view>(_npc, profile), action_requested);
    if (!_notice) {
        _notice = add<detail_dialog>();
        _notice->ok->set_visible(false);
        _notice->cancel->set_text("ПОНЯТНО");
    }
    _notice->body->clear();
    concept_layout::text(*_notice->body, reason, 24);
    _notice->popup("КАЗИНО «ФОРТОВЫЙ»", 350, 680);
}

void landscape_resident::_add_service(std::string_view key, std::string_view icon, const std::string& caption,
                                      const std::string& explanation, std::function<void()> press) {
    auto* button = _grid->add<soft_button>();
    button->set_name("Service_" + std::string(key));
    button->set_tooltip(caption);
    button->set_stretch(1);
    list_row(*button, false, 4);
    button->pressed.connect(this, std::move(press));
    auto* row = button->add<Row>();
    row->set_pointer(Pointer::ignores);
    row->set_gap(8);
    auto* sign = row->add<Art>(dialogue_art::icon(icon));
    sign->set_least(ICON, 0);
    auto* texts = row->add<Column>();
    texts->set_gap(-4);
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    auto* title = texts->add(label(caption, 30));
    title->set_mark(text_scale::CATEGORY, "fixed");
    auto* below = texts->add(label(explanation, 21, MUTED));
    below->set_most_lines(1);
    row->add(label("›", 30, GOLD));
    _services.push_back({button, title, below});
}

// How many columns the services get, and how high they are, follows from the room that his words leave.
void landscape_resident::_arrange_talk() {
    const Size room = _talk->size();
    if (room.x <= 0)
        return;
    const bool narrow = room.x < NARROW;
    const auto count = static_cast<double>(_services.size());
    const auto shared = [](double height, double rows) { return std::floor((height - GAP * (rows - 1)) / rows); };
    double columns = 1, height = ON_NARROW, free = 0;
    if (!narrow) {
        const Sides frame = _board->style("panel")->margins();
        free = room.y - frame.top - frame.bottom - _name->height_needed(room.x / 2) - 2 * BOARD_GAP - WORDS;
        height = std::min(HIGHEST, shared(free, count));
        if (height < ROOMY) {
            columns = 2;
            height = std::clamp(shared(free, std::ceil(count / columns)), LOWEST, HIGHEST);
        }
    }
    const auto portrait = [room](double across) {
        return std::floor(std::min((room.x - GAP) * PORTRAIT, WIDEST[across > 1 ? 1 : 0] * room.y));
    };
    const auto show_services = [&](double across, double high) {
        _grid->set_columns(static_cast<int>(across));
        // All captions have one size.
        const double width = (room.x - (narrow ? 0 : portrait(across)) - AROUND_LIST) / across - AROUND_TITLE;
        const bool large = std::ranges::all_of(_services, [width](const Service& one) {
            return text_width(tier_font(30), one.title->text(), 30) <= width;
        });
        for (const Service& one : _services) {
            one.button->set_least(0, high);
            fit_caption(*one.title, large ? 30 : 24, 24, !large);
            one.explanation->set_visible(!narrow && across == 1);
        }
    };
    show_services(columns, height);
    // Large letters may need more.
    if (!narrow && columns == 1 && _grid->height_needed(room.x / 2) > free) {
        columns = 2;
        show_services(columns, height);
    }
    auto* list = static_cast<Control*>(_list->parent());
    list->set_stretch(1, narrow ? NARROW_LIST : 0);
    list->set_least(0, narrow ? 0 : std::min(free, _grid->height_needed(room.x / 2)));
    if (narrow) {
        const double strip = std::min(LOWEST_STRIP, std::floor(STRIP * room.y));
        _portrait->put({0, 0, room.x, strip});
        return _board->put({0, strip + GAP, room.x, std::max(100.0, room.y - strip - GAP)});
    }
    const double width = portrait(columns);
    _portrait->put({0, 0, width, room.y});
    const Rect board{width + GAP, 0, room.x - width - GAP, room.y};
    _fit_speech(board.size());
    _board->put(board);
}

// His words are written large where there is room for that.
void landscape_resident::_fit_speech(Size board) {
    const Sides frame = _board->style("panel")->margins();
    const double width = board.x - frame.left - frame.right;
    const double services = static_cast<Control*>(_list->parent())->least().y;
    const double room = board.y - frame.top - frame.bottom - _name->height_needed(width) - services - 2 * BOARD_GAP;
    set_points(*_says, 30);
    if (_speech->height_needed(width) > room)
        set_points(*_says, 24);
}

void landscape_resident::_open(Held<page_window> window, Signal<std::string, Value>& asks) {
    _open(std::move(window))->action_requested.connect(this, [&asks](const std::string& action, const Value& payload) {
        asks.emit(action, payload);
    });
}

page_window* landscape_resident::_open(Held<page_window> window) {
    window->profile = profile;
    page_window* it = add(std::move(window));
    _window = it;
    return it;
}

void landscape_resident::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_window)
        _window->update_profile(newer);
}

void landscape_resident::set_busy(bool busy) {
    device_page::set_busy(busy);
    if (_window)
        _window->set_busy(busy);
}

void landscape_resident::request_ended(const std::string& action, int number, const request_failure* refusal) {
    if (_window)
        _window->request_ended(action, refusal);
    else
        device_page::request_ended(action, number, refusal);
}
