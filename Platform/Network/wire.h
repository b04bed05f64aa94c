// wire.h
// The way to a server: look-up, connection, encryption. For the sources of this folder only, since it is heavy.
#pragma once
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl/stream.hpp>
#include <chrono>
#include <list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Platform/Network/address.h"

namespace asio = boost::asio;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;
using Secure = asio::ssl::stream<Tcp::socket&>;

class Wire {
public:
    enum class State { looking_up, connecting, securing, open, failed };

    explicit Wire(Address address);

    // Handlers run only here, and never after the wire is gone.
    State poll();
    State state() const { return _state; }
    bool untrusted() const { return _untrusted; }
    const Address& address() const { return _address; }

    // Calls the function with the stream that is in use.
    template <class Function>
    void use(Function function) {
        if (_secure)
            function(*_secure);
        else
            function(_socket);
    }

private:
    // Filled by a thread of its own, which may outlive the wire: a look-up can't be broken off.
    struct LookUp;
    static std::shared_ptr<LookUp> _look_up(const Address& address);
    void _try_next();
    void _agree();

    const Address _address;
    State _state = State::looking_up;
    bool _untrusted = false;
    std::shared_ptr<LookUp> _found;
    size_t _tried = 0;
    std::chrono::steady_clock::time_point _trying_since;

    asio::io_context _context;
    // Connections under way at the same time.
    std::list<Tcp::socket> _tries;
    Tcp::socket _socket{_context};
    std::optional<Secure> _secure;
};
