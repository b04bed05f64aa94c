// character_rig.h
// How the field, seen from above, shows a figure that has a height: where a held weapon's muzzle is, how large it
// stands.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace character_rig {

// The scale of figures in a yard and on the world map.
constexpr double YARD_SCALE = 1.63125;

// x and y on the ground, z up.
struct Joint {
    double x = 0;
    double y = 0;
    double z = 0;
};

// `character_rig.json`
const Value& rules();

// The ground direction of an angle on the screen.
Joint direction(double angle);
Point project(Joint joint);
Point position(Joint joint);

std::string weapon_style(std::string_view family, std::string_view item = {});
const Value& weapon_pose(std::string_view family, std::string_view item = {});
// From the point where the character stands, in field units, before the figure's scale.
Point muzzle_offset(double angle, std::string_view family, std::string_view item = {});
double scale_for(double actor_scale);

}
