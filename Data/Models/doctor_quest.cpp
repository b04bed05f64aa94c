#include "Data/Models/doctor_quest.h"

#include <algorithm>

#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_geometry.h"

const Value& doctor_quest::rules() {
    static const Value& adventure = game_data::parsed("adventure.json");
    return adventure["doctor_quest"];
}

std::string doctor_quest::state(const Value& profile) {
    const std::string stored = profile["doctor_quest"]["state"].text("available");
    return stored == "active" && enough(profile) ? "ready" : stored;
}

bool doctor_quest::enough(const Value& profile) {
    return std::ranges::all_of(rules()["requirements"].entries(), [&](const Entry& item) {
        return workshop_model::count(profile, item.name()) >= item.value.whole();
    });
}

bool doctor_quest::near(const Value& profile) {
    const std::string map = rules()["map_id"].text();
    const std::string region_id = rules()["region_id"].text();
    const Value& travel = profile["travel"];
    if (travel["map_id"].view() != map || !travel["journey"].is_null())
        return false;
    if (geometry::active(map))
        return geometry::near_region(profile, region_id, {"npc"});
    const Value region = rows::find(world_geometry::world()["maps"][map]["regions"], "id", region_id);
    return !region.is_null() && world_geometry::contains_region(to_point(travel["position"]), region);
}
