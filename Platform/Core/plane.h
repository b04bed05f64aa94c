// plane.h
// Points, rectangles and transforms of the plane; y points down. Doubles, since the field's rules need them.
#pragma once
#include <algorithm>
#include <cmath>
#include <limits>

struct Point {
    double x = 0;
    double y = 0;

    constexpr bool operator==(const Point&) const = default;
    constexpr Point operator+(Point o) const { return {x + o.x, y + o.y}; }
    constexpr Point operator-(Point o) const { return {x - o.x, y - o.y}; }
    constexpr Point operator-() const { return {-x, -y}; }
    constexpr Point operator*(double f) const { return {x * f, y * f}; }
    constexpr Point operator/(double f) const { return {x / f, y / f}; }
    constexpr Point& operator+=(Point o) { return *this = *this + o; }
    constexpr Point& operator-=(Point o) { return *this = *this - o; }
    constexpr double dot(Point o) const { return x * o.x + y * o.y; }
    constexpr double cross(Point o) const { return x * o.y - y * o.x; }
    constexpr double square() const { return dot(*this); }
    double length() const { return std::sqrt(square()); }
    double distance(Point o) const { return (*this - o).length(); }
    double angle() const { return std::atan2(y, x); }
    // Length 1, or nothing for a point without length.
    Point direction() const {
        const double size = length();
        return size > 0 ? *this / size : Point{};
    }
    Point turned(double angle) const {
        const double c = std::cos(angle), s = std::sin(angle);
        return {x * c - y * s, x * s + y * c};
    }
    bool finite() const { return std::isfinite(x) && std::isfinite(y); }
};

using Size = Point;

struct Rect {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    constexpr Rect() = default;
    constexpr Rect(double left, double top, double w, double h) : x(left), y(top), width(w), height(h) {}
    constexpr Rect(Point place, Size size) : x(place.x), y(place.y), width(size.x), height(size.y) {}

    constexpr bool operator==(const Rect&) const = default;
    constexpr Point place() const { return {x, y}; }
    constexpr Size size() const { return {width, height}; }
    constexpr double right() const { return x + width; }
    constexpr double bottom() const { return y + height; }
    constexpr Point center() const { return {x + width / 2, y + height / 2}; }
    constexpr bool empty() const { return !(width > 0 && height > 0); }
    // The right and lower edges lie outside.
    constexpr bool holds(Point p) const { return p.x >= x && p.y >= y && p.x < right() && p.y < bottom(); }
    constexpr bool holds(const Rect& r) const {
        return r.x >= x && r.y >= y && r.right() <= right() && r.bottom() <= bottom();
    }
    // Touching is not overlapping.
    constexpr bool overlaps(const Rect& r) const {
        return x < r.right() && r.x < right() && y < r.bottom() && r.y < bottom();
    }
    constexpr Rect moved(Point by) const { return {x + by.x, y + by.y, width, height}; }
    constexpr Rect grown(double by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
    // The part that both cover; empty where they don't meet.
    constexpr Rect cut(const Rect& r) const {
        const double left = std::max(x, r.x), top = std::max(y, r.y);
        const double w = std::min(right(), r.right()) - left, h = std::min(bottom(), r.bottom()) - top;
        return w > 0 && h > 0 ? Rect{left, top, w, h} : Rect{left, top, 0, 0};
    }
    // The least rectangle around both.
    constexpr Rect with(const Rect& r) const {
        const double left = std::min(x, r.x), top = std::min(y, r.y);
        return {left, top, std::max(right(), r.right()) - left, std::max(bottom(), r.bottom()) - top};
    }
};

// An affine map: x' = a x + c y + e, y' = b x + d y + f.
struct Transform {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

    constexpr bool operator==(const Transform&) const = default;
    static constexpr Transform shift(Point by) { return {1, 0, 0, 1, by.x, by.y}; }
    static constexpr Transform scale(double x, double y) { return {x, 0, 0, y, 0, 0}; }
    static Transform turn(double angle) {
        const double co = std::cos(angle), si = std::sin(angle);
        return {co, si, -si, co, 0, 0};
    }
    constexpr Point operator()(Point p) const { return {a * p.x + c * p.y + e, b * p.x + d * p.y + f}; }
    // First `inner`, then this.
    constexpr Transform operator*(const Transform& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,     a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.e + c * inner.f + e, b * inner.e + d * inner.f + f};
    }
    constexpr double area() const { return a * d - b * c; }
    // Nothing to undo where the map is flat: then the identity.
    constexpr Transform undone() const {
        const double size = area();
        if (size == 0)
            return {};
        return {d / size, -b / size, -c / size, a / size, (c * f - d * e) / size, (b * e - a * f) / size};
    }
    // The rectangle around the mapped one.
    constexpr Rect around(const Rect& r) const {
        const Point p[] = {(*this)(r.place()), (*this)({r.right(), r.y}), (*this)({r.x, r.bottom()}),
                           (*this)({r.right(), r.bottom()})};
        Rect box{p[0], {}};
        for (const Point& corner : p)
            box = box.with({corner, {}});
        return box;
    }
};
