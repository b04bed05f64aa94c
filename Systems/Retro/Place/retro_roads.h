// retro_roads.h
// The roads between the places, as lines on the world map.
#pragma once
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "Platform/Canvas/canvas.h"

namespace retro_roads {

// World points: the centres of the two places that each road joins.
const std::vector<std::pair<Point, Point>>& roads();
// For a map's canvas: between its grid and its regions, in every redraw. Draws on the world map only.
void draw(Canvas& canvas, std::string_view map, Size size, const std::function<Point(Point)>& map_to_screen);

}
