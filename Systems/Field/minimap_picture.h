// minimap_picture.h
// The ground, roads, roofs and trees of a room as the minimap shows them: one small picture, painted once.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"

namespace minimap_picture {

// Field units in one pixel.
constexpr double CELL = 10;

// What lies around the room.
Colour beyond(const Value& room);
// `key` tells rooms apart whose ground is alike.
Image paint(const Value& room, std::string_view key);

}
