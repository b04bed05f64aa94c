// boss_motion.h
// How an enemy moves during a special move that the server announced: spin, blink, leap, roll. A leap may tell its own
// `height`: a dog's is low, and who charges stays on the ground.
#pragma once
#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace boss_motion {

inline constexpr double LEAP_HEIGHT = 95;

bool active(const Value& motion, double time);
Point point(const Value& motion, double time);
// One of the eight directions, or -1 when the move sets none.
int facing(const Value& motion, double time);
// Height above the ground, in field units.
double lift(const Value& motion, double time);
// How far a body of that radius has rolled, in radians.
double tumble(const Value& motion, double time, double body_radius);

}
