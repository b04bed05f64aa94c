// presence_worker.h
// Tells the game server every two seconds that the player is there, from a thread of its own: a slow frame or a long
// load must not cost the seat. Nobody reads the answers.
#pragma once
#include <condition_variable>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

#include "Platform/Network/address.h"

class HttpConnection;

class presence_worker {
public:
    ~presence_worker() { stop(); }

    // A running one is stopped first.
    void start(std::string_view address, std::string_view bearer);
    bool active() const;
    // Waits until the thread has ended, half a second at most. Unless told otherwise the server hears that the player
    // has left.
    void stop(bool close_presence = true);

private:
    void _run(const Address& server, const std::string& bearer);
    bool _post(HttpConnection& connection, const Address& server, const std::string& bearer, bool closing);

    mutable std::mutex _door;
    std::condition_variable _bell;
    bool _running = false;
    // Written before `_running` ends, read after.
    bool _send_closed = false;
    std::thread _thread;
};
