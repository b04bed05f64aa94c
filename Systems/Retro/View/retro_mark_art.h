// retro_mark_art.h
// What bullets, blades and blasts leave, as pictures: one sheet for each kind, with a cell for every material.
#pragma once
#include <array>
#include <string_view>

#include "Platform/Picture/picture.h"

namespace retro_mark_art {

inline constexpr std::array<std::string_view, 8> MATERIALS = {"concrete", "brick", "wood", "metal",
                                                              "plaster",  "glass", "dirt", "snow"};
inline constexpr std::array<std::string_view, 4> CUT_STYLES = {"slash", "chop", "stab", "blunt"};
inline constexpr int SCORCHES = 4;

// That of concrete for what isn't in the list.
int material(std::string_view surface);

// Four cells in a row for holes, two for scorches; a column for each material and a row for each style for cuts.
const Picture& holes();
const Picture& scorches();
const Picture& cuts();

}
