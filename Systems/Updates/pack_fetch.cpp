#include "Systems/Updates/pack_fetch.h"

#include <algorithm>
#include <utility>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"

namespace {

using enum pack_fetch::End;

// Seconds without a byte.
constexpr double LONGEST_SILENCE = 20;

}

pack_fetch::pack_fetch(const std::string& address, std::string file, int64_t bytes)
    : _address(Address::read(address)),
      _path(std::move(file)),
      _bytes(bytes),
      _heard(Clock::now()),
      _place(std::max<int64_t>(user_files::size(_path), 0)) {
    if (_address)
        _connection.open(*_address);
}

std::optional<pack_fetch::End> pack_fetch::go_on() {
    if (!_address)
        return refused;
    if (Clock::now() - _heard > LONGEST_SILENCE)
        return no_connection;
    _connection.poll();
    if (!_asked)
        return _ask();
    if (!_file.is_open()) {
        if (!_connection.answered())
            return _connection.state() == HttpConnection::State::asking ? std::nullopt : std::optional(no_connection);
        if (const auto end = _take_head())
            return end;
    }
    return _take_body();
}

std::optional<pack_fetch::End> pack_fetch::_ask() {
    if (_connection.state() == HttpConnection::State::opening)
        return {};
    std::vector<std::string> headers = {"Cache-Control: no-cache", "Accept-Encoding: identity"};
    if (_place > 0)
        headers.push_back(worded("Range: bytes=%d-", _place));
    _asked = true;
    _heard = Clock::now();
    return _connection.ask("GET", _address->path, headers) ? std::nullopt : std::optional(no_connection);
}

std::optional<pack_fetch::End> pack_fetch::_take_head() {
    _heard = Clock::now();
    switch (_connection.status()) {
        case 200:
            // The whole file, whatever was asked for.
            _place = 0;
            break;
        case 206: {
            const std::string range = header_value(_connection.headers(), "Content-Range");
            if (!range.starts_with(worded("bytes %d-", _place)) || !range.ends_with(worded("/%d", _bytes)))
                return invalid;
            break;
        }
        case 416:
            return invalid;
        case 400:
        case 401:
        case 403:
        case 404:
        case 410:
            return refused;
        default:
            return no_connection;
    }
    if (_connection.length() >= 0 && _place + _connection.length() != _bytes)
        return invalid;
    const bool is_open = _file.open(_path, _place > 0 ? OpenFile::Start::keep : OpenFile::Start::empty);
    return is_open && _file.seek(_place) ? std::nullopt : std::optional(cannot_write);
}

std::optional<pack_fetch::End> pack_fetch::_take_body() {
    const std::string piece = _connection.read();
    if (piece.empty())
        return _connection.state() == HttpConnection::State::answering ? std::nullopt : std::optional(no_connection);
    _heard = Clock::now();
    const auto size = static_cast<int64_t>(piece.size());
    if (_place + size > _bytes)
        return invalid;
    if (!_file.write(piece))
        return cannot_write;
    _place += size;
    _arrived += size;
    if (_place < _bytes)
        return {};
    return _file.close() ? complete : cannot_write;
}
