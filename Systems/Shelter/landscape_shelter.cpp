#include "Systems/Shelter/landscape_shelter.h"

#include <algorithm>

#include "Data/Models/bench_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/server_time.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/page_bar.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/Shelter/shelter_repair_view.h"
#include "Systems/Trading/shelter_stash_view.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/cost_line.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

constexpr const char* HOUSE = "Data/Art/Retro/loading/shelter.png";
constexpr Colour MISSING = rgb(0xf0a08a), READY = rgb(0xb9f5c4);

struct Caption {
    const char* id;
    const char* text;
};
constexpr Caption TITLES[] = {{"home", "УБЕЖИЩЕ"},        {"workbench", "ВЕРСТАК УБЕЖИЩА"},
                              {"stash", "КОМОД"},         {"painting", "КАРТИНА"},
                              {"pet", "ЛЕЖАНКА ПИТОМЦА"}, {"repair", "РЕМОНТНЫЙ ВЕРСТАК"}};
constexpr Caption TABS[] = {{"house", "ДОМ"}, {"furniture", "МЕБЕЛЬ"}, {"benches", "СТАНКИ"}};
constexpr Caption FURNITURE[] = {{"stove", "Печь"},
                                 {"bed", "Кровать"},
                                 {"dresser", "Комод"},
                                 {"carpet", "Ковёр на стене"},
                                 {"door", "Дверь"},
                                 {"pet_bed", "Лежанка питомца"},
                                 {"repair", "Ремонтный верстак"}};
// Up to which level of work a bench of that level goes.
constexpr int REACH[] = {20, 45, 70, 100};

std::string name_of(std::string_view item) {
    return item_catalog::peek(item)["name"].text(item);
}

Picture picture_of(std::string_view item) {
    return item_icon::texture_for(item_catalog::definition(item));
}

// A plate with a picture on its left; what is added further stands below its words.
Column* add_card(Control& parent, std::string title, std::string words, const Picture& picture = {}, double side = 72) {
    auto* plate = parent.add<Panel>();
    plate->set_style(plaque(14));
    plate->set_stretch(1);
    auto* row = plate->add<Row>();
    row->set_gap(14);
    if (picture) {
        auto* art = row->add<Art>(picture);
        art->set_least(side, side);
        art->set_fill(Fill::whole, Fill::start);
    }
    auto* column = row->add<Column>();
    column->set_gap(8);
    column->set_stretch(1);
    concept_layout::text(*column, std::move(title), 30, GOLD);
    if (!words.empty())
        concept_layout::text(*column, std::move(words), 20);
    return column;
}

Column* add_list(Control& parent) {
    auto* list = concept_layout::hinted_scroll(parent, scroll_hint::WALLPAPER)->add<Column>();
    list->set_gap(8);
    return list;
}

Grid* add_grid(Control& parent) {
    auto* grid = parent.add<Grid>();
    grid->set_column_width(220, 2, 4);
    grid->set_even(true);
    grid->set_gaps(8, 8);
    return grid;
}

// It grows into what the rest leaves.
Control* add_view(Control& parent) {
    auto* view = parent.add<Control>();
    view->set_stretch(1, 1);
    view->set_clips(true);
    auto* house = view->add<large_picture>(HOUSE);
    house->keep(0.75);
    house->fill_parent();
    art_frame::attach(*view);
    // A band of windows without a roof shows no house.
    view->resized.connect(view, [view] {
        constexpr double LEAST = 250;
        view->set_opacity(view->size().y < LEAST ? 0 : 1);
    });
    return view;
}

}

void landscape_shelter::assemble() {
    auto* column = add<Column>();
    column->set_gap(8);
    const auto* title = std::ranges::find(TITLES, panel, [](const Caption& one) { return std::string_view(one.id); });
    auto* bar =
        column->add<page_bar>(title == std::end(TITLES) ? TITLES[0].text : title->text, VovezevOS::icon("shelter"));
    if (panel != "home")
        bar->add_way_out("ShelterClose", "ЗАКРЫТЬ", [this] { closed.emit(); });
    _body = column->add<Column>();
    _body->set_gap(8);
    _body->set_stretch(1, 1);
    _question = add<detail_dialog>();
    _question->ok->set_text("ОТПРАВИТЬСЯ");
    _question->cancel->set_text("ОСТАТЬСЯ");
    _question->confirmed.connect(this, [this] { travel_requested.emit("shelter_depart"); });
    _build();
}

Value landscape_shelter::_key() const {
    const Value& shelter = profile["shelter"];
    return Value::list({_tab, shelter["level"], shelter["placed"], shelter["benches"], shelter["painting"],
                        shelter["pet"], shelter["stash"], profile["inventory"], profile["rubles"], profile["pets"],
                        profile["professions"], shelter_model::unlocked(profile), shelter_model::inside(profile)});
}

void landscape_shelter::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_stash)
        _stash->update_profile(profile);
    if (_repair)
        _repair->update_profile(profile);
    else if (_key() != _shown)
        _build();
}

void landscape_shelter::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    if (_stash)
        _stash->set_busy(now_busy);
    if (_repair)
        _repair->set_busy(now_busy);
}

void landscape_shelter::request_ended(const std::string& action, int number, const request_failure* refusal) {
    if (_stash)
        return _stash->request_ended(action, refusal);
    device_page::request_ended(action, number, refusal);
}

bool landscape_shelter::handle_back() {
    if (panel == "home")
        return false;
    closed.emit();
    return true;
}

void landscape_shelter::_build() {
    _shown = _key();
    if (_has_stash)
        return;
    _body->clear();
    _repair = nullptr;
    if (panel == "workbench")
        _build_workbench();
    else if (panel == "stash")
        _build_stash();
    else if (panel == "painting")
        _build_paintings();
    else if (panel == "pet")
        _build_pets();
    else if (panel == "repair")
        _build_repair();
    else
        _build_home();
}

void landscape_shelter::_ask(const char* action, Value payload) {
    if (!busy())
        action_requested.emit(action, std::move(payload));
}

// --- The house, from outside

void landscape_shelter::_build_home() {
    const Value& rules = shelter_model::rules();
    // Low pages have no room for both, one above the other.
    const bool phone = safe_layout::phone();
    _body->set_down(!phone);
    add_view(*_body);
    Control& room =
        phone ? static_cast<Control&>(*concept_layout::hinted_scroll(*_body, scroll_hint::WALLPAPER)) : *_body;
    if (!shelter_model::unlocked(profile)) {
        Column* card =
            add_card(room,
                     worded("Своего угла пока нет. Прораб Кузьмич в стройконторе Зувадове знает кирпичный дом "
                            "лесника в сосновом бору и отдаст его тому, кто доведёт дело до конца: задания со "
                            "значком домика, с %d уровня.",
                            rules["level"].whole()),
                     "В убежище: мебель и личный схрон, станки профессий, бесплатный ремонт и тишина.");
        card->set_name("ShelterLocked");
        return;
    }
    const int64_t level = shelter_model::level(profile);
    const Value row = shelter_model::level_row(level), repairs = shelter_model::repairs(profile, server_time(profile));
    Column* card =
        add_card(room, worded("Дом лесника · уровень %d: %s", level, row["name"].text()), row["description"].text());
    concept_layout::text(*card,
                         worded("Бесплатный ремонт на верстаке: осталось %d из %d в этот час. Комод: %d ячеек.",
                                repairs["left"].whole(), repairs["limit"].whole(), shelter_model::capacity(profile)),
                         20, MUTED);
    const bool inside = shelter_model::inside(profile);
    auto* way = concept_layout::button(*card, inside ? "ВЫЙТИ ИЗ УБЕЖИЩА" : "ОТПРАВИТЬСЯ В УБЕЖИЩЕ", [this, inside] {
        inside ? travel_requested.emit("shelter_leave") : _ask_to_leave();
    });
    way->set_name("ShelterWay");
    concept_layout::compact(*way, 460, 66);
    way->override("font_size", 26.0);
    primary(*way);
    offer(*way);
}

void landscape_shelter::_ask_to_leave() {
    _question->body->clear();
    concept_layout::text(*_question->body,
                         worded("Через %d секунд вы окажетесь в доме лесника. Выйдя через дверь, вернётесь на это же "
                                "место.\n\nНельзя уйти из боя, из боя с игроками и с Хищных земель.",
                                shelter_model::rules()["countdown_seconds"].whole()),
                         24);
    _question->popup("В УБЕЖИЩЕ", 470, 560);
}

// --- The workbench

void landscape_shelter::_build_workbench() {
    auto* tabs = _body->add<Row>();
    tabs->set_gap(6);
    for (const Caption& tab : TABS) {
        auto* button = concept_layout::button(*tabs, tab.text, [this, id = tab.id] {
            _tab = id;
            _build();
        });
        button->set_name(std::string("ShelterTab_") + tab.id);
        button->set_stretch(1);
        VovezevOS::keep_wide(*button);
        selection(*button, _tab == tab.id);
    }
    Column* list = add_list(*_body);
    if (_tab == "furniture")
        _add_furniture(*list);
    else if (_tab == "benches")
        _add_benches(*list);
    else
        _add_house(*list);
    add_view(*list);
}

void landscape_shelter::_add_work(Control& card, const Value& cost, int64_t rubles, const char* caption,
                                  const char* action, Value payload) {
    auto* line = card.add<cost_line>(cost_line::HOUSE);
    line->show(profile, cost, rubles);
    auto* button = concept_layout::button(card, caption, [this, action, payload] { _ask(action, payload); });
    button->set_name(std::string("Work_") + (payload.has("piece") ? payload["piece"].text() : action));
    concept_layout::compact(*button, 340, 54);
    primary(*button);
    offer(*button, shelter_model::can_pay(profile, cost, rubles));
}

void landscape_shelter::_add_house(Control& list) {
    const int64_t level = shelter_model::level(profile);
    const Value row = shelter_model::level_row(level), next = shelter_model::next_level(profile);
    add_card(list, worded("Сейчас: уровень %d · %s", level, row["name"].text()), row["description"].text());
    if (next.empty()) {
        add_card(list, "Дом готов", "Лучшего и желать нельзя.");
        return;
    }
    Column* card = add_card(list, worded("Дальше: уровень %d · %s", next["level"].whole(), next["name"].text()),
                            next["description"].text());
    _add_work(*card, next["cost"], next["rubles"].whole(), "УЛУЧШИТЬ ДОМ", "shelter_upgrade",
              Value::record({{"level", next["level"]}}));
}

void landscape_shelter::_add_furniture(Control& list) {
    for (const Caption& line : FURNITURE) {
        const std::string standing = shelter_model::placed(profile, line.id);
        Value next;
        for (const Value& piece : shelter_model::rules()["pieces"].items()) {
            const bool is_better = standing.empty() || piece["tier"].whole(1) > shelter_model::tier(standing);
            if (piece["slot"].view() == line.id && is_better &&
                (next.is_null() || piece["tier"].whole(1) < next["tier"].whole(1)))
                next = piece;
        }
        const std::string present = standing.empty() ? "пока ничего" : name_of(standing);
        if (next.is_null()) {
            add_card(list, worded("%s: %s", line.text, present), "Лучшая в своём роде.", picture_of(standing));
            continue;
        }
        const std::string id = next["id"].text(), description = item_catalog::peek(id)["description"].text();
        Column* card = add_card(list, worded("%s: %s → %s", line.text, present, name_of(id)),
                                description.substr(0, description.find(" Разместите")), picture_of(id));
        if (!rows::find(profile["inventory"], "definition_id", id).is_null())
            concept_layout::text(*card, "Собрано: подойдите к разметке и разместите.", 20, READY);
        else if (next["tier"].whole(1) > shelter_model::level(profile))
            concept_layout::text(*card, worded("Нужен дом %d уровня.", next["tier"].whole()), 20, MISSING);
        else
            _add_work(*card, next["cost"], next["rubles"].whole(), "СОБРАТЬ", "shelter_craft",
                      Value::record({{"piece", id}}));
    }
}

void landscape_shelter::_add_benches(Control& list) {
    if (profile["professions"].empty()) {
        add_card(
            list, "Профессий нет",
            "Станок выдаёт учитель вместе с профессией: его можно поставить на размеченное место у восточной стены.");
        return;
    }
    for (const Entry& known : profile["professions"].entries()) {
        const std::string id(known.name());
        const Value& bench = shelter_model::rules()["benches"][id];
        if (bench.empty())
            continue;
        const int64_t level = shelter_model::bench_level(profile, id);
        const std::string name = bench["name"].text();
        const Picture picture = picture_of(bench["item"].view());
        if (level == 0) {
            add_card(list, name + ": ещё не поставлен", "Он в рюкзаке: подойдите к разметке у восточной стены.",
                     picture);
            continue;
        }
        const int reach = REACH[std::min<int64_t>(level, std::ssize(REACH)) - 1];
        Column* card = add_card(list, worded("%s · уровень %d", name, level),
                                worded("Открыты работы до %d уровня.", reach), picture);
        const Value next = shelter_model::bench_row(level + 1);
        // Nobody pays for a bench that no work asks for.
        if (next.empty() || level >= bench_model::most_needed(id)) {
            concept_layout::text(*card, "Для всех работ этой профессии его хватает.", 20, READY);
            continue;
        }
        if (next["house"].whole() > shelter_model::level(profile))
            concept_layout::text(*card, worded("Следующий уровень станка: нужен дом %d уровня.", next["house"].whole()),
                                 20, MISSING);
        else
            _add_work(*card, shelter_model::bench_cost(id, level + 1), next["rubles"].whole(), "УЛУЧШИТЬ СТАНОК",
                      "shelter_bench_upgrade", Value::record({{"profession", id}, {"level", level + 1}}));
    }
}

// --- What makes it a home

void landscape_shelter::_add_portrait(Control& grid, const std::string& picture, const std::string& caption,
                                      bool chosen, const char* action, Value payload) {
    auto* card = concept_layout::button(grid, "", [this, action, payload] { _ask(action, payload); });
    card->set_name("Card_" + caption);
    // On a phone no house stands below them.
    card->set_least(200, safe_layout::phone() ? 310 : 210);
    VovezevOS::keep_wide(*card);
    selection(*card, chosen);
    auto* column = card->add<Column>();
    column->set_pointer(Pointer::ignores);
    column->set_gap(4);
    auto* art = column->add<Art>(Picture::load(picture));
    art->set_stretch(1, 1);
    concept_layout::text(*column, caption, 20)->set_align(Align::center);
    offer(*card);
}

void landscape_shelter::_build_paintings() {
    Column* list = add_list(*_body);
    const Value hung = shelter_model::state(profile)["painting"], carried = shelter_model::paintings(profile);
    if (hung.is_record()) {
        const Value& its = item_catalog::definition_of(hung);
        Column* card = add_card(*list, "На стене: " + its["name"].text(), its["description"].text(),
                                Picture::load(its["painting"].view()), 260);
        auto* down = concept_layout::button(*card, "СНЯТЬ В РЮКЗАК", [this] {
            _ask("shelter_painting", Value::record({{"instance_id", ""}}));
        });
        concept_layout::compact(*down, 340, 54);
        offer(*down);
    }
    if (carried.empty()) {
        concept_layout::text(*list,
                             "В рюкзаке нет картин. Они встречаются при обысках квартир и изб, у боссов и в награду за "
                             "задания.",
                             24, MUTED);
        add_view(*list);
        return;
    }
    Grid* grid = add_grid(*list);
    for (const Value& item : carried.items()) {
        const Value& its = item_catalog::definition_of(item);
        _add_portrait(*grid, its["painting"].text(), text::replace(its["name"].text(), "Картина ", ""), false,
                      "shelter_painting", Value::record({{"instance_id", item["instance_id"]}}));
    }
    add_view(*list);
}

void landscape_shelter::_build_pets() {
    Column* list = add_list(*_body);
    const Value owned = pet_model::state(profile)["owned"];
    const std::string resting = shelter_model::state(profile)["pet"].text();
    if (owned.empty()) {
        concept_layout::text(*list, "Питомца пока нет. Подобрать верного спутника можно в питомнике.", 24, MUTED);
        add_view(*list);
        return;
    }
    Grid* grid = add_grid(*list);
    for (const Value& id : owned.items()) {
        const Value& its = pet_model::definition(id.view());
        const bool lies_there = id.view() == resting;
        _add_portrait(*grid, its["texture"].text(), its["name"].text(id.view()), lies_there, "shelter_pet",
                      Value::record({{"pet", lies_there ? "" : id.view()}}));
    }
    add_view(*list);
}

void landscape_shelter::_build_stash() {
    add_view(*_body);
    auto window = make<shelter_stash_view>();
    window->profile = profile;
    window->action_requested.connect(
        this, [this](const std::string& action, const Value& payload) { action_requested.emit(action, payload); });
    window->dismissed.connect(this, [this] { closed.emit(); });
    _stash = window.get();
    _has_stash = true;
    add(std::move(window));
}

void landscape_shelter::_build_repair() {
    auto view = make<shelter_repair_view>(profile);
    view->action_requested.connect(
        this, [this](const std::string& action, const Value& payload) { action_requested.emit(action, payload); });
    _repair = _body->add(std::move(view));
}
