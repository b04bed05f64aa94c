#include "Data/Models/terrain_geometry.h"

#include <array>
#include <map>
#include <string>

#include "Data/Models/game_data.h"
#include "Data/Models/points.h"
#include "Platform/Core/polygon.h"

namespace {

// Each sector is cut into so many bins a side, so that only the shapes nearby are looked at.
constexpr int BINS = 32;

struct Shape {
    char code = 0;
    // The two ends of a road stretch, or a polygon.
    Polygon points;
    // Of a road stretch; 0 for a polygon.
    double half_width = 0;

    bool holds(Point point) const {
        return half_width > 0 ? polygon::distance(point, points[0], points[1]) <= half_width
                              : polygon::holds(points, point);
    }
};

struct Sector {
    std::vector<Shape> shapes;
    // The shapes that touch a bin, in their order.
    std::array<std::vector<int>, BINS * BINS> bins;
};
using Index = std::map<std::string, Sector, std::less<>>;

int bin(double place) {
    return static_cast<int>(std::max(0.0, std::min(std::floor(place * BINS), BINS - 1.0)));
}

void add(Sector& sector, Shape shape) {
    const Rect box = polygon::around(shape.points).grown(shape.half_width);
    const int number = static_cast<int>(sector.shapes.size());
    for (int y = bin(box.y); y <= bin(box.bottom()); y++)
        for (int x = bin(box.x); x <= bin(box.right()); x++)
            sector.bins[y * BINS + x].push_back(number);
    sector.shapes.push_back(std::move(shape));
}

Polygon points_of(const Value& line, double size) {
    Polygon points;
    for (const Value& point : line.items())
        points.push_back(to_point(point) / size);
    return points;
}

Index make_index() {
    Index index;
    for (const auto& [id, drawn] : game_data::parsed("terrain_geometry.json")["sectors"].entries()) {
        Sector& sector = index[id.text()];
        const double size = drawn["reference_size"].real(1);
        if (!(size > 0))
            continue;
        const double half_width = drawn["road_half_width"].real() / size;
        for (const Value& road : drawn["roads"].items()) {
            const Polygon line = points_of(road, size);
            for (size_t i = 1; i < line.size(); i++)
                add(sector, {'r', {line[i - 1], line[i]}, half_width});
        }
        for (const Value& road : drawn["road_polygons"].items())
            add(sector, {'r', points_of(road, size)});
        for (const Value& forest : drawn["forests"].items())
            add(sector, {'f', points_of(forest, size)});
    }
    return index;
}

const Sector* find(std::string_view id) {
    static game_data::Prepared<Index> prepared(make_index);
    const Index& index = prepared.get();
    const auto found = index.find(id);
    return found == index.end() ? nullptr : &found->second;
}

// Collects where a straight way crosses lines and circles, as fractions of the way.
struct Way {
    Point start;
    Point step;
    std::vector<double> found;

    void cross_edge(Point a, Point b) {
        const Point edge = b - a, offset = a - start;
        const double slant = step.cross(edge);
        if (std::abs(slant) < 1e-18)
            return;
        const double share = offset.cross(step) / slant;
        if (share >= -1e-10 && share <= 1 + 1e-10)
            keep(offset.cross(edge) / slant);
    }

    void cross_circle(Point center, double radius) {
        const Point offset = start - center;
        const double a = step.square(), b = offset.dot(step), c = offset.square() - radius * radius;
        const double inside = b * b - a * c;
        if (inside < 0)
            return;
        keep((-b - std::sqrt(inside)) / a);
        keep((-b + std::sqrt(inside)) / a);
    }

    // A stretch has round ends and straight sides.
    void cross_stretch(Point a, Point b, double half_width) {
        cross_circle(a, half_width);
        cross_circle(b, half_width);
        if (a.distance(b) < 1e-12)
            return;
        const Point along = (b - a).direction() * half_width, side = {-along.y, along.x};
        cross_polygon({a + side, b + side, b - side, a - side});
    }

    void cross_polygon(const Polygon& points) {
        for (size_t i = 0; i < points.size(); i++)
            cross_edge(points[i], points[(i + 1) % points.size()]);
    }

    void keep(double share) {
        if (share > 0 && share < 1)
            found.push_back(share);
    }
};

}

char terrain_geometry::classify(std::string_view id, Point point, char cell) {
    const Sector* sector = find(id);
    if (!sector)
        return cell;
    for (const int number : sector->bins[bin(point.y) * BINS + bin(point.x)]) {
        const Shape& shape = sector->shapes[number];
        if ((shape.code != 'f' || cell != 'w') && shape.holds(point))
            return shape.code;
    }
    return cell;
}

std::vector<double> terrain_geometry::crossings(std::string_view id, Point start, Point finish) {
    const Sector* sector = find(id);
    Way way{start, finish - start, {}};
    if (!sector || !(way.step.square() >= 1e-24))
        return {};
    std::vector<bool> seen(sector->shapes.size());
    const Rect box = Rect(start, {}).with({finish, {}});
    for (int y = bin(box.y); y <= bin(box.bottom()); y++)
        for (int x = bin(box.x); x <= bin(box.right()); x++)
            for (const int number : sector->bins[y * BINS + x]) {
                if (seen[number])
                    continue;
                seen[number] = true;
                const Shape& shape = sector->shapes[number];
                if (shape.half_width > 0)
                    way.cross_stretch(shape.points[0], shape.points[1], shape.half_width);
                else
                    way.cross_polygon(shape.points);
            }
    return way.found;
}
