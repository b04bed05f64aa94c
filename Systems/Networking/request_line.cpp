#include "Systems/Networking/request_line.h"

#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Systems/Networking/realtime_channel.h"

void request_line::assemble() {
    _request = add<HttpRequest>();
    _request->done.connect(this, [this](const HttpAnswer& answer) { _take(server_reply::read(answer)); });
    _stream = add<realtime_channel>();
    _stream->completed.connect(this, &request_line::_take);
}

void request_line::_take(const server_reply& reply) {
    if (now.in_field)
        timing.note_answer(reply.arrived(), !reply.unanswered());
    if (!reply.arrived() && reply.headers.empty())
        _request->drop_idle();
    _note_offer(reply);
    answered.emit(reply);
}

// Answers over HTTP tell whether the server has a field stream. Errors may come from somebody before it.
void request_line::_note_offer(const server_reply& reply) {
    const std::string offer = header_value(reply.headers, "X-Tverdyn-Stream");
    if (!reply.arrived() || reply.headers.empty() || (reply.status >= 300 && offer.empty()))
        return;
    const bool was_offered = std::exchange(_stream_offered, offer == "1");
    if (!_stream_offered)
        _stream->stop();
    else if (!was_offered)
        _stream->reset_backoff();
}

void request_line::begin(const request_stage& stage, int number, int edition) {
    now = {};
    now.stage = &stage;
    now.number = number;
    now.edition = edition;
    now.sent = Clock::now();
}

bool request_line::send(const std::string& url, std::vector<std::string> headers, const Value& body) {
    _request->time_limit = now.in_field ? FIELD_HARD_DEADLINE : time_limit;
    if (body.is_null())
        return _request->start(url, std::move(headers)) == HttpRequest::Started::yes;
    headers.push_back("Content-Type: application/json");
    return _request->start(url, std::move(headers), "POST", json::write(body)) == HttpRequest::Started::yes;
}

void request_line::open_stream(std::string_view address, std::string_view token) {
    if (_stream_offered)
        _stream->connect_to_server(address, token);
}

bool request_line::stream(std::string_view action, std::string_view revision) {
    now.waits_for_stream = _stream->connecting();
    if (now.waits_for_stream)
        return true;
    _stream->timeout = FIELD_HARD_DEADLINE;
    _stream->soft_timeout = FIELD_DEADLINE;
    return _stream->request(action, now.body["payload"], revision);
}

std::optional<request_line::Command> request_line::cut(bool keep_stream) {
    _request->cancel();
    timing.forget_request();
    if (!keep_stream || _stream->pending())
        stop_stream();
    return take_held();
}

void request_line::stop_stream() {
    _stream_offered = false;
    _stream->stop();
}

bool request_line::is_streaming() const {
    return _stream->pending();
}

std::optional<request_line::Command> request_line::hold(Command command) {
    _held_since = Clock::now();
    return std::exchange(_held, std::move(command));
}

std::optional<request_line::Command> request_line::take_overdue() {
    if (!_held || Clock::now() - _held_since <= LONGEST_WAIT_MS / 1000.0)
        return {};
    return take_held();
}
