// bank_model.h
// The bank stash (`bank` of the profile): how much it holds, what it takes, and whether a stored record is sound.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace bank_model {

const Value& rules();
Value state(const Value& profile);
int64_t slots(const Value& profile);
// Whether the player can open the bank with this NPC now.
bool available(const Value& profile, std::string_view npc);
// Whether the bank takes an item instance: nothing worn, parked, virtual or built into the shelter.
bool storable(const Value& profile, const Value& item);
bool valid(const Value& profile);

}
