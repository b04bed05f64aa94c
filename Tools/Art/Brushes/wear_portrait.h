// wear_portrait.h
// Which things a sheet of wear_portrait.cpp shows, for the list by which the game finds them.
#pragma once
#include <string>
#include <vector>

#include "Tools/Art/materials.h"

namespace wear_portrait {

// Heads of men and women, and whose names are those of women.
constexpr const char* PEOPLE = "Tools/Art/Models/players.json";
// Of each picture, in pixels; they stand side by side.
constexpr int SIDE = 144;
// Heads are called "man_0" or "woman_0" and, as they look under a hat, "man_0_hat".
std::vector<std::string> names(std::string_view shows, Materials& materials);

}
