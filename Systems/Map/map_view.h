// map_view.h
// What the map's drawers know of it: how map points lie on the screen. Each sector is a unit square; y grows down.
#pragma once
#include "Platform/Core/plane.h"

struct map_view {
    // The map's corners.
    Point lower = {0, 0};
    Point upper = {1, 1};
    Size size;
    double zoom = 1;
    // Where map point (0, 0) lies, and the length of a map unit.
    Point pan;
    double extent = 1;

    Point to_screen(Point point) const { return pan + point * extent; }
    Point to_map(Point place) const {
        const Point point = (place - pan) / extent;
        return {std::clamp(point.x, lower.x, upper.x), std::clamp(point.y, lower.y, upper.y)};
    }
    // Of the whole world, as far as it is seen.
    Rect seen_world() const {
        const Point from = to_screen(lower);
        return Rect(from, to_screen(upper) - from).cut({{}, size});
    }
    bool operator==(const map_view&) const = default;
};
