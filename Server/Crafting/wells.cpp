#include "Server/Crafting/wells.h"

#include <algorithm>

#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Data/Models/well_model.h"
#include "Data/Models/world_geometry.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

using well_model::FULL_CANTEEN;

namespace {

constexpr double LASTS = 8;
// Clients show it as running a little longer, so that they see its end.
constexpr double SEEN = 2;

// The emptiest first, and clean water isn't spoilt while there is another vessel.
Value vessel(const Value& profile, std::string_view kind, const Value& well) {
    const Value all = well_model::containers(profile, kind, well);
    const auto worth = [](const Value& item) {
        const std::string_view id = item["definition_id"].view();
        return id == "canteen_clean"   ? FULL_CANTEEN + item["servings"].whole(FULL_CANTEEN)
               : id == "canteen_dirty" ? item["servings"].whole(FULL_CANTEEN)
                                       : 0;
    };
    const auto items = all.items();
    const auto least = std::ranges::min_element(items, {}, worth);
    return least == items.end() ? Value() : *least;
}

void fill(Value& profile, const Value& job, double at) {
    const Value item = backpack::find(profile, job["instance_id"].view());
    const Value& regions = world_geometry::world()["maps"][job["map_id"].view()]["regions"];
    const bool is_clean = rows::find(regions, "id", job["region_id"])["water_item"] == "clean_water";
    // It was drunk, sold or thrown away meanwhile.
    if (item.is_null())
        return;
    std::string water = is_clean ? "clean_water" : "dirty_water";
    backpack::take(profile, job["instance_id"].view(), 1);
    if (job["container_id"].view() == "canteen") {
        water = is_clean ? "canteen_clean" : "canteen_dirty";
        Value full = item;
        full.set("definition_id", water);
        full.set("servings", FULL_CANTEEN);
        backpack::give_back(profile, full);
    } else {
        backpack::deliver(profile, water, 1);
    }
    profile.set({"workshop", "water_delivered"}, profile["workshop"]["water_delivered"].whole() + 1);
    profile.set({"workshop", "last_water_item"}, water);
    deeds::report(profile, {deed::Kind::filled}, at);
    deeds::report(profile, {deed::Kind::received, water}, at);
}

Refusal start(turn& now) {
    const std::string region = now.payload["region_id"].text(), kind = now.payload["container_id"].text();
    const Value well = well_model::region(now.profile, region);
    // The first press was heard, but its answer was lost.
    if (now.profile["workshop"]["well_job"].is_record())
        return nullptr;
    if (well.is_null() || !geometry::near_region(now.profile, region, {"well"}))
        return "well_unavailable";
    const Value item = kind == "empty_bottle" || kind == "canteen" ? vessel(now.profile, kind, well) : Value();
    if (item.is_null())
        return "container_missing";
    const int64_t number = now.profile["workshop"]["wells"].whole() + 1;
    now.profile.set({"workshop", "wells"}, number);
    now.profile.set({"workshop", "well_job"}, Value::record({{"id", "well_" + std::to_string(number)},
                                                             {"map_id", now.profile["travel"]["map_id"]},
                                                             {"region_id", region},
                                                             {"start", now.now},
                                                             {"end", now.now + LASTS},
                                                             {"hold_until", now.now + LASTS + SEEN},
                                                             {"container_id", kind},
                                                             {"instance_id", item["instance_id"]}}));
    return nullptr;
}

bool is_named(const turn& now) {
    const Value& job = now.profile["workshop"]["well_job"];
    return job.is_record() && job["id"] == now.payload["job_id"];
}

Refusal cancel(turn& now) {
    if (is_named(now))
        now.profile.set({"workshop", "well_job"}, {});
    return nullptr;
}

// Time has already passed: whatever is due is done.
Refusal finish(turn& now) {
    return is_named(now) ? "craft_incomplete" : nullptr;
}

}

void wells::go_on(Value& profile, double now) {
    const Value job = profile["workshop"]["well_job"];
    if (!job.is_record() || job["end"].real() > now)
        return;
    profile.set({"workshop", "well_job"}, {});
    fill(profile, job, job["end"].real());
}

Commands well_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"well_start", start, {"well_unavailable", "container_missing"}},
        {"well_cancel", cancel, {}, anything},
        {"well_finish", finish, {"craft_incomplete"}, anything},
    };
    return TABLE;
}
