// json.h
// JSON in and out. Reading is strict: a value or nothing, at most 200 levels, no number that isn't finite.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace json {

constexpr int MOST_LEVELS = 200;

std::optional<Value> read(std::string_view text);
// The shortest text that reads back the same: no blanks, keys in their order, whole reals with ".0". What lies deeper
// than can be read becomes null.
std::string write(const Value& value);
// For files that people read: keys sorted, one tab a level.
std::string write_sorted(const Value& value);

}
