// battle_pass_model.h
// The season's battle pass (`battle_pass` of the profile): its level, tasks and the rewards of two tracks.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace battle_pass_model {

const Value& data();
Value state(const Value& profile);
int64_t level(const Value& profile);
double ends_at();
// Whether the season runs at that time.
bool active(double at);
Value task(std::string_view id);
// The row of a reward on the track "main" or "premium", or nothing.
Value reward(std::string_view track, int64_t level);
bool owned(const Value& profile, std::string_view track, int64_t level);
// Whether the player can claim that reward at that time.
bool available(const Value& profile, std::string_view track, int64_t level, double at);
bool valid(const Value& profile);

}
