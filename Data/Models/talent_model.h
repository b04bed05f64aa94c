// talent_model.h
// The talent trees: ranks bought with one point a level, and what they add.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace talent_model {

// `talents.json`
const Value& data();
int64_t rank(const Value& profile, std::string_view id);
// Points spent, in all or in one tree.
int64_t spent(const Value& profile, std::string_view tree = {});
int64_t available(const Value& profile);
// What all learnt ranks add to a key such as "speed" or "carry_g".
double bonus(const Value& profile, std::string_view key);
// How long a search takes whose "search_speed" is this, in seconds.
double search_seconds(double speed);
bool can_learn(const Value& profile, const Value& node);
bool valid(const Value& profile);
std::string effect_text(const Value& node, int64_t rank);

}
