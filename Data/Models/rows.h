// rows.h
// Definitions and profiles keep much of what they hold in lists of rows: finding one, and counting items in them.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace rows {

// The rows by their `id`, for a table that is made once. The first of two equal ids counts.
Value by_id(const Value& rows);
// The first row with this under the key; null when there is none.
Value find(const Value& rows, std::string_view key, const Value& wanted);

// How many of an item there are among items as they are owned, and among loot or deliveries.
int64_t owned(const Value& items, std::string_view item_id);
int64_t counted(const Value& loot, std::string_view item_id);

}
