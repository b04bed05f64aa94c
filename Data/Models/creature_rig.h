// creature_rig.h
// The bodies of enemies: their limbs, and whether a report of torn-off limbs is sound.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"

namespace creature_rig {

// `creature_rigs.json`
const Value& rules();
// The rig of an enemy; null without one.
const Value& definition(std::string_view enemy);
// Nobody runs into it, and it strikes from above.
bool flies(std::string_view enemy);
std::vector<std::string> limbs(const Value& rig);
// Whether `limb_state` of an enemy's field body may be believed.
bool valid_events(const Value& body);

}
