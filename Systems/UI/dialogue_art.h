// dialogue_art.h
// The icons of what one can answer in a dialogue.
#pragma once
#include <string_view>

#include "Platform/Picture/picture.h"

namespace dialogue_art {

// "quests", "dialogue", "trade", "exit", "repair", "bank", "kennel", "casino", "map"; others get the first.
Picture icon(std::string_view key);

}
