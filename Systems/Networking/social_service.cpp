#include "Systems/Networking/social_service.h"

#include <algorithm>
#include <numeric>

#include "Data/Models/profile_patch.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/number.h"
#include "Platform/Core/random.h"
#include "Systems/Networking/error_messages.h"
#include "Systems/Networking/social_snapshot.h"

using Kind = request_failure::Kind;

namespace {

// Seconds.
constexpr double POLL_EVERY = 1.2, POLL_IN_FIGHT = 0.3;
constexpr double TIME_LIMIT = 10;
// In a duel nobody waits so long for an answer that was lost.
constexpr double LIMIT_IN_DUEL = 3;
constexpr double LOST_SILENCE = 5;
constexpr int FIELD_SILENCE_MS = 3000;
constexpr int LOST_FAILURES = 2;
constexpr size_t MOST_QUEUED = 8;
constexpr size_t MOST_ROUND_TRIPS = 5;

bool is_trade(const Value& command) {
    return command["action"].view().starts_with("trade_");
}

bool is_of_duel(const Value& command) {
    return command["action"].view() == "duel_input";
}

// Each move in a duel counts, even if it is the same as the last one.
bool is_repeat(const Value& command, const Value& lost) {
    return !is_of_duel(command) && command["action"] == lost["action"] && command["target"] == lost["target"] &&
           command["text"] == lost["text"];
}

// Nothing is lost with it, and its page asks again.
bool only_looks(const Value& command) {
    constexpr std::string_view LOOKS[] = {"auction_list", "mail_list",    "read",   "search",
                                          "finder_board", "arena_ladder", "inspect"};
    return std::ranges::count(LOOKS, command["action"].view()) > 0;
}

// Whoever presses twice before the first is answered means one letter, one yes.
bool is_said_once(std::string_view action) {
    constexpr std::string_view ONCE[] = {"send",         "chat_send",     "friend_request", "accept_friend",
                                         "invite_group", "accept_invite", "bag_take"};
    return std::ranges::count(ONCE, action) > 0;
}

}

void social_service::assemble() {
    join_group(GROUP);
    _request = add<HttpRequest>();
    _request->time_limit = TIME_LIMIT;
    _request->done.connect(this, [this](const HttpAnswer& answer) { _take(server_reply::read(answer)); });
}

void social_service::start(std::string_view address, std::string_view token) {
    stop();
    _address = address;
    _token = token;
    _offline = false;
    _heard = Clock::now();
    _status = "Поиск сети…";
    if (!_token.empty())
        _poll_from_now();
    changed.emit();
}

void social_service::stop() {
    _break_off();
    _poll.stop();
    _suspended = false;
    _round_trips.clear();
    _failures = 0;
    _maintenance_reason.clear();
    _token.clear();
    _command = _retry_command = _received = {};
    _queued.clear();
    _snapshot = Value::record();
    _revision.clear();
    _last_event = 0;
    changed.emit();
}

void social_service::_poll_from_now() {
    _poll.stop();
    _poll = every(POLL_IN_FIGHT, [this] {
        // Frames come when they come: a moment too early is in time.
        if (Clock::now() < _hurries_until || Clock::now() > _looked_up + POLL_EVERY - POLL_IN_FIGHT / 2)
            _look_up();
    });
    _look_up();
}

void social_service::_look_up() {
    _looked_up = Clock::now();
    refresh();
}

void social_service::_fail(const Value& command, const request_failure& failure) {
    _failing = command;
    failed.emit(failure);
    _failing = {};
}

void social_service::act(std::string_view action, std::string_view target, std::string_view text) {
    Value command = Value::record({{"action", action}, {"target", target}, {"text", text}});
    if (!_maintenance_reason.empty())
        return _fail(command, {"Сервер остановлен.\n" + _maintenance_reason, Kind::stopped, 0, "maintenance"});
    if (_offline || _token.empty())
        return _fail(command, {"Связь доступна после подключения к серверу.", Kind::not_sent});
    if (action == "trade_cancel") {
        std::erase_if(_queued, is_trade);
        if (is_trade(_retry_command))
            _retry_command = {};
    }
    if (is_repeat(command, _retry_command)) {
        _told_loss = {};
        return retry();
    }
    if (is_said_once(action) &&
        ((_busy && is_repeat(command, _command)) ||
         std::ranges::any_of(_queued, [&](const Value& one) { return is_repeat(command, one); })))
        return;
    if (_queued.size() >= MOST_QUEUED)
        return _fail(command, {"Дождитесь отправки предыдущих действий.", Kind::not_sent});
    command.set("request_id", random_hex(16));
    _queued.push_back(command);
    // A look-up gives way; the connection stands.
    if (_busy && _command.is_null()) {
        _request->cancel();
        _busy = false;
    }
    refresh();
}

void social_service::refresh() {
    if (_suspended || _busy || _offline || _token.empty())
        return;
    if (!_retry_command.is_null())
        return _send(_retry_command);
    Value next;
    if (!_queued.empty()) {
        next = _queued.front();
        _queued.pop_front();
    }
    _send(next);
}

void social_service::retry() {
    if (!_retry_command.is_null())
        refresh();
}

// Without a command it is a look-up.
void social_service::_send(const Value& command) {
    _command = command;
    _busy = true;
    _sent = Clock::now();
    _request->time_limit = is_of_duel(command) ? LIMIT_IN_DUEL : TIME_LIMIT;
    std::vector<std::string> headers = {bearer_header(_token), "Content-Type: application/json",
                                        "X-Tverdyn-Social-Revision: " + (_revision.empty() ? "full" : _revision)};
    const std::string look_up = worded("/v1/social?after=%d%s", _last_event, chat_open ? "&chat=1" : "");
    const auto started = command.is_null() ? _request->start(_address + look_up, std::move(headers))
                                           : _request->start(_address + "/v1/social/action", std::move(headers), "POST",
                                                             json::write(command));
    if (started != HttpRequest::Started::yes)
        return _lose_connection();
    changed.emit();
}

void social_service::_take(const server_reply& reply) {
    _busy = false;
    if (reply.refused(503, "maintenance"))
        return _take_maintenance(reply.body["message"].text("Технические работы."));
    if (reply.refused(503, "server_busy")) {
        _failures = 0;
        _heard = Clock::now();
        _keep_for_retry();
        _status = "Сервер занят · повторим";
        return changed.emit();
    }
    if (reply.unanswered())
        return _lose_connection();
    if (reply.status == 401) {
        _connected = false;
        _status = "Сеанс связи истёк · войдите снова";
        _token.clear();
        _poll.stop();
        _command = _retry_command = {};
        return changed.emit();
    }
    const bool tells_state = reply.body["social"].is_record() || reply.body.has("social_patch");
    if (reply.good() && tells_state)
        _take_state(reply.body);
    else
        _take_refusal(reply);
}

void social_service::_take_maintenance(const std::string& reason) {
    const Value stopped = _command;
    _maintenance_reason = reason;
    _connected = false;
    _status = "Сервер остановлен";
    _command = _retry_command = {};
    _queued.clear();
    if (!stopped.is_null())
        _fail(stopped, {"Сервер остановлен.\n" + reason, Kind::stopped, 0, "maintenance"});
    changed.emit();
}

void social_service::_take_refusal(const server_reply& reply) {
    const std::string code = reply.error();
    const Value refused = std::exchange(_command, {});
    const bool was_acting = !refused.is_null();
    if (was_acting)
        _retry_command = {};
    _fail(refused, {error_messages::social(code), code == "slow_down" ? Kind::slow_down : Kind::refused, 0, code});
    changed.emit();
    // What was refused has often changed in the meantime. A refused look-up waits for its next turn.
    if (was_acting && code != "personal_item")
        refresh();
}

void social_service::_take_state(Value body) {
    const double now = Clock::now();
    _connected = true;
    _status = "Сеть сектора";
    _maintenance_reason.clear();
    _failures = 0;
    // The next look-up waits its time from here: whoever fights is told all that he needs with his own commands.
    _heard = _looked_up = now;
    _round_trips.push_back(static_cast<int>(rounded((now - _sent) * 1000)));
    if (_round_trips.size() > MOST_ROUND_TRIPS)
        _round_trips.pop_front();

    const Value answered = std::exchange(_command, {});
    _retry_command = {};
    const bool fits = _lay_in(body);
    if (fits || !answered.is_null()) {
        body.set("action", answered.is_null() ? Value("refresh") : answered["action"]);
        body.set("sent_text", answered["text"].text());
        response.emit(body);
    }
    changed.emit();
    _deliver_events();
    if (!fits || !_queued.empty())
        refresh();
}

// Puts what the answer tells into the snapshot, and gives its listeners `social` in the form that they read. False for
// a patch that doesn't fit: the next answer will bring everything.
bool social_service::_lay_in(Value& body) {
    if (body["social_partial"].boolean()) {
        _snapshot.merge(body["social"]);
        return true;
    }
    Value received = body["social"];
    if (body.has("social_patch")) {
        received = profile_patch::apply(_received, _revision, body["social_patch"]);
        if (received.empty()) {
            _received = {};
            _revision.clear();
            body.set("social", _snapshot);
            return false;
        }
    }
    _received = received;
    const Value revision = body["social_revision"];
    _revision = revision.is_number() ? plain(revision.real()) : revision.text();
    _snapshot = reuse(social_snapshot::shown(received, body["social_format"].whole(1)), _snapshot);
    body.set("social", _snapshot);
    return true;
}

void social_service::_deliver_events() {
    const Value events = _snapshot["events"];
    for (const Value& event : events.items()) {
        if (event["id"].whole() <= _last_event)
            continue;
        _last_event = event["id"].whole();
        event_received.emit(event);
        // A listener may have ended the session.
        if (_token.empty())
            return;
    }
}

void social_service::_keep_for_retry() {
    if (!_command.is_null())
        _retry_command = std::exchange(_command, {});
}

void social_service::_break_off() {
    _request->cancel();
    _busy = false;
    _connected = false;
}

void social_service::_lose_connection() {
    const bool was_acting = !_command.is_null();
    _keep_for_retry();
    _break_off();
    _failures++;
    _status = "Нет сигнала · повторное подключение";
    const Value lost = _retry_command["request_id"];
    // A fighter can't wait for the next round, and has no time to read of it.
    if (was_acting && is_of_duel(_retry_command)) {
        if (_failures == 1)
            refresh();
    } else if (was_acting && !only_looks(_retry_command) && std::exchange(_told_loss, lost) != lost) {
        _fail(_retry_command, {"Подтверждение не получено. Проверьте отправку: повтор не создаст копию.", Kind::lost});
    }
    changed.emit();
}

void social_service::pretend(const Value& answer) {
    _token = "token";
    _offline = false;
    _suspended = true;
    _sent = Clock::now();
    _take_state(answer);
}

void social_service::suspend_connection() {
    if (std::exchange(_suspended, true))
        return;
    _poll.stop();
    _keep_for_retry();
    _break_off();
}

void social_service::resume_connection() {
    if (!std::exchange(_suspended, false))
        return;
    _failures = 0;
    _heard = Clock::now();
    reconnect();
}

void social_service::reconnect() {
    if (_suspended || _offline || _token.empty())
        return;
    _keep_for_retry();
    _break_off();
    _poll_from_now();
}

bool social_service::lost() const {
    if (_connected)
        return false;
    if (_offline || _token.empty() || !_maintenance_reason.empty())
        return true;
    if (_failures < LOST_FAILURES || Clock::now() - _heard < LOST_SILENCE)
        return false;
    return !field_heard || field_heard() >= FIELD_SILENCE_MS;
}

int social_service::ping_ms() const {
    if (!_connected || _round_trips.empty())
        return -1;
    const int sum = std::accumulate(_round_trips.begin(), _round_trips.end(), 0);
    return static_cast<int>(rounded(static_cast<double>(sum) / static_cast<double>(_round_trips.size())));
}

int social_service::last_ping_ms() const {
    return _round_trips.empty() ? -1 : _round_trips.back();
}
