#include "Bench/Crowd/pest.h"

#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Tests/local_game.h"

namespace {

constexpr size_t LINES = 20;

}

Pest::Pest(const std::string& address) : _address(address), _lines(LINES) {
    const std::string name = "Липучка";
    _token = _enter(name);
    const std::string other = _enter("Приятель");
    _friend = _ask("/v1/social?after=0", {}, other)["social"]["self"]["id"].text();
    const Value social = _ask("/v1/social?after=0", {}, _token)["social"];
    _others = social["players"];
    const auto act = [&](const std::string& token, const char* action, const Value& target) {
        _ask("/v1/social/action",
             Value::record({{"action", action}, {"target", target}, {"request_id", random_hex(16)}}), token);
    };
    act(_token, "friend_request", _friend);
    act(other, "accept_friend", social["self"]["id"]);
    _ask("/test", Value::record({{"player", name}, {"gang", "second_shift"}, {"rank", "boss"}}));
    for (HttpConnection& line : _lines)
        line.open(*Address::read(address));
}

Value Pest::_ask(std::string_view path, const Value& body, std::string_view token) const {
    return LocalGame::ask_at(
               _address, [] {}, path, body, token)
        .body;
}

std::string Pest::_enter(const std::string& name) const {
    _ask("/v1/auth/register", Value::record({{"email", name + "@example.org"},
                                             {"username", name},
                                             {"password", LocalGame::PASSWORD},
                                             {"consent", "1"},
                                             {"adult", true}}));
    const std::string token =
        _ask("/v1/auth/login", Value::record({{"username", name}, {"password", LocalGame::PASSWORD}}))["access_token"]
            .text();
    _ask("/v1/servers", Value::record({{"server_id", "oparino"}, {"queue", true}}), token);
    return token;
}

Pest::Request Pest::_next(size_t way) {
    const std::string number = std::to_string(++_count);
    const Value other = _others[static_cast<size_t>(_count) / 2 % std::max<size_t>(1, _others.size())]["id"];
    const auto act = [](const char* action, const Value& target, const std::string& text = "") {
        return Request{
            "/v1/social/action",
            Value::record({{"action", action}, {"target", target}, {"text", text}, {"request_id", random_hex(16)}})};
    };
    const std::string_view what = WAYS[way];
    if (what == "writes")
        return act("send", _friend, "Слышишь меня? Это уже " + number + "-й раз.");
    if (what == "reads")
        return act("read", _friend);
    if (what == "befriends")
        return act(_count % 2 ? "friend_request" : "remove_friend", other);
    if (what == "invites")
        return act("invite_group", other);
    if (what == "searches")
        return act("search", "", "Прохожий");
    if (what == "shops")
        return act("auction_list", "", R"({"offset": 0, "category": "", "mine": false})");
    if (what == "compares")
        return act(_count % 2 ? "arena_ladder" : "finder_board", "");
    // Nothing of what he holds already is left out for him.
    if (what == "looks")
        return {"/v1/gang?vault=1", {}};
    if (what == "reappears")
        return {"/v1/servers", Value::record({{"server_id", "oparino"}, {"queue", true}})};
    if (what == "calls")
        return {"/v1/gang/action", Value::record({{"action", "gang_invite"},
                                                  {"payload", Value::record({{"name", "Прохожий-" + number}})},
                                                  {"request_id", random_hex(16)}})};
    return {"/v1/auth/login", Value::record({{"username", "Никто-" + number}, {"password", "12345678"}})};
}

void Pest::go_on(size_t way) {
    for (HttpConnection& line : _lines) {
        const auto state = line.poll();
        line.read();
        if (state == HttpConnection::State::failed || state == HttpConnection::State::closed)
            line.open(*Address::read(_address));
        if (state != HttpConnection::State::ready || way == 0)
            continue;
        const Request next = _next(way);
        line.ask(next.body.is_null() ? "GET" : "POST", next.path, {"Authorization: Bearer " + _token},
                 next.body.is_null() ? "" : json::write(next.body));
    }
}
