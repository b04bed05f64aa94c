// body.h
// The people of the field, whole, as parts of a model: dressed like their portraits, in whatever pose is asked for.
// They look along x like all models that move; 36 units tall, their soles at -18.
#pragma once
#include "Platform/Core/value.h"

namespace body {

struct Pose {
    // How far the left leg is ahead, in radians; the arms swing against it.
    double stride = 0;
    // The right hand's way up, 0 to 1: a wave, a smoke.
    double raise = 0;
    // Both arms forward with whatever they hold, 0 to 1.
    double aim = 0;
    // Knees and back give way, 0 to 1.
    double sink = 0;
};

// What they wear is told by a row of the portraits; further: trousers, boots (materials), holds ("rifle", "pistol",
// "club"), pack (a material).
Value parts(const Value& looks, const Pose& pose);

}
