// loot_rows.h
// Rows of loot (`id`, `count`, perhaps `source` and `condition`) and the keys by which commands name them.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace loot_rows {

// Rows in one place, and pieces in one row.
inline constexpr size_t MOST = 17;
inline constexpr int64_t MOST_OF_ONE = 20;

// "pet:boots@57.500"
std::string key(const Value& row);
// The item of a key.
std::string definition_id(std::string_view key);
// Whether the row's source and condition are possible ones.
bool valid_source(const Value& row);
// The whole row: that, a known item, and a possible count.
bool valid(const Value& row);

}
