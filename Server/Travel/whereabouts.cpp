#include "Server/Travel/whereabouts.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/fog.h"

namespace {

constexpr std::string_view OUTDOORS = "yard";

Point size_of(std::string_view map) {
    return to_point(geometry::room_data(OUTDOORS, map)["size"], to_point(geometry::scene(map)["size"]));
}

// Where the character is on the world map; on his way he sees more of it.
void note_world_position(Value& profile) {
    const Point before = to_point(profile["travel"]["world_position"]), here = world_roads::profile_point(profile);
    profile.set({"travel", "world_position"}, to_value(here));
    // Each time the whole list of what he has seen goes to the client, so that a good part of what he sees lies
    // between. Aslant the way is longer.
    const double stride = travel_model::definitions()["reveal_radius"].real(0.03) * 0.5;
    if (std::floor(here.x / stride) != std::floor(before.x / stride) ||
        std::floor(here.y / stride) != std::floor(before.y / stride))
        fog::clear_around(profile, profile["travel"]["updated_at"].real());
}

void note_visit(Value& profile, std::string_view map, double now) {
    deeds::report(profile, {deed::Kind::arrived, map}, now);
    const Value gate = rows::find(travel_model::map_definition("world")["regions"], "location_id", map);
    if (!gate.is_null() && !profile["travel"]["discovered_regions"].contains(gate["id"]))
        profile.add({"travel", "discovered_regions"}, gate["id"]);
}

}

void whereabouts::put(Value& profile, std::string_view map, std::string_view room, Point point, double now) {
    const Value before = profile["travel"];
    profile.set("location", map);
    profile.set({"travel", "map_id"}, map);
    profile.set({"travel", "journey"}, {});
    // The numbers of steps go on: a client takes lower ones for old news.
    Value field = Value::record({{"room", room},
                                 {"point", to_value(point)},
                                 {"seq", before["cordon"]["seq"].whole()},
                                 {"direction", before["cordon"]["direction"].whole()},
                                 {"aim", before["cordon"]["aim"].real()},
                                 {"running", false},
                                 {"at", now}});
    // What he holds goes along, and so do the numbers of his shots and throws.
    for (const char* key : {"view", "weapon_slot", "weapon", "shot_id", "throw_seq"})
        if (before["cordon"].has(key))
            field.set(key, before["cordon"][key]);
    // He drives from place to place, but into no house.
    if (room == OUTDOORS && before["cordon"]["riding"].boolean()) {
        field.set("riding", true);
        field.set("drive", before["cordon"]["drive"]);
        field.set({"drive", "speed"}, 0.0);
    }
    profile.set({"travel", "cordon"}, field);
    // Whoever was after him stays behind.
    if (profile["adventure"]["encounter"]["phase"].view() == "field")
        profile.set({"adventure", "encounter"}, {});
    profile.remove({"travel", "way_back"});
    // Out of the lair by whatever door.
    profile.remove({"travel", "boss_departure"});
    if (map == "world") {
        // A room there lies where the character is.
        profile.set({"travel", "position"}, before["world_position"]);
        return;
    }
    if (profile["anomaly"]["inside"].boolean())
        profile.set({"anomaly", "inside"}, false);
    if (before["map_id"] != map)
        profile.set({"travel", "position"}, to_value((world_geometry::lower(map) + world_geometry::bounds(map)) / 2));
    if (room == OUTDOORS) {
        move(profile, point);
        note_visit(profile, map, now);
    } else {
        note_world_position(profile);
    }
}

void whereabouts::put(Value& profile, std::string_view map, std::string_view room, double now) {
    const Value& its = geometry::room_data(room, map);
    const Point spawn = to_point(its["spawn"]);
    put(profile, map, room, free_point(spawn, room, map), now);
    if (room != OUTDOORS)
        face(profile, to_point(its["size"], spawn * 2) / 2 - spawn);
}

void whereabouts::face(Value& profile, Point way) {
    if (way == Point())
        return;
    profile.set({"travel", "cordon", "aim"}, way.angle());
    profile.set({"travel", "cordon", "direction"}, geometry::facing(way));
}

Value whereabouts::mark(const Value& profile) {
    const Value& travel = profile["travel"];
    return Value::record({{"map_id", travel["map_id"]},
                          {"room", travel["cordon"]["room"].text(OUTDOORS)},
                          {"point", to_value(geometry::position(profile))}});
}

void whereabouts::go_back(Value& profile, const Value& mark, double now) {
    const std::string map = mark["map_id"].text(), room = mark["room"].text(OUTDOORS);
    if (!geometry::active(map) || geometry::room_data(room, map).is_null())
        return put(profile, geometry::HOME, OUTDOORS, now);
    put(profile, map, room, free_point(to_point(mark["point"]), room, map), now);
}

bool whereabouts::meet(const Value& one, const Value& other) {
    const auto is_alone = [](const Value& profile) {
        return shelter_model::inside(profile) || anomaly_model::inside(profile) || !geometry::camp_id(profile).empty();
    };
    const Value& map = one["travel"]["map_id"];
    if (map != other["travel"]["map_id"] || is_alone(one) || is_alone(other))
        return false;
    return map != gang_model::rules()["hq"]["map"] ||
           (one["gang"]["id"].is_text() && one["gang"]["id"] == other["gang"]["id"]);
}

void whereabouts::move(Value& profile, Point point) {
    const std::string map = profile["travel"]["map_id"].text();
    profile.set({"travel", "cordon", "point"}, to_value(point));
    const Point size = size_of(map);
    if (profile["travel"]["cordon"]["room"].view() != OUTDOORS || map == "world" || size.x <= 0 || size.y <= 0)
        return;
    const Point lower = world_geometry::lower(map), upper = world_geometry::bounds(map);
    const auto along = [](double place, double length, double from, double to) {
        return std::clamp(from + place / length * (to - from), from, to);
    };
    profile.set({"travel", "position"},
                to_value(Point{along(point.x, size.x, lower.x, upper.x), along(point.y, size.y, lower.y, upper.y)}));
    note_world_position(profile);
}

void whereabouts::leave_walls(Value& profile) {
    const Value travel = profile["travel"], field = travel["cordon"];
    const std::string map = travel["map_id"].text(), room = field["room"].text();
    const bool is_gone = map != "world" && !travel_model::definitions()["maps"].has(map);
    if (is_gone || (geometry::active(map) && !room.empty() && geometry::room_data(room, map).is_null()))
        return put(profile, geometry::HOME, OUTDOORS, travel["updated_at"].real());
    if (!geometry::active(map) || room.empty() || field["point"].size() < 2)
        return;
    const Point point = to_point(field["point"]);
    if (!geometry::clear(point, room, map))
        move(profile, free_point(point, room, map));
}

Point whereabouts::free_point(Point wanted, std::string_view room, std::string_view map) {
    constexpr double STEP = 8;
    const geometry::Walls& walls = geometry::walls(room, map);
    const Point spawn = to_point(geometry::room_data(room, map)["spawn"]);
    const double length = wanted.distance(spawn);
    for (double gone = 0; gone < length; gone += STEP) {
        const Point point = wanted + (spawn - wanted) * (gone / length);
        if (geometry::clear(point, walls))
            return point;
    }
    return spawn;
}
