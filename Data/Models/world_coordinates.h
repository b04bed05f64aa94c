// world_coordinates.h
// Names of the squares of the world map's grid, as on a paper map: row letters and column number, "К-3".
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Core/plane.h"

namespace world_coordinates {

// The side of a square, in map units.
constexpr double STEP = 0.05;

struct Square {
    int64_t column = 0;
    int64_t row = 0;

    bool operator==(const Square&) const = default;
};

std::string row_name(int64_t row);
// The square that holds the point, kept inside the map.
Square cell(Point point, Point bounds = {2, 1}, Point lower = {0, 0});
std::string caption(Point point, Point bounds = {2, 1}, Point lower = {0, 0});

}
