// online_player.h
// For tests: somebody who sees others and acts among them, without a client.
#pragma once
#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Tests/local_game.h"

class OnlinePlayer {
public:
    OnlinePlayer(LocalGame& game, std::string_view name)
        : _game(game), name(name), token(game.play(name)), id(look()["self"]["id"].text()) {}

    // Everything about others, as it is by now.
    Value look(std::string_view more = {}) const {
        return _game.ask("/v1/social?after=0" + std::string(more), {}, token).body["social"];
    }
    // The whole answer. A request that is named may be sent again.
    Value act(std::string_view action, const Value& target = "", const Value& text = "",
              const std::string& request = random_hex(16)) const {
        const Value command =
            Value::record({{"action", action}, {"target", target}, {"text", text}, {"request_id", request}});
        return _game.ask("/v1/social/action", command, token).body;
    }
    std::string refused(std::string_view action, const Value& target = "", const Value& text = "") const {
        return act(action, target, text)["error"].text();
    }
    // The other one is asked into the group, and comes.
    void lead(const OnlinePlayer& other) const {
        act("invite_group", other.id);
        other.act("accept_invite", other.look()["invites"][0]["id"]);
        EXPECT_EQ(other.look()["group"]["leader"].text(), id);
    }
    // Changes the character by hand, and gives its profile.
    Value arrange(std::string_view wishes) const {
        Value all = json::read(wishes).value_or(Value());
        all.set("player", name);
        return _game.server->arrange(all)["profile"];
    }

private:
    LocalGame& _game;

public:
    const std::string name;
    const std::string token;
    const std::string id;
};
