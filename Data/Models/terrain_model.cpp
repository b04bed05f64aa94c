#include "Data/Models/terrain_model.h"

#include <charconv>
#include <deque>
#include <optional>

#include "Data/Models/game_data.h"
#include "Data/Models/points.h"
#include "Data/Models/terrain_geometry.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

constexpr std::string_view HOME = "siberia";
constexpr std::string_view WORLD = "world/";
constexpr size_t MOST_WAYS = 256;

struct Cell {
    const Value& sector;
    int64_t x = 0;
    int64_t y = 0;
};

int64_t grid_of(const Value& sector) {
    return std::max<int64_t>(1, terrain_model::sector_data(sector)["grid"].whole(1));
}

std::optional<Cell> cell_at(Point point) {
    const Value& sector = world_geometry::sector_at(point);
    if (sector.is_null())
        return {};
    const Point inside = point - to_point(sector["origin"]);
    const int64_t grid = grid_of(sector);
    return Cell{sector, std::clamp<int64_t>(cut(inside.x * grid), 0, grid - 1),
                std::clamp<int64_t>(cut(inside.y * grid), 0, grid - 1)};
}

std::string key_of(const Cell& cell) {
    const std::string_view id = cell.sector["id"].view();
    if (id == HOME)
        return worded("world/wild_%d_%d", cell.x, cell.y);
    return worded("world/wild_%s_%d_%d", id, cell.x, cell.y);
}

Point center_of(const Cell& cell) {
    const double grid = static_cast<double>(grid_of(cell.sector));
    return to_point(cell.sector["origin"]) + Point{cell.x + 0.5, cell.y + 0.5} / grid;
}

// The terrain of a point within a cell: the shapes of roads and forests go before the cell's own code.
const Value& terrain_at(const Cell& cell, Point point) {
    const Value& data = terrain_model::sector_data(cell.sector);
    const std::string_view row = data["rows"][cell.y].view();
    const char own = cell.x < std::ssize(row) ? row[static_cast<size_t>(cell.x)] : '\0';
    const char code =
        terrain_geometry::classify(cell.sector["id"].view(), point - to_point(cell.sector["origin"]), own);
    return data["types"][std::string_view(&code, 1)];
}

Value description(const Cell& cell, Point point) {
    const Value& data = terrain_model::sector_data(cell.sector);
    const Value& terrain = terrain_at(cell, point);
    return Value::record({{"id", key_of(cell).substr(WORLD.size())},
                          {"name", terrain["name"]},
                          {"center", to_value(center_of(cell))},
                          {"radius", 0.7072 / static_cast<double>(grid_of(cell.sector))},
                          {"searchable", terrain["id"].view() != "water"},
                          {"search_loot", terrain["loot"]},
                          {"search_cooldown", data["cooldown"]},
                          {"search_xp", data["xp"]},
                          {"search_seconds", data["search_seconds"]},
                          {"terrain_type", terrain["id"]}});
}

// The number after the last "_", which is cut off together with it.
std::optional<int64_t> cut_number(std::string_view& key) {
    const size_t line = key.rfind('_');
    if (line == std::string_view::npos)
        return {};
    const std::string_view digits = key.substr(line + 1);
    int64_t number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error != std::errc() || end != digits.data() + digits.size())
        return {};
    key = key.substr(0, line);
    return number;
}

std::optional<Cell> cell_of(std::string_view site) {
    if (!site.starts_with("world/wild_"))
        return {};
    std::string_view prefix = site.substr(WORLD.size());
    const auto y = cut_number(prefix);
    const auto x = y ? cut_number(prefix) : std::nullopt;
    if (!x)
        return {};
    const std::string_view id = prefix == "wild" ? HOME : prefix.substr(std::min(prefix.size(), size_t{5}));
    for (const Value& sector : world_geometry::sectors().items()) {
        if (sector["id"].view() != id)
            continue;
        const Cell cell{sector, *x, *y};
        const int64_t grid = grid_of(sector);
        // One cell has one key: leading zeros and the like name nothing.
        if (*x >= 0 && *x < grid && *y >= 0 && *y < grid && key_of(cell) == site)
            return cell;
        return {};
    }
    return {};
}

std::vector<double> cuts(Point start, Point finish) {
    std::vector<double> found = {0, 1};
    const Point step = finish - start;
    const Rect way = Rect(start, {}).with({finish, {}});
    for (const Value& sector : world_geometry::sectors().items()) {
        const Point origin = to_point(sector["origin"]);
        if (way.x > origin.x + 1 || way.right() < origin.x || way.y > origin.y + 1 || way.bottom() < origin.y)
            continue;
        const int64_t grid = grid_of(sector);
        const auto lines = [&](double from, double length, double corner) {
            for (int64_t i = 0; i <= grid && std::abs(length) >= 1e-14; i++) {
                const double share = (corner + static_cast<double>(i) / static_cast<double>(grid) - from) / length;
                if (share > 0 && share < 1)
                    found.push_back(share);
            }
        };
        lines(start.x, step.x, origin.x);
        lines(start.y, step.y, origin.y);
        const auto borders = terrain_geometry::crossings(sector["id"].view(), start - origin, finish - origin);
        found.insert(found.end(), borders.begin(), borders.end());
    }
    std::sort(found.begin(), found.end());
    return found;
}

terrain_model::Segments segments(Point start, Point finish) {
    terrain_model::Segments made;
    double last = 0;
    for (const double end : cuts(start, finish)) {
        if (end - last < 1e-9)
            continue;
        const Point middle = start + (finish - start) * ((last + end) / 2);
        const auto cell = cell_at(middle);
        std::string terrain = cell ? terrain_at(*cell, middle)["id"].text() : "ground";
        if (!made.empty() && made.back().terrain == terrain)
            made.back().end = end;
        else
            made.push_back({end, std::move(terrain)});
        last = end;
    }
    made.back().end = 1;
    return made;
}

}

std::string terrain_model::key(Point point) {
    const auto cell = cell_at(point);
    return cell ? key_of(*cell) : std::string();
}

const Value& terrain_model::sector_data(const Value& sector) {
    const std::string_view path = sector["terrain"].view();
    const size_t folder = path.rfind('/');
    const std::string_view name = path.substr(folder == std::string_view::npos ? 0 : folder + 1);
    return game_data::parsed(name.empty() ? "terrain.json" : name);
}

Value terrain_model::definition(std::string_view site) {
    const auto cell = cell_of(site);
    return cell ? description(*cell, center_of(*cell)) : Value();
}

Value terrain_model::definition(std::string_view site, Point point) {
    const auto cell = cell_of(site);
    return cell && key(point) == site ? description(*cell, point) : Value();
}

Value terrain_model::at(Point point) {
    const auto cell = cell_at(point);
    return cell ? description(*cell, point) : Value();
}

// The same way is asked for again and again while a journey lasts.
terrain_model::Segments terrain_model::movement_segments(Point start, Point finish) {
    struct Way {
        Point start;
        Point finish;
        Segments segments;
    };
    static std::deque<Way> ways;
    static int edition = 0;
    const Point step = finish - start;
    if (!step.finite() || std::abs(step.x) + std::abs(step.y) < 1e-12)
        return {};
    if (edition != game_data::edition())
        ways.clear();
    edition = game_data::edition();
    for (const Way& way : ways)
        if (way.start == start && way.finish == finish)
            return way.segments;
    if (ways.size() >= MOST_WAYS)
        ways.pop_back();
    ways.push_front({start, finish, segments(start, finish)});
    return ways.front().segments;
}

double terrain_model::speed(std::string_view terrain) {
    return world_geometry::world()["movement"]["terrain_speed_multipliers"][terrain].real(1);
}
