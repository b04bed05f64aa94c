// craftsman.h
// For tests: somebody with a profession, at home and with his bench, and the server's half of his work without a server
// around it.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace craftsman {

// When he was made, in seconds since 1970.
inline constexpr double NOW = 1.7e9;

// With an empty bag, all recipes and plenty of dust.
Value make(const std::string& profession, int64_t level, int64_t bench = 4);
void give(Value& profile, const std::string& item, int64_t count = 1);
// What the server makes of a command of the workshop: the profile afterwards, or the refusal as text.
Value carry_out(const Value& profile, std::string_view action, const Value& payload);

}
