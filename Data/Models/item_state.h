// item_state.h
// One owned item: whether its record is sound, whether another would fit, and whether it may leave its owner.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace item_state {

// Whether the item is free or bound to somebody; with an `owner`, to nobody else.
bool binding_valid(const Value& item, std::string_view owner = {});
bool valid(const Value& item);
// Whether `count` new items of a kind can be carried.
bool can_add(const Value& profile, std::string_view id, int64_t count);

// Whether the character has it on.
bool worn(const Value& profile, const Value& item);
// Bound to him, or needed for a quest: nobody else ever gets it.
bool personal(const Value& item);
// What may leave a character for another player, the market or a gang's vault: neither personal nor worn.
bool may_leave(const Value& profile, const Value& item);
// All that he carries of it.
Value giveable(const Value& profile);

}
