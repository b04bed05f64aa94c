#include <deque>
#include <set>

#include "Data/Models/area_progress.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/piece_kinds.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"
#include "Tools/Definitions/special_rules.h"

namespace {

constexpr const char* FILE_NAME = "local_scenes.json";
// Builders of what nobody could search.
const std::set<std::string_view> GROUND = {"grove", "park", "mark", "plot", "fence", "wicket", "post"};

// All points of a grid that a walker reaches from the room's spawn.
class Reach {
public:
    Reach(const geometry::Walls& walls, const Value& room) : _origin(to_point(room["spawn"])) {
        // Wide lands are tried in wider steps.
        const Rect bounds = to_rect(room["bounds"]);
        _step = std::max(16.0, std::max(bounds.width, bounds.height) / 450);
        std::deque<Cell> open = {{0, 0}};
        _cells.insert({0, 0});
        while (!open.empty()) {
            const auto [x, y] = open.front();
            open.pop_front();
            for (const Cell& next : {Cell{x + 1, y}, Cell{x - 1, y}, Cell{x, y + 1}, Cell{x, y - 1}})
                if (!_cells.contains(next) && geometry::clear(at(next), walls)) {
                    _cells.insert(next);
                    open.push_back(next);
                }
        }
    }

    bool comes_near(Point point, double distance) const {
        const int around = int(distance / _step) + 1;
        const Cell middle = {int(std::lround((point.x - _origin.x) / _step)),
                             int(std::lround((point.y - _origin.y) / _step))};
        for (int x = middle.first - around; x <= middle.first + around; x++)
            for (int y = middle.second - around; y <= middle.second + around; y++)
                if (_cells.contains({x, y}) && at({x, y}).distance(point) <= std::max(distance, _step))
                    return true;
        return false;
    }

private:
    using Cell = std::pair<int, int>;

    Point at(Cell cell) const { return _origin + Point{double(cell.first), double(cell.second)} * _step; }

    Point _origin;
    double _step = 0;
    std::set<Cell> _cells;
};

class Room {
public:
    Room(std::string_view map, std::string_view id, Faults& faults)
        : _map(map), _id(id), _room(geometry::room_data(id, map)), _faults(faults) {}

    void check(const Value& written) {
        if (!is_complete(geometry::joined(geometry::scenes(), written)))
            return;
        for (const Value& row : written["retro_build"].items()) {
            if (row["solid"].boolean(true) && !written["solids"].contains(row["rect"]))
                add(row, "blocks, but its rectangle doesn't stand in `solids`");
            if (row.has("to") && !geometry::scenes()["maps"][_map]["rooms"].has(row["to"].view()))
                add(row, "there is no room \"" + row["to"].text() + "\" behind it");
        }
        std::set<std::string> seen;
        for (const Value& object : _room["objects"].items())
            if (!seen.insert(object["id"].text()).second)
                add(object, "stands twice");

        const geometry::Walls& walls = geometry::walls(_id, _map);
        if (!geometry::clear(to_point(_room["spawn"]), walls))
            return add({}, "its spawn point is blocked");
        const Reach reach(walls, _room);
        check_starts(walls, reach);
        for (const Value& object : _room["objects"].items()) {
            // A door or a road is stepped on; anything else is within an arm's reach.
            const std::string_view kind = object["kind"].view();
            const bool passage = kind == "door" || kind == "exit" || kind == "zone_exit";
            if (!reach.comes_near(to_point(object["point"]), passage ? 24 : 44))
                add(object, "nobody gets there");
            if (kind == "door")
                check_door(object);
            if (kind == "search")
                check_search(object);
            if (kind == "fishing" && !game_data::parsed("fishing.json")["spots"].has(_map))
                add(object, "nothing bites there: the place has no row in fishing.json");
            if (kind == "zone_exit" && !geometry::active(object["to"].view()))
                add(object, "leads to no field map");
        }
        check_streets(walls);
        check_pieces();
        for (const Value& patrol : _room["patrols"].items()) {
            if (!reach.comes_near(to_point(patrol["home"]), 24))
                add(patrol["enemy"], "is walled in");
            // A fight's site must be one, or the client rejects the profile.
            if (area_progress::definition(_map + "/" + patrol["site"].text()).empty())
                add(patrol["enemy"], "guards no site: " + patrol["site"].text());
        }
    }

private:
    // Where those begin who fight each other there: nobody in a wall, nor in another's sights.
    void check_starts(const geometry::Walls& walls, const Reach& reach) {
        const Value& starts = _room["spawns"];
        for (size_t i = 0; i < starts.size(); i++) {
            const Point start = to_point(starts[i]);
            if (!geometry::clear(start, walls) || !reach.comes_near(start, 24))
                add("spawns", worded("start %d is blocked", i + 1));
            for (size_t j = 0; j < i; j++) {
                const Point way = to_point(starts[j]) - start;
                if (geometry::ray_length(start, way.direction(), way.length(), walls) >= way.length())
                    add("spawns", worded("starts %d and %d see each other", j + 1, i + 1));
            }
        }
    }

    void add(const Value& what, const std::string& fault) {
        const std::string id = what.is_text() ? what.text() : what["id"].text();
        _faults.push_back({FILE_NAME, _map + "/" + _id + (id.empty() ? "" : "/" + id), fault});
    }

    bool is_complete(const Value& room) {
        const size_t before = _faults.size();
        for (const char* key : {"name", "surface", "size", "bounds", "spawn", "solids", "objects"})
            if (!room.has(key))
                add({}, std::string("lacks `") + key + "`, and so does its template, if it has one");
        return _faults.size() == before;
    }

    // The middle of a street is free from end to end.
    void check_streets(const geometry::Walls& walls) {
        const Rect bounds = to_rect(_room["bounds"]);
        const Rect inner = {bounds.place() + Point{30, 30}, bounds.size() - Size{60, 60}};
        for (const Value& street : _room["retro_street"].items())
            for (size_t i = 1; i < street.size(); i++) {
                const Point from = to_point(street[i - 1]), to = to_point(street[i]);
                const int steps = int(from.distance(to) / 32) + 1;
                for (int step = 0; step <= steps; step++) {
                    const Point point = from + (to - from) * (double(step) / steps);
                    if (inner.holds(point) && !geometry::clear(point, walls))
                        return add({}, "something stands in the middle of a street, at " +
                                           std::to_string(int(point.x)) + ", " + std::to_string(int(point.y)));
                }
            }
    }

    void check_door(const Value& door) {
        const Value& beyond = geometry::room_data(door["to"].view(), _map);
        if (beyond.is_null())
            return add(door, "leads to no room");
        bool back = false;
        for (const Value& object : beyond["objects"].items())
            back |= object["kind"] == Value("door") && object["to"] == Value(_id);
        if (!back)
            add(door, "has no way back");
        if (!geometry::clear(to_point(door["arrival"]), door["to"].view(), _map))
            add(door, "whoever goes through it gets stuck in " + door["to"].text());
    }

    // Nothing stands in anything else. Roofs and decks lie over and around what they belong to.
    void check_pieces() {
        constexpr double TOUCHING = -4;
        std::vector<std::pair<Rect, const Value*>> standing;
        for (const Value& piece : _room["retro_build"].items()) {
            const std::string_view builder = piece_kinds::of(piece["kind"].view()).builder;
            if (!piece["solid"].boolean(true) || GROUND.contains(builder) || builder == "covered" || builder == "porch")
                continue;
            const Rect ground = to_rect(piece["rect"]).grown(TOUCHING);
            for (const auto& [its, other] : standing)
                if (!ground.empty() && its.grown(-TOUCHING).overlaps(ground))
                    add(piece, "stands in " + (*other)["id"].text());
            standing.emplace_back(ground, &piece);
        }
    }

    void check_search(const Value& object) {
        const std::string site = geometry::container_site(_map, _id, object["id"].view());
        if (!area_progress::definition(site)["searchable"].boolean())
            add(object, "its region can't be searched");
        // What is gathered grows there by itself.
        if (object["forage"].is_null() && !stands_by_something(to_point(object["point"])))
            add(object, "one would search thin air: nothing stands within 1.5 m (put a piece or a prop there)");
    }

    bool stands_by_something(Point at) const {
        constexpr double NEAR = 1.5;
        const double reach = NEAR / geometry::meters_per_pixel() / geometry::room_scale(_room, geometry::rules());
        const auto is_near = [&](const Value& rect) {
            const Rect thing = to_rect(rect);
            return at.distance({std::clamp(at.x, thing.x, thing.right()), std::clamp(at.y, thing.y, thing.bottom())}) <=
                   reach;
        };
        const auto is_thing = [&](const Value& row) {
            const piece_kind& kind = piece_kinds::of(row["kind"].view());
            return !GROUND.contains(kind.builder) && is_near(row["rect"]);
        };
        return std::ranges::any_of(_room["retro_build"].items(), is_thing) ||
               std::ranges::any_of(_room["retro_decor"].items(),
                                   [&](const Value& row) { return is_near(row["rect"]); }) ||
               (_id != "yard" && std::ranges::any_of(_room["solids"].items(), is_near));
    }

    std::string _map;
    std::string _id;
    Value _room;
    Faults& _faults;
};

}

void special_rules::rooms(Faults& faults) {
    const Value& scenes = game_data::parsed(FILE_NAME);
    for (const Entry& map : scenes["maps"].entries())
        for (const Entry& room : map.value["rooms"].entries())
            Room(map.name(), room.name(), faults).check(room.value);
    for (const Entry& room : scenes["arenas"].entries())
        Room("world", room.name(), faults).check(room.value);
    for (const Entry& shared : scenes["templates"].entries())
        if (!game_data::parsed("loading_rooms.json").has(shared.name()))
            faults.push_back({"loading_rooms.json", std::string(shared.name()), "this template has no row here"});
}
