// known_ids.h
// The ids that definitions may name, each kind read from the one place that defines it: a file of
// definitions, a picture that is made, or the code that knows the word.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

namespace known_ids {

// Whether there is such a kind of id at all ("item", "npc", "map" and so on).
bool is_kind(std::string_view kind);
bool holds(std::string_view kind, std::string_view id);
std::vector<std::string> all(std::string_view kind);
// Where a new one is written, for whoever used an id that nobody knows.
std::string home(std::string_view kind, std::string_view id);

}
