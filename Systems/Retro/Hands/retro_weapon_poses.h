// retro_weapon_poses.h
// How a blow and a throw go: where the hand is at each moment.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"

struct WeaponPose {
    // Right and down.
    Point offset = {};
    // Clockwise, radians.
    double angle = 0;
    double scale = 1;
    // Between throwing and taking the next one, the hand is out of sight.
    bool seen = true;
};

namespace retro_weapon_poses {

// Of a blow in a style, 0 to 1; below 0 it rests. Offsets are shares of the drawn height. The side is 1 or -1.
WeaponPose swing(std::string_view style, double share, double side);
// Of a throw, 0 to 1. Offsets are shares of the screen.
WeaponPose thrown(double share);
// The share at which the grenade leaves the hand, and seconds of the whole.
constexpr double THROW_RELEASE = 0.2, THROW_TIME = 0.9;

}
