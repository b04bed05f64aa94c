// http_server.h
// The serving end of HTTP/1.1 and WebSockets, for the local game server and for tests. One thread serves everybody:
// a handler answers at once, or keeps the reply and answers later. Not meant for the open internet.
#pragma once
#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Network/web_socket.h"

struct HttpCall {
    std::string method;
    std::string path;
    // What follows "?", as it came.
    std::string query;
    // "Name: value"; see `header_value`.
    std::vector<std::string> headers;
    std::string body;
    // The caller's address, without port.
    std::string from;
    // Wants a WebSocket: `HttpReply::accept`.
    bool socket = false;
};

// The serving end of one WebSocket. It lives until one side closes it; its functions may keep a plain pointer to it.
class ServerSocket {
public:
    virtual ~ServerSocket() = default;
    virtual void send(SocketMessage message) = 0;
    // After what was sent before.
    virtual void close() = 0;
    // At once, whether or not the other end reads.
    virtual void cut() = 0;

    std::function<void(SocketMessage)> on_message;
    // Once, whoever closed it.
    std::function<void()> on_close;
};

// The place for one answer. Copies mean the same answer; when the last is gone unused, the connection is cut.
class HttpReply {
public:
    // Header lines as "Name: value"; length is added. Nothing happens when the caller is gone.
    void send(int status, std::string body = {}, std::vector<std::string> headers = {}) const;
    // A file, as `user_files` names it, piece by piece: others are served meanwhile. Whoever asks for a range gets
    // that.
    void send_file(const std::string& path) const;
    // Takes up a call that wants a socket; null when the caller is gone.
    std::shared_ptr<ServerSocket> accept() const;
    // Cuts the connection without an answer.
    void cut() const;

    struct Place;
    explicit HttpReply(std::shared_ptr<Place> place) : _place(std::move(place)) {}

private:
    std::shared_ptr<Place> _place;
};

class HttpServer {
public:
    struct Limits {
        size_t body = 1 << 20;
        // Fewer where the system allows the program fewer open files.
        size_t connections = 4000;
        // Nobody keeps all others out.
        size_t from_one_address = 2000;
        // Seconds that a connection may stand idle, and that one request or answer may take on its way.
        double idle = 75;
    };

    using Handler = std::function<void(HttpCall, HttpReply)>;
    explicit HttpServer(Handler handler) : HttpServer(std::move(handler), Limits()) {}
    HttpServer(Handler handler, const Limits& limits);
    ~HttpServer();

    // Port 0 picks a free one. False when the port is taken.
    bool listen(const std::string& address, int port);
    int port() const;

    // Serves until `stop`, which any thread may call.
    void run();
    void stop();
    // Serves what is there and returns, for programs with a loop of their own.
    void poll();
    // Calls the function from the server's own loop.
    void after(double seconds, std::function<void()> function);

    class Visitor;

private:
    struct House;
    std::unique_ptr<House> _house;
};
