// http_connection.h
// One HTTP/1.1 connection, which moves on only when it is polled and never waits: not for a name either.
//
// Open it, poll until it is `ready`, ask, poll and read until it is `ready` again; then ask the next thing. It needs no
// tree and may live on any one thread. `HttpRequest` does all this for a node.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Network/address.h"

class HttpConnection {
public:
    enum class State {
        // Never opened, closed here, or closed by the server after a whole answer.
        closed,
        opening,
        ready,
        // Asked; the head of the answer hasn't arrived.
        asking,
        // The head is here, the body not yet wholly read.
        answering,
        // No such name, no way there, no trust, or cut off in the middle of something.
        failed,
    };

    HttpConnection();
    ~HttpConnection();

    // Secure ones trust what the system trusts, and only for the right name.
    void open(const Address& address);
    void close();
    State poll();
    State state() const;
    // Whether it failed while agreeing on encryption.
    bool untrusted() const;

    // Header lines as "Name: value"; host and length are added. False when it isn't ready or the lines
    // aren't sound.
    bool ask(std::string_view method, std::string_view path, const std::vector<std::string>& headers = {},
             std::string_view body = {});

    // The last answer: its head has arrived, its status, its header lines, the announced length of its body or -1.
    bool answered() const;
    int status() const;
    const std::vector<std::string>& headers() const;
    int64_t length() const;
    // What has arrived of the body since the last call, at most 1 MiB. What isn't read holds the server up.
    std::string read();

private:
    struct Line;
    std::unique_ptr<Line> _line;
};

// Whether each is one line of name, colon and value, and smuggles in no other.
bool are_sound(const std::vector<std::string>& headers);
// The values of all header lines of that name; case is ignored.
std::vector<std::string> header_values(const std::vector<std::string>& headers, std::string_view name);
// The value of the only such line; empty when there is none or several.
std::string header_value(const std::vector<std::string>& headers, std::string_view name);
