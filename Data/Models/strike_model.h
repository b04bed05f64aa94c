// strike_model.h
// Shots and blows in the field: where they end, and what a hit takes. The server decides by these rules; the client
// shows the same without waiting for it.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "Data/Models/geometry.h"
#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace strike_model {

// Blades, clubs and fists: nothing flies, flashes or leaves a hole.
bool is_blow(std::string_view family);

// What a shot can meet: the aim point of a body, and how far around it a shot still hits.
struct Target {
    Point point;
    double radius = 25;
};
// The living bodies of a fight in the field; none in any other encounter.
std::vector<Target> targets(const Value& encounter);

struct Line {
    Point end;
    // Which target it ended at; -1 for a wall, or nothing within its range.
    int met = -1;
};
// A shot fired by somebody who stands at `ground`, from the muzzle at `source`. Walls are looked for from the ground.
Line line(Point ground, Point source, double angle, double range, const geometry::Walls& walls,
          std::span<const Target> targets);
// The same for a weapon's record and the running encounter.
Point end(Point ground, Point source, double angle, const Value& weapon, std::string_view room, std::string_view map,
          const Value& encounter);

// What a weapon in the character's hands does before protection: its own damage and the percent that gems and
// upgrades add, for fists what the talent adds.
struct Range {
    double least = 0;
    double most = 0;
};
Range damage(const Value& profile, const Value& weapon);
double critical_chance(const Value& profile, const Value& weapon);

// Chance comes from outside, as numbers from 0 to 1, so that whoever decides can decide the same again.
struct Luck {
    double damage = 0.5;
    double critical = 1;
    double guard = 1;
};
struct Hit {
    int64_t damage = 0;
    bool critical = false;
    bool blocked = false;
    // What a guard kept off.
    int64_t absorbed = 0;
};
// What an enemy loses by a hit of the character's weapon (an item, or {"definition_id": "unarmed"}).
Hit given(const Value& profile, const Value& weapon, const Value& enemy, const Luck& luck);
// What the character loses by a hit of an enemy. `share` of its full damage, for weaker moves.
Hit taken(const Value& profile, const Value& enemy, const Luck& luck, double share = 1);

}
