// Steps through a room, the bodies that stand in the way, and whether a profile is in the field.
#include <array>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/character_rig.h"
#include "Data/Models/creature_rig.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/number.h"

namespace {

// No step is longer, so that nothing is jumped over.
constexpr double STRIDE = 5;
// The sine of 45 degrees, as a number of its own: the sines of some devices differ in the last digit.
constexpr double DIAGONAL = 0.70710678118654752440;
constexpr std::array<Point, 8> DIRECTIONS = {{{0, 1},
                                              {-DIAGONAL, DIAGONAL},
                                              {-1, 0},
                                              {-DIAGONAL, -DIAGONAL},
                                              {0, -1},
                                              {DIAGONAL, -DIAGONAL},
                                              {1, 0},
                                              {DIAGONAL, DIAGONAL}}};

std::string_view room_of(const Value& field, std::string_view otherwise = "yard") {
    return field["room"].is_text() ? field["room"].view() : otherwise;
}

bool wall_between(Point point, const geometry::Obstacle& body) {
    const double length = point.distance(body.point);
    const double samples = std::max(1.0, std::ceil(length / 8));
    for (double i = 1; i <= samples; i++) {
        const double share = std::min(1.0, 8 * i / std::max(0.001, length));
        if (!geometry::clear(point + (body.point - point) * share, *body.walls, geometry::Body::projectile))
            return true;
    }
    return false;
}

}

geometry::Obstacles geometry::obstacles(const Value& field) {
    Obstacles found;
    std::string_view room, map;
    const Walls* around = nullptr;
    const auto add = [&](const Value& body) {
        Obstacle one{to_point(body["point"]), body["contact_radius"].real(), body["footprint_radius"].real(13)};
        if (one.contact <= 0 || body["health"].whole(1) <= 0 || creature_rig::flies(body["enemy_id"].view()))
            return;
        const Value &its_room = body["room"], &its_map = body["map_id"];
        const std::string_view here = its_room.is_text() ? its_room.view() : field["room"].view(),
                               there = its_map.is_text() ? its_map.view() : field["map_id"].view();
        // Nearly always all stand in one room.
        if (here != room || there != map) {
            room = here;
            map = there;
            around = room_data(room, map).is_null() ? nullptr : &walls(room, map);
        }
        one.walls = around;
        found.push_back(one);
    };
    if (field.empty() || field["corpse"].boolean())
        return found;
    if (field.is_record() && !field.has("bodies"))
        add(field);
    for (const Value& body : field.items())
        add(body);
    for (const Entry& body : field["bodies"].entries())
        add(body.value);
    return found;
}

bool geometry::separated(Point point, Point next, const Obstacles& obstacles) {
    for (const Obstacle& body : obstacles) {
        const double now = point.distance(body.point), then = next.distance(body.point);
        if (then >= body.contact || then >= now - 0.0001)
            continue;
        const bool apart = body.walls && wall_between(point, body);
        const double contact = apart ? body.footprint + rules()["radius"].real() : body.contact;
        if (then < std::min(contact, now) - 0.0001)
            return false;
    }
    return true;
}

Point geometry::direction(int index) {
    return DIRECTIONS[static_cast<size_t>(modulo(index, 8))];
}

int geometry::facing(Point vector) {
    return static_cast<int>(modulo(rounded(std::atan2(-vector.x, vector.y) / (PI / 4)), 8));
}

double geometry::walk_speed(std::string_view room, int index, std::string_view map, bool first_person) {
    if (first_person)
        return 1;
    const Value& own = room_data(room, map)["movement_projection"];
    const double projection = own.real(character_rig::rules()["pose"]["projection"].real(1));
    if (projection == 1)
        return 1;
    const Point way = direction(index);
    return 1 / Point{way.x, way.y / projection}.length();
}

Point geometry::move(Point point, std::string_view room, int index, double seconds, std::string_view map, double speed,
                     const Obstacles& obstacles, bool first_person) {
    const Walls& around = walls(room, map);
    const double distance = rules()["speed"].real() * seconds * speed * walk_speed(room, index, map, first_person);
    if (!std::isfinite(distance))
        return point;
    const double count = std::max(1.0, std::ceil(distance / STRIDE));
    const Point step = direction(index) * (distance / count);
    const auto go = [&](Point by) {
        const Point next = point + by;
        if (!separated(point, next, obstacles) || !clear(next, around))
            return false;
        point = next;
        return true;
    };
    for (double i = 0; i < count; i++) {
        const Point before = point;
        go({step.x, 0});
        go({0, step.y});
        if (point != before)
            continue;
        // Stopped on both axes: along the wall to either side.
        const Point half = step * 0.5;
        if (!go({half.x - half.y, half.x + half.y}))
            go({half.x + half.y, half.y - half.x});
    }
    return point;
}

double geometry::room_scale(const Value& room, const Value& rules) {
    for (const Value& patrol : room["patrols"].items())
        if (rules["full_scale_enemies"].contains(patrol["enemy"]))
            return 1;
    const std::string_view environment = room["environment"].view();
    const Value& scales = rules["indoor_scale"];
    return environment.starts_with("underground") ? scales["underground"].real(0.6) : scales[environment].real(1);
}

double geometry::room_speed(std::string_view room, std::string_view map) {
    if (room == "yard" || map == "world" || !active(map))
        return 1;
    const double scale = room_scale(room_data(room, map), rules());
    return scale > 0 ? 1 / scale : 1;
}

double geometry::run_multiplier(std::string_view room, std::string_view map) {
    const Value& own = room_data(room, map)["running_multiplier"];
    const double outdoors = rules()["running_multiplier"].real(1);
    if (own.is_number())
        return own.real();
    return room_speed(room, map) != 1 ? rules()["indoor_running_multiplier"].real(outdoors) : outdoors;
}

Point geometry::position(const Value& profile) {
    const Value& travel = profile["travel"];
    const Value& point = travel["cordon"]["point"];
    return to_point(point.size() == 2 ? point : room_data(room_of(travel["cordon"]), travel["map_id"].view())["spawn"]);
}

double geometry::distance(Point point, const Value& object) {
    if (object["area"].empty())
        return point.distance(to_point(object["point"]));
    const Rect area = to_rect(object["area"]);
    return point.distance({std::clamp(point.x, area.x, area.right()), std::clamp(point.y, area.y, area.bottom())});
}

bool geometry::near_object(const Value& profile, const std::function<bool(const Value& object)>& fits) {
    const Value& travel = profile["travel"];
    if (travel["cordon"].empty())
        return false;
    const Point player = position(profile);
    for (const Value& object : objects(room_of(travel["cordon"]), travel["map_id"].view()).items())
        if (fits(object) && distance(player, object) <= reach(12))
            return true;
    return false;
}

bool geometry::near_npc(const Value& profile, std::string_view npc) {
    return near_object(profile,
                       [&](const Value& object) { return object["npc"].is_text() && object["npc"].view() == npc; });
}

bool geometry::near_region(const Value& profile, std::string_view region,
                           std::initializer_list<std::string_view> kinds) {
    return near_object(profile, [&](const Value& object) {
        return object["region"].view() == region &&
               std::find(kinds.begin(), kinds.end(), object["kind"].view()) != kinds.end();
    });
}

bool geometry::searching(const Value& encounter) {
    return encounter["phase"].view() == "search" || encounter["field"]["searching"].boolean();
}

bool geometry::spatial_encounter(const Value& encounter) {
    const std::string_view phase = encounter["phase"].view();
    const Value& field = encounter["field"];
    return phase == "field" || (phase == "search" && encounter.has("local_search")) ||
           (phase == "loot" && field["corpse"].boolean() && !field["loot_open"].boolean());
}

std::string geometry::camp_id(const Value& profile) {
    const Value& travel = profile["travel"];
    const Value& field = travel["cordon"];
    if (travel["map_id"].view() != "world" || field["room"].view() != "camp")
        return {};
    const std::string id = field["camp_id"].text();
    return workshop_model::camp(profile, id).empty() ? std::string() : id;
}

bool geometry::active_profile(const Value& profile) {
    const Value& encounter = profile["adventure"]["encounter"];
    return anomaly_model::inside(profile) || !camp_id(profile).empty() || !profile["duel_id"].is_null() ||
           active(profile["travel"]["map_id"].view()) || (encounter.is_record() && spatial_encounter(encounter));
}

bool geometry::retro_loot(const Value& profile) {
    const Value& encounter = profile["adventure"]["encounter"];
    const std::string_view phase = encounter["phase"].view();
    if (phase != "loot" && phase != "search_loot")
        return false;
    const Value& field = encounter["field"];
    return active_profile(profile) ||
           (field["corpse"].boolean() && field["map_id"].view() == "world" && field["room"].view() != "duel");
}
