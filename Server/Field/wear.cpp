#include "Server/Field/wear.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/talent_model.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/bots.h"

namespace {

// Wear adds up until it is worth a change of the item.
constexpr double LEAST_WEAR = 1;

// What is left of its wear.
double share(const field_moment& moment, const Value& item) {
    const Value& definition = item_catalog::definition_of(item);
    const auto talent = [&](const std::string& key) { return talent_model::bonus(moment.profile, key); };
    const double skill = profession_model::weapon(definition)
                             ? talent("wear_" + definition["weapon_family"].text("melee")) + talent("wear_weapon")
                             : talent("clothing_wear");
    const double premium =
        premium_model::active(moment.profile, moment.now) ? premium_model::rules()["wear_multiplier"].real(1) : 1;
    return std::max(0.0, 1 - skill - profession_model::wear_saved(item)) * premium;
}

// Tells the client what has just come off.
void note_ruined(Value& profile, const Value& item, std::string_view slot) {
    constexpr size_t MOST = 4;
    const int64_t number = profile["item_event_seq"].whole() + 1;
    Value events = profile["item_events"].is_list() ? profile["item_events"] : Value::list();
    if (events.size() >= MOST)
        events.remove(0);
    events.add(Value::record({{"seq", number}, {"slot", slot}, {"definition_id", item["definition_id"]}}));
    profile.set("item_events", events);
    profile.set("item_event_seq", number);
}

}

void wear::use(field_moment& moment, const Value& item) {
    const std::string id = item["instance_id"].text(), kind = item["definition_id"].text();
    // Those whom the server plays never have anything mended, and shall not end the evening bare.
    if (id.empty() || !item_catalog::durable(kind) || bots::is_one(moment.profile["id"].view()))
        return;
    const double sum = moment.run.worn[id].real() + item_catalog::wear_rate(kind) * share(moment, item);
    moment.run.worn.set(id, sum);
    if (sum < LEAST_WEAR)
        return;
    moment.run.worn.remove(id);
    // The sums are written down with each step: what he has sold or lost leaves none behind.
    moment.run.worn = backpack::still_carried(moment.profile, moment.run.worn);
    Value worn = backpack::find(moment.profile, id);
    const double left = std::max(0.0, worn["condition"].real(100) - sum);
    worn.set("condition", left);
    if (left <= 0)
        note_ruined(moment.profile, worn, backpack::worn_in(moment.profile, id));
    backpack::replace(moment.profile, worn);
}

void wear::meet_hit(field_moment& moment) {
    const Value equipment = moment.profile["equipment"];
    for (const auto& [slot, item] : equipment.entries())
        if (item.is_record() && !profession_model::weapon(item_catalog::definition_of(item)))
            use(moment, item);
}

void wear::walk(field_moment& moment, double kilometres) {
    const std::string id = moment.profile["equipment"]["feet"]["instance_id"].text();
    if (id.empty())
        return;
    Value boots = backpack::find(moment.profile, id);
    const double way = boots["walk_remainder_km"].real() + kilometres;
    boots.set("walk_remainder_km", way - std::floor(way));
    backpack::replace(moment.profile, boots);
    if (way >= 1)
        use(moment, boots);
}
