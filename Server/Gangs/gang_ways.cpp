// Into the gang's hall and out to the lands where gangs fight, and back to where one came from.
#include "Data/Models/gang_model.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Server/Gangs/gangs.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

const Value& headquarters() {
    return gang_model::rules()["hq"];
}

bool is_on(const turn& now, std::string_view map) {
    return now.profile["travel"]["map_id"] == headquarters()[map];
}

// Nobody slips away from other players, nor out of the lands but from where nobody shoots.
Refusal kept_here(const turn& now) {
    const Value& travel = now.profile["travel"];
    if (pvp_model::fights(now.profile, now.now))
        return "gang_under_fire";
    const bool is_green = !gang_model::green_at(travel["map_id"].view(), travel["cordon"]["room"].view(),
                                                to_point(travel["cordon"]["point"]))
                               .empty();
    return is_on(now, "lands") && !is_green ? "gang_green_zone_required" : nullptr;
}

// Remembers where he is led from. Whoever is beside a road has his own way back already.
void remember(turn& now, std::string_view way) {
    const Value& way_back = now.profile["travel"]["way_back"];
    Value ways = now.who.state["gang_ways"];
    ways.set(way, way_back.is_record() ? way_back : whereabouts::mark(now.profile));
    now.all.people.put_state(now.who, "gang_ways", ways);
}

Refusal enter_hall(turn& now) {
    if (now.all.gangs.of(now.who.id).empty())
        return "gang_not_member";
    if (is_on(now, "map"))
        return "gang_already_here";
    if (const Refusal refused = kept_here(now))
        return refused;
    remember(now, "hall");
    whereabouts::put(now.profile, headquarters()["map"].view(), "hall", now.now);
    return nullptr;
}

Refusal leave_hall(turn& now) {
    if (!is_on(now, "map"))
        return "gang_not_here";
    whereabouts::go_back(now.profile, now.who.state["gang_ways"]["hall"], now.now);
    return nullptr;
}

// He comes out in one of the green camps, beside its guide.
Refusal enter_lands(turn& now) {
    if (is_on(now, "lands"))
        return "gang_already_here";
    if (!gangs::stands_before(now.profile, "lands_out"))
        return "cordon_too_far";
    if (now.profile["level"].whole() < headquarters()["lands_level"].whole())
        return "gang_lands_level";
    if (const Refusal refused = kept_here(now))
        return refused;
    remember(now, "lands");
    const Value& camps = headquarters()["green_zones"];
    const int64_t camp = now.field.chance("lands", static_cast<int64_t>(now.now)).whole(0, std::ssize(camps) - 1);
    const std::string map = headquarters()["lands"].text();
    whereabouts::put(now.profile, map, "yard", whereabouts::free_point(to_point(camps[camp]["point"]), "yard", map),
                     now.now);
    return nullptr;
}

Refusal leave_lands(turn& now) {
    if (!is_on(now, "lands"))
        return "gang_not_here";
    if (!gangs::stands_before(now.profile, "lands_back"))
        return "cordon_too_far";
    if (const Refusal refused = kept_here(now))
        return refused;
    whereabouts::go_back(now.profile, now.who.state["gang_ways"]["lands"], now.now);
    return nullptr;
}

}

Commands gang_commands() {
    static const Command TABLE[] = {
        {"gang_hq_enter",
         enter_hall,
         {"gang_not_member", "gang_already_here", "gang_under_fire", "gang_green_zone_required"}},
        {"gang_hq_leave", leave_hall, {"gang_not_here"}},
        {"gang_lands_enter",
         enter_lands,
         {"gang_already_here", "cordon_too_far", "gang_lands_level", "gang_under_fire", "gang_green_zone_required"}},
        {"gang_lands_leave",
         leave_lands,
         {"gang_not_here", "cordon_too_far", "gang_under_fire", "gang_green_zone_required"}},
    };
    return TABLE;
}
