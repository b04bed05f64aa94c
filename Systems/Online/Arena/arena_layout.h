// arena_layout.h
// What the arena's pages and windows are made of.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/colour.h"
#include "Platform/Interface/art.h"

namespace arena_layout {

inline constexpr Colour BRIGHT = rgb(0xffd27a), AMBER = rgb(0xe0a03c), RED = rgb(0xe0543a);

// Unless there is nothing to play it.
void play(std::string_view sound, double level);

// What fills the whole screen: a picture of the arena in the dark.
Art* backdrop(Control& window, float darkness);
// A small drawing that is as large as it is told to be.
Art* picture(Control& parent, const std::string& path, double side);

}
