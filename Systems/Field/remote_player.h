// remote_player.h
// Another player as the field shows him at this moment. Whoever knows the others writes their list anew every frame.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

struct RemotePlayer {
    // Tells him apart for as long as he stays in the room; whoever comes back gets another one. Never 0.
    uint64_t model = 0;
    // The character's own, where it is known.
    std::string id = {};
    // In field units, between two places that the server told.
    Point point = {};
    // Radians, 0 along +x: where he aims and looks.
    double aim = 0;

    // What he wears by slot, and the item in his hand.
    Value equipment = {};
    std::string weapon = {};
    // Which devices are on: `flashlight` with `range_m` and `cone_degrees`, `nvg`.
    Value vision = {};
    // What he threw.
    Value projectiles = {};

    bool riding = false;
    double drive_heading = 0;

    std::string name = {};
    std::string gang_name = {};
    int64_t gang_color = 0;
    double health = 1;
    // Told only of his group, and of those who fight in the same battle.
    std::optional<double> max_health = {};
    int64_t level = 1;
    bool pvp = false;

    // His last shot. `shot_at` is world time; "grenade" is a throw.
    int64_t shot_id = 0;
    double shot_at = 0;
    std::string shot_kind = {};

    // For a new player.
    static uint64_t new_model();
    // What his field record tells besides the place: aim, weapon, devices, throws, ride, the last shot.
    void take(const Value& field);
};

// The server's trace of one of somebody's last shots; null when it told none.
Value trace_of(const Value& field, int64_t shot);
