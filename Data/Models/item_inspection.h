// item_inspection.h
// The rows of an item card: records with `key`, `label`, `value` and `tone` (neutral, gold, positive, negative).
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace item_inspection {

// All about one item instance.
Value facts(const Value& item);
// What changes when the item is put into an equipment slot.
Value comparison_facts(const Value& profile, const Value& item, std::string_view slot);

// Parts of the above, for an item definition. `ammo_line` is one row or nothing.
Value ammo_line(const Value& definition);
Value weapon_facts(const Value& definition);
// Lists of id, label and value.
Value pvp_lines(const Value& definition);

}
