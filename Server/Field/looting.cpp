// What the dead carry, and what becomes of the character's own body.
#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/loot_rows.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/travel_model.h"
#include "Server/Field/crosses.h"
#include "Server/Field/encounters.h"
#include "Server/Field/searching.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

const Value& encounter_of(const turn& now) {
    return now.profile["adventure"]["encounter"];
}

void end(turn& now) {
    now.profile.set({"adventure", "encounter"}, {});
}

enemy* body(turn& now, std::string_view corpse) {
    const auto found = std::ranges::find(now.run.enemies, corpse, &enemy::corpse);
    return corpse.empty() || found == now.run.enemies.end() ? nullptr : &*found;
}

Refusal cordon_corpse(turn& now) {
    const Value& encounter = encounter_of(now);
    // The answer was lost, and the client asks again.
    if (encounter["field"]["corpse"].boolean())
        return nullptr;
    const std::string id = now.payload["corpse_id"].text();
    // Whoever stands over the last one that fell needn't wait for the fight to be told to its end.
    const bool is_over = encounter["phase"].view() == "field" && std::ranges::none_of(now.run.enemies, &enemy::hunts);
    if (!is_over && adventure_model::locked(now.profile))
        return "encounter_active";
    const enemy* found = body(now, id);
    if (!found)
        return "corpse_gone";
    if (geometry::position(now.profile).distance(found->point) > geometry::reach(geometry::LATE_STEP))
        return "cordon_too_far";
    const std::string site = encounters::site(now.run, *found);
    Value made = found->searched ? encounters::make(now.field, "loot", site, found->spec)
                                 : searching::begin(now.field, site, found->spec);
    made.set("loot", found->loot.is_list() ? found->loot : Value::list());
    made.set("reward_policy", Value::record({{"xp_awarded", found->earned}}));
    made.set("field", Value::record({{"corpse", true},
                                     {"loot_open", found->searched},
                                     {"corpse_id", id},
                                     {"map_id", now.run.map},
                                     {"room", now.run.room},
                                     {"point", to_value(found->point)}}));
    now.profile.set({"adventure", "encounter"}, made);
    return nullptr;
}

// So many of a row, as things in the backpack.
void take(turn& now, const Value& row, int64_t count) {
    const std::string id = row["id"].text();
    if (!row.has("condition") && row["source"].view() != "quest")
        return backpack::add(now.profile, id, count);
    for (int64_t i = 0; i < count; i++) {
        Value item = item_catalog::make_instance(id, random_hex(8));
        if (row.has("condition"))
            item.set("condition", row["condition"]);
        if (row["source"].view() == "quest")
            item.set("bound_owner", now.profile["id"]);
        backpack::put(now.profile, item);
    }
}

// Whether the open body lies elsewhere: whoever has left its room closes it without taking anything.
bool is_left_behind(const turn& now, const Value& encounter) {
    const Value& where = encounter["field"];
    return where["corpse"].boolean() && (where["map_id"] != now.run.map || where["room"] != now.run.room);
}

Refusal finish(turn& now) {
    const Value encounter = encounter_of(now), &selected = now.payload["selected"],
                &quantities = now.payload["quantities"];
    const std::string_view phase = encounter["phase"].view();
    if (phase != "loot" && phase != "search_loot")
        return "wrong_phase";
    if (now.payload["encounter_id"] != encounter["id"])
        return "stale_command";
    if (!selected.is_list() || !quantities.is_record())
        return "invalid_payload";
    if (is_left_behind(now, encounter)) {
        end(now);
        return nullptr;
    }
    Value left = Value::list();
    for (const Value& row : encounter["loot"].items()) {
        const std::string key = loot_rows::key(row);
        const int64_t count = row["count"].whole();
        const int64_t taken = selected.contains(key) ? std::clamp<int64_t>(quantities[key].whole(count), 0, count) : 0;
        if (taken > 0 && !item_state::can_add(now.profile, row["id"].view(), taken))
            return "inventory_full";
        if (taken > 0) {
            take(now, row, taken);
            deeds::report(now.profile, {deed::Kind::received, row["id"].view(), static_cast<double>(taken)}, now.now);
        }
        if (taken < count) {
            Value rest = row;
            rest.set("count", count - taken);
            left.add(rest);
        }
    }
    if (enemy* found = body(now, encounter["field"]["corpse_id"].view())) {
        found->loot = left;
        // An empty body is nothing to look for.
        if (left.empty())
            found->corpse.clear();
    } else if (const std::string site = encounter["container"].text(encounter["site"].view()); phase == "search_loot") {
        const char* kind = encounter.has("container") ? "container_areas" : "areas";
        if (now.profile["adventure"][kind].has(site))
            now.profile.set({"adventure", kind, site, "loot"}, left);
    }
    end(now);
    return nullptr;
}

// The room of a place where the sick lie, and its outdoors where it has none.
std::string sick_room(std::string_view map) {
    const std::string hospital = travel_model::map_definition(map)["hospital_id"].text();
    return geometry::room_data(hospital, map).is_null() ? "yard" : hospital;
}

Refusal recover(turn& now) {
    if (encounter_of(now)["phase"].view() != "defeat")
        return "wrong_phase";
    if (pvp_model::death(now.profile)["until"].real() > now.now)
        return "pvp_respawn_wait";
    const std::string map = adventure_model::recovery_location(now.profile);
    end(now);
    crosses::take_back(now);
    if (now.profile["pvp"].has("death"))
        now.profile.remove({"pvp", "death"});
    now.profile.set("health", now.profile["stats"]["health"]);
    deeds::report(now.profile, {deed::Kind::fell}, now.now);
    whereabouts::put(now.profile, map, sick_room(map), now.now);
    now.all.people.stand_apart(now.profile, now.who.world);
    return nullptr;
}

}

Commands body_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_corpse", cordon_corpse, {"encounter_active", "corpse_gone", "cordon_too_far"}, anything},
    };
    return TABLE;
}

Commands encounter_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"finish", finish, {"wrong_phase", "stale_command", "invalid_payload", "inventory_full"}, anything},
        {"recover", recover, {"wrong_phase", "pvp_respawn_wait"}, anything},
    };
    return TABLE;
}
