// garden_model.h
// Gardens (pieces of the kind "plot"): the fence around one stands open at its gates, and a few trees grow in it. Both
// stop whoever walks there. All in field units; `rows` are the pieces of the whole place.
#pragma once
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace garden_model {

// How thick it blocks.
constexpr double THICK = 8;

// The open gates in a garden's fence.
std::vector<Rect> gates(const Value& garden, const Value& rows);
// Whether people pass by there: on the side of a gate nobody hides behind high boards.
bool faces_street(const Value& garden, const Value& rows, bool along_x, double line);
// What its fence blocks.
std::vector<Rect> fence(const Value& garden, const Value& rows);
// Beside what stands there, and off the way from the gate to the door.
std::vector<Point> trees(const Value& garden, const Value& rows);

}
