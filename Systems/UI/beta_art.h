// beta_art.h
// The sheets of interface icons: equipment and needs, pages of the device, answers in a dialogue.
#pragma once
#include <string_view>

#include "Platform/Picture/picture.h"

namespace beta_art {

// Whether the sheets name it.
bool has(std::string_view id);
// An id that no sheet names gets the character's icon.
Picture icon(std::string_view id);
// The plate of a button.
Picture button(bool selected);

}

namespace dialogue_art {

// "quests", "dialogue", "trade", "exit", "repair", "bank", "kennel", "casino", "map"; others get the first.
Picture icon(std::string_view key);

}
