// starter_profile.h
// The first profile of a new character, for the server that creates one: at home, in old clothes, with nothing done.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace starter_profile {

Value make(std::string_view id, std::string_view display_name, double now);

}
