// season.h
// The season's pass: each day has four tasks of its own, the same for everybody.
#pragma once
#include "Platform/Core/value.h"

namespace season {

// Deals the tasks of a new day.
void go_on(Value& profile, double now);

}
