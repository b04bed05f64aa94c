// The inventory page's commands: using, wearing and throwing away.
#include <algorithm>
#include <charconv>
#include <vector>

#include "Data/Models/adventure_model.h"
#include "Data/Models/black_market_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Server/Inventory/backpack.h"
#include "Server/Inventory/consuming.h"
#include "Server/Inventory/paper_bags.h"
#include "Server/Travel/fog.h"
#include "Server/Travel/roadside.h"
#include "Server/areas.h"

namespace {

constexpr std::string_view MEDICINE = "medicine";
constexpr double LEAST_LITRES = 0.000001;

// The whole text as a number; nothing else of it may be left.
template <class Number>
bool read_number(std::string_view text, Number& number) {
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    return !text.empty() && read.ec == std::errc() && read.ptr == text.data() + text.size();
}

bool is_on_the_way(const Value& profile) {
    return !profile["travel"]["journey"].is_null() || profile["travel"]["cordon"]["riding"].boolean();
}

// --- Things that are used up for what they open

// The character as such a thing makes him. Whoever gains nothing by it keeps it.
Refusal spend(turn& now, const Value& item, const Value& changed) {
    if (changed == now.profile)
        return "nothing_gained";
    now.profile = changed;
    backpack::take(now.profile, item["instance_id"].view(), 1);
    return nullptr;
}

Refusal learn_recipe(turn& now, const Value& item) {
    const std::string recipe = item_catalog::definition_of(item)["blueprint_recipe"].text();
    if (workshop_model::recipe(recipe).is_null())
        return "recipe_unknown";
    if (workshop_model::known(now.profile, recipe))
        return "recipe_known";
    now.profile.add({"workshop", "learned"}, recipe);
    backpack::take(now.profile, item["instance_id"].view(), 1);
    return nullptr;
}

// Beside a road, away from all places. The character stands in his camp at once, where no robber finds him.
Refusal place_camp(turn& now, const Value& item) {
    const Value& rules = workshop_model::data()["camp"];
    const Point here = world_roads::profile_point(now.profile);
    const auto holds_here = [&](const Value& region) { return world_geometry::contains_region(here, region); };
    const Value& travel = now.profile["travel"];
    const bool on_a_road =
        world_roads::outdoors(now.profile) && !world_roads::zone_ends(travel["map_id"].view()).empty();
    const bool in_the_wild = travel["map_id"].view() == "world" && travel["cordon"]["room"].view().empty();
    if ((!on_a_road && !in_the_wild) ||
        std::ranges::any_of(travel_model::map_definition("world")["regions"].items(), holds_here))
        return "camp_world_only";
    if (pvp_model::fights(now.profile, now.now))
        return "encounter_active";
    int64_t last = 0;
    for (const Value& camp : now.profile["workshop"]["camps"].items()) {
        if (here.distance(to_point(camp["position"])) <= 2 * rules["radius"].real())
            return "camp_too_close";
        read_number(std::string_view(camp["id"].view()).substr(std::string_view("camp_").size()), last);
    }
    const std::string id = "camp_" + std::to_string(last + 1);
    now.profile.add({"workshop", "camps"}, Value::record({{"id", id},
                                                          {"position", to_value(here)},
                                                          {"phase", "unlit"},
                                                          {"expires_at", now.now + rules["idle_seconds"].real()}}));
    backpack::take(now.profile, item["instance_id"].view(), 1);
    roadside::step_aside(now.profile, "camp", here, now.now);
    now.profile.set({"travel", "cordon", "camp_id"}, id);
    return nullptr;
}

Refusal forget_talents(turn& now, const Value& item) {
    Value changed = now.profile;
    if (!changed["talents"].empty())
        changed.set("talents", Value::record());
    return spend(now, item, changed);
}

// Wherever he stands.
Refusal reveal_world(turn& now, const Value& item) {
    Value changed = now.profile;
    for (const Value& sector : world_geometry::sectors().items())
        fog::clear_sector(changed, sector);
    return spend(now, item, changed);
}

Refusal open_second_character(turn& now, const Value& item) {
    if (now.all.people.second(now.who))
        return "character_slot_owned";
    const std::string name = now.all.people.free_name(now.who.world, now.profile["display_name"].view());
    // Nobody has played it yet: the first stays the one that is played.
    if (!now.all.people.make(now.who.account, now.who.world, name, now.now, 0))
        return "invalid_profile";
    backpack::take(now.profile, item["instance_id"].view(), 1);
    return nullptr;
}

struct Use {
    // The key of the item's definition.
    const char* key;
    Refusal (*run)(turn& now, const Value& item);
};
constexpr Use USES[] = {
    {"consumable", consume},          {"blueprint_recipe", learn_recipe}, {"camp_placeable", place_camp},
    {"talent_reset", forget_talents}, {"reveals_world", reveal_world},    {"unlock_character", open_second_character},
};

// --- The commands

Refusal use(turn& now) {
    const Value item = backpack::find(now.profile, now.payload["instance_id"].view());
    if (item.is_null())
        return "item_not_owned";
    const auto* found =
        std::ranges::find_if(USES, [&](const Use& one) { return item_catalog::definition_of(item).has(one.key); });
    return found == std::end(USES) ? "not_consumable" : found->run(now, item);
}

Refusal choose_medicine(turn& now, const Value& item) {
    if (!field_loadout::is_medicine(item_catalog::definition_of(item)))
        return "incompatible_slot";
    now.profile.set("medicine_slot", item["instance_id"]);
    return nullptr;
}

// Why something in a slot can't be changed now.
Refusal fixed(const turn& now, std::string_view slot) {
    if (adventure_model::equipment_locked(now.profile))
        return "encounter_active";
    return slot == "transport" && is_on_the_way(now.profile) ? "transport_busy" : nullptr;
}

// Whoever was able to carry all with the old backpack must be able to with the new.
bool can_carry(const Value& before, const Value& after) {
    return inventory_capacity::overloaded(before) || !inventory_capacity::overloaded(after);
}

Refusal equip(turn& now) {
    const std::string slot = now.payload["slot_id"].text();
    const Value item = backpack::find(now.profile, now.payload["instance_id"].view());
    if (item.is_null())
        return "item_not_owned";
    if (slot == MEDICINE)
        return choose_medicine(now, item);
    if (std::ranges::find(player_profile::EQUIPMENT_SLOTS, slot) == player_profile::EQUIPMENT_SLOTS.end())
        return "invalid_slot";
    if (!player_profile::fits(now.profile["equipment"], item, slot))
        return "incompatible_slot";
    if (now.profile["level"].whole() < item_catalog::definition_of(item)["required_level"].whole(1))
        return "level_required";
    if (item["condition"].real(100) <= 0)
        return "item_destroyed";
    if (const Refusal refused = fixed(now, slot))
        return refused;
    Value changed = now.profile;
    if (const std::string_view before = backpack::worn_in(changed, item["instance_id"].view()); !before.empty())
        changed.set({"equipment", before}, {});
    changed.set({"equipment", slot}, item);
    if (slot == "backpack" && !can_carry(now.profile, changed))
        return "backpack_full";
    now.profile = changed;
    return nullptr;
}

Refusal unequip(turn& now) {
    const std::string slot = now.payload["slot_id"].text();
    if (slot == MEDICINE) {
        now.profile.set("medicine_slot", "");
        return nullptr;
    }
    if (!now.profile["equipment"][slot].is_record())
        return "item_not_equipped";
    if (const Refusal refused = fixed(now, slot))
        return refused;
    Value changed = now.profile;
    changed.set({"equipment", slot}, {});
    if (slot == "backpack" && !can_carry(now.profile, changed))
        return "backpack_full";
    now.profile = changed;
    return nullptr;
}

Refusal discard(turn& now) {
    const Value item = backpack::find(now.profile, now.payload["instance_id"].view());
    int64_t count = 0;
    if (item.is_null())
        return "item_not_owned";
    if (!read_number(now.payload["slot_id"].view(), count) || count < 1 || count > item["quantity"].whole(1))
        return "invalid_quantity";
    if (item_catalog::definition_of(item)["quest_item"].boolean())
        return "quest_item";
    if (item_catalog::definition_of(item)["protected"].boolean())
        return "protected_item";
    const std::string_view slot = backpack::worn_in(now.profile, item["instance_id"].view());
    if (const Refusal refused = slot.empty() ? nullptr : fixed(now, slot))
        return refused;
    const Value dropped = backpack::hand_out(now.profile, item["instance_id"].view(), count);
    return paper_bags::lay(now.all, now.who, now.profile, dropped) ? nullptr : "too_many_bags";
}

// A row of a palette, by the id that came as slot.
bool has_colour(const turn& now, const char* palette) {
    return !rows::find(black_market_model::data()["palettes"][palette], "id", now.payload["slot_id"]).is_null();
}

Refusal paint(turn& now) {
    const Value paint = backpack::find(now.profile, now.payload["instance_id"].view());
    Value vehicle = transport_model::vehicle(now.profile);
    if (!item_catalog::definition_of(paint)["vehicle_paint"].boolean() || !has_colour(now, "paint"))
        return "not_available";
    if (vehicle.is_null())
        return "transport_required";
    vehicle.set("paint", now.payload["slot_id"]);
    Value changed = now.profile;
    backpack::replace(changed, vehicle);
    return spend(now, paint, changed);
}

Refusal colour_name(turn& now) {
    const Value card = backpack::find(now.profile, now.payload["instance_id"].view());
    if (!item_catalog::definition_of(card)["name_color_card"].boolean() || !has_colour(now, "nick"))
        return "not_available";
    Value changed = now.profile;
    changed.set("name_color", now.payload["slot_id"]);
    return spend(now, card, changed);
}

// Empties cans one after the other.
void pour(Value& profile, double litres) {
    const Value inventory = profile["inventory"];
    for (Value can : inventory.items()) {
        const double held = transport_model::can_liters(can), part = std::min(held, litres);
        if (part <= 0)
            continue;
        can.set("fuel_liters", held - part);
        backpack::replace(profile, can);
        litres -= part;
    }
}

Refusal refuel(turn& now) {
    Value vehicle = backpack::find(now.profile, now.payload["instance_id"].view());
    double litres = 0;
    if (!item_catalog::definition_of(vehicle).has("vehicle"))
        return "transport_required";
    if (!now.profile["travel"]["journey"].is_null())
        return "transport_busy";
    const double held = vehicle["fuel_liters"].real();
    const double room = transport_model::vehicle_rules(vehicle)["tank_liters"].real() - held;
    // The client has the same sums, but its text has fewer digits.
    const double most = std::min(room, transport_model::supply(now.profile));
    if (!read_number(now.payload["slot_id"].view(), litres) || !(litres > LEAST_LITRES) || litres > most + LEAST_LITRES)
        return "fuel_amount";
    litres = std::min(litres, most);
    pour(now.profile, litres);
    vehicle.set("fuel_liters", held + litres);
    backpack::replace(now.profile, vehicle);
    return nullptr;
}

}

Commands item_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"use",
         use,
         {"item_not_owned", "not_consumable", "level_required", "medicine_cooldown", "already_full", "nothing_gained",
          "recipe_unknown", "recipe_known", "encounter_active", "camp_world_only", "camp_too_close",
          "character_slot_owned", "invalid_profile"}},
        {"equip",
         equip,
         {"item_not_owned", "invalid_slot", "incompatible_slot", "level_required", "item_destroyed", "encounter_active",
          "transport_busy", "backpack_full"},
         anything},
        {"unequip", unequip, {"item_not_equipped", "encounter_active", "transport_busy", "backpack_full"}, anything},
        {"discard",
         discard,
         {"item_not_owned", "invalid_quantity", "quest_item", "protected_item", "encounter_active", "transport_busy",
          "too_many_bags"}},
        {"paint", paint, {"not_available", "transport_required", "nothing_gained"}},
        {"name_color", colour_name, {"not_available", "nothing_gained"}},
        {"refuel", refuel, {"transport_required", "transport_busy", "fuel_amount"}},
    };
    return TABLE;
}
