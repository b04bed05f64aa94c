// ecology_model.h
// Enemies against the player's level: what a kill is worth, how dangerous they look, how easily they are fled.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace ecology_model {

const Value& data();
const Value& world();

// The kind of a body in the field, whose id is its kind and a number: "wild_dog_101" is a "wild_dog". Whoever knows
// nothing about an id itself asks for what it is of its kind.
std::string_view kind(std::string_view id);
// People talk with each other, and nobody else does.
bool human(std::string_view id);

// Experience for a kill of that enemy by a player of the enemy's level.
int64_t same_level_xp(std::string_view id, int64_t level);
int64_t reward_xp(const Value& spec);
// What the difference of levels makes of a kill's worth, from 0 on.
double level_modifier(int64_t player, int64_t enemy_level);
int64_t kill_xp(int64_t player_level, const Value& spec);
// A value between the rows [level, value] around the level.
double knot(const Value& rows, int64_t level);
// The colour that grades an enemy's level; grey when a kill is worth nothing.
Colour con_color(int64_t player_level, int64_t enemy_level);

// Who has killed him where that death marker stands, and what would have helped; empty when no enemy did.
std::string killer(const Value& death_marker);

// Percent.
int64_t flee_chance(const Value& profile, const Value& spec);
// Where the player stands, as the world map sees it.
Point world_point(const Value& profile);
double distance(Point a, Point b);

}
