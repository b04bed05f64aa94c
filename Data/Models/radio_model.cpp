/*
 * Ties the towers of `radio.json` to the player's progress: the quests under way, the towers
 * repaired, the fuses in his possession and where he stands. Most questions begin with a tower id,
 * looked up in a table by id. The quest of a tower decides whether it is wanted, and wanted towers
 * that aren't repaired decide how many fuses he may still get.
 */
#include "Data/Models/radio_model.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"

namespace {

const Value& towers() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(radio_model::data()["towers"]); });
    return prepared.get();
}

Value suppliers() {
    // The list in the definitions replaces these two altogether; it doesn't add to them.
    return checks::given(radio_model::data(), "supply_npcs", Value::list({"mityay", "michman"}));
}

bool valid_job(const Value& job) {
    // The job must name a known tower and end after it starts. `hold_until` need only be a moment:
    // it isn't compared with the other two.
    return job.is_record() && job["id"].is_text() && job["tower_id"].is_text() &&
           towers().has(job["tower_id"].view()) && checks::is_moment(job["start"]) && checks::is_moment(job["end"]) &&
           checks::is_moment(job["hold_until"]) && job["end"].real() > job["start"].real();
}

}

const Value& radio_model::data() {
    static const Value& parsed = game_data::parsed("radio.json");
    return parsed;
}

const Value& radio_model::tower(std::string_view id) {
    return towers()[id];
}

std::string radio_model::quest_id(std::string_view tower_id) {
    // A tower without a quest of its own belongs to the common one.
    return tower(tower_id)["quest_id"].text(data()["quest_id"].text());
}

std::string radio_model::sector(std::string_view tower_id) {
    // Without a sector in its row the id decides: "aurora_3" gives "aurora", an id without that
    // prefix "siberia".
    return tower(tower_id)["sector"].text(tower_id.starts_with("aurora_") ? "aurora" : "siberia");
}

bool radio_model::active(const Value& profile, std::string_view tower_id) {
    const auto wanted = [&](std::string_view id) { return campaign_model::active(profile, quest_id(id)); };
    // The id is checked first, since `quest_id` gives even an unknown tower the common quest,
    // which may well be active.
    if (!tower_id.empty())
        return towers().has(tower_id) && wanted(tower_id);
    return std::ranges::any_of(towers().entries(), [&](const Entry& tower) { return wanted(tower.name()); });
}

int64_t radio_model::missing_fuses(const Value& profile) {
    const std::string fuse = data()["fuse_id"].text();
    const int64_t wanted = std::ranges::count_if(towers().entries(), [&](const Entry& tower) {
        return active(profile, tower.name()) && !profile["radio"]["repaired"].contains(tower.key);
    });
    // Fuses in the bank and those still pending in the workshop count as owned, or the player
    // could put them there and ask for more.
    const int64_t owned = workshop_model::count(profile, fuse) + rows::owned(profile["bank"]["items"], fuse) +
                          rows::counted(profile["workshop"]["pending"], fuse);
    // With 5 towers waiting, 2 fuses at hand, 1 in the bank and 1 pending, he may ask for 1. A
    // surplus gives 0, not a negative number.
    return std::max<int64_t>(wanted - owned, 0);
}

bool radio_model::hands_out_fuses(std::string_view npc) {
    return suppliers().contains(npc);
}

bool radio_model::supply_near(const Value& profile) {
    return std::ranges::any_of(suppliers().items(),
                               [&](const Value& npc) { return campaign_model::near(profile, npc.view()); });
}

bool radio_model::nearby(const Value& profile, std::string_view tower_id) {
    const Value& travel = profile["travel"];
    const std::string map = tower(tower_id)["location_id"].text();
    // An unknown tower has no location and must not match a missing `map_id`. A player on a
    // journey is at no tower, whatever map he is on.
    if (map.empty() || travel["map_id"].view() != map || !travel["journey"].is_null())
        return false;
    return geometry::near_object(profile, [&](const Value& object) {
        return object["kind"].view() == "radio" && object["tower_id"].view() == tower_id;
    });
}

bool radio_model::repaired_in(const Value& profile, std::string_view map) {
    // The profile keeps tower ids, so each is led back to its location.
    return std::ranges::any_of(profile["radio"]["repaired"].items(),
                               [&](const Value& id) { return tower(id.view())["location_id"].view() == map; });
}

bool radio_model::cleared(const Value& profile) {
    return profile["travel"]["cordon"]["radio"]["cleared"].boolean();
}

bool radio_model::valid(const Value& profile) {
    if (!profile.has("radio"))
        return true;
    const Value& radio = profile["radio"];
    const bool whole = radio["serial"].is_whole() && radio["serial"].real() >= 0;
    // `job` must be there even when none is running, as null: a missing key fails.
    return whole && checks::known_once(radio["repaired"], [](std::string_view id) { return towers().has(id); }) &&
           radio.has("job") && (radio["job"].is_null() || valid_job(radio["job"]));
}
