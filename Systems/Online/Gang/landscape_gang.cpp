#include "Systems/Online/Gang/landscape_gang.h"

#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/range.h"
#include "Platform/Scene/tree.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/Gang/gang_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/safe_layout.h"

namespace {

struct TabRow {
    std::string_view id;
    const char* caption;
    Held<gang_page> (*make)(landscape_gang& screen);
};
constexpr TabRow TABS[] = {{"overview", "ОБЗОР", gang_pages::overview},
                           {"members", "СОСТАВ", gang_pages::members},
                           {"rights", "ПРАВА", gang_pages::rights},
                           {"tax", "НАЛОГИ", gang_pages::tax},
                           {"lands", "ЗЕМЛИ", gang_pages::lands},
                           {"stock", "СКЛАД", gang_pages::stock},
                           {"hall", "ЛОГОВО", gang_pages::hall},
                           {"log", "ЖУРНАЛ", gang_pages::log},
                           {"chat", "ЧАТ", gang_pages::chat}};
constexpr std::string_view ALONE = "invitations";

constexpr double EMBLEM = 64, EMBLEM_ON_PHONE = 40;
constexpr double PLACE = 200, PLACE_ON_PHONE = 170;

}

void landscape_gang::assemble() {
    join_group(gang_service::WINDOWS);
    auto* column = add<Column>();
    column->set_gap(8);
    _add_head(*column);
    _add_tabs(*column);
    _room = column->add<Margin>();
    _room->set_name("GangPage");
    _room->set_stretch(1, 1);
    _question = add<detail_dialog>();
    _service = tree().first<gang_service>(gang_service::GROUP);
    if (_service) {
        _service->updated.connect(this, [this](const Value&) { _follow(); });
        _service->done.connect(this, [this](const std::string& action) {
            // What was refused before has been put right.
            show_error("");
            if (_page)
                _page->hear(action);
        });
        _service->failed.connect(this, [this](const request_failure& failure) {
            if (!tell(failure.message))
                show_error(failure.message);
        });
    }
    _follow();
}

void landscape_gang::enter() {
    if (!_service)
        return;
    _service->window_open = true;
    _service->refresh();
}

void landscape_gang::leave() {
    if (_service)
        _service->window_open = false;
}

void landscape_gang::_add_head(Control& parent) {
    const bool phone = safe_layout::phone();
    auto* plate = parent.add<Panel>();
    plate->set_name("GangHead");
    // A low one, whose rivets stand beside the emblem.
    plate->set_style(phone
                         ? std::make_shared<steel_style>(
                               steel_look{.fill = FieldTheme::PANEL, .border = FieldTheme::BORDER}, Sides{28, 2, 2, 2})
                         : FieldTheme::plaque(10));
    _head = plate;
    // Its hall stands behind its name, on every tab.
    constexpr double EDGE = 5, TREASURY = 420;
    _view = plate->add<pixel_art>(Picture(), Art::Fit::cover);
    _view->set_needs_room(false);
    _view->set_own_tint({0.5f, 0.5f, 0.5f});
    _view->fill_parent(EDGE);
    plate->add<Drawing>([](Canvas& canvas, Size size) { view_heading::draw_shade(canvas, size, TREASURY); })
        ->fill_parent(EDGE);
    auto* row = plate->add<Row>();
    row->set_gap(16);
    _emblem = gang_layout::picture(*row, "", phone ? EMBLEM_ON_PHONE : EMBLEM);

    // On a phone all of it stands on one line, and the overview tells of experience.
    auto* who = row->add<Series>(!phone);
    who->set_gap(phone ? 12 : 2);
    who->set_align(Fill::center);
    who->set_stretch(1);
    _name = who->add(FieldTheme::label("", 30));
    _name->set_name("GangName");
    _name->set_most_lines(1);
    _name->set_stretch(3);
    // There it lies on the bright middle of the view.
    _rank = who->add(FieldTheme::label("", 20, phone ? FieldTheme::TEXT : FieldTheme::MUTED));
    _rank->set_most_lines(1);
    _rank->set_stretch(2);
    if (!phone) {
        _experience = community_layout::progress(*who, FieldTheme::GOLD);
        _experience->set_name("GangXp");
    }

    auto* money = row->add<Column>();
    money->set_gap(0);
    money->set_align(Fill::center);
    if (!phone)
        money->add(FieldTheme::label("ОБЩАГ", 18, FieldTheme::MUTED))->set_align(Align::right);
    _treasury = money->add(FieldTheme::label("", 30, FieldTheme::GOLD));
    _treasury->set_name("GangTreasury");
    _treasury->set_align(Align::right);

    _place = concept_layout::button(*row, "", [this] {
        const bool inside = profile["travel"]["map_id"] == gang_model::rules()["hq"]["map"];
        travel_requested.emit(inside ? "gang_hq_leave" : "gang_hq_enter", Value::record());
    });
    _place->set_name("GangPlace");
    _place->set_wanted_width(phone ? PLACE_ON_PHONE : PLACE);
    _place->set_fill(Fill::end, Fill::center);
}

void landscape_gang::_add_tabs(Control& parent) {
    auto* row = parent.add<Row>();
    row->set_name("GangTabs");
    row->set_gap(8);
    _row_of_tabs = row;
    for (const TabRow& tab : TABS) {
        soft_button* button = concept_layout::button(*row, tab.caption, [this, &tab] { open(tab.id); });
        button->set_name("GangTab_" + std::string(tab.id));
        button->override("most_width", 0.0);
        button->set_stretch(1);
        _tabs.push_back({tab.id, button});
    }
}

void landscape_gang::open(std::string_view tab) {
    const auto* row = std::ranges::find(TABS, tab, &TabRow::id);
    _shown = tab;
    _room->clear();
    stop_asking();
    _page = _room->add(row == std::end(TABS) ? gang_pages::invitations(*this) : row->make(*this));
    for (const Tab& one : _tabs)
        FieldTheme::selection(*one.button, one.id == tab);
    _page->refresh();
}

void landscape_gang::_follow() {
    if (_service)
        _snapshot = _service->snapshot();
    // Until the server has told of it, a member sees neither his gang nor that he has none.
    const bool waits = _snapshot.empty() && !gang_model::membership(profile).empty();
    const bool alone = !gang().is_record();
    _head->set_visible(!alone);
    _row_of_tabs->set_visible(!alone);
    if (!alone)
        _show_head();
    if (waits)
        return;
    if (_shown.empty() || alone != (_shown == ALONE))
        return open(alone ? ALONE : TABS[0].id);
    if (_page)
        _page->refresh();
}

void landscape_gang::_show_head() {
    const Value& gang = this->gang();
    const std::string rank = gang_model::rank_name(gang["rank"].view());
    gang_layout::show_emblem(*_emblem, gang["emblem"], gang["color"]);
    const std::string look = gang["look"].text();
    _view->set_picture(Picture::load(worded("Data/Art/Retro/ui/gang/look_%s.png", look.empty() ? "cellar" : look)));
    _name->set_text(text::upper(gang["name"].view()));
    community_layout::tint(*_name, gang_layout::ink(gang["color"]));
    const int64_t level = gang["level"].whole();
    _rank->set_text(_experience ? worded("Уровень %d · ваш ранг: %s", level, rank)
                                : worded("Ур. %d · %s", level, rank));
    if (_experience)
        gang_layout::show_progress(*_experience, gang["xp"].whole(), gang["xp_next"].whole(), gang["xp_from"].whole());
    _treasury->set_text(gang_model::money(gang["treasury"].whole()));
    _show_place();
}

void landscape_gang::_show_place() {
    const bool inside = profile["travel"]["map_id"] == gang_model::rules()["hq"]["map"];
    _place->set_text(inside ? "ПОКИНУТЬ ШТАБ" : "В ШТАБ");
    _place->set_tooltip(inside ? "Назад, откуда вы пришли" : "Загрузиться в штаб банды");
}

void landscape_gang::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_place)
        _show_place();
}

// For its tabs -------------------------------------------------------------------------------------------------------

bool landscape_gang::is_boss() const {
    return gang()["rank"].view() == "boss";
}

bool landscape_gang::may(std::string_view permission) const {
    return is_boss() || gang()["rights"][gang()["rank"].view()].contains(permission);
}

bool landscape_gang::commands(std::string_view rank) const {
    const std::vector<std::string> ranks = gang_model::rank_ids();
    const auto own = std::ranges::find(ranks, gang()["rank"].view());
    return own != ranks.end() && std::find(own + 1, ranks.end(), rank) != ranks.end();
}

double landscape_gang::left_until(const Value& moment) const {
    return std::max(0.0, moment.real() - snapshot()["server_time"].real());
}

void landscape_gang::act(std::string_view action, const Value& payload) {
    if (action != "gang_chat")
        safe_layout::end_typing();
    if (_service)
        _service->act(action, payload);
}

Column& landscape_gang::ask(std::string title, std::string yes, std::function<void()> agreed, Size size) {
    _question->body->clear();
    _said = nullptr;
    _question->ok->set_visible(!yes.empty());
    _question->cancel->set_text(yes.empty() ? "ЗАКРЫТЬ" : "Отмена");
    _question->ok->set_text(std::move(yes));
    _question->confirmed.only(this, std::move(agreed));
    _question->popup(std::move(title), size.y, size.x);
    return *_question->body;
}

void landscape_gang::stop_asking() {
    _question->set_visible(false);
}

bool landscape_gang::tell(const std::string& words) {
    if (!_question->visible())
        return false;
    if (!_said)
        _said = concept_layout::text(*_question->body, "", 20, FieldTheme::GOLD);
    _said->set_text(words);
    return true;
}
