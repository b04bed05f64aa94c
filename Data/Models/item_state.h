// item_state.h
// One owned item: whether its record is sound, and whether another would fit.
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

}
