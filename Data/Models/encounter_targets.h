// encounter_targets.h
// A group of enemies that fights as one: which member is aimed at, which one strikes.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace encounter_targets {

// The rows (`id`, `health`) of the members that live.
Value alive(const Value& encounter);
// A member as an enemy of its own; `spec` is the group's.
Value definition(const Value& encounter, const Value& spec, std::string_view id);
Value selected(const Value& encounter, const Value& spec);
Value attacker(const Value& encounter, const Value& spec);
bool valid(const Value& encounter, const Value& spec);

}
