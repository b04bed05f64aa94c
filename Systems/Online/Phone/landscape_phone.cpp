#include "Systems/Online/Phone/landscape_phone.h"

#include <algorithm>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Phone/phone_contacts.h"
#include "Systems/Online/Phone/phone_group.h"
#include "Systems/Online/Phone/phone_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/safe_layout.h"

namespace {

struct PageRow {
    std::string_view id;
    Held<phone_page> (*make)(landscape_phone& phone);
};
constexpr PageRow PAGES[] = {{"home", phone_pages::home},         {"friends", phone_pages::friends},
                             {"person", phone_pages::person},     {"messages", phone_pages::messages},
                             {"thread", phone_pages::thread},     {"search", phone_pages::search},
                             {"group", phone_pages::invitations}, {"updates", phone_pages::updates}};

struct Way {
    const char* caption;
    const char* short_caption;
    const char* page;
    const char* icon;
};
constexpr Way WAYS[] = {{"Найти игрока…", "Найти", "search", "Data/Art/Icons/search.png"},
                        {"Сообщения", "Письма", "messages", "Data/Art/Phone/Icons/messages.png"},
                        {"Приглашения", "Группа", "group", "Data/Art/Phone/Icons/group.png"},
                        {"Журнал обновлений", "Новости", "updates", "Data/Art/Phone/Icons/updates.png"}};
constexpr double ICON = 32;

constexpr std::string_view CONFIRMED[] = {"friend_request", "invite_group", "accept_friend", "accept_invite"};

// How good the line is: up to a ping and a number of lost answers.
struct Quality {
    int ping;
    int losses;
    const char* bars;
};
constexpr Quality QUALITIES[] = {{150, 1, "▂▄▆█"}, {350, 3, "▂▄▆"}};

std::string link_text(const social_service* service) {
    if (!service || !service->connected())
        return "×";
    const int game = service->game_ping ? service->game_ping() : -1;
    const int ping = game >= 0 ? game : service->ping_ms();
    const int losses = game >= 0 && service->game_losses ? service->game_losses() : 0;
    const auto* quality =
        std::ranges::find_if(QUALITIES, [&](const Quality& one) { return ping < one.ping && losses < one.losses; });
    const std::string text = worded("%s %d мс", quality == std::end(QUALITIES) ? "▂" : quality->bars, ping);
    return losses > 0 ? worded("%s · сбоев %d", text, losses) : text;
}

}

// Frame --------------------------------------------------------------------------------------------------------------

void landscape_phone::assemble() {
    auto* row = add<Row>();
    row->set_gap(8);
    _add_contacts(*row);
    _add_middle(*row);
    _group = concept_layout::panel(*row)->add<phone_group>(*this);
    if (service) {
        service->changed.connect(this, &landscape_phone::_refresh);
        service->response.connect(this, &landscape_phone::_hear);
        service->failed.connect(this, [this](const request_failure& failure) { say(failure.message); });
        service->refresh();
    }
    navigate("friends");
}

void landscape_phone::_add_contacts(Control& parent) {
    Column* column = concept_layout::panel(parent, 0.9);
    const bool small = safe_layout::phone();
    _contacts = column->add<phone_contacts>(*this);
    auto* ways = column->add<Grid>(2);
    ways->set_even(true);
    ways->set_gaps(8, 8);
    for (const Way& way : WAYS) {
        soft_button* button = concept_layout::button(*ways, small ? way.short_caption : way.caption,
                                                     [this, &way] { navigate(way.page); });
        button->set_name(std::string("Phone_") + way.page);
        button->set_tooltip(way.caption);
        // A phone has room for the word alone.
        if (!small)
            button->set_icon(Picture::load(way.icon), ICON);
        button->set_wrapped(true);
        // Two rows for fingers.
        button->set_least(0, small ? 52 : 46);
        button->set_stretch(1);
        button->override("most_width", 0.0);
    }
}

void landscape_phone::_add_middle(Control& parent) {
    Column* column = concept_layout::panel(parent, 1.38);
    const community_layout::Heading heading = community_layout::heading(*column, "", "character");
    _heading = heading.row;
    _title = heading.title;
    _back = heading.row->add<soft_button>("‹ Назад");
    _back->pressed.connect(this, [this] {
        if (_page)
            navigate(std::string(_page->back()));
    });
    _scroll = concept_layout::hinted_scroll(*column);
    _retry = concept_layout::button(*column, "Проверить отправку", [this] { service->retry(); });
    _retry->set_name("RetrySend");
    auto* state = column->add<Row>();
    _unread = state->add(FieldTheme::label("", 18, FieldTheme::GOLD));
    _online = state->add(FieldTheme::label("", 18, FieldTheme::GREEN));
    _hint = state->add(FieldTheme::label("", 18, FieldTheme::MUTED));
    _hint->set_wrapped(true);
    _hint->set_stretch(1);
    _link = state->add(FieldTheme::label("", 18, FieldTheme::MUTED));
}

// Pages --------------------------------------------------------------------------------------------------------------

void landscape_phone::navigate(std::string_view page) {
    const auto* row = std::ranges::find(PAGES, page, &PageRow::id);
    _shown = row->id;
    _said.clear();
    _scroll->clear();
    _scroll->set_offset({});
    _page = _scroll->add(row->make(*this));
    _back->set_visible(!_page->back().empty());
    _refresh();
}

void landscape_phone::open_person(const Value& person) {
    _peer = person;
    navigate("person");
}

void landscape_phone::open_thread(const Value& person) {
    _peer = person;
    navigate("thread");
    act("read", _peer["id"].view());
}

void landscape_phone::scroll_to_end() {
    _scroll->to_end();
}

// What the server says -----------------------------------------------------------------------------------------------

void landscape_phone::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (changed("equipment") || changed("travel"))
        _refresh();
}

void landscape_phone::_refresh() {
    if (!_page)
        return;
    _page->refresh();
    const std::string title = _page->title();
    _title->set_text(title);
    // A phone keeps the room for what the page is about.
    _heading->set_visible(_back->visible() || !safe_layout::phone());
    _contacts->refresh();
    _group->refresh();
    _retry->set_visible(service && !service->retry_command().is_null());
    _show_state();
}

void landscape_phone::_show_state() {
    const Value known = snapshot();
    const int64_t unread = known["unread"].whole();
    _unread->set_visible(unread > 0);
    _unread->set_text(worded("Новых: %d", unread));
    _online->set_text(connected() ? worded("● %d", known["online"].whole()) : "● —");
    community_layout::tint(*_online, connected() ? FieldTheme::GREEN : FieldTheme::MUTED);
    _link->set_text(link_text(service));
    const std::string said = !_said.empty() ? _said : service ? service->status() : "Нет связи";
    _hint->set_text(_retry->visible() ? said + " · проверьте отправку" : said);
}

void landscape_phone::_hear(const Value& answer) {
    const std::string action = answer["action"].text();
    if (action != "refresh") {
        _answered = Clock::now();
        // What was refused before is past.
        say({});
    }
    if (_page)
        _page->hear(answer);
    if (std::ranges::count(CONFIRMED, action))
        say("Готово. Подтверждено сетью.");
}

void landscape_phone::say(const std::string& text) {
    _said = text;
    _show_state();
}

Control* landscape_phone::line() const {
    return _hint;
}

Value landscape_phone::snapshot() const {
    return service ? service->snapshot() : Value();
}

bool landscape_phone::connected() const {
    return service && service->connected();
}

bool landscape_phone::live() const {
    return service && !service->offline() && !service->token().empty();
}

void landscape_phone::act(std::string_view action, std::string_view target, std::string_view text) {
    if (service)
        service->act(action, target, text);
}

bool landscape_phone::just_answered() const {
    return Clock::now() < _answered + DOUBLE_PRESS;
}
