#include "Data/Models/item_state.h"

#include <algorithm>

#include "Data/Models/checks.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/number.h"

namespace {

bool charge_fits(const Value& item, const Value& definition) {
    return !item.has("charge_seconds") ||
           (definition.has("vision") &&
            item["charge_seconds"].is_number(0, definition["vision"]["battery_seconds"].real()));
}

bool servings_fit(const Value& item, const Value& definition) {
    return !definition.has("servings_max") || checks::given(item, "servings", 5).is_whole(1, 5);
}

bool fuel_fits(const Value& item, const Value& definition) {
    const bool is_vehicle = definition.has("vehicle");
    if (!is_vehicle && !definition.has("fuel_liters"))
        return true;
    const Value tank = is_vehicle ? transport_model::vehicle_rules(item)["tank_liters"] : definition["fuel_liters"];
    return checks::given(item, "fuel_liters", definition["fuel_liters"]).is_number(0, tank.real());
}

}

bool item_state::binding_valid(const Value& item, std::string_view owner) {
    if (!item.has("bound_owner"))
        return true;
    const Value& bound = item["bound_owner"];
    return checks::is_id(bound) && (owner.empty() || bound.view() == owner);
}

bool item_state::valid(const Value& item) {
    const std::string_view id = item["definition_id"].view();
    const Value& definition = item_catalog::peek(id);
    if (!binding_valid(item) || !charge_fits(item, definition) || !servings_fit(item, definition) ||
        !fuel_fits(item, definition))
        return false;
    if (!checks::given(item, "quantity", 1).is_whole(1, item_catalog::stack_limit(id)))
        return false;
    // A broken thing is kept for repair; what can't be repaired can't be broken either.
    const Value condition = checks::given(item, "condition", 100);
    if (!condition.is_number(0, 100) || (condition.real() == 0 && !item_catalog::durable(id)))
        return false;
    const Value walked = checks::given(item, "walk_remainder_km", 0);
    return walked.is_number(0, 1) && walked.real() < 1;
}

bool item_state::can_add(const Value& profile, std::string_view id, int64_t count) {
    if (count < 0 || item_catalog::peek(id)["virtual"].boolean())
        return false;
    const int64_t one = inventory_capacity::item_mass(item_catalog::make_instance(id, ""));
    return inventory_capacity::can_add_mass(profile, cut(static_cast<double>(one) * static_cast<double>(count)));
}

bool item_state::worn(const Value& profile, const Value& item) {
    const auto slots = profile["equipment"].entries();
    return std::any_of(slots.begin(), slots.end(), [&item](const Entry& slot) {
        return slot.value.is_record() && slot.value["instance_id"] == item["instance_id"];
    });
}

bool item_state::personal(const Value& item) {
    return item.has("bound_owner") || item_catalog::definition_of(item)["quest_item"].boolean();
}

bool item_state::may_leave(const Value& profile, const Value& item) {
    return !personal(item) && !worn(profile, item);
}

Value item_state::giveable(const Value& profile) {
    Value found = Value::list();
    for (const Value& item : profile["inventory"].items())
        if (may_leave(profile, item))
            found.add(item);
    return found;
}
