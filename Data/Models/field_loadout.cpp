#include "Data/Models/field_loadout.h"

#include <algorithm>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"

namespace {

// A heavier blade or club strikes more slowly, and harder in proportion.
void weigh(Value& rule, double kilograms) {
    const Value& timing = field_loadout::rules()["melee_timing"];
    const double usual = timing["damage_interval"].real();
    const double slowed = timing["base"].real() + timing["per_kg"].real() * kilograms;
    const double interval = std::max(timing["shortest"].real(), std::min(slowed, timing["longest"].real()));
    rule.set("interval", interval);
    if (usual > 0)
        rule.set("damage_scale", rule["damage_scale"].real(1) * interval / usual);
}

}

const Value& field_loadout::rules() {
    static const Value& parsed = game_data::parsed("realtime_weapons.json");
    return parsed;
}

Value field_loadout::weapon_definition(std::string_view item_id) {
    const Value& item = item_catalog::peek(item_id);
    const Value& override = rules()["overrides"][item_id];
    const std::string family = override["family"].text(item["weapon_family"].text("melee"));
    Value rule = rules()["families"][family];
    rule.set("family", family);
    if (family == "melee" && item.has("mass_g"))
        weigh(rule, item["mass_g"].real() / 1000);
    rule.merge(override);
    return rule;
}

bool field_loadout::is_medicine(const Value& definition) {
    const std::string category = item_catalog::category(definition);
    return (category == "medicine" || category == "medical") && definition.has("consumable");
}

Value field_loadout::medicine(const Value& profile) {
    const std::string_view chosen = profile["medicine_slot"].view();
    if (chosen.empty())
        return Value::record();
    for (const Value& item : profile["inventory"].items())
        if (item["instance_id"].view() == chosen && is_medicine(item_catalog::definition_of(item)))
            return item;
    return Value::record();
}

std::string field_loadout::next_medicine(const Value& profile, std::string_view kind) {
    const int64_t level = profile["level"].whole(1);
    std::string_view next;
    for (const Value& item : profile["inventory"].items()) {
        const Value definition = item_catalog::definition_of(item);
        if (!is_medicine(definition) || level < definition["required_level"].whole(1))
            continue;
        if (item["definition_id"].view() == kind)
            return item["instance_id"].text();
        if (next.empty() && definition["consumable"]["health"].real() > 0)
            next = item["instance_id"].view();
    }
    return std::string(next);
}

void field_loadout::take_in_hand(Value& profile, const Value& before) {
    if (!medicine(profile).empty() || !next_medicine(before, "").empty())
        return;
    if (const std::string found = next_medicine(profile, ""); !found.empty())
        profile.set("medicine_slot", found);
}

double field_loadout::cooldown(const Value& profile, double now) {
    return std::max(0.0, profile["needs"]["medicine_ready_at"].real() - now);
}

bool field_loadout::valid(const Value& profile) {
    return checks::is_text(checks::given(profile, "medicine_slot", ""), 0, checks::LONGEST_ID) &&
           checks::given(profile["needs"], "medicine_ready_at", 0).is_number(0, checks::END_OF_TIME);
}
