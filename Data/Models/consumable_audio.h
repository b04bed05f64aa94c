// consumable_audio.h
// Which sound tells that something was eaten, drunk or taken.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace consumable_audio {

// The inventory item of that `instance_id`, or nothing.
Value item(const Value& profile, std::string_view id);
// The sound of using such an item; empty for what can't be used.
std::string key(const Value& definition);
// The sound of the item if the new profile shows that it was used, else an empty text.
std::string confirmed(const Value& before, const Value& after, std::string_view id);

}
