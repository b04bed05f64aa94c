// season.h
// The season's pass: each day has four tasks of its own, the same for everybody.
#pragma once
#include "Platform/Core/value.h"

namespace season {

// Deals the tasks of a new day.
void go_on(Value& profile, double now);

// Writes the rules of the running season down beside the world: they are needed once more when another has begun.
void remember();
// Gives what he has reached in a season that is over and not fetched there, and notes it in its pass.
void hand_out(Value& profile, Value& pass);

}
