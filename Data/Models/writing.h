// writing.h
// What people write to one another.
#pragma once
#include <string_view>

namespace writing {

// Whether there is anything to see in it. Blanks alone, and characters that only join or part others, are nothing.
bool shows_anything(std::string_view text);

}
