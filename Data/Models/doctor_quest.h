// doctor_quest.h
// The doctor's one errand (`doctor_quest` of the profile): bring her a few things and take the reward.
#pragma once
#include <string>

#include "Platform/Core/value.h"

namespace doctor_quest {

const Value& rules();
// "available", "active", "ready" (all is in the backpack) or "claimed".
std::string state(const Value& profile);
// Whether the player carries everything that she asks for.
bool enough(const Value& profile);
// Whether the character stands at the doctor.
bool near(const Value& profile);

}
