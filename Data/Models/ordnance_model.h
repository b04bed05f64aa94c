// ordnance_model.h
// Thrown grenades: their flight with its bounces, and the projectiles of a profile.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace ordnance_model {

// `point` where it comes to rest, `path` of [x, y, seconds], `duration`. Power goes from 0 to 1.
Value trajectory(Point origin, double angle, double power, std::string_view room, std::string_view map_id);
// Where a projectile is on its path, in seconds from the throw.
Point at(const Value& path, double time);
bool valid(const Value& profile);

}
