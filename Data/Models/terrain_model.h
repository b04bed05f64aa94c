// terrain_model.h
// The wilderness of the world map: what grows in a cell, what a search there finds, how fast a way through it is.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace terrain_model {

// The site key of the cell under a world point, "world/wild_20_10"; empty outside every sector.
std::string key(Point point);
// The cells of a sector.
const Value& sector_data(const Value& sector);
// The cell as a searchable place: `id`, `name`, `center`, `radius`, `searchable`, `search_loot`, `terrain_type`, ….
// Null for a key that names no cell, or not the one under the point.
Value definition(std::string_view site);
Value definition(std::string_view site, Point point);
Value at(Point point);

// A stretch of one terrain type, up to the given fraction of the way.
struct Segment {
    double end = 0;
    std::string terrain;
};
using Segments = std::vector<Segment>;
// A straight way in its stretches; the last ends at 1. Nothing for a way without length.
Segments movement_segments(Point start, Point finish);
double speed(std::string_view terrain);

}
