#include "Platform/Network/http_connection.h"

#include <algorithm>
#include <boost/asio/write.hpp>
#include <boost/beast/core/buffers_range.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/string.hpp>
#include <boost/beast/http/parser.hpp>
#include <optional>

#include "Platform/Core/text.h"
#include "Platform/Network/wire.h"

namespace beast = boost::beast;
namespace http = beast::http;

namespace {

constexpr size_t MOST_UNREAD = 1 << 20;
constexpr size_t PIECE = 64 << 10;
constexpr uint32_t LONGEST_HEAD = 64 << 10;

// Body bytes as they come. The library's own text body makes room for the announced length, true or not.
struct Arriving {
    using value_type = std::string;

    class reader {
    public:
        template <bool is_request, class Fields>
        reader(http::header<is_request, Fields>&, value_type& body) : _body(body) {}
        void init(const boost::optional<uint64_t>&, Error& error) { error = {}; }
        template <class Buffers>
        size_t put(const Buffers& buffers, Error& error) {
            error = {};
            for (const auto buffer : beast::buffers_range_ref(buffers))
                _body.append(static_cast<const char*>(buffer.data()), buffer.size());
            return beast::buffer_bytes(buffers);
        }
        void finish(Error& error) { error = {}; }

    private:
        value_type& _body;
    };
};

using Parser = http::response_parser<Arriving>;

bool one_line(std::string_view text) {
    return std::ranges::none_of(text, [](char c) { return c == '\r' || c == '\n' || c == '\0'; });
}

}

bool are_sound(const std::vector<std::string>& headers) {
    return std::ranges::all_of(headers, [](const std::string& line) {
        return one_line(line) && line.find(':') != line.npos && !line.starts_with(':');
    });
}

struct HttpConnection::Line {
    explicit Line(const Address& address) : wire(address) {}

    State state() const;
    void send(std::string_view method, const std::vector<std::string>& lines, std::string_view path,
              std::string_view content);
    void expect();
    void listen();
    void hear(const Error& error, size_t bytes);
    void take_in();
    void take_head();
    void end(bool well) {
        over = true;
        broken = !well;
    }

    Wire wire;
    std::string request;
    beast::flat_buffer arrived;
    std::optional<Parser> parser;
    bool listening = false;
    // Nothing more will come; or what came makes no sense.
    bool over = false;
    bool broken = false;

    bool headed = false;
    bool whole = true;
    bool stays = true;
    int status = 0;
    int64_t length = -1;
    std::vector<std::string> headers;
    std::string body;
};

HttpConnection::State HttpConnection::Line::state() const {
    if (wire.state() == Wire::State::failed)
        return State::failed;
    if (wire.state() != Wire::State::open)
        return State::opening;
    if (!whole && !broken)
        return headed ? State::answering : State::asking;
    if (!body.empty())
        return State::answering;
    if (broken)
        return State::failed;
    return over || !stays ? State::closed : State::ready;
}

void HttpConnection::Line::send(std::string_view method, const std::vector<std::string>& lines, std::string_view path,
                                std::string_view content) {
    const Address& address = wire.address();
    request = std::string(method).append(" ").append(path).append(" HTTP/1.1\r\nHost: ").append(address.host);
    if (!address.has_usual_port())
        request += ":" + std::to_string(address.port);
    for (const std::string& line : lines)
        request += "\r\n" + line;
    if (method != "GET" || !content.empty())
        request += "\r\nContent-Length: " + std::to_string(content.size());
    request.append("\r\n\r\n").append(content);

    expect();
    headed = whole = false;
    status = 0;
    length = -1;
    headers.clear();
    // A failed write needs no answer of its own: listening ends as well, perhaps with the server's reason.
    wire.use([this](auto& stream) { asio::async_write(stream, asio::buffer(request), [](const Error&, size_t) {}); });
}

void HttpConnection::Line::expect() {
    parser.emplace();
    parser->eager(true);
    // Whoever reads minds the length; "none" would refuse every body here.
    parser->body_limit(UINT64_MAX);
    parser->header_limit(LONGEST_HEAD);
}

// Also while nothing is asked: that is how a closed connection is noticed.
void HttpConnection::Line::listen() {
    if (listening || over || body.size() >= MOST_UNREAD)
        return;
    listening = true;
    wire.use([this](auto& stream) {
        stream.async_read_some(arrived.prepare(PIECE), [this](const Error& error, size_t bytes) {
            listening = false;
            hear(error, bytes);
        });
    });
}

void HttpConnection::Line::hear(const Error& error, size_t bytes) {
    arrived.commit(bytes);
    if (arrived.size() > 0)
        take_in();
    if (over)
        return;
    if (!error)
        return listen();

    // Some answers last until the connection ends: only an orderly end will do.
    Error unfinished;
    if (!whole && headed && error == asio::error::eof)
        parser->put_eof(unfinished);
    whole = whole || (headed && error == asio::error::eof && !unfinished);
    end(whole);
}

void HttpConnection::Line::take_in() {
    while (!whole && arrived.size() > 0) {
        Error error;
        const size_t used = parser->put(arrived.data(), error);
        arrived.consume(used);
        if (parser->is_header_done() && !headed)
            take_head();
        if (error && error != http::error::need_more)
            return end(false);
        if (headed) {
            body += parser->get().body();
            parser->get().body().clear();
            whole = parser->is_done();
        }
        if (error)
            break;
    }
    // Bytes that nobody asked for would be taken for the next answer.
    if (whole && arrived.size() > 0)
        stays = false;
}

void HttpConnection::Line::take_head() {
    const auto& head = parser->get();
    // "Continue" and its like only announce the answer.
    if (head.result_int() < 200)
        return expect();
    headed = true;
    status = static_cast<int>(head.result_int());
    stays = head.keep_alive();
    if (const auto announced = parser->content_length())
        length = static_cast<int64_t>(std::min<uint64_t>(*announced, INT64_MAX));
    for (const auto& field : head)
        headers.push_back(std::string(field.name_string()) + ": " + std::string(field.value()));
}

HttpConnection::HttpConnection() = default;
HttpConnection::~HttpConnection() = default;

void HttpConnection::open(const Address& address) {
    _line = std::make_unique<Line>(address);
}

void HttpConnection::close() {
    _line.reset();
}

HttpConnection::State HttpConnection::poll() {
    if (_line && _line->wire.poll() == Wire::State::open)
        _line->listen();
    return state();
}

HttpConnection::State HttpConnection::state() const {
    return _line ? _line->state() : State::closed;
}

bool HttpConnection::untrusted() const {
    return _line && _line->wire.untrusted();
}

bool HttpConnection::ask(std::string_view method, std::string_view path, const std::vector<std::string>& headers,
                         std::string_view body) {
    if (state() != State::ready || !one_line(method) || !one_line(path) || !are_sound(headers))
        return false;
    _line->send(method, headers, path, body);
    return true;
}

bool HttpConnection::answered() const {
    return _line && _line->headed;
}

int HttpConnection::status() const {
    return _line ? _line->status : 0;
}

const std::vector<std::string>& HttpConnection::headers() const {
    static const std::vector<std::string> none;
    return _line ? _line->headers : none;
}

int64_t HttpConnection::length() const {
    return _line ? _line->length : -1;
}

std::string HttpConnection::read() {
    return _line ? std::exchange(_line->body, {}) : std::string();
}

std::vector<std::string> header_values(const std::vector<std::string>& headers, std::string_view name) {
    std::vector<std::string> values;
    for (const std::string_view line : headers) {
        const size_t colon = line.find(':');
        const std::string_view its = text::trim(line.substr(0, std::min(colon, line.size())));
        if (colon != line.npos && boost::beast::iequals({its.data(), its.size()}, {name.data(), name.size()}))
            values.emplace_back(text::trim(line.substr(colon + 1)));
    }
    return values;
}

std::string header_value(const std::vector<std::string>& headers, std::string_view name) {
    const auto values = header_values(headers, name);
    return values.size() == 1 ? values.front() : std::string();
}
