// Ways that aren't open to everybody: doors with a code, drivers and boats.
#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/guide_model.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/travel_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

// After so many wrong codes a lock rests, in seconds.
constexpr int64_t TRIES = 3;
constexpr double RESTS = 30;

// The object of that kind that he stands at; null for none.
Value object_here(const turn& now, std::string_view kind) {
    const Value& travel = now.profile["travel"];
    const Value object = rows::find(geometry::objects(travel["cordon"]["room"].view(), travel["map_id"].view()), "id",
                                    now.payload["object"]);
    const bool is_near =
        geometry::near_object(now.profile, [&](const Value& other) { return other["id"] == object["id"]; });
    return object["kind"].view() == kind && is_near ? object : Value();
}

std::string code_of(const Value& lock) {
    std::string digits;
    for (const Value& fragment : lock["fragments"].items())
        digits += fragment["digits"].view();
    return digits;
}

Refusal cordon_code(turn& now) {
    const Value door = object_here(now, "door");
    const std::string lock = door["code_lock"].text();
    if (lock.empty())
        return "cordon_too_far";
    if (campaign_model::lock_open(now.profile, lock))
        return nullptr;
    if (campaign_model::code_retry_at(now.profile, lock) > now.now)
        return "code_cooldown";
    const int64_t attempts = campaign_model::code_attempts(now.profile, lock) + 1;
    const std::string code = code_of(campaign_model::lock(lock));
    const bool is_right = !code.empty() && now.payload["code"].view() == code;
    now.profile.set({"campaign", "codes", lock},
                    Value::record({{"opened_at", is_right ? now.now : 0.0},
                                   {"attempts", attempts},
                                   {"retry_at", !is_right && attempts % TRIES == 0 ? now.now + RESTS : 0.0}}));
    return nullptr;
}

// He is brought there: beside whatever leads back, if anything does.
Refusal carry(turn& now, const std::string& map, std::string_view by, int64_t price) {
    if (now.profile["rubles"].whole() < price)
        return "not_enough_money";
    const std::string from = now.profile["travel"]["map_id"].text();
    const Point start = to_point(now.profile["travel"]["world_position"]);
    Value landing;
    for (const Value& object : geometry::objects("yard", map).items())
        if (object["kind"].view() == by && (by == "guide" || object["to"].view() == from))
            landing = object;
    const Point spawn = to_point(geometry::room_data("yard", map)["spawn"]);
    backpack::earn(now.profile, -price);
    whereabouts::put(now.profile, map, "yard", whereabouts::free_point(to_point(landing["point"], spawn), "yard", map),
                     now.now);
    now.all.people.stand_apart(now.profile, now.who.world);
    const double way = travel_model::map_definition("world")["width_km"].real() *
                       start.distance(to_point(now.profile["travel"]["world_position"]));
    deeds::report(now.profile, {deed::Kind::was_taken, {}, way}, now.now);
    return nullptr;
}

Refusal cordon_ferry(turn& now) {
    const Value boat = object_here(now, "ferry");
    const std::string to = boat["to"].text();
    if (!geometry::active(to))
        return "cordon_too_far";
    if (travel_model::too_dangerous(now.profile, travel_model::map_definition(to)["level"].whole(1)))
        return "location_level_required";
    return carry(now, to, "ferry", boat["price"].whole());
}

Refusal cordon_guide(turn& now) {
    const std::string from = now.profile["travel"]["map_id"].text(), to = now.payload["to"].text();
    if (object_here(now, "guide").is_null())
        return "cordon_too_far";
    const Value offer = rows::find(guide_model::offers(now.profile, from), "map_id", to);
    if (offer.is_null())
        return now.profile["campaign"]["visits"].has(to) ? "guide_unknown" : "guide_not_visited";
    if (offer["why"].view() == "level")
        return "location_level_required";
    return carry(now, to, "guide", offer["price"].whole());
}

}

Commands passage_commands() {
    static const Command TABLE[] = {
        {"cordon_code", cordon_code, {"cordon_too_far", "code_cooldown"}},
        {.action = "cordon_ferry",
         .run = cordon_ferry,
         .refusals = {"cordon_too_far", "location_level_required", "not_enough_money"},
         .leads_away = true},
        {.action = "cordon_guide",
         .run = cordon_guide,
         .refusals = {"cordon_too_far", "guide_unknown", "guide_not_visited", "location_level_required",
                      "not_enough_money"},
         .leads_away = true},
    };
    return TABLE;
}
