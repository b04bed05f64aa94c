#include "Platform/Network/http_request.h"

#include "Platform/Core/clock.h"
#include "Platform/Core/text.h"
#include "Platform/Files/encoding.h"
#include "Platform/Scene/tree.h"

namespace {

using enum TransportResult;

// Servers close connections that have been silent for long, just when the next request is on its way.
constexpr double LONGEST_IDLE = 25;

}

HttpRequest::Started HttpRequest::start(std::string_view address, std::vector<std::string> headers,
                                        std::string_view method, std::string body) {
    if (_active)
        return Started::busy;
    const auto parsed = Address::read(address);
    if (!parsed)
        return Started::bad_address;

    const bool fresh = Clock::now() - _idle_since <= LONGEST_IDLE;
    if (_origin != parsed->origin() || !fresh || _connection.poll() != HttpConnection::State::ready)
        _connection.open(*parsed);
    _origin = parsed->origin();

    _method = method;
    _path = parsed->path;
    _headers = std::move(headers);
    if (takes_gzip && file.empty())
        _headers.push_back("Accept-Encoding: gzip");
    _body = std::move(body);
    _result = {};
    _received = 0;
    _sent = false;
    _active = true;
    _started = _heard = Clock::now();
    return Started::yes;
}

void HttpRequest::cancel() {
    if (_active && _file.is_open())
        user_files::remove(file);
    _file = {};
    _active = false;
    drop_idle();
}

void HttpRequest::drop_idle() {
    if (_active)
        return;
    _connection.close();
    _origin.clear();
}

void HttpRequest::enter() {
    tree().answers.connect(this, &HttpRequest::_go_on);
}

void HttpRequest::leave() {
    tree().answers.cut(this);
    cancel();
}

void HttpRequest::_go_on() {
    if (!_active)
        return;
    if (const auto result = _step())
        _finish(*result);
}

std::optional<TransportResult> HttpRequest::_step() {
    using enum HttpConnection::State;
    const double now = Clock::now();
    if ((time_limit > 0 && now - _started > time_limit) || (idle_limit > 0 && now - _heard > idle_limit))
        return timed_out;

    const auto state = _connection.poll();
    if (state == ready && !_sent) {
        _sent = true;
        _heard = now;
        const bool asked = _connection.ask(_method, _path, _headers, _body);
        return asked ? std::nullopt : std::optional(connection_failed);
    }
    // Until it is asked, a kept connection still shows its last answer.
    if (_sent && _result.status == 0 && _connection.answered())
        if (const auto result = _take_head())
            return result;
    if (const auto result = _take_body())
        return result;

    switch (_connection.state()) {
        case failed:
            if (_connection.untrusted())
                return tls_failed;
            return _result.status && _connection.length() >= 0 ? length_mismatch : connection_failed;
        case closed:
        case ready:
            return _result.status ? ok : connection_failed;
        default:
            return {};
    }
}

std::optional<TransportResult> HttpRequest::_take_head() {
    _heard = Clock::now();
    _result.status = _connection.status();
    _result.headers = _connection.headers();
    if (_connection.length() > body_limit)
        return too_large;
    if (_result.status >= 300 && _result.status < 400)
        return redirected;
    // Only what was asked for goes into the file, not a page that explains an error.
    if (!file.empty() && _result.status == 200 && !_file.open(file, OpenFile::Start::empty))
        return cannot_write;
    return {};
}

std::optional<TransportResult> HttpRequest::_take_body() {
    const std::string piece = _connection.read();
    if (piece.empty())
        return {};
    _heard = Clock::now();
    _received += static_cast<int64_t>(piece.size());
    if (_received > body_limit)
        return too_large;
    if (!_file.is_open())
        _result.body += piece;
    else if (!_file.write(piece))
        return cannot_write;
    return {};
}

TransportResult HttpRequest::_unpack() {
    const auto codings = header_values(_result.headers, "content-encoding");
    const std::string coding = codings.empty() ? "identity" : text::lower(codings.front());
    if (codings.size() > 1 || (coding != "identity" && (coding != "gzip" || _file.is_open())))
        return bad_encoding;
    if (coding == "identity")
        return ok;
    Unpacked unpacked = gunzip(_result.body, static_cast<size_t>(body_limit));
    _result.body = std::move(unpacked.bytes);
    switch (unpacked.result) {
        case Unpacked::Result::ok:
            return ok;
        case Unpacked::Result::too_large:
            return too_large;
        default:
            return bad_encoding;
    }
}

void HttpRequest::_finish(TransportResult result) {
    if (result == ok)
        result = _unpack();
    if (_file.is_open() && !_file.close() && result == ok)
        result = cannot_write;
    if (result != ok) {
        _result.body.clear();
        if (!file.empty())
            user_files::remove(file);
    }
    _active = false;
    _idle_since = Clock::now();
    if (result != ok)
        drop_idle();
    _result.result = result;
    done.emit(std::exchange(_result, {}));
}
