// checks.h
// What the validators of the profile ask of a single value. For rules only: nothing here knows a record.
#pragma once
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

#include "Platform/Core/value.h"

namespace checks {

constexpr int64_t MOST_MONEY = 2147483647;
// No time of the server, in epoch seconds, reaches this.
constexpr double END_OF_TIME = 1e12;
constexpr size_t LONGEST_ID = 128;

// What the record has under the key; the default only where the key is missing, so that null stays null.
Value given(const Value& record, std::string_view key, Value otherwise);
// A level or a count from a section that nobody checks, kept so small that sums and products of a few can't overflow.
int64_t moderate(const Value& value, int64_t otherwise = 0);

// A text of so many characters.
bool is_text(const Value& value, size_t least, size_t most);
bool is_one_of(const Value& value, std::span<const std::string_view> known);
// The id of an item or a character: 1 to 128 characters.
bool is_id(const Value& value);
// Whole, 0 to 2147483647.
bool is_money(const Value& value);
// Finite, from 0 on and below the end of time.
bool is_time(const Value& value);
// The same without an end, for times that have no bound of their own.
bool is_moment(const Value& value);
// How often a record has changed: whole, within the same bounds.
bool is_revision(const Value& value);
// A list of ids that are all known, none of them twice.
bool known_once(const Value& ids, const std::function<bool(std::string_view)>& known);

}
