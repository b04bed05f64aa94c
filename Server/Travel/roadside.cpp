#include "Server/Travel/roadside.h"

#include "Data/Models/anomaly_model.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Server/Travel/whereabouts.h"

void roadside::step_aside(Value& profile, std::string_view room, Point world, double now) {
    const Value way_back = whereabouts::mark(profile);
    profile.set({"travel", "world_position"}, to_value(world));
    whereabouts::put(profile, "world", room, now);
    profile.set({"travel", "way_back"}, way_back);
}

void roadside::come_back(Value& profile, double now) {
    whereabouts::go_back(profile, profile["travel"]["way_back"], now);
}

void roadside::go_on(Value& profile, double now) {
    if (anomaly_model::inside(profile) &&
        rows::find(anomaly_model::active(now), "id", profile["anomaly"]["id"]).is_null())
        come_back(profile, now);
}
