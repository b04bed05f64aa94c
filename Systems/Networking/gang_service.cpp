#include "Systems/Networking/gang_service.h"

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/error_messages.h"

using Kind = request_failure::Kind;

namespace {

// Seconds.
constexpr double POLL_SECONDS = 2.5;
constexpr double READING_LIMIT = 10;
constexpr double SENDING_LIMIT = 12;
constexpr int64_t LONGEST_ANSWER = 2 << 20;

}

void gang_service::assemble() {
    join_group(GROUP);
    _reading = add<HttpRequest>();
    _reading->time_limit = READING_LIMIT;
    _reading->done.connect(this, [this](const HttpAnswer& answer) { _take_state(server_reply::read(answer)); });
    _sending = add<HttpRequest>();
    _sending->time_limit = SENDING_LIMIT;
    _sending->body_limit = LONGEST_ANSWER;
    _sending->done.connect(this, [this](const HttpAnswer& answer) { _take_answer(server_reply::read(answer)); });
    every(POLL_SECONDS, [this] { _tick(); });
}

bool gang_service::_may_talk() const {
    return auth && !auth->token().empty() && !auth->suspended();
}

// An action whose answer was lost is sent until it is answered, whether anybody looks at the gang or not.
void gang_service::_tick() {
    if (_may_talk())
        retry();
    refresh();
}

void gang_service::refresh() {
    if (!_may_talk() || !(window_open || vault_open || hud_open))
        return;
    const std::string query = window_open || vault_open ? worded("vault=%d&after=0", vault_open ? 1 : 0) : "hud=1";
    _reading->start(auth->base_url() + "/v1/gang?" + query, {bearer_header(auth->token())});
}

void gang_service::_take_state(const server_reply& reply) {
    if (!reply.good())
        return;
    Value state = reply.body;
    const bool only_hud = hud_open && !window_open && !vault_open;
    if (only_hud && state["gang"].is_null() && !_snapshot["gang"].is_null())
        state.set("gang", _snapshot["gang"]);
    _publish(state);
}

void gang_service::act(std::string_view action, const Value& payload) {
    if (!_may_talk())
        return failed.emit({"Нет связи с сервером.", Kind::not_sent});
    if (!_command.is_null()) {
        retry();
        return failed.emit({"Дождитесь ответа на прошлую команду.", Kind::not_sent});
    }
    _command = Value::record({{"action", action},
                              {"payload", payload.is_record() ? payload : Value::record()},
                              {"request_id", random_hex(16)}});
    retry();
}

void gang_service::retry() {
    if (_command.is_null() || _sending->active())
        return;
    const auto started = _sending->start(auth->base_url() + "/v1/gang/action",
                                         {bearer_header(auth->token()), "Content-Type: application/json"}, "POST",
                                         json::write(_command));
    if (started != HttpRequest::Started::yes)
        failed.emit({"Нет связи с сервером. Повторите: дважды команда не выполнится.", Kind::not_sent});
}

void gang_service::_take_answer(const server_reply& reply) {
    if (reply.unanswered())
        return failed.emit({"Ответ не получен. Повторите: дважды команда не выполнится.", Kind::lost});
    const std::string action = std::exchange(_command, {})["action"].text();
    if (!reply.good())
        return failed.emit({error_messages::gang(reply.error()), Kind::refused, 0, reply.error()});
    Value state = reply.body;
    const Value profile = state["profile"];
    state.remove("profile");
    if (!profile.is_null())
        auth->accept_profile(profile);
    _publish(state);
    done.emit(action);
}

void gang_service::pretend(const Value& state) {
    _publish(state);
}

void gang_service::_publish(const Value& state) {
    _snapshot = reuse(state, _snapshot);
    updated.emit(_snapshot);
}

void gang_service::stop() {
    _reading->cancel();
    _sending->cancel();
    _command = {};
    _snapshot = Value::record();
}
