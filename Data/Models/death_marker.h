// death_marker.h
// The crosses where players died: gathered from everywhere the profile keeps them.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace death_marker {

constexpr std::string_view PICTURE = "Data/Art/Locations/player_death_cross.png";
// The point of the picture that stands on the ground, as shares of its sides.
constexpr Point FOOT = {0.48, 0.8};

// At most 64 markers, one for each id.
Value collect(const Value& profile);
bool visible_at(const Value& marker, double now, std::string_view map, std::string_view room);

}
