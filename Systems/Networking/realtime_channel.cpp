#include "Systems/Networking/realtime_channel.h"

#include <algorithm>

#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Files/encoding.h"
#include "Platform/Scene/tree.h"

namespace {

using enum TransportResult;

constexpr size_t LONGEST_FRAME = 524800;
// The largest whole number that every side can write.
constexpr int64_t MOST = 9007199254740991;
constexpr int FRAMES_AT_ONCE = 4;
// Seconds.
constexpr double WORTH_WAITING = 1;
constexpr double LONGEST_OPENING = 6;
constexpr double HEALTHY = 2;
constexpr double FIRST_DELAY = 1;
constexpr double LONGEST_DELAY = 30;

server_reply failure(TransportResult result) {
    return {result, 0, {}, {}};
}

}

void realtime_channel::enter() {
    tree().answers.connect(this, &realtime_channel::_go_on);
}

void realtime_channel::leave() {
    tree().answers.cut(this);
    stop();
}

void realtime_channel::connect_to_server(std::string_view base_url, std::string_view token) {
    if (base_url != _base_url || token != _token) {
        stop();
        _base_url = base_url;
        _token = token;
        reset_backoff();
    }
    if (_socket || _token.empty() || Clock::now() < _retry_at)
        return;
    _started = Clock::now();
    _socket = _open_socket();
    if (!_socket)
        _disconnect();
}

std::unique_ptr<WebSocket> realtime_channel::_open_socket() const {
    auto socket = std::make_unique<WebSocket>();
    // "http://…" becomes "ws://…", and "https://…" "wss://…".
    const std::string address = "ws" + _base_url.substr(std::min<size_t>(4, _base_url.size())) + "/v1/stream";
    const bool begun = socket->open(address, {bearer_header(_token), "X-Tverdyn-Stream-Encoding: gzip"});
    return begun ? std::move(socket) : nullptr;
}

bool realtime_channel::connecting() const {
    return _socket && _socket->state() == WebSocket::State::connecting && Clock::now() - _started <= WORTH_WAITING;
}

bool realtime_channel::request(std::string_view action, const Value& payload, std::string_view revision) {
    if (_pending || !_socket || _socket->state() != WebSocket::State::open)
        return false;
    const Value frame = Value::record({{"id", ++_sequence},
                                       {"action", action},
                                       {"payload", payload.is_record() ? payload : Value::record()},
                                       {"revision", revision}});
    if (!_socket->send({json::write(frame)}))
        return false;
    _pending = true;
    _spare_tried = false;
    _started = Clock::now();
    return true;
}

void realtime_channel::stop() {
    _pending = false;
    _socket.reset();
    _spare.reset();
    _opened.reset();
    _base_url.clear();
    _token.clear();
}

void realtime_channel::reset_backoff() {
    _retry_at = 0;
    _delay = FIRST_DELAY;
}

void realtime_channel::_go_on() {
    if (!_socket)
        return;
    const double now = Clock::now();
    switch (_socket->poll()) {
        case WebSocket::State::closed:
            _read_frames();
            if (_socket)
                _disconnect();
            return;
        case WebSocket::State::connecting:
            if (now - _started > LONGEST_OPENING)
                _disconnect();
            return;
        case WebSocket::State::closing:
            break;
        case WebSocket::State::open:
            _opened = _opened.value_or(now);
            _delay = FIRST_DELAY;
    }
    if (_pending && now - _started > timeout)
        return _disconnect(timed_out);
    if (!_watch_spare())
        _read_frames();
}

void realtime_channel::_read_frames() {
    for (int i = 0; i < FRAMES_AT_ONCE && _socket; i++) {
        const auto message = _socket->receive();
        if (!message)
            return;
        _take(*message);
    }
}

// A slow answer is often one that got lost with its socket: the next request goes out on a fresh one.
bool realtime_channel::_watch_spare() {
    if (_pending && soft_timeout > 0 && !_spare_tried && Clock::now() - _started > soft_timeout) {
        _spare_tried = true;
        _spare = _open_socket();
    }
    if (!_spare)
        return false;
    const auto state = _spare->poll();
    if (!_pending || state == WebSocket::State::closed)
        _spare.reset();
    if (!_spare || state != WebSocket::State::open)
        return false;
    _socket = std::move(_spare);
    _opened = Clock::now();
    _pending = false;
    completed.emit(failure(timed_out));
    return true;
}

void realtime_channel::_take(const SocketMessage& message) {
    if (message.content.size() > LONGEST_FRAME)
        return _disconnect(too_large);
    std::string text = message.content;
    if (!message.text) {
        Unpacked unpacked = gunzip(message.content, LONGEST_FRAME);
        if (unpacked.result != Unpacked::Result::ok)
            return _disconnect(unpacked.result == Unpacked::Result::too_large ? too_large : bad_encoding);
        text = std::move(unpacked.bytes);
    }
    const Value frame = json::read(text).value_or(Value());
    const Value id = frame["id"];
    const Value status = frame["status"];
    // A frame that nobody asked for means that the two sides have lost each other.
    if (!_pending || !id.is_whole(1, MOST) || id != _sequence || !status.is_whole(100, 599) ||
        !frame["body"].is_record())
        return _disconnect();
    _pending = false;
    completed.emit({ok, static_cast<int>(status.whole()), {}, frame["body"]});
}

void realtime_channel::_disconnect(TransportResult result) {
    const double now = Clock::now();
    const bool was_pending = std::exchange(_pending, false);
    _socket.reset();
    _spare.reset();
    if (_opened && now - *_opened >= HEALTHY) {
        _retry_at = now;
    } else {
        _retry_at = now + _delay;
        _delay = std::min(_delay * 2, LONGEST_DELAY);
    }
    _opened.reset();
    if (was_pending)
        completed.emit(failure(result));
}
