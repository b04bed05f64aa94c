// casino_model.h
// The slot machine of the casino «Фортовый» (`casino` of the profile): who may play, and whether a spin's receipt adds
// up.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace casino_model {

// What one spin pays at the most.
inline constexpr int64_t MOST_UNITS = 10000;

const Value& rules();
// `revision`, `next_spin_at` and `last`, the receipt of the latest spin or null.
Value state(const Value& profile);
bool available(const Value& profile, std::string_view npc);
// Why the player can't play with this NPC now; empty when they can.
std::string unavailable_reason(const Value& profile, std::string_view npc);
bool valid(const Value& profile);

}
