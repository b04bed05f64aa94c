// beta_art.h
// The sheets of interface icons: equipment and needs, and the pages of the device.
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
