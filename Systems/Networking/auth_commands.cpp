// The player's commands in the world, and the refreshes between them.
#include <algorithm>
#include <cstdio>

#include "Data/Models/consumable_audio.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/player_profile.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Networking/auth_service.h"

using Kind = request_failure::Kind;

namespace {

// Actions the stream may carry; _dispatch adds the snapshot of a refresh. Others go by HTTP.
constexpr std::string_view STREAMED[] = {"cordon_move", "cordon_drive", "cordon_fire", "cordon_sync"};

// A payload that isn't a record becomes an empty one, so the server finds a record there in either
// case.
Value world_command(std::string_view action, const Value& payload) {
    return Value::record({{"action", action}, {"payload", payload.is_record() ? payload : Value::record()}});
}

}

// Clears the way for the player: a refresh or a mere reading gives way, a real action doesn't. For
// a world command a streaming refresh may go on, as _command holds the command behind it; the
// answer is then true though the line is busy.
bool auth_service::prepare_user_action(bool world) {
    const bool refreshes = _line->now.stage == &REFRESH;
    if (world && refreshes && _line->is_streaming())
        return true;
    if (refreshes || _line->now.only_reads) {
        _cut(true);
        _line->end();
    }
    return !busy();
}

void auth_service::travel_action(std::string_view action, const Value& payload, int request) {
    _command({&TRAVEL, world_command(action, payload), request});
}

void auth_service::adventure_action(std::string_view action, const Value& payload, int request) {
    _command({&ADVENTURE, world_command(action, payload), request});
}

void auth_service::workshop_action(std::string_view action, const Value& payload, int request) {
    _command({&WORKSHOP, world_command(action, payload), request});
}

void auth_service::trade_action(std::string_view action, std::string_view merchant_id, std::string_view item_id,
                                int64_t quantity, int request) {
    _command({&TRADE,
              Value::record(
                  {{"action", action}, {"merchant_id", merchant_id}, {"item_id", item_id}, {"quantity", quantity}}),
              request});
}

void auth_service::refresh_world() {
    // Checked here because _can_ask would report a failure for something the player never asked
    // for.
    if (!busy())
        _command({&REFRESH, {}, 0});
}

void auth_service::inventory_action(std::string_view action, std::string_view instance_id, std::string_view slot_id,
                                    int request) {
    if (!_can_ask(INVENTORY, request))
        return;
    _begin(INVENTORY, request);
    // Kept for the answer: _read_world compares the profile before and after to find the sound of
    // this item.
    if (action == "use")
        _line->now.item = instance_id;
    const Value body = Value::record({{"action", action}, {"instance_id", instance_id}, {"slot_id", slot_id}});
    if (!_send("/v1/inventory/action", {bearer_header(_token)}, body))
        _fail_unsent("Не удалось отправить действие. Повторите попытку.");
}

void auth_service::rename_character(std::string_view display_name, int request) {
    if (!_can_ask(RENAME, request))
        return;
    // The name is checked before anything is sent, and the validated form goes to the server
    // instead of the typed one.
    const Value name = player_profile::validate_display_name(display_name);
    if (!name["ok"].boolean())
        return rename_failed.emit({name["error"].text(), Kind::refused, request});
    _begin(RENAME, request);
    if (!_send("/v1/profile/name", {bearer_header(_token)}, Value::record({{"display_name", name["name"]}})))
        _fail_unsent("Не удалось сохранить имя. Повторите попытку.");
}

// Reports the refusal itself through the stage's signal, so callers just return. Being busy is
// named before a missing character.
bool auth_service::_can_ask(const Stage& stage, int number) {
    if (!busy() && !_profile.value().empty())
        return true;
    if (busy() && &stage == &TRAVEL)
        mark_unsent();
    const char* obstacle = busy() ? "Дождитесь завершения предыдущего действия." : "Сначала войдите в аккаунт.";
    (this->*stage.failed).emit({obstacle, Kind::not_sent, number});
    return false;
}

void auth_service::_command(Command command) {
    if (_line->now.stage == &REFRESH && _line->is_streaming()) {
        // Whatever hold gives back will never be sent, so its sender is told at once. The new
        // command waits for the refresh.
        if (const auto replaced = _line->hold(std::move(command)))
            _refuse_unsent(*replaced, "Дождитесь завершения текущего действия.");
        return;
    }
    if (!_can_ask(*command.stage, command.number))
        return;
    last_world_error.clear();
    last_world_failure.clear();
    // Begins the request first; the body, the item and the field mark below are then written onto
    // it.
    _begin(*command.stage, command.number);
    _line->now.body = std::move(command.body);
    // The item comes from the player's loadout, read now, before the answer changes the profile.
    if (_line->now.body["action"].view() == "cordon_medicine")
        _line->now.item = field_loadout::medicine(_profile.value())["instance_id"].text();
    _line->now.in_field = _is_of_field(*_line->now.stage) && geometry::active_profile(_profile.value());
    if (_line->now.in_field) {
        _line->timing.note_sent(_line->now.stage == &TRAVEL);
        // Opened before _dispatch, which asks the stream first.
        _line->open_stream(_base_url, _token);
    }
    _dispatch();
}

// By the stream if it takes the command, else by HTTP. Waits a moment for a stream that is just opening.
void auth_service::_dispatch() {
    const bool refreshes = _line->now.stage == &REFRESH;
    const std::string action = refreshes ? "snapshot" : _line->now.body["action"].text();
    const bool may_stream = refreshes || std::ranges::find(STREAMED, action) != std::end(STREAMED);
    // False from the stream isn't a failure: the same command goes on by HTTP below.
    if (_line->now.in_field && may_stream && _line->stream(action, _profile.revision()))
        return;

    std::vector<std::string> headers = {bearer_header(_token)};
    if (_line->now.in_field) {
        const std::string& revision = _profile.revision();
        // In the field the server is told which revision the player has; with none yet, "full" is
        // sent instead.
        headers.push_back("X-Tverdyn-Profile-Revision: " + (revision.empty() ? "full" : revision));
        headers.push_back("X-Tverdyn-Patch-Format: 2");
    }
    // A refresh reads /v1/me, with poll=1 while the quick way is allowed; a command goes to its
    // stage's own address.
    const std::string path =
        refreshes ? _fast_poll ? "/v1/me?poll=1" : "/v1/me" : worded("/v1/%s/action", _line->now.stage->name);
    if (_send(path, std::move(headers), _line->now.body))
        return;
    mark_unsent();
    _fail_unsent("Не удалось отправить действие. Повторите попытку.");
}

// An older server knows no quick refresh.
void auth_service::_refresh_again() {
    // Later refreshes take the plain path as well. The request already on the line is sent again
    // without a new _begin, so it keeps its number.
    _fast_poll = false;
    if (!_send("/v1/me", {bearer_header(_token)}))
        _fail_unsent("Не удалось обновить персонажа. Повторите попытку.");
}

// Has to be called repeatedly, or a command held behind a stuck refresh would wait without an
// answer.
void auth_service::_watch_held() {
    const auto dropped = _line->take_overdue();
    if (!dropped)
        return;
    std::puts(worded("Durazud182: a held %s command waited past %d ms behind the snapshot; dropped",
                     dropped->stage->name, request_line::LONGEST_WAIT_MS)
                  .c_str());
    _refuse_unsent(*dropped, "Сервер не ответил. Попробуйте ещё раз.");
}

// The command isn't the line's current request, so its own number goes into the signal and the
// running refresh is left alone.
void auth_service::_refuse_unsent(const Command& command, std::string message) {
    mark_unsent();
    world_action_failed.emit({std::move(message), Kind::not_sent, command.number});
}

void auth_service::_read_world(const server_reply& reply) {
    // Copied before take_answer replaces it; the sound is found by comparing the two.
    const Value before = _profile.value();
    const auto taken = _profile.take_answer(reply.body, _line->now.edition);
    if (taken == live_profile::Taken::unsound)
        return _fail("Сервер вернул некорректные данные персонажа.", reply);
    const Request done = _line->end();
    if (const std::string sound = consumable_audio::confirmed(before, _profile.value(), done.item); !sound.empty())
        item_used.emit(sound);
    last_world_failure.clear();
    // Counts accepted answers to travel commands; an unsound one returned earlier.
    if (done.stage == &TRAVEL)
        field_receipts++;
    profile_updated.emit(_profile.value(), done.number);
    // Works because the line was ended above; a busy one would make refresh_world do nothing.
    if (taken == live_profile::Taken::overtaken)
        refresh_world();
}

// For a profile that comes outside the line's own answers, hence the number 0. Another character's
// is ignored, an older one leads to a refresh, and one that can't be taken is dropped silently.
void auth_service::accept_profile(const Value& value) {
    if (_token.empty() || value["id"] != _profile.value()["id"])
        return;
    if (_profile.is_older(value))
        refresh_world();
    else if (_profile.take(value))
        profile_updated.emit(_profile.value(), 0);
}

// True for a held command as well as for a travel command under way; false without a live session.
bool auth_service::field_waiting() {
    const auth_service* session = live_session();
    return session && (session->_line->holds() || session->_line->now.stage == &TRAVEL);
}

// Zero outside the field, whatever the line is doing.
int auth_service::field_wait_ms() {
    const auth_service* session = live_session();
    return session && session->_line->now.in_field ? session->_line->timing.wait_ms() : 0;
}
