#include "Platform/Network/http_server.h"

#include <sys/resource.h>

#include <algorithm>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/string_body.hpp>
#include <boost/beast/http/write.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <charconv>
#include <chrono>
#include <deque>
#include <fstream>
#include <map>
#include <optional>
#include <set>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Files/user_files.h"
#include "Platform/Network/http_connection.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using Request = http::request<http::string_body>;

namespace {

std::vector<std::string> lines(const Request& request) {
    std::vector<std::string> headers;
    for (const auto& field : request)
        headers.push_back(std::string(field.name_string()) + ": " + std::string(field.value()));
    return headers;
}

// Takes the body along.
HttpCall call_from(Request& request, const std::string& from) {
    HttpCall call;
    const std::string_view target(request.target().data(), request.target().size());
    const size_t question = std::min(target.find('?'), target.size());
    call.method = std::string(request.method_string());
    call.path = target.substr(0, question);
    call.query = target.substr(std::min(question + 1, target.size()));
    call.headers = lines(request);
    call.body = std::move(request.body());
    call.from = from;
    call.socket = websocket::is_upgrade(request);
    return call;
}

constexpr int64_t FILE_PIECE = 256 << 10;

// Bytes of a file, from the first to before the last.
struct Stretch {
    int64_t from = 0;
    int64_t to = 0;
};

// What "bytes=100-" or "bytes=100-199" wants. Nothing for any other range: then the whole file is an answer, too.
std::optional<Stretch> read_range(std::string_view range, int64_t size) {
    constexpr std::string_view UNIT = "bytes=";
    if (!range.starts_with(UNIT))
        return {};
    range.remove_prefix(UNIT.size());
    const char* const end = range.data() + range.size();
    Stretch wanted{0, size};
    const auto first = std::from_chars(range.data(), end, wanted.from);
    if (first.ec != std::errc() || wanted.from < 0 || first.ptr == end || *first.ptr != '-')
        return {};
    if (first.ptr + 1 == end)
        return wanted;
    int64_t last = 0;
    const auto second = std::from_chars(first.ptr + 1, end, last);
    if (second.ec != std::errc() || second.ptr != end || last < wanted.from)
        return {};
    wanted.to = std::min(last, size - 1) + 1;
    return wanted;
}

std::chrono::milliseconds span(double seconds) {
    return std::chrono::milliseconds(static_cast<int64_t>(seconds * 1000));
}

// Every connection counts as an open file, and a program may usually have only 1024 unless it asks for more. Some are
// left for whatever else it opens.
size_t most_connections() {
    constexpr rlim_t OTHERS = 100;
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0)
        return OTHERS;
    const rlimit all{files.rlim_max, files.rlim_max};
    if (setrlimit(RLIMIT_NOFILE, &all) == 0)
        files = all;
    return files.rlim_cur > 2 * OTHERS ? files.rlim_cur - OTHERS : files.rlim_cur / 2;
}

// How many connections of whatever kind each address has. Open sockets outlive their visitors, and sometimes the house.
struct Places {
    // Free again when the last copy is gone.
    using Place = std::shared_ptr<void>;
    static Place take(const std::shared_ptr<Places>& all, const std::string& from) {
        all->taken++;
        all->by_address[from]++;
        return {nullptr, [all, from](void*) {
                    all->taken--;
                    if (--all->by_address[from] == 0)
                        all->by_address.erase(from);
                }};
    }
    size_t of(const std::string& from) const {
        const auto found = by_address.find(from);
        return found == by_address.end() ? 0 : found->second;
    }

    size_t taken = 0;
    std::map<std::string, size_t> by_address;
};

// Kept alive by its own reads and writes.
class Socket : public ServerSocket, public std::enable_shared_from_this<Socket> {
public:
    explicit Socket(beast::tcp_stream stream) : _socket(std::move(stream)) {}

    void accept(const Request& request, size_t largest) {
        _socket.set_option(websocket::stream_base::timeout::suggested(beast::role_type::server));
        _socket.read_message_max(largest);
        _socket.async_accept(request, [self = shared_from_this()](const Error& error) {
            if (error)
                return self->_end();
            self->_open = true;
            self->_listen();
            self->_send();
        });
    }

    void send(SocketMessage message) override {
        if (_ended || _closing)
            return;
        _leaving.push_back(std::move(message));
        if (_open && _leaving.size() == 1)
            _send();
    }

    void cut() override { beast::get_lowest_layer(_socket).close(); }

    void close() override {
        if (!std::exchange(_closing, true) && _open && _leaving.empty())
            _send();
    }

    Places::Place place;

private:
    static constexpr size_t MOST_WAITING = 16;

    void _listen() {
        _socket.async_read(_arriving, [self = shared_from_this()](const Error& error, size_t) {
            if (error)
                return self->_end();
            SocketMessage message{beast::buffers_to_string(self->_arriving.data()), self->_socket.got_text()};
            self->_arriving.clear();
            if (self->on_message)
                self->on_message(std::move(message));
            // Whoever doesn't read his answers gets no more of them: they would fill the memory.
            if (self->_leaving.size() < MOST_WAITING)
                self->_listen();
            else
                self->_is_deaf = true;
        });
    }

    // The next message, or after the last the goodbye that was asked for.
    void _send() {
        if (_leaving.empty()) {
            if (_closing)
                _socket.async_close(websocket::close_code::normal,
                                    [self = shared_from_this()](const Error&) { self->_end(); });
            return;
        }
        _socket.text(_leaving.front().text);
        _socket.async_write(asio::buffer(_leaving.front().content),
                            [self = shared_from_this()](const Error& error, size_t) {
                                self->_leaving.pop_front();
                                if (error)
                                    return self->_end();
                                self->_send();
                                if (self->_leaving.size() < MOST_WAITING && std::exchange(self->_is_deaf, false))
                                    self->_listen();
                            });
    }

    void _end() {
        if (std::exchange(_ended, true))
            return;
        on_message = nullptr;
        if (const auto tell = std::exchange(on_close, nullptr))
            tell();
    }

    websocket::stream<beast::tcp_stream> _socket;
    beast::flat_buffer _arriving;
    std::deque<SocketMessage> _leaving;
    bool _open = false;
    bool _closing = false;
    bool _is_deaf = false;
    bool _ended = false;
};

}

// One connection, which serves one request at a time.
class HttpServer::Visitor : public std::enable_shared_from_this<Visitor> {
public:
    Visitor(House& house, Tcp::socket socket);

    void enter();
    void read();
    void send(int status, std::string body, const std::vector<std::string>& headers);
    void send_file(const std::string& path);
    std::shared_ptr<ServerSocket> accept();
    void leave();
    const std::string& from() const { return _from; }
    // Whether he is being served, or has been: being refused is nothing that one comes for.
    bool is_guest() const { return _is_asking || _was_served; }

private:
    void _begin_answer(int status, const std::vector<std::string>& headers);
    void _send_answer();
    void _go_on(const Error& error);
    void _read_piece();

    House& _house;
    beast::tcp_stream _stream;
    std::string _from;
    bool _is_asking = false;
    bool _was_served = false;
    Places::Place _place;
    beast::flat_buffer _arriving;
    std::optional<http::request_parser<http::string_body>> _parser;
    http::response<http::string_body> _response;
    // What is being sent, and how much of it is still to be read.
    std::ifstream _file;
    int64_t _left = 0;
};

struct HttpServer::House {
    House(Handler its, const Limits& most) : handler(std::move(its)), limits(most) {}
    void welcome();
    void after(double seconds, std::function<void()> function);
    bool make_room();

    const Handler handler;
    Limits limits;
    asio::io_context context{1};
    Tcp::acceptor acceptor{context};
    // Also those that wait for an answer and have nothing going on.
    std::set<std::shared_ptr<Visitor>> visitors;
    // Who was asked last whether he came with a crowd.
    std::shared_ptr<Visitor> asked;
    const std::shared_ptr<Places> places = std::make_shared<Places>();
};

// Knows its visitor only as long as the server does.
struct HttpReply::Place {
    explicit Place(std::weak_ptr<HttpServer::Visitor> whose) : visitor(std::move(whose)) {}
    ~Place() {
        if (const auto waiting = take())
            waiting->leave();
    }
    std::shared_ptr<HttpServer::Visitor> take() { return std::exchange(visitor, {}).lock(); }

    std::weak_ptr<HttpServer::Visitor> visitor;
};

// Of a full house somebody leaves who came with a crowd, or has never been served: a few who call from many addresses
// keep nobody out.
bool HttpServer::House::make_room() {
    constexpr size_t CROWD = 16;
    constexpr int TRIES = 5;
    for (int i = 0; i < TRIES && !visitors.empty(); i++) {
        const auto next = visitors.upper_bound(asked);
        asked = next == visitors.end() ? *visitors.begin() : *next;
        if (places->of(asked->from()) > CROWD || !asked->is_guest()) {
            asked->leave();
            return true;
        }
    }
    return false;
}

// All who stand at the door at once: one by one each would wait until everybody inside has been served once more.
void HttpServer::House::welcome() {
    acceptor.async_wait(Tcp::acceptor::wait_read, [this](Error error) {
        if (error)
            return;
        // However many knock, those inside are served in between.
        constexpr int AT_ONCE = 300;
        for (int i = 0; i < AT_ONCE; i++) {
            Tcp::socket socket = acceptor.accept(context, error);
            if (error)
                break;
            const auto visitor = std::make_shared<Visitor>(*this, std::move(socket));
            if (places->of(visitor->from()) < limits.from_one_address &&
                (places->taken < limits.connections || make_room()))
                visitor->enter();
        }
        if (!error || error == asio::error::would_block)
            return welcome();
        // No more can be opened: asking again at once would only burn time.
        after(0.1, [this] { welcome(); });
    });
}

void HttpServer::House::after(double seconds, std::function<void()> function) {
    // Behind all that has come in already.
    if (seconds <= 0)
        return asio::post(context, std::move(function));
    const auto timer = std::make_shared<asio::steady_timer>(context, span(seconds));
    timer->async_wait([timer, function = std::move(function)](const Error& error) {
        if (!error)
            function();
    });
}

HttpServer::Visitor::Visitor(House& house, Tcp::socket socket) : _house(house), _stream(std::move(socket)) {
    Error ignored;
    _stream.socket().set_option(Tcp::no_delay(true), ignored);
    _from = _stream.socket().remote_endpoint(ignored).address().to_string();
}

void HttpServer::Visitor::enter() {
    _place = Places::take(_house.places, _from);
    _house.visitors.insert(shared_from_this());
    read();
}

void HttpServer::Visitor::read() {
    _is_asking = false;
    _parser.emplace();
    _parser->body_limit(_house.limits.body);
    _stream.expires_after(span(_house.limits.idle));
    http::async_read(_stream, _arriving, *_parser, [self = shared_from_this()](const Error& error, size_t) {
        if (error)
            return self->leave();
        self->_stream.expires_never();
        self->_is_asking = true;
        self->_house.handler(call_from(self->_parser->get(), self->_from),
                             HttpReply(std::make_shared<HttpReply::Place>(self)));
    });
}

void HttpServer::Visitor::send(int status, std::string body, const std::vector<std::string>& headers) {
    _begin_answer(status, headers);
    _response.body() = std::move(body);
    _response.prepare_payload();
    _send_answer();
}

void HttpServer::Visitor::send_file(const std::string& path) {
    const int64_t size = user_files::size(path);
    _file = std::ifstream(user_files::place(path), std::ios::binary);
    if (size < 0 || !_file)
        return send(404, {}, {});
    const std::optional<Stretch> range = read_range(header_value(lines(_parser->get()), "Range"), size);
    if (range && range->from >= size)
        return send(416, {}, {worded("Content-Range: bytes */%d", size)});
    const Stretch sent = range.value_or(Stretch{0, size});
    std::vector<std::string> headers = {"Content-Type: application/octet-stream", "Accept-Ranges: bytes"};
    if (range)
        headers.push_back(worded("Content-Range: bytes %d-%d/%d", sent.from, sent.to - 1, size));
    _begin_answer(range ? 206 : 200, headers);
    _file.seekg(sent.from);
    _left = sent.to - sent.from;
    _response.content_length(static_cast<uint64_t>(_left));
    _read_piece();
    _send_answer();
}

void HttpServer::Visitor::_begin_answer(int status, const std::vector<std::string>& headers) {
    _response = {static_cast<http::status>(status), 11};
    _response.keep_alive(_parser->keep_alive());
    _was_served |= status < 400;
    for (const std::string& line : headers) {
        const size_t colon = std::min(line.find(':'), line.size() - 1);
        _response.insert(line.substr(0, colon), std::string(text::trim(line.substr(colon + 1))));
    }
}

void HttpServer::Visitor::_send_answer() {
    _stream.expires_after(span(_house.limits.idle));
    http::async_write(_stream, _response,
                      [self = shared_from_this()](const Error& error, size_t) { self->_go_on(error); });
}

void HttpServer::Visitor::_read_piece() {
    std::string& piece = _response.body();
    piece.resize(static_cast<size_t>(std::min(_left, FILE_PIECE)));
    _file.read(piece.data(), static_cast<std::streamsize>(piece.size()));
    piece.resize(static_cast<size_t>(_file.gcount()));
    _left -= _file.gcount();
}

// With the rest of a file, or with the next request.
void HttpServer::Visitor::_go_on(const Error& error) {
    if (error)
        return leave();
    if (_left == 0)
        return _response.keep_alive() ? read() : leave();
    _read_piece();
    // It has become shorter than was promised.
    if (_response.body().empty())
        return leave();
    _stream.expires_after(span(_house.limits.idle));
    asio::async_write(_stream, asio::buffer(_response.body()),
                      [self = shared_from_this()](const Error& error, size_t) { self->_go_on(error); });
}

std::shared_ptr<ServerSocket> HttpServer::Visitor::accept() {
    const auto socket = std::make_shared<Socket>(std::move(_stream));
    socket->place = std::move(_place);
    socket->accept(_parser->get(), _house.limits.body);
    _house.visitors.erase(shared_from_this());
    return socket;
}

void HttpServer::Visitor::leave() {
    _stream.close();
    _place.reset();
    _house.visitors.erase(shared_from_this());
}

void HttpReply::send(int status, std::string body, std::vector<std::string> headers) const {
    if (const auto visitor = _place->take())
        visitor->send(status, std::move(body), headers);
}

void HttpReply::send_file(const std::string& path) const {
    if (const auto visitor = _place->take())
        visitor->send_file(path);
}

std::shared_ptr<ServerSocket> HttpReply::accept() const {
    const auto visitor = _place->take();
    return visitor ? visitor->accept() : nullptr;
}

void HttpReply::cut() const {
    if (const auto visitor = _place->take())
        visitor->leave();
}

HttpServer::HttpServer(Handler handler, const Limits& limits)
    : _house(std::make_unique<House>(std::move(handler), limits)) {}

HttpServer::~HttpServer() = default;

bool HttpServer::listen(const std::string& address, int port) {
    Limits& limits = _house->limits;
    limits.connections = std::min(limits.connections, most_connections());
    limits.from_one_address = std::min(limits.from_one_address, (limits.connections + 1) / 2);
    Error error;
    const Tcp::endpoint place(asio::ip::make_address(address, error), static_cast<unsigned short>(port));
    Tcp::acceptor& acceptor = _house->acceptor;
    if (!error)
        acceptor.open(place.protocol(), error);
    if (!error)
        acceptor.set_option(Tcp::acceptor::reuse_address(true), error);
    if (!error)
        acceptor.bind(place, error);
    if (!error)
        acceptor.listen(asio::socket_base::max_listen_connections, error);
    if (!error)
        acceptor.non_blocking(true, error);
    if (!error)
        _house->welcome();
    return !error;
}

int HttpServer::port() const {
    Error ignored;
    return _house->acceptor.local_endpoint(ignored).port();
}

void HttpServer::run() {
    _house->context.run();
}

void HttpServer::stop() {
    _house->context.stop();
}

void HttpServer::poll() {
    _house->context.restart();
    _house->context.poll();
}

void HttpServer::after(double seconds, std::function<void()> function) {
    _house->after(seconds, std::move(function));
}
