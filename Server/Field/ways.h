// ways.h
// How enemies find their way through a room: straight where they can, else round what stands there.
#pragma once
#include <string_view>
#include <vector>

#include "Data/Models/geometry.h"
#include "Platform/Core/plane.h"

namespace ways {

// Whether somebody can walk from one point straight to the other.
bool open(Point from, Point to, std::string_view room, std::string_view map);
// Whether nothing stands between them that stops a look, a bullet or a blade.
bool sees(Point from, Point to, const geometry::Walls& walls);
// Where to walk next on the way to `to`; `from` itself when nothing leads there.
Point next(Point from, Point to, std::string_view room, std::string_view map);
// The corners on the way from one point to the other, both included.
std::vector<Point> route(Point from, Point to, std::string_view room, std::string_view map);
// The nearest spot to the wanted one where a body fits.
Point spot(Point wanted, std::string_view room, std::string_view map);
// The nearest spot to the wanted one that somebody gets to who walks from there.
Point reached(Point wanted, Point from, std::string_view room, std::string_view map);

}
