// inventory_capacity.h
// What the character carries and may carry, in grams. A `now` below 0 means the profile's own time.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Core/value.h"

namespace inventory_capacity {

int64_t item_mass(const Value& instance);
int64_t used(const Value& profile);
int64_t maximum(const Value& profile, double now = -1);
bool overloaded(const Value& profile, double now = -1);
// The factor on movement: 0.2 when overloaded.
double speed(const Value& profile, double now = -1);
bool can_add_mass(const Value& profile, int64_t grams);
// How many cells the inventory shows.
int64_t slots_maximum(const Value& profile);
// "1.25 кг".
std::string format_mass(int64_t grams);
std::string summary(const Value& profile);

}
