// item_catalog.h
// Every kind of item (`items.json`): what it is, how it stacks and wears, and the lines that describe it.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace item_catalog {

// A kind of item; empty for an unknown id.
Value definition(std::string_view id);
// The same without a copy, for hot paths.
const Value& peek(std::string_view id);
// The kind of an item that somebody has, by its `definition_id`.
const Value& definition_of(const Value& item);
const Value& all_items();

Value rarity(std::string_view id);
const Value& damage_types();
Value damage_type(std::string_view id);
Value damage_components(std::string_view id);
std::string damage_summary(std::string_view id);

bool fits(std::string_view id, std::string_view slot);
std::string category(const Value& definition);
int64_t stack_limit(std::string_view id);
// Whether the item wears, and the condition it loses each time.
bool durable(std::string_view id);
double wear_rate(std::string_view id);

// A fresh item with `key` as its instance id.
Value make_instance(std::string_view id, std::string_view key);

std::string condition_summary(const Value& instance);
std::string utility_summary(const Value& definition);
std::string charge_summary(const Value& instance);

}
