#include "Data/Models/world_geometry.h"

#include "Data/Models/game_data.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"
#include "Platform/Core/polygon.h"

namespace {

// What every question about the world map needs.
struct WorldMap {
    Point bounds;
    Point lower;
    int64_t grid = 0;
    Value sectors;
};

Point corner(std::string_view map, const char* key, Point otherwise) {
    return to_point(world_geometry::world()["maps"][map][key], otherwise);
}

WorldMap make_world_map() {
    const Value& map = world_geometry::world()["maps"]["world"];
    WorldMap made;
    made.bounds = world_geometry::bounds();
    made.lower = world_geometry::lower();
    made.grid = std::max<int64_t>(0, world_geometry::world()["fog_grid_size"].whole(64));
    made.sectors = map["sectors"];
    if (!made.sectors.is_list() || made.sectors.empty())
        made.sectors = Value::list({Value::record(
            {{"id", "siberia"}, {"origin", Value::list({0, 0})}, {"fog_index", 0}, {"texture", map["texture"]}})});
    return made;
}

const WorldMap& world_map() {
    static game_data::Prepared<WorldMap> prepared(make_world_map);
    return prepared.get();
}

}

const Value& world_geometry::world() {
    static const Value& parsed = game_data::parsed("world.json");
    return parsed;
}

const Value& world_geometry::sectors() {
    return world_map().sectors;
}

Point world_geometry::bounds(std::string_view map) {
    return corner(map, "bounds", {1, 1});
}

Point world_geometry::lower(std::string_view map) {
    return corner(map, "bounds_min", {0, 0});
}

const Value& world_geometry::sector_at(Point point) {
    static const Value nowhere;
    const WorldMap& map = world_map();
    // The far edges of the world belong to its last column and row.
    const Point cell = {std::min(std::floor(point.x), std::ceil(map.bounds.x) - 1),
                        std::min(std::floor(point.y), std::ceil(map.bounds.y) - 1)};
    // On a line between two sectors the eastern or southern one comes first.
    for (const Point& back : {Point{0, 0}, Point{1, 0}, Point{0, 1}, Point{1, 1}}) {
        if ((back.x == 1 && point.x != cell.x) || (back.y == 1 && point.y != cell.y))
            continue;
        for (const Value& sector : map.sectors.items())
            if (to_point(sector["origin"]) == cell - back)
                return sector;
    }
    return nowhere;
}

bool world_geometry::valid_point(const Value& value, std::string_view map) {
    if (!value.is_list() || value.size() != 2)
        return false;
    const Point least = lower(map), most = bounds(map);
    if (!value[0].is_number(least.x, most.x) || !value[1].is_number(least.y, most.y))
        return false;
    return map != "world" || !sector_at(to_point(value)).is_null();
}

int64_t world_geometry::fog_cell(int64_t x, int64_t y) {
    const WorldMap& map = world_map();
    const double grid = static_cast<double>(map.grid);
    if (x < map.lower.x * grid || y < map.lower.y * grid || x >= map.bounds.x * grid || y >= map.bounds.y * grid)
        return -1;
    const Value& sector = sector_at({(x + 0.5) / grid, (y + 0.5) / grid});
    if (sector.is_null())
        return -1;
    return (sector["fog_index"].whole() * map.grid + modulo(y, map.grid)) * map.grid + modulo(x, map.grid);
}

void world_geometry::add_fog_cells(std::set<int64_t>& cells, const Rect& area, const std::function<bool(Point)>& seen) {
    const double grid = std::max(1.0, static_cast<double>(world_map().grid));
    for (double y = std::floor(area.y * grid); y < area.bottom() * grid; y++)
        for (double x = std::floor(area.x * grid); x < area.right() * grid; x++) {
            if (!seen(Point{x + 0.5, y + 0.5} / grid))
                continue;
            const int64_t cell = fog_cell(static_cast<int64_t>(x), static_cast<int64_t>(y));
            if (cell >= 0)
                cells.insert(cell);
        }
}

bool world_geometry::contains_region(Point point, const Value& region) {
    if (region["retired"].boolean())
        return false;
    const Value& shape = region["polygon"];
    if (shape.empty())
        return point.distance(to_point(region["center"])) <= region["radius"].real() + 1e-7;
    bool inside = false;
    Point a = to_point(shape[shape.size() - 1]);
    for (const Value& corner : shape.items()) {
        const Point b = to_point(corner);
        if ((point - polygon::nearest(point, a, b)).square() <= 1e-14)
            return true;
        if ((a.y > point.y) != (b.y > point.y) && a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y) > point.x)
            inside = !inside;
        a = b;
    }
    return inside;
}

double world_geometry::segment_distance(Point point, Point start, Point finish) {
    return polygon::distance(point, start, finish);
}

double world_geometry::radial_extent(const Value& region, Point direction) {
    const Value& shape = region["polygon"];
    const Point center = to_point(region["center"]);
    double extent = std::numeric_limits<double>::infinity();
    Point a = to_point(shape[shape.size() - 1]);
    for (const Value& corner : shape.items()) {
        const Point b = to_point(corner);
        const Point edge = b - a, offset = a - center;
        const double slant = direction.cross(edge);
        if (std::abs(slant) > 1e-14) {
            const double along = offset.cross(edge) / slant, share = offset.cross(direction) / slant;
            if (along >= 0 && share >= -1e-10 && share <= 1 + 1e-10)
                extent = std::min(extent, along);
        }
        a = b;
    }
    return std::isfinite(extent) ? extent : region["radius"].real();
}

Point world_geometry::local_to_world(const Value& region, Point point) {
    const Point offset = {2 * point.x - 1, 2 * point.y - 1};
    const double length = offset.length();
    Point result = to_point(region["center"]);
    // The border of the place's square falls on the edge of its region.
    if (length > 1e-12) {
        const double share = std::max(std::abs(offset.x), std::abs(offset.y));
        result += offset * (share * radial_extent(region, offset / length) / length);
    }
    const Point least = lower(), most = bounds();
    return {std::max(least.x, std::min(result.x, most.x)), std::max(least.y, std::min(result.y, most.y))};
}
