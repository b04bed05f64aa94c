// arena_layout.h
// What the arena's pages and windows are made of.
#pragma once
#include <string>

#include "Platform/Core/colour.h"
#include "Platform/Interface/art.h"

namespace arena_layout {

inline constexpr Colour BRIGHT = rgb(0xffd27a), AMBER = rgb(0xe0a03c), RED = rgb(0xe0543a);

// The picture at that path of `arena_model`; none where nobody drew it.
Picture load(const std::string& path);
// A small drawing that is as large as it is told to be.
Art* picture(Control& parent, const std::string& path, double side);

}
