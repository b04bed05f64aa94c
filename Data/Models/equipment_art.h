// equipment_art.h
// The large pictures of items, and the part of each to show.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace equipment_art {

// The item's own entry, else that of its visual alias; null without either. `source` is the part to show.
const Value& layout(std::string_view item);
Rect region(const Value& source);
std::string texture_path(std::string_view item);

}
