#include <array>
#include <cmath>

#include "Platform/Core/number.h"
#include "Platform/Space/mesh.h"

namespace {

using Triangles = std::vector<Vertex3>;

// Corners clockwise from the upper left, as seen from the front.
void add_quad(Triangles& triangles, const std::array<Vertex3, 4>& corners) {
    for (const size_t corner : {0, 1, 2, 0, 2, 3})
        triangles.push_back(corners[corner]);
}

Mesh whole(Triangles triangles) {
    return Mesh({{{}, std::move(triangles)}});
}

}

Mesh shapes::quad(Size size, Point middle) {
    const double left = -size.x * middle.x, right = left + size.x;
    const double top = size.y * middle.y, bottom = top - size.y;
    const Point3 front{0, 0, 1};
    Triangles triangles;
    add_quad(triangles, {Vertex3({left, top, 0}, front, {0, 0}), Vertex3({right, top, 0}, front, {1, 0}),
                         Vertex3({right, bottom, 0}, front, {1, 1}), Vertex3({left, bottom, 0}, front, {0, 1})});
    return whole(std::move(triangles));
}

Mesh shapes::plane(Size size, double tile) {
    const Size half = size / 2;
    const Size spots = tile > 0 ? size / tile : Size{1, 1};
    const Point3 up{0, 1, 0};
    Triangles triangles;
    add_quad(triangles, {Vertex3({-half.x, 0, -half.y}, up, {0, 0}), Vertex3({half.x, 0, -half.y}, up, {spots.x, 0}),
                         Vertex3({half.x, 0, half.y}, up, spots), Vertex3({-half.x, 0, half.y}, up, {0, spots.y})});
    return whole(std::move(triangles));
}

Mesh shapes::box(Point3 size) {
    Triangles triangles;
    const Point3 half = size / 2;
    const auto side = [&](Point3 out, Point3 right, Point3 up) {
        add_quad(triangles,
                 {Vertex3((out - right + up) * half, out, {0, 0}), Vertex3((out + right + up) * half, out, {1, 0}),
                  Vertex3((out + right - up) * half, out, {1, 1}), Vertex3((out - right - up) * half, out, {0, 1})});
    };
    side({0, 0, 1}, {1, 0, 0}, {0, 1, 0});
    side({1, 0, 0}, {0, 0, -1}, {0, 1, 0});
    side({0, 0, -1}, {-1, 0, 0}, {0, 1, 0});
    side({-1, 0, 0}, {0, 0, 1}, {0, 1, 0});
    side({0, 1, 0}, {1, 0, 0}, {0, 0, -1});
    side({0, -1, 0}, {1, 0, 0}, {0, 0, 1});
    return whole(std::move(triangles));
}

Mesh shapes::cylinder(const Cylinder& c) {
    Triangles triangles;
    const double half = c.height / 2;
    const int sides = std::max(3, c.sides);
    // Leans outward or inward where the ends differ.
    const double rise = c.height != 0 ? (c.bottom - c.top) / c.height : 0;
    const auto corner = [&](int side, bool upper) {
        const double share = static_cast<double>(side) / sides;
        const Point way{std::sin(share * TAU), std::cos(share * TAU)};
        return Vertex3(raised(way * (upper ? c.top : c.bottom), upper ? half : -half), raised(way, rise).direction(),
                       {share, upper ? 0.0 : 1.0});
    };
    const auto end = [&](int side, bool upper) {
        const Point3 out{0, upper ? 1.0 : -1.0, 0}, middle{0, upper ? half : -half, 0};
        for (const int index : {-1, upper ? side + 1 : side, upper ? side : side + 1}) {
            const Point3 place = index < 0 ? middle : corner(index, upper).place();
            const double radius = 2 * std::max(upper ? c.top : c.bottom, 1e-9);
            triangles.emplace_back(place, out, Point{0.5 + place.x / radius, 0.5 + place.z / radius});
        }
    };
    for (int side = 0; side < sides; side++) {
        const std::array corners = {corner(side, true), corner(side + 1, true), corner(side + 1, false),
                                    corner(side, false)};
        if (c.top > 0)
            triangles.insert(triangles.end(), {corners[0], corners[1], corners[2]});
        if (c.bottom > 0)
            triangles.insert(triangles.end(), {corners[0], corners[2], corners[3]});
        if (c.upper_end && c.top > 0)
            end(side, true);
        if (c.lower_end && c.bottom > 0)
            end(side, false);
    }
    return whole(std::move(triangles));
}

Mesh shapes::sphere(double radius, int sides, int rings) {
    Triangles triangles;
    sides = std::max(3, sides);
    rings = std::max(2, rings);
    const auto corner = [&](int side, int ring) {
        const double around = TAU * side / sides, down = PI * ring / rings;
        const Point3 out{std::sin(around) * std::sin(down), std::cos(down), std::cos(around) * std::sin(down)};
        return Vertex3(out * radius, out, {static_cast<double>(side) / sides, static_cast<double>(ring) / rings});
    };
    for (int ring = 0; ring < rings; ring++)
        for (int side = 0; side < sides; side++) {
            const std::array corners = {corner(side, ring), corner(side + 1, ring), corner(side + 1, ring + 1),
                                        corner(side, ring + 1)};
            if (ring > 0)
                triangles.insert(triangles.end(), {corners[0], corners[1], corners[2]});
            if (ring < rings - 1)
                triangles.insert(triangles.end(), {corners[0], corners[2], corners[3]});
        }
    return whole(std::move(triangles));
}
