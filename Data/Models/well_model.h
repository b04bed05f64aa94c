// well_model.h
// Wells of the current map, and what can be filled at them.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace well_model {

// Sips in a full canteen.
inline constexpr int64_t FULL_CANTEEN = 5;

// The well's region, or nothing.
Value region(const Value& profile, std::string_view id);
// The items of the inventory that take its water; `kind` is "empty_bottle" or "canteen".
Value containers(const Value& profile, std::string_view kind, const Value& region);

}
