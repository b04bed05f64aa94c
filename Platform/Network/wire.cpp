#include "Platform/Network/wire.h"

#include <algorithm>
#include <atomic>
#include <boost/asio/connect.hpp>
#include <boost/asio/ssl/context.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <system_error>
#include <thread>

namespace {

// A server with several addresses may be deaf on one of them: after so long the next is tried beside it.
constexpr auto NEXT_TRY = std::chrono::seconds(1);
// Pieces taken at once. A server that sends without end must not hold the frame up.
constexpr int MOST_PIECES = 32;

asio::ssl::context& trust() {
    static asio::ssl::context context = [] {
        asio::ssl::context made(asio::ssl::context::tls_client);
        SSL_CTX_set_min_proto_version(made.native_handle(), TLS1_2_VERSION);
        Error ignored;
        made.set_default_verify_paths(ignored);
        made.set_verify_mode(asio::ssl::verify_peer);
        return made;
    }();
    return context;
}

}

struct Wire::LookUp {
    std::atomic<bool> done = false;
    std::vector<Tcp::endpoint> places;
};

std::shared_ptr<Wire::LookUp> Wire::_look_up(const Address& address) {
    auto found = std::make_shared<LookUp>();
    const auto port = static_cast<unsigned short>(address.port);
    Error error;
    const auto number = asio::ip::make_address(address.host, error);
    if (!error) {
        found->places.emplace_back(number, port);
        found->done = true;
        return found;
    }
    const auto ask = [found, host = address.host, port] {
        asio::io_context context;
        Error unknown;
        for (const auto& entry : Tcp::resolver(context).resolve(host, std::to_string(port), unknown))
            found->places.push_back(entry.endpoint());
        // Where the newer kind of address is announced but doesn't work, trying it first would cost seconds.
        std::ranges::stable_partition(found->places, [](const auto& place) { return place.address().is_v4(); });
        found->done = true;
    };
    try {
        std::thread(ask).detach();
    } catch (const std::system_error&) {
        found->done = true;
    }
    return found;
}

Wire::Wire(Address address) : _address(std::move(address)), _found(_look_up(_address)) {}

Wire::State Wire::poll() {
    if (_state == State::looking_up && _found->done) {
        _state = State::connecting;
        _try_next();
    }
    _context.restart();
    int pieces = 0;
    while (pieces < MOST_PIECES && _context.poll_one() > 0)
        pieces++;
    if (_state == State::connecting && std::chrono::steady_clock::now() - _trying_since > NEXT_TRY &&
        _tried < _found->places.size())
        _try_next();
    return _state;
}

void Wire::_try_next() {
    if (_tried == _found->places.size()) {
        if (_tries.empty())
            _state = State::failed;
        return;
    }
    _trying_since = std::chrono::steady_clock::now();
    const auto own = _tries.emplace(_tries.end(), _context);
    own->async_connect(_found->places[_tried++], [this, own](const Error& error) {
        // The first to answer is taken; the others end with an error.
        if (_state != State::connecting)
            return;
        if (!error)
            _socket = std::move(*own);
        _tries.erase(own);
        if (error)
            return _try_next();
        _state = State::open;
        _tries.clear();
        Error unimportant;
        _socket.set_option(Tcp::no_delay(true), unimportant);
        if (_address.secure)
            _agree();
    });
}

void Wire::_agree() {
    _state = State::securing;
    _secure.emplace(_socket, trust());
    SSL_set_tlsext_host_name(_secure->native_handle(), _address.host.c_str());
    _secure->set_verify_callback(asio::ssl::host_name_verification(_address.host));
    _secure->async_handshake(asio::ssl::stream_base::client, [this](const Error& error) {
        _untrusted = bool(error);
        _state = error ? State::failed : State::open;
    });
}
