// premium_model.h
// Premium time: whether it runs, what it gives, and its texts. A `now` below 0 means the profile's own time.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Core/value.h"

namespace premium_model {

const Value& rules();
bool active(const Value& profile, double now = -1);
// The factor on movement.
double speed(const Value& profile, double now = -1);
// The end of premium time if it lies between the two moments, else `end`: rules split time there.
double boundary(const Value& profile, double start, double end);

std::string description(int64_t days = 0);
std::string remaining(const Value& profile, double now = -1);

}
