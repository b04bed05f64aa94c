#include "Systems/Networking/presence_worker.h"

#include <chrono>

#include "Platform/Network/http_connection.h"
#include "Systems/Networking/server_reply.h"

namespace {

using namespace std::chrono_literals;
using Moment = std::chrono::steady_clock::time_point;

constexpr auto BETWEEN = 2s;
constexpr auto BETWEEN_POLLS = 20ms;
constexpr auto PATIENCE = 3s;
constexpr auto PATIENCE_AT_THE_END = 400ms;
constexpr int64_t LONGEST_ANSWER = 32768;

}

void presence_worker::start(std::string_view address, std::string_view bearer) {
    stop();
    const auto server = Address::read(address);
    if (!server)
        return;
    _running = true;
    _thread = std::thread([this, server = *server, bearer = std::string(bearer)] { _run(server, bearer); });
}

bool presence_worker::active() const {
    const std::lock_guard lock(_door);
    return _running;
}

void presence_worker::stop(bool close_presence) {
    {
        const std::lock_guard lock(_door);
        _running = false;
        _send_closed = close_presence;
    }
    _bell.notify_all();
    if (_thread.joinable())
        _thread.join();
}

void presence_worker::_run(const Address& server, const std::string& bearer) {
    HttpConnection connection;
    while (active()) {
        if (!_post(connection, server, bearer, false))
            connection.close();
        std::unique_lock lock(_door);
        _bell.wait_for(lock, BETWEEN, [this] { return !_running; });
    }
    if (_send_closed)
        _post(connection, server, bearer, true);
}

bool presence_worker::_post(HttpConnection& connection, const Address& server, const std::string& bearer,
                            bool closing) {
    using enum HttpConnection::State;
    const Moment end = std::chrono::steady_clock::now() + (closing ? PATIENCE_AT_THE_END : PATIENCE);
    bool asked = false;
    int64_t received = 0;
    if (connection.poll() != ready)
        connection.open(server);
    while (std::chrono::steady_clock::now() < end && (closing || active())) {
        const auto state = connection.poll();
        if (state == failed || state == closed)
            return false;
        if (asked) {
            received += static_cast<int64_t>(connection.read().size());
            if (received > LONGEST_ANSWER || connection.length() > LONGEST_ANSWER)
                return false;
            if (connection.state() == ready)
                return true;
        } else if (state == ready) {
            asked = connection.ask("POST", "/v1/presence", {bearer_header(bearer), "Content-Type: application/json"},
                                   closing ? R"({"mode":"closed"})" : R"({"mode":"heartbeat"})");
            if (!asked)
                return false;
        }
        std::this_thread::sleep_for(BETWEEN_POLLS);
    }
    return false;
}
