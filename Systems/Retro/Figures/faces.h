// faces.h
// The face that belongs to a name, the same on every device: until clothes are put together piece by piece, it is all
// by which people differ.
#pragma once
#include <string_view>

#include "Platform/Picture/picture.h"

namespace faces {

// From the breast up, before nothing.
Picture of(std::string_view name);

}
