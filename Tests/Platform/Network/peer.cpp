/*
 * Holds a scripted server that works by asynchronous callbacks on one background thread, and the
 * wait loop that the tests share. Each connection goes from welcome to hear to say, and back to
 * hear until it is to be closed.
 */
#include "Tests/Platform/Network/peer.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read_until.hpp>
#include <boost/asio/write.hpp>

#include "Platform/Core/clock.h"
#include "Tests/patience.h"

namespace asio = boost::asio;
using Tcp = asio::ip::tcp;
using Error = boost::system::error_code;

struct RawPeer::State {
    // Kept alive by the callback that waits on it. When none does, the socket is destroyed, and
    // that closes the connection.
    struct Visit {
        Tcp::socket socket;
        std::string request;
        Reply reply;
    };

    State(std::function<Reply(const std::string&)> its, std::atomic<int>& counter)
        : answer(std::move(its)), visits(counter) {}

    void welcome() {
        acceptor.async_accept([this](const Error& error, Tcp::socket socket) {
            if (error)
                return;
            ++visits;
            hear(std::make_shared<Visit>(Visit{std::move(socket), {}, {}}));
            // Each accept takes one connection, so it has to be asked for again.
            welcome();
        });
    }
    void hear(const std::shared_ptr<Visit>& visit) {
        asio::async_read_until(visit->socket, asio::dynamic_buffer(visit->request), "\r\n\r\n",
                               [this, visit](const Error& error, size_t) {
                                   if (!error)
                                       say(visit);
                               });
    }
    void say(const std::shared_ptr<Visit>& visit) {
        // The reply is stored in the visit because the write only refers to its bytes.
        visit->reply = answer(std::exchange(visit->request, {}));
        asio::async_write(visit->socket, asio::buffer(visit->reply.bytes), [this, visit](const Error& error, size_t) {
            if (!error && !visit->reply.close)
                hear(visit);
        });
    }

    std::function<Reply(const std::string&)> answer;
    std::atomic<int>& visits;
    asio::io_context context;
    Tcp::acceptor acceptor{context, Tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
};

// The state merely binds to _visits, which is initialised after it; counting starts with the
// thread.
RawPeer::RawPeer(std::function<Reply(const std::string&)> answer)
    : _state(new State(std::move(answer), _visits)), _port(_state->acceptor.local_endpoint().port()) {
    // Must come before run, which returns at once when nothing is pending.
    _state->welcome();
    _thread = std::thread([this] { _state->context.run(); });
}

RawPeer::~RawPeer() {
    _state->context.stop();
    _thread.join();
}

bool soon(const std::function<bool()>& holds) {
    constexpr double MOMENT = 0.001;
    const Patience patience(10);
    while (!holds()) {
        if (patience.over())
            return false;
        Patience::rest(MOMENT);
        // Whatever else keeps the machine busy makes nobody late.
        Clock::move(MOMENT);
    }
    return true;
}
