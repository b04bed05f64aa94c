// shape.h
// Silhouettes: which points of a fine grid a thing covers, and how far each lies from its edge.
#pragma once
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Tools/Art/materials.h"

// A square grid of points, `side` each way.
template <class Cell>
struct Grid {
    int side = 0;
    std::vector<Cell> cells;

    explicit Grid(int size = 0, Cell filled = {}) : side(size), cells(static_cast<size_t>(size * size), filled) {}
    Cell& at(int x, int y) { return cells[static_cast<size_t>(y * side + x)]; }
    const Cell& at(int x, int y) const { return cells[static_cast<size_t>(y * side + x)]; }
    bool holds(int x, int y) const { return x >= 0 && y >= 0 && x < side && y < side; }
};

using Shape = Grid<uint8_t>;
using Heights = Grid<float>;

struct Placement {
    // Where the middle of the drawn part lies and how long its longer side is, in shares of the grid.
    Point middle = {0.5, 0.5};
    double size = 1;
    // Degrees, clockwise.
    double turn = 0;
    bool mirrored = false;
    // Wider (above 1) or narrower, before it is turned.
    double stretch = 1;
};

// Drawings of the silhouette package by their names, or own ones: the `d` of an SVG path. Several are placed as one.
std::vector<Shape> silhouettes(const std::vector<std::string>& drawings, const Placement& placement, int side,
                               Materials& materials);

// Distances to the nearest point outside, in points; 0 outside.
Heights depths(const Shape& shape);
// With all gaps and notches filled that are narrower than twice `reach` points.
Shape closed(const Shape& shape, double reach);
// With everything filled that the outside doesn't reach.
Shape filled(const Shape& shape);
// The connected part nearest to a point.
Shape piece(const Shape& shape, int x, int y);
// What lies inside a polygon.
Shape inside(const Shape& shape, const std::vector<Point>& polygon);
