// Doors, roads and camps: commands that take a character from one place to another.
#include <algorithm>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_roads.h"
#include "Server/Field/boss_lair.h"
#include "Server/Social/boss_ready.h"
#include "Server/Travel/roadside.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

// How far inside a place somebody stands who has just come along a road.
constexpr double BEHIND_THE_GATE = 90;

const Value& map_of(std::string_view id) {
    return travel_model::map_definition(id);
}

std::string_view room_of(const Value& profile) {
    return profile["travel"]["cordon"]["room"].view();
}

// The object of this id in the character's room; null when there is none.
Value object_here(const turn& now) {
    return rows::find(geometry::objects(room_of(now.profile), now.profile["travel"]["map_id"].view()), "id",
                      now.payload["object"]);
}

bool is_near(const turn& now, const Value& object) {
    return geometry::near_object(now.profile, [&](const Value& other) { return other["id"] == object["id"]; });
}

bool is_too_dangerous(const Value& profile, std::string_view from, std::string_view to) {
    return travel_model::too_dangerous(profile, world_roads::gate_level(from, to));
}

// Through a way that is open to him; with others to a great boss only when they are ready.
Refusal go(turn& now, const boss_ready::Way& way) {
    if (boss_ready::concerns(now, way))
        return boss_ready::call(now, way);
    whereabouts::put(now.profile, way.map, way.room, whereabouts::free_point(way.arrival, way.room, way.map), now.now);
    now.all.people.stand_apart(now.profile, now.who.world);
    whereabouts::face(now.profile, way.ahead);
    return nullptr;
}

// --- The commands

Refusal cordon_interact(turn& now) {
    const Value object = object_here(now);
    const std::string_view kind = object["kind"].view();
    if (kind != "door" && kind != "exit")
        return "not_available";
    if (!is_near(now, object))
        return "cordon_too_far";
    if (kind == "exit") {
        roadside::come_back(now.profile, now.now);
        return nullptr;
    }
    if (object["code_lock"].is_text() && !campaign_model::lock_open(now.profile, object["code_lock"].view()))
        return "access_denied";
    const std::string map = now.profile["travel"]["map_id"].text(), room = object["to"].text();
    if (geometry::room_data(room, map).is_null())
        return "not_available";
    const Point arrival = to_point(object["arrival"], to_point(geometry::room_data(room, map)["spawn"]));
    const Value door = rows::find(geometry::objects(room, map), "to", room_of(now.profile));
    // He has come through it, so it is behind him.
    return go(now, {object["name"].view(), map, room, arrival, arrival - to_point(door["point"], arrival)});
}

// Out of a fight by a door, as long as nobody is close enough to come along.
Refusal cordon_retreat(turn& now) {
    constexpr double CLOSE = 180;
    // Nobody carries an open body along, nor walks on once he has fallen.
    const Value& encounter = now.profile["adventure"]["encounter"];
    if (!encounter.is_null() && encounter["phase"].view() != "field")
        return "encounter_active";
    const Point here = geometry::position(now.profile);
    const auto is_close = [&](const enemy& one) { return one.is_there() && one.point.distance(here) < CLOSE; };
    if (std::ranges::any_of(now.run.enemies, is_close))
        return "cordon_enemy_close";
    return cordon_interact(now);
}

Refusal leave(turn& now) {
    if (!boss_lair::may_leave(now.profile))
        return "cordon_exit_required";
    boss_lair::leave(now.profile, now.now);
    return nullptr;
}

Refusal cordon_zone(turn& now) {
    const Value& encounter = now.profile["adventure"]["encounter"];
    if (!encounter.is_null() && encounter["phase"].view() != "field")
        return "encounter_active";
    const Value exit = object_here(now);
    const std::string from = now.profile["travel"]["map_id"].text(), to = exit["to"].text();
    if (exit["kind"].view() != "zone_exit" || !geometry::active(to))
        return "location_unavailable";
    if (!is_near(now, exit))
        return "cordon_too_far";
    if (is_too_dangerous(now.profile, from, to))
        return "location_level_required";
    // In through the gate that leads back.
    const Value gate = rows::find(geometry::objects("yard", to), "to", from);
    const Point spawn = to_point(geometry::room_data("yard", to)["spawn"]);
    const Point arrival = to_point(gate["point"], spawn);
    const Point inward = (spawn - arrival) * (BEHIND_THE_GATE / std::max(BEHIND_THE_GATE, arrival.distance(spawn)));
    return go(now, {exit["name"].view(), to, "yard", arrival + inward, {}});
}

// From wherever the field has lost the character: onto the nearest road, or into the nearest place, that it may enter.
Refusal place_return(turn& now) {
    // Whoever isn't lost stays where he is.
    if (geometry::active_profile(now.profile))
        return nullptr;
    const Point here = to_point(now.profile["travel"]["world_position"]);
    std::string nearest(geometry::HOME);
    double distance = INFINITY;
    const auto consider = [&](std::string_view map, const Value& center) {
        const double away = here.distance(to_point(center));
        if (away >= distance || !geometry::active(map) || map_of(map)["ferry_only"].boolean())
            return;
        // A road that leads only to where he may not go would hold him.
        const std::vector<std::string> ends = world_roads::zone_ends(map);
        if (is_too_dangerous(now.profile, ends.empty() ? map : ends.front(), map))
            return;
        nearest = map;
        distance = away;
    };
    for (const Value& region : map_of("world")["regions"].items())
        consider(region["location_id"].view(), region["center"]);
    for (const Entry& map : travel_model::definitions()["maps"].entries())
        if (map.value["retro_zone"].boolean())
            consider(map.name(), map.value["world_center"]);
    whereabouts::put(now.profile, nearest, "yard", now.now);
    return nullptr;
}

Refusal camp_enter(turn& now) {
    const Value camp = workshop_model::camp(now.profile, now.payload["camp_id"].view());
    // The client still shows a camp that has burnt down.
    if (camp.is_null())
        return "cordon_resync";
    const Point place = to_point(camp["position"]);
    const double away = world_roads::profile_point(now.profile).distance(place);
    const bool is_beside =
        world_roads::outdoors(now.profile) && away <= workshop_model::data()["camp"]["radius"].real();
    if (!is_beside && !workshop_model::near_world(now.profile, camp))
        return "cordon_too_far";
    // There he is alone, as in an anomaly: nobody slips away from robbers.
    if (pvp_model::fights(now.profile, now.now))
        return "gang_under_fire";
    roadside::step_aside(now.profile, "camp", place, now.now);
    now.profile.set({"travel", "cordon", "camp_id"}, camp["id"]);
    return nullptr;
}

// From a yard or a road into an open anomaly nearby.
Refusal cordon_anomaly(turn& now) {
    const Value anomaly = rows::find(anomaly_model::active(now.now), "id", now.payload["anomaly_id"]);
    if (anomaly.is_null())
        return "anomaly_gone";
    const Point place = to_point(anomaly["position"]);
    const double reach = anomaly_model::rules()["entry_radius_3d"].real();
    if (!world_roads::outdoors(now.profile) || world_roads::profile_point(now.profile).distance(place) > reach)
        return "anomaly_too_far";
    if (anomaly_model::detector(now.profile).empty())
        return "detector_required";
    if (pvp_model::fights(now.profile, now.now))
        return "gang_under_fire";
    roadside::step_aside(now.profile, anomaly["room"].view(), place, now.now);
    now.profile.set("anomaly", Value::record({{"id", anomaly["id"]}, {"room", anomaly["room"]}, {"inside", true}}));
    return nullptr;
}

}

Commands place_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {.action = "cordon_interact",
         .run = cordon_interact,
         .refusals = {"not_available", "cordon_too_far", "access_denied", "boss_ready_required", "boss_ready_pending",
                      "boss_ready_location", "encounter_active", "gang_under_fire", "player_busy",
                      "location_level_required"},
         .leads_away = true},
        {.action = "cordon_zone",
         .run = cordon_zone,
         .refusals = {"encounter_active", "location_unavailable", "cordon_too_far", "location_level_required",
                      "boss_ready_required", "boss_ready_pending", "boss_ready_location", "gang_under_fire",
                      "player_busy"},
         .during = anything,
         .leads_away = true},
        {"cordon_retreat",
         cordon_retreat,
         {"encounter_active", "cordon_enemy_close", "not_available", "cordon_too_far", "access_denied",
          "boss_ready_required", "boss_ready_pending", "boss_ready_location", "location_level_required",
          "gang_under_fire", "player_busy"},
         anything},
        {"leave", leave, {"cordon_exit_required"}, anything},
        {"place_return", place_return, {}},
        {.action = "camp_enter",
         .run = camp_enter,
         .refusals = {"cordon_resync", "cordon_too_far", "gang_under_fire"},
         .leads_away = true},
        {.action = "cordon_anomaly",
         .run = cordon_anomaly,
         .refusals = {"anomaly_gone", "anomaly_too_far", "detector_required", "gang_under_fire"},
         .leads_away = true},
    };
    return TABLE;
}
