#include "Platform/Network/web_socket.h"

#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <chrono>
#include <deque>

#include "Platform/Core/text.h"
#include "Platform/Network/http_connection.h"
#include "Platform/Network/wire.h"

namespace beast = boost::beast;
namespace websocket = beast::websocket;

namespace {

constexpr auto LONGEST_HANDSHAKE = std::chrono::seconds(10);
constexpr auto LONGEST_GOODBYE = std::chrono::seconds(3);

}

struct WebSocket::Line {
    Line(const Address& address, const std::vector<std::string>& lines, const Limits& its)
        : limits(its), headers(lines), wire(address) {}

    // Calls the function with the socket that is in use.
    template <class Function>
    void use(Function function) {
        if (secure)
            function(*secure);
        else if (plain)
            function(*plain);
    }

    void begin();
    void listen();
    void send();

    const Limits limits;
    const std::vector<std::string> headers;
    State state = State::connecting;
    std::chrono::steady_clock::time_point closing_since;

    Wire wire;
    std::optional<websocket::stream<Tcp::socket&>> plain;
    std::optional<websocket::stream<Secure&>> secure;

    beast::flat_buffer arriving;
    bool listening = false;
    std::deque<SocketMessage> arrived;
    std::deque<SocketMessage> leaving;
};

void WebSocket::Line::begin() {
    wire.use([this](auto& stream) {
        if constexpr (std::is_same_v<decltype(stream), Secure&>)
            secure.emplace(stream);
        else
            plain.emplace(stream);
    });
    const Address& address = wire.address();
    const std::string host =
        address.has_usual_port() ? address.host : address.host + ":" + std::to_string(address.port);
    use([&](auto& socket) {
        websocket::stream_base::timeout timeout;
        timeout.handshake_timeout = LONGEST_HANDSHAKE;
        // The library pings at half of it.
        timeout.idle_timeout = std::chrono::milliseconds(static_cast<int64_t>(limits.ping_every * 2000));
        timeout.keep_alive_pings = true;
        socket.set_option(timeout);
        socket.read_message_max(limits.incoming);
        socket.set_option(websocket::stream_base::decorator([this](websocket::request_type& request) {
            for (const std::string& line : headers) {
                const size_t colon = line.find(':');
                request.insert(line.substr(0, colon), std::string(text::trim(line.substr(colon + 1))));
            }
        }));
        // After its goodbye a server says nothing more, even if it leaves the connection open.
        socket.control_callback([this](websocket::frame_type kind, beast::string_view) {
            if (kind == websocket::frame_type::close)
                state = State::closed;
        });
        socket.async_handshake(host, address.path,
                               [this](const Error& error) { state = error ? State::closed : State::open; });
    });
}

void WebSocket::Line::listen() {
    if (listening || state == State::closed || arrived.size() >= limits.queued)
        return;
    listening = true;
    use([this](auto& socket) {
        socket.async_read(arriving, [this, &socket](const Error& error, size_t) {
            listening = false;
            if (error) {
                state = State::closed;
                return;
            }
            arrived.push_back({beast::buffers_to_string(arriving.data()), socket.got_text()});
            arriving.clear();
            listen();
        });
    });
}

void WebSocket::Line::send() {
    use([this](auto& socket) {
        socket.text(leaving.front().text);
        socket.async_write(asio::buffer(leaving.front().content), [this](const Error& error, size_t) {
            leaving.pop_front();
            if (error)
                state = State::closed;
            else if (!leaving.empty())
                send();
        });
    });
}

WebSocket::WebSocket() = default;
WebSocket::~WebSocket() = default;

bool WebSocket::open(std::string_view address, const std::vector<std::string>& headers, const Limits& limits) {
    _line.reset();
    if (!address.starts_with("ws"))
        return false;
    const auto parsed = Address::read("http" + std::string(address.substr(2)));
    if (!parsed || !are_sound(headers))
        return false;
    _line = std::make_unique<Line>(*parsed, headers, limits);
    return true;
}

WebSocket::State WebSocket::poll() {
    if (!_line)
        return State::closed;
    Line& line = *_line;
    const bool was_open = line.wire.state() == Wire::State::open;
    const Wire::State wire = line.wire.poll();
    if (wire == Wire::State::failed)
        line.state = State::closed;
    else if (wire == Wire::State::open && !was_open)
        line.begin();
    if (line.state == State::open || line.state == State::closing)
        line.listen();
    if (line.state == State::closing && std::chrono::steady_clock::now() - line.closing_since > LONGEST_GOODBYE)
        line.state = State::closed;
    return line.state;
}

WebSocket::State WebSocket::state() const {
    return _line ? _line->state : State::closed;
}

bool WebSocket::send(SocketMessage message) {
    if (state() != State::open || message.content.size() > _line->limits.outgoing ||
        _line->leaving.size() >= _line->limits.queued)
        return false;
    _line->leaving.push_back(std::move(message));
    if (_line->leaving.size() == 1)
        _line->send();
    return true;
}

std::optional<SocketMessage> WebSocket::receive() {
    if (!_line || _line->arrived.empty())
        return {};
    SocketMessage message = std::move(_line->arrived.front());
    _line->arrived.pop_front();
    return message;
}

void WebSocket::close() {
    if (state() == State::connecting)
        _line.reset();
    if (state() != State::open)
        return;
    _line->state = State::closing;
    _line->closing_since = std::chrono::steady_clock::now();
    _line->use([this](auto& socket) {
        socket.async_close(websocket::close_code::normal,
                           [line = _line.get()](const Error&) { line->state = State::closed; });
    });
}
