// pest.h
// One player who does again and again, on many lines at once and as fast as he is answered, what could slow others
// down.
#pragma once
#include <array>
#include <deque>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Network/http_connection.h"

class Pest {
public:
    // What he does, one after the other.
    static constexpr std::array WAYS = {"(nothing)", "writes",   "reads",    "befriends", "invites",   "calls",
                                        "shops",     "compares", "searches", "looks",     "reappears", "guesses"};

    explicit Pest(const std::string& address);
    // Whoever is answered asks for the next.
    void go_on(size_t way);

private:
    struct Request {
        std::string path;
        Value body;
    };
    Request _next(size_t way);
    Value _ask(std::string_view path, const Value& body, std::string_view token = {}) const;
    std::string _enter(const std::string& name) const;

    const std::string _address;
    std::string _token;
    std::string _friend;
    // Everybody whom he sees around.
    Value _others;
    std::deque<HttpConnection> _lines;
    int64_t _count = 0;
};
