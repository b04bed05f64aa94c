// web_socket.h
// The client's end of a WebSocket. It moves on only when it is polled, and never waits.
#pragma once
#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SocketMessage {
    std::string content;
    // Else bytes.
    bool text = true;
};

class WebSocket {
public:
    enum class State { closed, connecting, open, closing };
    struct Limits {
        // Bytes of one message. A larger one that comes in ends the connection.
        size_t incoming = 1 << 20;
        size_t outgoing = 32 << 10;
        // Messages that wait here, each way.
        size_t queued = 8;
        // Pings go out in so many quiet seconds; after twice that without a sign of life the connection is given up.
        double ping_every = 10;
    };

    WebSocket();
    ~WebSocket();

    // "wss://…" or "ws://…", header lines as "Name: value". False when these make no sense.
    bool open(std::string_view address, const std::vector<std::string>& headers, const Limits& limits);
    bool open(std::string_view address, const std::vector<std::string>& headers = {}) {
        return open(address, headers, Limits());
    }
    State poll();
    State state() const;

    // False when it isn't open, the message too long or the queue full.
    bool send(SocketMessage message);
    // The next message that has arrived, if any.
    std::optional<SocketMessage> receive();
    // Says goodbye; it is `closing` until the server has answered, a few seconds at most. Destroying waits for nothing.
    void close();

private:
    struct Line;
    std::unique_ptr<Line> _line;
};
