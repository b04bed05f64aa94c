// workshop_model.h
// Crafting by hand and the player's camps (`workshop` of the profile), and what the workshop's refusals say.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace workshop_model {

const Value& data();
const Value& recipe(std::string_view id);
bool known(const Value& profile, std::string_view recipe_id);
// How many of an item the player carries; what is worn or stored elsewhere doesn't count.
int64_t count(const Value& profile, std::string_view item_id);
Value camp(const Value& profile, std::string_view camp_id);
// Whether the character stands in the camp's circle on the world map.
bool near_world(const Value& profile, const Value& camp);
// Whether the character stands at the fire of this camp.
bool near(const Value& profile, const Value& camp);
std::string error_message(std::string_view code);

}
