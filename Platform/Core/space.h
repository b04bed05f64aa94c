// space.h
// Points, transforms and boxes of space, in metres: x east, y up, z south. The camera looks along -z.
//
// Angles are radians. A turn about the vertical grows counter-clockwise seen from above: 0 looks toward -z, and a flat
// picture that isn't turned shows its front toward +z. Triangles run clockwise seen from the front.
#pragma once
#include <algorithm>
#include <cmath>
#include <limits>

#include "Platform/Core/plane.h"

struct Point3 {
    double x = 0;
    double y = 0;
    double z = 0;

    constexpr bool operator==(const Point3&) const = default;
    constexpr Point3 operator+(Point3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Point3 operator-(Point3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Point3 operator-() const { return {-x, -y, -z}; }
    constexpr Point3 operator*(double f) const { return {x * f, y * f, z * f}; }
    constexpr Point3 operator*(Point3 o) const { return {x * o.x, y * o.y, z * o.z}; }
    constexpr Point3 operator/(double f) const { return {x / f, y / f, z / f}; }
    constexpr Point3& operator+=(Point3 o) { return *this = *this + o; }
    constexpr Point3& operator-=(Point3 o) { return *this = *this - o; }
    constexpr double dot(Point3 o) const { return x * o.x + y * o.y + z * o.z; }
    constexpr Point3 cross(Point3 o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
    constexpr double square() const { return dot(*this); }
    double length() const { return std::sqrt(square()); }
    double distance(Point3 o) const { return (*this - o).length(); }
    // Length 1, or nothing for a point without length.
    Point3 direction() const {
        const double size = length();
        return size > 0 ? *this / size : Point3{};
    }
    bool finite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
    // Where it stands on the ground: (x, z).
    constexpr Point ground() const { return {x, z}; }
};

// A place of the ground plane, that high above it.
constexpr Point3 raised(Point ground, double height = 0) {
    return {ground.x, height, ground.y};
}
// The turn about the vertical with which a flat picture shows its front that way; and with which a camera looks there.
inline double turn_to_face(Point ground_way) {
    return std::atan2(ground_way.x, ground_way.y);
}
inline double turn_to_look(Point ground_way) {
    return std::atan2(-ground_way.x, -ground_way.y);
}

struct Box3 {
    Point3 least{std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity(),
                 std::numeric_limits<double>::infinity()};
    Point3 most = -least;

    constexpr bool operator==(const Box3&) const = default;
    constexpr bool empty() const { return !(least.x <= most.x && least.y <= most.y && least.z <= most.z); }
    constexpr Point3 center() const { return (least + most) / 2; }
    constexpr Point3 size() const { return most - least; }
    constexpr void take_in(Point3 p) {
        least = {std::min(least.x, p.x), std::min(least.y, p.y), std::min(least.z, p.z)};
        most = {std::max(most.x, p.x), std::max(most.y, p.y), std::max(most.z, p.z)};
    }
    constexpr bool holds(Point3 p) const {
        return p.x >= least.x && p.y >= least.y && p.z >= least.z && p.x <= most.x && p.y <= most.y && p.z <= most.z;
    }
    constexpr Box3 grown(double by) const { return {least - Point3{by, by, by}, most + Point3{by, by, by}}; }
};

// An affine map: where the three axes and the origin go.
struct Transform3 {
    Point3 x{1, 0, 0};
    Point3 y{0, 1, 0};
    Point3 z{0, 0, 1};
    Point3 origin = {};

    constexpr bool operator==(const Transform3&) const = default;
    static constexpr Transform3 shift(Point3 by) { return {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, by}; }
    static constexpr Transform3 scale(Point3 by) { return {{by.x, 0, 0}, {0, by.y, 0}, {0, 0, by.z}, {}}; }
    static constexpr Transform3 scale(double by) { return scale({by, by, by}); }
    // About the vertical.
    static Transform3 turn(double angle) {
        const double c = std::cos(angle), s = std::sin(angle);
        return {{c, 0, -s}, {0, 1, 0}, {s, 0, c}, {}};
    }
    // First rolled about z, then tilted about x, then turned about y.
    static Transform3 turn(Point3 angles) {
        const double cx = std::cos(angles.x), sx = std::sin(angles.x);
        const double cz = std::cos(angles.z), sz = std::sin(angles.z);
        const Transform3 tilt{{1, 0, 0}, {0, cx, sx}, {0, -sx, cx}, {}};
        const Transform3 roll{{cz, sz, 0}, {-sz, cz, 0}, {0, 0, 1}, {}};
        return turn(angles.y) * (tilt * roll);
    }

    constexpr Point3 operator()(Point3 p) const { return x * p.x + y * p.y + z * p.z + origin; }
    // A way instead of a place: the origin doesn't count.
    constexpr Point3 along(Point3 way) const { return x * way.x + y * way.y + z * way.z; }
    // First `inner`, then this.
    constexpr Transform3 operator*(const Transform3& inner) const {
        return {along(inner.x), along(inner.y), along(inner.z), (*this)(inner.origin)};
    }
    constexpr double volume() const { return x.dot(y.cross(z)); }
    // Nothing to undo where the map is flat: then the identity.
    constexpr Transform3 undone() const {
        const double size = volume();
        if (size == 0)
            return {};
        const Point3 a = y.cross(z) / size, b = z.cross(x) / size, c = x.cross(y) / size;
        return {{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {-a.dot(origin), -b.dot(origin), -c.dot(origin)}};
    }
    // The box around the mapped one.
    constexpr Box3 around(const Box3& box) const {
        Box3 all;
        for (int corner = 0; corner < 8 && !box.empty(); corner++)
            all.take_in((*this)({corner & 1 ? box.most.x : box.least.x, corner & 2 ? box.most.y : box.least.y,
                                 corner & 4 ? box.most.z : box.least.z}));
        return all;
    }
};
