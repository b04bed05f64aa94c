#include "Data/Models/starter_profile.h"

#include <string>

#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/world_geometry.h"

namespace {

// What `items.json` marks for new characters: worn things by their `starter_condition`, supplies by `starter_quantity`.
void equip(Value& profile) {
    Value equipment = Value::record();
    for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS)
        equipment.set(slot, {});
    Value inventory = Value::list();
    for (const Value& definition : item_catalog::all_items().items()) {
        const int64_t quantity = definition["starter_quantity"].whole();
        if (quantity <= 0 && !definition.has("starter_condition"))
            continue;
        const std::string id = definition["id"].text();
        Value item = item_catalog::make_instance(id, "starter_" + id);
        if (quantity > 1)
            item.set("quantity", quantity);
        const Value slot = definition["slots"][0];
        if (slot.is_text() && equipment[slot.view()].is_null())
            equipment.set(slot.view(), item);
        inventory.add(item);
    }
    profile.set("equipment", equipment);
    profile.set("inventory", inventory);
    profile.set("medicine_slot", field_loadout::next_medicine(profile, ""));
}

Value at_home(double now) {
    const std::string_view home = geometry::HOME;
    const Value gate = rows::find(world_geometry::world()["maps"]["world"]["regions"], "location_id", home);
    const Point middle = (world_geometry::lower(home) + world_geometry::bounds(home)) / 2;
    return Value::record({
        {"map_id", home},
        {"position", to_value(middle)},
        {"world_position", gate["center"]},
        {"updated_at", now},
        {"stamina_remainder", 0.0},
        {"explored", Value::list()},
        {"discovered_regions", Value::list({home})},
        {"journey", {}},
        // To the west are the fire and, to the right of it, the shop where the first work is.
        {"cordon",
         Value::record(
             {{"room", "yard"}, {"point", geometry::room_data("yard")["spawn"]}, {"seq", 0}, {"direction", 2}})},
    });
}

Value base_stats() {
    Value stats = Value::record();
    for (const Value& row : character_stats::definitions().items())
        stats.set(row["id"].view(), row["base"]);
    return stats;
}

}

Value starter_profile::make(std::string_view id, std::string_view display_name, double now) {
    Value profile = Value::record({
        {"id", id},
        {"display_name", display_name},
        {"location", geometry::HOME},
        {"level", 1},
        {"xp", 0},
        {"radiation", 0},
        {"rubles", 0},
        // Nobody sells any here: without these neither the season's pass nor the black market could be tried.
        {"zps", 1500},
        {"base_stats", base_stats()},
        {"needs", survival_model::initial_state(now)},
        {"travel", at_home(now)},
        {"adventure", Value::record({{"quest_state", "available"},
                                     {"sequence", 0},
                                     {"dialogue", Value::list()},
                                     {"areas", Value::record()},
                                     {"encounter", {}}})},
        {"campaign", Value::record({{"quests", Value::record()},
                                    {"visits", Value::record()},
                                    {"bosses", Value::record()},
                                    {"story", Value::record()},
                                    {"tracked", Value::list()}})},
        {"field_record", Value::record({{"revision", 1},
                                        {"entries", Value::list({"history:origin"})},
                                        {"counters", Value::record()},
                                        {"last_encounter", ""}})},
    });
    equip(profile);
    const Value stats = character_stats::calculate(profile);
    profile.set("stats", stats);
    profile.set("health", stats["health"]);
    profile.set("stamina", stats["stamina"]);
    return profile;
}
