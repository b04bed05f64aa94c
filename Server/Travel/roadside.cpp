#include "Server/Travel/roadside.h"

#include <algorithm>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Server/Travel/whereabouts.h"

namespace {

constexpr std::string_view YARD = "yard";

}

void roadside::step_aside(Value& profile, std::string_view room, Point world, double now) {
    const Value& travel = profile["travel"];
    const Value way_back = Value::record({{"map_id", travel["map_id"]}, {"point", travel["cordon"]["point"]}});
    profile.set({"travel", "world_position"}, to_value(world));
    whereabouts::put(profile, "world", room, now);
    profile.set({"travel", "way_back"}, way_back);
}

void roadside::come_back(Value& profile, double now) {
    const Value way_back = profile["travel"]["way_back"];
    const std::string map = way_back["map_id"].text();
    // Somebody who was put here before the way back was kept goes home.
    if (!geometry::active(map))
        return whereabouts::put(profile, geometry::HOME, YARD, now);
    whereabouts::put(profile, map, YARD, whereabouts::free_point(to_point(way_back["point"]), YARD, map), now);
}

void roadside::go_on(Value& profile, double now) {
    if (anomaly_model::inside(profile) &&
        rows::find(anomaly_model::active(now), "id", profile["anomaly"]["id"]).is_null())
        come_back(profile, now);
}
