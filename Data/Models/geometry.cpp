// Rooms, their walls, and what those let through. Walking and the field's modes stand in geometry_walking.cpp.
#include "Data/Models/geometry.h"

#include <map>

#include "Data/Models/game_data.h"
#include "Data/Models/garden_model.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/number.h"
#include "Platform/Core/polygon.h"

struct geometry::Walls {
    struct Barrier {
        Polygon points;
        Rect around;
    };

    Rect bounds;
    std::vector<Rect> solids;
    // Stop walkers, not projectiles.
    std::vector<Barrier> barriers;
    double walker_radius = 0;

    // What stands in each part of the room or so near to it that a body there could touch it: nobody looks through all
    // the trunks of a forest for one step.
    struct Part {
        std::vector<Rect> solids;
        // By their places.
        std::vector<size_t> barriers;
    };
    static constexpr double PART = 512, WIDEST_BODY = 64;
    int64_t columns = 0;
    std::vector<Part> parts;

    const Part& part(Point point) const {
        const auto x = static_cast<int64_t>((point.x - bounds.x) / PART),
                   y = static_cast<int64_t>((point.y - bounds.y) / PART);
        return parts[static_cast<size_t>(y * columns + x)];
    }
};

namespace {

using geometry::Walls;

struct Room {
    Value data;
    Value objects;
    Walls walls;
};

// Everything worked out from the scenes so far. References into it hold.
struct Made {
    Value world;
    mutable std::map<std::string, std::map<std::string, Room, std::less<>>, std::less<>> rooms;
    mutable std::map<std::string, Value, std::less<>> sites;
};

Made start() {
    // An encounter on the world map takes place in one of the arenas.
    Made made;
    made.world = Value::record(
        {{"name", "Место столкновения"}, {"size", Value::list({2304, 1536})}, {"rooms", geometry::scenes()["arenas"]}});
    return made;
}

const Made& made() {
    static game_data::Prepared<Made> prepared(start);
    return prepared.get();
}

// Room assembly ------------------------------------------------------------------------------------------------------

// A square around a point, on whole coordinates.
Rect post(double x, double y, double side = geometry::TRUNK) {
    return {std::floor(x - side / 2 + 0.5), std::floor(y - side / 2 + 0.5), side, side};
}

// A stretch of what lies along the longer side of a rectangle, from its middle: shares of its length, and its half
// width.
Rect part_of(const Rect& rect, double from, double to, double half) {
    const Point middle = rect.center();
    const double length = std::max(rect.width, rect.height), start = std::round(from * length),
                 along = std::round((to - from) * length);
    half = std::round(half);
    return rect.width >= rect.height ? Rect{std::floor(middle.x) + start, std::floor(middle.y) - half, along, 2 * half}
                                     : Rect{std::floor(middle.x) - half, std::floor(middle.y) + start, 2 * half, along};
}

// Two posts across a road, each with a fire in a barrel beside it.
std::vector<Rect> gate_posts(const Rect& rect) {
    constexpr double FROM_END = 11, BARREL = 42;
    const bool along_x = rect.width >= rect.height;
    const Point way = along_x ? Point{1, 0} : Point{0, 1}, aside{-way.y, way.x};
    std::vector<Rect> posts;
    for (const double side : {-1.0, 1.0}) {
        const Point at = rect.center() + way * (side * (std::max(rect.width, rect.height) / 2 - FROM_END));
        posts.push_back(post(at.x, at.y, 24));
        posts.push_back(post(at.x + aside.x * BARREL, at.y + aside.y * BARREL, 20));
    }
    return posts;
}

// What isn't planned and yet stands in the way.
std::vector<Rect> unplanned_posts(const Value& room) {
    // Half the width of an anomaly's exit; where a cellar's ladder stands, in metres before the point from which one
    // climbs it.
    constexpr double EXIT = 43, LADDER = 0.45;
    std::vector<Rect> posts;
    for (const Value& object : room["objects"].items()) {
        const Point at = to_point(object["point"]);
        if (room["anomaly"].is_record() && object["id"].view() == "gate") {
            posts.push_back(post(at.x - EXIT, at.y, 14));
            posts.push_back(post(at.x + EXIT, at.y, 14));
        }
        if (room["underground"].boolean() && object["id"].view() == "stairs_up") {
            const double metre = 1 / (geometry::meters_per_pixel() * geometry::room_scale(room, geometry::rules()));
            posts.push_back({std::floor(at.x - 0.34 * metre), std::floor(at.y - (LADDER + 0.04) * metre),
                             std::ceil(0.68 * metre), std::ceil(0.08 * metre)});
        }
    }
    return posts;
}

bool touches_open_building(const Rect& porch, const Value& rows) {
    for (const Value& row : rows.items()) {
        const bool open = row["kind"].view() == "building" && !row["solid"].boolean(true);
        if (open && porch.overlaps(to_rect(row["rect"]).grown(8)))
            return true;
    }
    return false;
}

// The room's solids with posts and trunks in place of the rectangles of what stands on them.
Value thinned_solids(const Value& room) {
    const Value& built = room["retro_build"];
    Value replaced = Value::list(), posts = Value::list();
    for (const Value& row : built.items()) {
        const auto legs = row["solid"].boolean(true) ? geometry::legs(row, built) : std::nullopt;
        if (!legs)
            continue;
        replaced.add(row["rect"]);
        for (const Rect& leg : *legs)
            posts.add(to_value(leg));
    }
    for (const char* key : {"retro_build", "retro_decor"})
        for (const Value& row : room[key].items()) {
            const Value& trees = row["trees"];
            if (!trees.is_list())
                continue;
            replaced.add(row["rect"]);
            for (size_t i = 1; i < trees.size(); i += 2)
                posts.add(to_value(Rect{trees[i - 1].real(), trees[i].real(), 0, 0}.grown(geometry::TRUNK / 2)));
        }
    for (const Rect& unplanned : unplanned_posts(room))
        posts.add(to_value(unplanned));
    if (replaced.empty() && posts.empty())
        return room["solids"];
    Value solids = Value::list();
    for (const Value& solid : room["solids"].items())
        if (!replaced.contains(solid))
            solids.add(solid);
    for (const Value& one : posts.items())
        solids.add(one);
    return solids;
}

Value assembled(const Value& own) {
    Value room = geometry::joined(geometry::scenes(), own);
    room.set("solids", thinned_solids(room));
    Value polygons = Value::list(), bounds = Value::list();
    for (const char* key : {"blocked_polygons", "fences"})
        for (const Value& shape : room[key].items()) {
            Polygon points;
            for (const Value& point : shape.items())
                points.push_back(to_point(point));
            polygons.add(shape);
            bounds.add(to_value(polygon::around(points)));
        }
    room.set("collision_polygons", polygons);
    room.set("collision_bounds", bounds);
    return room;
}

// Whoever touches a thing is near it, wherever its point lies.
Value touched_area(const Value& room, const Value& object) {
    constexpr double PORCH = 64;
    const Value &id = object["id"], &buildings = room["retro_build"];
    if (object["kind"].view() == "well")
        return rows::find(buildings, "id", id)["rect"];
    if (object["kind"].view() != "door" || buildings.empty())
        return object["cover"];
    const Point porch = to_point(object["point"]) - Point{PORCH, PORCH} / 2;
    return Value::list({porch.x, porch.y, PORCH, PORCH});
}

Value located_objects(const Value& room) {
    Value objects = Value::list();
    for (Value object : room["objects"].items()) {
        if (!object.has("region"))
            object.set("region", room["region"].text());
        if (const Value area = touched_area(room, object); !area.empty())
            object.set("area", area);
        objects.add(std::move(object));
    }
    return objects;
}

void divide(Walls& walls) {
    walls.columns = static_cast<int64_t>(walls.bounds.width / Walls::PART) + 1;
    const int64_t rows = static_cast<int64_t>(walls.bounds.height / Walls::PART) + 1;
    walls.parts.resize(static_cast<size_t>(walls.columns * rows));
    const auto each_part = [&](const Rect& area, const auto& add) {
        const Rect near = area.grown(Walls::WIDEST_BODY);
        const auto place = [](double at, double from, int64_t count) {
            return std::clamp<int64_t>(static_cast<int64_t>((at - from) / Walls::PART), 0, count - 1);
        };
        for (int64_t y = place(near.y, walls.bounds.y, rows); y <= place(near.bottom(), walls.bounds.y, rows); y++)
            for (int64_t x = place(near.x, walls.bounds.x, walls.columns);
                 x <= place(near.right(), walls.bounds.x, walls.columns); x++)
                add(walls.parts[static_cast<size_t>(y * walls.columns + x)]);
    };
    for (const Rect& solid : walls.solids)
        each_part(solid, [&](Walls::Part& part) { part.solids.push_back(solid); });
    for (size_t i = 0; i < walls.barriers.size(); i++)
        each_part(walls.barriers[i].around, [&](Walls::Part& part) { part.barriers.push_back(i); });
}

Walls built_walls(const Value& room) {
    Walls walls;
    walls.bounds = to_rect(room["bounds"]);
    walls.walker_radius = geometry::rules()["radius"].real();
    for (const Value& solid : room["solids"].items())
        walls.solids.push_back(to_rect(solid));
    for (size_t i = 0; i < room["collision_polygons"].size(); i++) {
        Walls::Barrier barrier{{}, to_rect(room["collision_bounds"][i])};
        for (const Value& point : room["collision_polygons"][i].items())
            barrier.points.push_back(to_point(point));
        walls.barriers.push_back(std::move(barrier));
    }
    divide(walls);
    return walls;
}

// Nothing is kept for rooms that don't exist, whatever the server names.
const Room& find_room(std::string_view name, std::string_view map) {
    static const Room none{};
    auto& maps = made().rooms;
    auto rooms = maps.find(map);
    if (rooms != maps.end())
        if (const auto room = rooms->second.find(name); room != rooms->second.end())
            return room->second;
    const Value& own = geometry::scene(map)["rooms"][name];
    if (!own.is_record())
        return none;
    if (rooms == maps.end())
        rooms = maps.emplace(std::string(map), std::map<std::string, Room, std::less<>>()).first;
    Room& room = rooms->second[std::string(name)];
    room.data = assembled(own);
    room.objects = located_objects(room.data);
    room.walls = built_walls(room.data);
    return room;
}

// Collision ----------------------------------------------------------------------------------------------------------

double square_distance(Point point, const Rect& rect) {
    const double x = std::max({rect.x - point.x, 0.0, point.x - rect.right()});
    const double y = std::max({rect.y - point.y, 0.0, point.y - rect.bottom()});
    return x * x + y * y;
}

bool blocks(const Walls::Barrier& barrier, Point point, double radius) {
    if (square_distance(point, barrier.around) > radius * radius)
        return false;
    if (polygon::holds(barrier.points, point))
        return true;
    for (size_t i = 0; i < barrier.points.size(); i++) {
        const Point near = polygon::nearest(point, barrier.points[i], barrier.points[(i + 1) % barrier.points.size()]);
        if ((point - near).square() < radius * radius)
            return true;
    }
    return false;
}

struct Span {
    double enter = -std::numeric_limits<double>::infinity();
    double leave = std::numeric_limits<double>::infinity();

    // Between two parallel lines.
    void cut(double start, double step, double low, double high) {
        if (std::abs(step) < 1e-9) {
            if (start < low || start > high)
                leave = -std::numeric_limits<double>::infinity();
            return;
        }
        const double a = (low - start) / step, b = (high - start) / step;
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
};

}

const Value& geometry::scenes() {
    static const Value& parsed = game_data::parsed("local_scenes.json");
    return parsed;
}

const Value& geometry::rules() {
    return scenes()["movement"];
}

double geometry::meters_per_pixel() {
    const double meters = scenes()["meters_per_pixel"].real();
    return meters > 0 ? meters : METERS_PER_PIXEL;
}

double geometry::reach(double slack) {
    return rules()["interaction_radius"].real() + slack;
}

bool geometry::active(std::string_view map) {
    return scenes()["maps"].has(map);
}

const Value& geometry::scene(std::string_view map) {
    return map == "world" ? made().world : scenes()["maps"][map];
}

Value geometry::joined(const Value& scenes, const Value& own) {
    if (!own["template"].is_text())
        return own;
    Value room = scenes["templates"][own["template"].view()];
    room.merge(own);
    return room;
}

const Value& geometry::room_data(std::string_view room, std::string_view map) {
    return find_room(room, map).data;
}

const Value& geometry::objects(std::string_view room, std::string_view map) {
    return find_room(room, map).objects;
}

bool geometry::is_person(const Value& object) {
    return object["kind"].view() == "npc" || object["kind"].view() == "parley";
}

const Walls& geometry::walls(std::string_view room, std::string_view map) {
    return find_room(room, map).walls;
}

int geometry::tower_variant(const Value& row) {
    return static_cast<int>(modulo(row["rect"][0].whole() + row["rect"][1].whole(), 3));
}

std::optional<std::vector<Rect>> geometry::legs(const Value& row, const Value& rows) {
    const std::string_view kind = row["kind"].view();
    const Rect rect = to_rect(row["rect"]);
    const Point middle = rect.center();
    const double side = std::min(rect.width, rect.height);
    if (kind == "porch") {
        if (touches_open_building(rect, rows))
            return {};
        return std::vector<Rect>();
    }
    if (kind == "water_tower") {
        const int variant = tower_variant(row);
        if (variant == 1)
            return std::vector{post(middle.x, middle.y, std::floor(side * 0.36 + 0.5))};
        if (variant == 2)
            return std::vector{post(rect.x, rect.y), post(rect.right(), rect.y), post(rect.right(), rect.bottom()),
                               post(rect.x, rect.bottom())};
        return {};
    }
    if (kind == "radio_tower") {
        const double out = 0.42 * side;
        return std::vector{post(middle.x - out, middle.y - out), post(middle.x - out, middle.y + out),
                           post(middle.x + out, middle.y - out), post(middle.x + out, middle.y + out)};
    }
    if (kind == "plot") {
        std::vector<Rect> found = garden_model::fence(row, rows);
        for (const Point tree : garden_model::trees(row, rows))
            found.push_back(post(tree.x, tree.y));
        return found;
    }
    // Dishes stand on four legs close together; wheels and aeroplanes leave room beside them.
    if (kind == "radar")
        return std::vector{post(middle.x, middle.y, 36)};
    if (kind == "ferris_wheel")
        return std::vector{part_of(rect, -0.23, 0.23, 40)};
    if (kind == "plane")
        return std::vector{part_of(rect, -0.5, 0.5, 30), part_of(rect, -0.12, 0.07, 0.47 * side)};
    if (kind == "helicopter")
        return std::vector{part_of(rect, -0.3, 0.3, 36)};
    if (kind == "gang_model" && row["model"].view() == "lands_gate")
        return gate_posts(rect);
    if (kind == "billboard") {
        if (rect.width >= rect.height)
            return std::vector{post(rect.x + 10, middle.y, 8), post(rect.right() - 10, middle.y, 8)};
        return std::vector{post(middle.x, rect.y + 10, 8), post(middle.x, rect.bottom() - 10, 8)};
    }
    return {};
}

const Value& geometry::container_sites(std::string_view map) {
    static const Value none;
    if (!active(map))
        return none;
    auto& known = made().sites;
    if (const auto found = known.find(map); found != known.end())
        return found->second;
    Value sites = Value::record();
    for (const Entry& room : scene(map)["rooms"].entries())
        for (const Value& object : objects(room.name(), map).items()) {
            if (object["kind"].view() != "search")
                continue;
            Value site = Value::record(
                {{"room", room.key},
                 {"region", object["region"]},
                 {"object", object["id"]},
                 {"point", object["point"]},
                 {"loot_categories", object["loot_categories"].is_list() ? object["loot_categories"] : Value::list()}});
            if (object.has("loot_override"))
                site.set("loot_override", object["loot_override"]);
            // The first container of a region stands for the region itself.
            std::string key = std::string(map) + "/" + object["region"].text();
            if (sites.has(key))
                key += "/" + room.key.text() + ":" + object["id"].text();
            sites.set(key, std::move(site));
        }
    return known.emplace(std::string(map), std::move(sites)).first->second;
}

std::string geometry::container_site(std::string_view map, std::string_view room, std::string_view object) {
    for (const Entry& site : container_sites(map).entries())
        if (site.value["room"].view() == room && site.value["object"].view() == object)
            return site.key.text();
    return {};
}

bool geometry::clear(Point point, const Walls& walls, Body body, double radius) {
    const double r = radius >= 0 ? radius : body == Body::projectile ? 1 : walls.walker_radius;
    if (!walls.bounds.grown(-r).holds(point))
        return false;
    const auto touches = [&](const Rect& solid) { return square_distance(point, solid) < r * r; };
    // Only a whole clearing is as wide as that.
    if (r > Walls::WIDEST_BODY)
        return std::ranges::none_of(walls.solids, touches) &&
               (body == Body::projectile ||
                std::ranges::none_of(walls.barriers, [&](const auto& barrier) { return blocks(barrier, point, r); }));
    const Walls::Part& here = walls.part(point);
    return std::ranges::none_of(here.solids, touches) &&
           (body == Body::projectile ||
            std::ranges::none_of(here.barriers, [&](size_t i) { return blocks(walls.barriers[i], point, r); }));
}

bool geometry::clear(Point point, std::string_view room, std::string_view map, Body body, double radius) {
    return clear(point, walls(room, map), body, radius);
}

double geometry::ray_length(Point start, Point direction, double reach, const Walls& walls) {
    if (walls.bounds.empty())
        return 0;
    double free = reach;
    const auto edge = [&](double from, double step, double low, double high) {
        if (std::abs(step) > 1e-9)
            free = std::min(free, ((step > 0 ? high : low) - from) / step);
    };
    const Rect inner = walls.bounds.grown(-1);
    edge(start.x, direction.x, inner.x, inner.right());
    edge(start.y, direction.y, inner.y, inner.bottom());
    for (const Rect& solid : walls.solids) {
        const Rect wall = solid.grown(1);
        Span span;
        span.cut(start.x, direction.x, wall.x, wall.right());
        span.cut(start.y, direction.y, wall.y, wall.bottom());
        if (span.enter <= span.leave && span.leave >= 0)
            free = std::min(free, std::max(0.0, span.enter));
    }
    return std::max(0.0, free);
}

double geometry::ray_length(Point start, Point direction, double reach, std::string_view room, std::string_view map) {
    return ray_length(start, direction, reach, walls(room, map));
}

double geometry::ray_circle(Point offset, Point direction, double radius, double reach) {
    constexpr double MISS = std::numeric_limits<double>::infinity();
    const double along = offset.dot(direction), across = std::abs(offset.cross(direction));
    if (across > radius)
        return MISS;
    const double half = std::sqrt(std::max(0.0, radius * radius - across * across));
    if (along + half < 0)
        return MISS;
    const double entry = std::max(0.0, along - half);
    return entry <= reach + 1e-7 ? entry : MISS;
}
