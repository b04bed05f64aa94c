// world_geometry.h
// The world definitions and every geometric question about them: maps, sectors, regions, fog cells.
//
// On the map "world" each sector is a unit square, x grows to the east and y to the south. Every other map has a
// space of its own between its `bounds_min` and `bounds`.
#pragma once
#include <cstdint>
#include <functional>
#include <set>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace world_geometry {

// `world.json`, shared by everybody.
const Value& world();
const Value& sectors();
// The upper and the lower corner of a map.
Point bounds(std::string_view map = "world");
Point lower(std::string_view map = "world");

// The sector that holds a point of the world map; null where none lies.
const Value& sector_at(Point point);
// Whether any value at all is a legal position on the map.
bool valid_point(const Value& value, std::string_view map = "world");
// The number of the fog cell of a grid square, or -1 where no sector lies.
int64_t fog_cell(int64_t x, int64_t y);
// Adds the cells in an area of the world map whose middles are `seen`.
void add_fog_cells(std::set<int64_t>& cells, const Rect& area, const std::function<bool(Point)>& seen);

// The edge of a region belongs to it. A retired region holds nothing.
bool contains_region(Point point, const Value& region);
double segment_distance(Point point, Point start, Point finish);
// From the region's centre to its edge, in a direction of length 1.
double radial_extent(const Value& region, Point direction);
// Where a point of a place (0 to 1 on both axes) lies on the world map, given the place's region there.
Point local_to_world(const Value& region, Point point);

}
