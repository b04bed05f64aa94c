#include "Platform/Core/polygon.h"

#include <polyclipping/clipper.hpp>

namespace {

using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;

// The clipping library counts in whole numbers, fastest up to 2^30. A power of two keeps the points exact.
class Grid {
public:
    explicit Grid(double reach) {
        if (reach > 0 && std::isfinite(reach))
            _scale = std::exp2(28 - std::ceil(std::log2(reach)));
    }

    bool usable() const { return _scale > 0; }
    double scale() const { return _scale; }

    Path to(const Polygon& shape) const {
        Path path;
        for (const Point& p : shape)
            path.emplace_back(std::llround(p.x * _scale), std::llround(p.y * _scale));
        return path;
    }
    Polygon from(const Path& path) const {
        Polygon shape;
        for (const IntPoint& p : path)
            shape.push_back({static_cast<double>(p.X) / _scale, static_cast<double>(p.Y) / _scale});
        return shape;
    }

private:
    double _scale = 0;
};

double reach(const Polygon& shape) {
    double most = 0;
    for (const Point& p : shape) {
        // Not `max`: it would lose what isn't a number.
        if (!p.finite())
            return std::numeric_limits<double>::infinity();
        most = std::max({most, std::abs(p.x), std::abs(p.y)});
    }
    return most;
}

polygon::Pieces clip(ClipperLib::ClipType how, const Polygon& shape, const Polygon& other) {
    polygon::Pieces pieces;
    const Grid grid(std::max(reach(shape), reach(other)));
    if (!grid.usable())
        return pieces;
    Paths left;
    try {
        ClipperLib::Clipper clipper;
        clipper.StrictlySimple(true);
        clipper.AddPath(grid.to(shape), ClipperLib::ptSubject, true);
        clipper.AddPath(grid.to(other), ClipperLib::ptClip, true);
        clipper.Execute(how, left);
    } catch (const std::exception&) {
        return pieces;
    }
    for (const Path& path : left)
        (ClipperLib::Orientation(path) ? pieces.outlines : pieces.holes).push_back(grid.from(path));
    return pieces;
}

double turn(Point a, Point b, Point c) {
    return (b - a).cross(c - b);
}

bool in_triangle(Point p, Point a, Point b, Point c) {
    return turn(a, b, p) >= 0 && turn(b, c, p) >= 0 && turn(c, a, p) >= 0;
}

}

Point polygon::nearest(Point point, Point start, Point finish) {
    const Point way = finish - start;
    const double length = way.square();
    if (length == 0)
        return start;
    return start + way * std::clamp((point - start).dot(way) / length, 0.0, 1.0);
}

double polygon::distance(Point point, Point start, Point finish) {
    return point.distance(nearest(point, start, finish));
}

bool polygon::holds(const Polygon& shape, Point point) {
    bool inside = false;
    for (size_t i = 0, before = shape.size() - 1; i < shape.size(); before = i++) {
        const Point a = shape[before], b = shape[i];
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
            inside = !inside;
    }
    return inside;
}

Rect polygon::around(const Polygon& shape) {
    if (shape.empty())
        return {};
    Rect box{shape[0], {}};
    for (const Point& p : shape)
        box = box.with({p, {}});
    return box;
}

double polygon::area(const Polygon& shape) {
    double twice = 0;
    for (size_t i = 0, before = shape.size() - 1; i < shape.size(); before = i++)
        twice += (shape[before] - shape[0]).cross(shape[i] - shape[0]);
    return twice / 2;
}

// Cuts off one ear after another: a corner whose triangle holds no other corner.
std::vector<std::array<int, 3>> polygon::triangles(const Polygon& shape) {
    const double size = area(shape);
    if (size == 0 || !std::isfinite(size))
        return {};
    std::vector<int> rest(shape.size());
    for (size_t i = 0; i < rest.size(); i++)
        rest[i] = static_cast<int>(size > 0 ? i : rest.size() - 1 - i);

    std::vector<std::array<int, 3>> found;
    size_t at = 0;
    for (size_t misses = 0; rest.size() >= 3;) {
        if (misses > rest.size())
            return {};
        at %= rest.size();
        const std::array<int, 3> ear = {rest[(at + rest.size() - 1) % rest.size()], rest[at],
                                        rest[(at + 1) % rest.size()]};
        const Point a = shape[ear[0]], b = shape[ear[1]], c = shape[ear[2]];
        const double corner = turn(a, b, c);
        const bool free = corner > 0 && std::none_of(rest.begin(), rest.end(), [&](int other) {
                              const Point p = shape[other];
                              return p != a && p != b && p != c && in_triangle(p, a, b, c);
                          });
        if (!free && corner != 0) {
            at++;
            misses++;
            continue;
        }
        // A corner on a straight line goes without a triangle.
        if (corner != 0)
            found.push_back(ear);
        rest.erase(rest.begin() + static_cast<std::ptrdiff_t>(at));
        misses = 0;
        // On to the corner after next, so that the triangles don't all fan out from one.
        at++;
    }
    return found;
}

std::vector<Polygon> polygon::offset(const Polygon& shape, double by) {
    const Grid grid(reach(shape) + std::abs(by));
    if (!grid.usable())
        return {};
    Paths result;
    try {
        ClipperLib::ClipperOffset offset;
        offset.AddPath(grid.to(shape), ClipperLib::jtSquare, ClipperLib::etClosedPolygon);
        offset.Execute(result, by * grid.scale());
    } catch (const std::exception&) {
        return {};
    }
    std::vector<Polygon> outlines;
    for (const Path& path : result)
        if (ClipperLib::Orientation(path))
            outlines.push_back(grid.from(path));
    return outlines;
}

polygon::Pieces polygon::difference(const Polygon& shape, const Polygon& cut) {
    return clip(ClipperLib::ctDifference, shape, cut);
}

polygon::Pieces polygon::intersection(const Polygon& a, const Polygon& b) {
    return clip(ClipperLib::ctIntersection, a, b);
}
