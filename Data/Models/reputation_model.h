// reputation_model.h
// How well an NPC knows the player (`reputation` of the profile): points, the rank they give, and what it saves.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace reputation_model {

const Value& rules();
bool met(const Value& profile, std::string_view npc);
int64_t points(const Value& profile, std::string_view npc);
// The highest rank whose threshold the points reach, from 0.
int64_t level(const Value& profile, std::string_view npc);
// That rank's row: `points`, `name`, `buy_discount` and the rest.
Value rank(const Value& profile, std::string_view npc);
// What a purchase costs with the rank's discount, at least 1. Goods may have a discount of their own.
int64_t purchase_price(const Value& profile, std::string_view npc, int64_t base, bool goods = false);
// Whether an item definition counts as goods: nothing to wear, and no ammunition.
bool goods(const Value& definition);
bool valid(const Value& profile);

}
