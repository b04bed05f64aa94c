// fishing_model.h
// Fishing: places, gear and the line that the server keeps for the character.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace fishing_model {

// `fishing.json`
const Value& rules();
// The fishing place of a map, or nothing.
Value place(std::string_view map);

Value state(const Value& profile);
bool casting(const Value& profile);
bool reeling(const Value& profile);
// Rods, baits or groundbait of the inventory, best first; `kind` is the key that marks them in `items.json`.
Value gear(const Value& profile, std::string_view kind);
// The groundbait that still works at this spot, or nothing.
Value groundbait(const Value& profile, std::string_view map, std::string_view object, double now);

// The colour of a catch, as six hexadecimal digits.
std::string_view tier_color(int64_t tier);

}
