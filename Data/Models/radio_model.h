// radio_model.h
// The radio towers (`radio` of the profile): which are repaired, which a quest asks for, and the fuses for them.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace radio_model {

const Value& data();
const Value& tower(std::string_view id);
// The quest that this tower belongs to.
std::string quest_id(std::string_view tower_id);
std::string sector(std::string_view tower_id);
// Whether the quest of this tower, or of any without an id, is under way.
bool active(const Value& profile, std::string_view tower_id = {});
// How many fuses the player may still ask for.
int64_t missing_fuses(const Value& profile);
bool hands_out_fuses(std::string_view npc);
// Whether someone who does is near.
bool supply_near(const Value& profile);
// Whether the character stands at the tower.
bool nearby(const Value& profile, std::string_view tower_id);
// Whether the tower that stands in a place is repaired.
bool repaired_in(const Value& profile, std::string_view map);
// Whether the place around the tower is free of enemies.
bool cleared(const Value& profile);
bool valid(const Value& profile);

}
