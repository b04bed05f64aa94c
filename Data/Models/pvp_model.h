// pvp_model.h
// Fights between players (`pvp` of the profile): the last death, and the crosses with loot of the player's victims.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace pvp_model {

inline constexpr int CROSSES = 8;

Value state(const Value& profile);
// Whether he is in a fight with players. It lasts a while after the last hit, and nobody slips out of it.
bool fights(const Value& profile, double now);
// The last death at another player's hand, or nothing.
Value death(const Value& profile);
// The crosses that still stand after `now`, everywhere or in one room of one map.
Value crosses(const Value& profile, double now, std::string_view map_id = {}, std::string_view room = {});
bool valid(const Value& profile);

}
