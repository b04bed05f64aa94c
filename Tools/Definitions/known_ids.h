// known_ids.h
// The ids that definitions may name, each kind read from the one file that defines it.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace known_ids {

// Whether there is such a kind of id at all ("item", "npc", "map" and so on).
bool is_kind(std::string_view kind);
bool holds(std::string_view kind, std::string_view id);

}
