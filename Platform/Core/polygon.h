// polygon.h
// Sums on simple polygons, closed by themselves: the last point joins the first. Any winding will do.
#pragma once
#include <array>
#include <vector>

#include "Platform/Core/plane.h"

using Polygon = std::vector<Point>;

namespace polygon {

// The point of a segment that lies nearest, and how far it is.
Point nearest(Point point, Point start, Point finish);
double distance(Point point, Point start, Point finish);

// By the even-odd rule. For points exactly on the edge the answer is open.
bool holds(const Polygon& shape, Point point);
Rect around(const Polygon& shape);
// Positive when the points run clockwise on the screen.
double area(const Polygon& shape);

// Triangles as places in the list of points, running clockwise on the screen. None for a shape without area, or one
// that crosses itself so that it can't be cut up.
std::vector<std::array<int, 3>> triangles(const Polygon& shape);

// Grown by a distance, or shrunk by a negative one, with square corners. A shrunk shape may vanish or fall apart; a
// grown one fills the holes that it closes.
std::vector<Polygon> offset(const Polygon& shape, double by);

struct Pieces {
    std::vector<Polygon> outlines;
    std::vector<Polygon> holes;
};
// What is left of a shape when another is cut out, and what both cover.
Pieces difference(const Polygon& shape, const Polygon& cut);
Pieces intersection(const Polygon& a, const Polygon& b);

}
