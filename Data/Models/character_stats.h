// character_stats.h
// The character's stats, worked out from base values, level, equipment, talents and needs.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace character_stats {

// The stats in the order in which they are shown.
const Value& definitions();
// What the level adds to a stat; a level below 0 means the profile's.
double level_bonus(const Value& profile, std::string_view stat, int64_t level = -1);
// Health as it counts: never above the maximum, and 0 when next to nothing is left.
int64_t health_value(const Value& profile, int64_t value);

// What worn equipment adds, a whole number for every stat.
Value bonuses(const Value& profile);
// How many items a set has, and the share of their stats that a number of worn ones adds.
int64_t set_size(std::string_view set);
double set_share(std::string_view set, int64_t worn);
// What complete and partial sets add, for the stats that gain.
Value set_bonuses(const Value& profile);
std::string set_line(const Value& profile, const Value& definition);

// The stats as they must stand in the profile.
Value calculate(const Value& profile);
// Whether they do.
bool stand(const Value& profile);
// Writes them there and keeps health and stamina within them.
void refresh(Value& profile);

// "+12%".
std::string format_bonus(std::string_view stat, double value);
// A finite number without a fraction.
bool is_integer(const Value& value);
// Whether a record holds every stat, no other, and each within its bounds.
bool valid_values(const Value& values);

}
