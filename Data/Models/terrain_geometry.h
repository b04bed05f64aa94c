// terrain_geometry.h
// The roads and forests of each sector as exact shapes. Points are in the sector's unit square.
#pragma once
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"

namespace terrain_geometry {

// 'r' on a road, 'f' in a forest, else the code of the cell. Water stays water under trees.
char classify(std::string_view sector, Point point, char cell);
// The fractions of a straight way at which it crosses a shape's border, in no order, some twice.
std::vector<double> crossings(std::string_view sector, Point start, Point finish);

}
