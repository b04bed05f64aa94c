// peer.h
// Servers for tests, each on a thread of its own and a free port of this machine.
#pragma once
#include <atomic>
#include <functional>
#include <string>
#include <thread>

#include "Platform/Network/http_server.h"

// Sends, for every request, exactly the bytes that it is told to, however false.
class RawPeer {
public:
    struct Reply {
        std::string bytes;
        bool close = false;
    };
    explicit RawPeer(std::function<Reply(const std::string& request)> answer);
    ~RawPeer();

    std::string address() const { return "http://127.0.0.1:" + std::to_string(_port); }
    // Connections so far.
    int visits() const { return _visits; }

private:
    struct State;
    std::shared_ptr<State> _state;
    int _port = 0;
    std::atomic<int> _visits = 0;
    std::thread _thread;
};

class Serving {
public:
    explicit Serving(HttpServer::Handler handler, const HttpServer::Limits& limits = {})
        : server(std::move(handler), limits) {
        server.listen("127.0.0.1", 0);
        _thread = std::thread([this] { server.run(); });
    }
    ~Serving() {
        server.stop();
        _thread.join();
    }
    std::string address(const std::string& scheme = "http") const {
        return scheme + "://127.0.0.1:" + std::to_string(server.port());
    }

    HttpServer server;

private:
    std::thread _thread;
};

// Polls until it holds, for some seconds at most. The clock goes as long as it rests, from now on.
bool soon(const std::function<bool()>& holds);
