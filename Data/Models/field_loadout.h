// field_loadout.h
// What the player brings into the field: the rule of each weapon, and the medicine of the quick slot.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace field_loadout {

const Value& rules();
// `family`, `interval`, `capacity`, `reload`, `range`, `spread`, `damage_scale` of an item.
Value weapon_definition(std::string_view item_id);
bool is_medicine(const Value& definition);
// The inventory item in the medicine slot, or nothing.
Value medicine(const Value& profile);
// What takes the place of medicine that is used up, by its instance: the same kind if there is more, else the first
// that heals. Nothing that he may not use yet; empty for none.
std::string next_medicine(const Value& profile, std::string_view kind);
// After a change: whoever had none that he might use has the first at hand that he may use now. Who keeps the slot
// empty on purpose still carries some.
void take_in_hand(Value& profile, const Value& before);
// Seconds until medicine can be used again.
double cooldown(const Value& profile, double now);
bool valid(const Value& profile);

}
