// mastery.h
// How a character gets better at a profession.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace mastery {

// Work of that level was done; what failed teaches only a part of it. Gives the experience, 0 for whoever doesn't have
// the profession.
int64_t practise(Value& profile, std::string_view profession, int64_t level, double share = 1);

}
