// online_fighter.h
// For tests: somebody in the field with a rifle, whose commands are sent like a client's.
#pragma once
#include <gtest/gtest.h>

#include "Data/Models/points.h"
#include "Tests/Server/online_player.h"

// Puts an armed player into a room of the field and sends travel commands for him, keeping the
// profile from the latest answer. The constructor writes the character straight into the server;
// after that `move`, `sync` and `ask` refresh `profile`, and `point`, `encounter` and `prey` only
// read it. They show the world as of the last answer, so a test has to send something to see what
// has changed.
class Fighter : public OnlinePlayer {
public:
    // For `arrange`: PVP is on.
    static constexpr const char* WANTS_IT = R"({"set": [[["pvp"], {"enabled": true, "since": 1}]]})";
    static constexpr double BEAT = 0.11;

    Fighter(LocalGame& game, std::string_view name, Point point, std::string_view map = "burned_ozerki")
        : OnlinePlayer(game, name), _game(game) {
        Value set = Value::list();
        // Collects pairs of path and value. Order counts: "cordon" is set as a whole first, and
        // the weapon slot is put into it afterwards.
        const auto add = [&](std::initializer_list<Value> path, Value value) {
            set.add(Value::list({Value::list(path), std::move(value)}));
        };
        add({"location"}, map);
        add({"travel", "map_id"}, map);
        add({"travel", "cordon"},
            Value::record({{"room", "yard"}, {"point", to_value(point)}, {"seq", 0}, {"direction", 0}}));
        add({"level"}, 4);
        add({"base_stats", "health"}, 900);
        add({"health"}, 900);
        const Value gun = Value::record({{"instance_id", "gun"}, {"definition_id", "sks"}, {"condition", 100.0}});
        // The ammunition is given first, because the inventory is then written back whole, with
        // the gun added. A list made without it would lose the cartridges.
        profile = arrange(R"({"give": {"ammo_rifle": 300}})");
        Value carried = profile["inventory"];
        carried.add(gun);
        add({"inventory"}, carried);
        add({"equipment", "primary_weapon"}, gun);
        add({"travel", "cordon", "weapon_slot"}, "primary_weapon");
        profile = game.server->arrange(Value::record({{"player", name}, {"set", set}}))["profile"];
        EXPECT_FALSE(profile.is_null());
    }

    // Walks for a moment, or stands, and shoots where he looks.
    std::string move(int direction, bool fires, double aim, double seconds = BEAT) {
        return ask("cordon_move", step(profile["travel"]["cordon"], direction, fires, aim, seconds));
    }
    // What a client sends for that.
    static Value step(const Value& field, int direction, bool fires, double aim, double seconds = BEAT) {
        // One more than the last known number: a new fighter has 0 and sends 1.
        return Value::record({{"seq", field["seq"].whole() + 1},
                              {"steps", Value::list({Value::list({direction, seconds, false})})},
                              {"fire", fires},
                              {"aim", aim},
                              {"running", false},
                              {"view", "3d"}});
    }
    void sync() { ask("cordon_sync", Value::record({{"running", false}})); }
    // Gives the error, or "" if there is none. An answer without a profile leaves the old one in
    // place.
    std::string ask(std::string_view action, const Value& payload = Value::record()) {
        const Value body = _game.command(token, "travel", action, payload).body;
        if (body.has("profile"))
            profile = body["profile"];
        return body["error"].text();
    }
    Point point() const { return to_point(profile["travel"]["cordon"]["point"]); }
    // Points into `profile`, so don't hold on to it across an `ask`.
    const Value& encounter() const { return profile["adventure"]["encounter"]; }
    // The nearest that lives.
    std::string prey() const {
        // Stays empty when nobody lives. Of two equally near, the first one found is kept.
        std::string found;
        double least = 1e9;
        for (const Entry& body : encounter()["field"]["bodies"].entries())
            if (const double away = to_point(body.value["point"]).distance(point());
                body.value["health"].whole() > 0 && away < least) {
                least = away;
                found = body.key.text();
            }
        return found;
    }

    Value profile;

private:
    LocalGame& _game;
};
