#include "Systems/Online/online_controller.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Scene/tree.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/arena_chip.h"
#include "Systems/Online/Arena/arena_confirm_view.h"
#include "Systems/Online/Arena/arena_result_view.h"
#include "Systems/Online/Arena/boss_ready_view.h"
#include "Systems/Online/Arena/duel_intro.h"
#include "Systems/Online/Arena/duel_view.h"
#include "Systems/Online/Phone/landscape_phone.h"
#include "Systems/Online/Trade/trade_view.h"
#include "Systems/Online/account_banner.h"
#include "Systems/Online/connection_guard.h"
#include "Systems/Online/inspect_view.h"
#include "Systems/UI/event_toasts.h"

// An event that asks something, and the actions that answer it.
struct invitation_kind {
    std::string_view event;
    const char* accept;
    const char* decline;
    // Where the snapshot lists those that still hold.
    const char* section;
    // Where else one can answer. The others tell it themselves.
    const char* where = "";
    // To whom the answer goes: other people, or a gang.
    bool to_gang = false;
    const char* title = "Приглашение";

    std::string question(std::string_view target) const { return std::string(event) + " " + std::string(target); }
};

namespace {

template <class Window>
Held<Node> opens(landscape_screen& screen, social_service& service) {
    auto window = make<Window>();
    window->screen = &screen;
    window->service = &service;
    return window;
}

struct WindowRow {
    // What the window shows; empty while there is none.
    Value (*section)(const Value& snapshot);
    Held<Node> (*make)(landscape_screen& screen, social_service& service);
    // It goes by itself, and comes once for each `id` of its section. Others are closed when their section is gone,
    // and open again as long as it isn't.
    bool closes_itself = false;
    // Another `id` is another matter, and gets another window.
    bool opens_anew = false;
};
const WindowRow WINDOWS[] = {
    {account_banner::section, opens<account_banner>},
    {boss_ready_view::section, opens<boss_ready_view>},
    {trade_view::section, opens<trade_view>},
    {arena_chip::section, opens<arena_chip>},
    {duel_intro::section, opens<duel_intro>, false, true},
    {arena_confirm_view::opponent, opens<arena_confirm_view>},
    {arena_confirm_view::group, opens<arena_confirm_view>},
    {arena_result_view::section, opens<arena_result_view>, true},
    {duel_view::section, opens<duel_view>, false, true},
};

constexpr invitation_kind INVITATIONS[] = {
    {"friend_invite", "accept_friend", "remove_friend", "requests",
     "\nОтветить можно и в терминале: «Связь», «Друзья»."},
    {"group_invite", "accept_invite", "decline_invite", "invites"},
    {"duel_invite", "duel_accept", "duel_decline", "duel_invites"},
    {"trade_invite", "trade_accept", "trade_decline", "trade_invites"},
    {"gang_invite", "gang_accept", "gang_decline", "invites", "", true, "Приглашение в банду"}};

struct Heading {
    std::string_view kind;
    const char* title;
    const char* sign;
    // It tells of this very moment, and is worth nothing later.
    bool at_once = false;
};
constexpr const char* ANY = "Связь сектора";
constexpr Heading NOTICES[] = {{"asked", ANY, "✓", true},
                               {"declined", ANY, "!", true},
                               {"group_attack", "Группа", "!", true},
                               {"pvp_attack", ANY, "!", true},
                               {"gang_alert", "Тревога банды", "!"},
                               {"gang", ANY, "✓"},
                               {"duel_result", "Дуэль завершена", "✓"}};

// The other side has changed the character.
constexpr std::string_view CHANGES[] = {"trade_result", "auction_sale", "arena_result", "boss_ready_entered"};
// A window tells of these.
constexpr std::string_view SILENT = "arena_result";

}

online_controller::online_controller(landscape_screen& screen, social_service& service)
    : _screen(screen), _service(service), _places(std::size(WINDOWS)) {
    set_name("OnlineController");
}

void online_controller::assemble() {
    add<connection_guard>(_screen, _service);
    _service.response.connect(this, &online_controller::_hear_response);
    _service.changed.connect(this, &online_controller::_follow);
    _service.event_received.connect(this, &online_controller::_hear_event);
    _service.failed.connect(this, [this](const request_failure& failure) {
        // Its field tells of these.
        if (_service.failing()["action"] != "duel_input")
            _screen.notifications->push(ANY, failure.message, "!");
    });
    _hear_gang();
    _follow();
}

// While no window of the gang is open, what a player has asked of it would come to nothing before his eyes.
void online_controller::_hear_gang() {
    auto* gangs = tree().first<gang_service>(gang_service::GROUP);
    if (!gangs)
        return;
    const auto tell = [this](const std::string& text, const char* sign) {
        if (tree().group(gang_service::WINDOWS).empty())
            _screen.notifications->push("Банда", text, sign);
    };
    gangs->failed.connect(this, [tell](const request_failure& failure) {
        // What was lost is sent again until it is answered.
        if (failure.kind != request_failure::Kind::lost)
            tell(failure.message, "!");
    });
    gangs->updated.connect(this, [this](const Value& snapshot) { _take_back_questions(snapshot, true); });
    gangs->done.connect(this, [this, gangs, tell](const std::string& action) {
        if (action == "gang_accept")
            tell(worded("Вы теперь в банде «%s».", gangs->snapshot()["gang"]["name"].text()), "✓");
        else if (action == "gang_decline")
            tell("Вы отказались.", "✓");
        // Its window has just closed.
        else if (action == "gang_register")
            _screen.notifications->push("Банда", "Банда основана. Штаб ждёт: в терминале, «Банда».", "★");
    });
}

// The notice of an invitation that is over would answer something else: "no" to a request for friendship that was
// accepted ends the friendship.
void online_controller::_take_back_questions(const Value& snapshot, bool of_gangs) {
    std::erase_if(_questions, [&](const Question& one) {
        if (one.kind->to_gang != of_gangs || !rows::find(snapshot[one.kind->section], "id", one.target).is_null())
            return false;
        _screen.notifications->take_back(one.kind->question(one.target.view()));
        return true;
    });
}

void online_controller::_follow() {
    const Value snapshot = _service.snapshot();
    _take_back_questions(snapshot, false);
    _tell_letters(snapshot["conversations"]);
    for (size_t i = 0; i < _places.size(); i++) {
        Place& place = _places[i];
        const Value section = WINDOWS[i].section(snapshot);
        if (WINDOWS[i].opens_anew && place.window && !section.empty() && section["id"] != place.opened_for)
            place.window->free_later();
        const bool stands = place.window && !place.window->closing();
        if (!section.empty() && !stands)
            _open(i, section);
        else if (section.empty() && stands && !WINDOWS[i].closes_itself)
            place.window->free_later();
        else if (stands && section != place.section)
            dynamic_cast<online_window&>(*place.window).show(section);
        place.section = section;
    }
}

void online_controller::_open(size_t row, const Value& section) {
    Place& place = _places[row];
    const Value& id = section["id"];
    if (WINDOWS[row].closes_itself && !id.is_null() && id == place.opened_for)
        return;
    place.opened_for = id;
    place.window = add(WINDOWS[row].make(_screen, _service));
    dynamic_cast<online_window&>(*place.window).show(section);
}

void online_controller::_hear_response(const Value& response) {
    if (response["inventory_changed"].boolean() || response.has("joined_battle"))
        _fetch_world();
    // Who has been attacked or called into the pit meanwhile looks at his enemy.
    if (response["inspected"].is_record() && !adventure_model::locked(_screen.profile) &&
        tree().group(duel_view::GROUP).empty())
        add<inspect_view>(response["inspected"], _screen.profile);
}

void online_controller::_hear_event(const Value& event) {
    const std::string kind = event["kind"].text(), text = event["text"].text();
    if (std::ranges::count(CHANGES, kind))
        _fetch_world();
    if (kind == SILENT)
        return;
    // A great boss waits for nobody who looks at his device.
    if (kind == "boss_ready_entered" && !_screen.field_active())
        _screen.select_tab("map");
    for (const Place& place : _places)
        if (place.window && !place.window->closing() && dynamic_cast<online_window&>(*place.window).hear(event))
            return;
    const auto* invitation = std::ranges::find(INVITATIONS, kind, &invitation_kind::event);
    if (invitation != std::end(INVITATIONS))
        return _invite(*invitation, event["target"].text(), text);
    const auto* notice = std::ranges::find(NOTICES, kind, &Heading::kind);
    const bool known = notice != std::end(NOTICES);
    if (known && notice->at_once)
        return _screen.notifications->push_at_once(notice->title, text, notice->sign);
    _screen.notifications->push(known ? notice->title : ANY, text, known ? notice->sign : "✓");
}

void online_controller::_invite(const invitation_kind& kind, const std::string& target, const std::string& text) {
    const auto answer = [this, target, to_gang = kind.to_gang](const char* action) {
        return [self = Weak<online_controller>(this), target, to_gang, action] {
            if (!self)
                return;
            if (!to_gang)
                return self->_service.act(action, target);
            if (auto* gangs = tree().first<gang_service>(gang_service::GROUP))
                gangs->act(action, Value::record({{"gang", target}}));
        };
    };
    _questions.push_back({&kind, target});
    _screen.notifications->push_actions(kind.title, text + kind.where,
                                        {{"Принять", answer(kind.accept)}, {"Отклонить", answer(kind.decline)}},
                                        kind.question(target));
}

// Who writes is heard wherever the player is, unless he looks at the phone. What came before he did, its badge tells.
void online_controller::_tell_letters(const Value& conversations) {
    const Value before = std::exchange(_conversations, conversations);
    if (before.is_null() || same(before, conversations) || dynamic_cast<landscape_phone*>(_screen.page()))
        return;
    for (const Value& one : conversations.items())
        if (one["unread"].whole() > rows::find(before, "id", one["id"])["unread"].whole())
            _screen.notifications->push(one["name"].text(), one["last"].text(), "+");
}

void online_controller::_fetch_world() {
    set_updating(true);
}

void online_controller::update(double) {
    auth_service* session = _screen.account_service;
    if (session && (session->busy() || !_service.connected()))
        return;
    set_updating(false);
    if (session)
        session->refresh_world();
}
