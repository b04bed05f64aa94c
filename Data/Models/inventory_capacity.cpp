#include "Data/Models/inventory_capacity.h"

#include <algorithm>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/remembered.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

constexpr double GRAMS_A_LITRE = 750;
constexpr int64_t BASE_CARRY = 45000;
constexpr int64_t LEAST_SLOTS = 25;
constexpr double OVERLOADED_SPEED = 0.2;
// Far above any real load, and far from where sums overflow.
constexpr double MOST_GRAMS = 1e12;

// The worn backpack's; a torn one helps nobody.
int64_t carry_bonus(const Value& profile) {
    const Value& worn = profile["equipment"]["backpack"];
    if (!worn.is_record())
        return 0;
    for (const Value& item : profile["inventory"].items()) {
        if (item["instance_id"] == worn["instance_id"])
            return item["condition"].real(100) > 0 ? item_catalog::definition_of(item)["carry_bonus_g"].whole() : 0;
    }
    return 0;
}

struct Load {
    int64_t carried = 0;
    int64_t bonus = 0;
};

Load weigh(const Value& profile) {
    Load load{0, carry_bonus(profile)};
    for (const Value& item : profile["inventory"].items())
        load.carried += inventory_capacity::item_mass(item);
    return load;
}

// With every step he is asked whether he is overloaded.
const Load& load_of(const Value& profile) {
    static remembered<Load> known(weigh);
    return known.of(profile, {profile["inventory"], profile["equipment"]["backpack"]});
}

}

int64_t inventory_capacity::item_mass(const Value& instance) {
    const Value& item = item_catalog::definition_of(instance);
    if (item["parked_vehicle"].boolean())
        return 0;
    double mass = item["mass_g"].real();
    if (const Value& servings = item["servings_max"]; !servings.is_null())
        mass = item["empty_mass_g"].real() + item["serving_mass_g"].real() * instance["servings"].real(servings.real());
    else if (const Value& litres = item["fuel_liters"]; !litres.is_null())
        mass =
            item["empty_mass_g"].real() + std::floor(instance["fuel_liters"].real(litres.real()) * GRAMS_A_LITRE + 0.5);
    return cut(std::clamp(mass * instance["quantity"].real(1), 0.0, MOST_GRAMS));
}

int64_t inventory_capacity::used(const Value& profile) {
    return load_of(profile).carried;
}

int64_t inventory_capacity::maximum(const Value& profile, double now) {
    static const Value& items = game_data::parsed("items.json");
    const int64_t usual = items["inventory"]["base_carry_g"].whole(BASE_CARRY);
    const int64_t base =
        premium_model::active(profile, now) ? premium_model::rules()["base_carry_g"].whole(usual) : usual;
    const double bonus = std::trunc(talent_model::bonus(profile, "carry_g"));
    return cut(std::clamp(static_cast<double>(base + load_of(profile).bonus) + bonus, 0.0, MOST_GRAMS));
}

bool inventory_capacity::overloaded(const Value& profile, double now) {
    return used(profile) > maximum(profile, now);
}

double inventory_capacity::speed(const Value& profile, double now) {
    return overloaded(profile, now) ? OVERLOADED_SPEED : 1;
}

bool inventory_capacity::can_add_mass(const Value& profile, int64_t grams) {
    if (grams < 0)
        return false;
    const int64_t carried = used(profile);
    // The overloaded can still take what weighs nothing.
    return grams <= std::max(carried, maximum(profile)) - carried;
}

int64_t inventory_capacity::slots_maximum(const Value& profile) {
    const auto items = profile["inventory"].items();
    const int64_t taken = std::ranges::count_if(
        items, [](const Value& item) { return !item_catalog::definition_of(item)["parked_vehicle"].boolean(); });
    return std::max(LEAST_SLOTS, taken);
}

std::string inventory_capacity::format_mass(int64_t grams) {
    return short_decimals(static_cast<double>(grams) / 1000, 3) + " кг";
}

std::string inventory_capacity::summary(const Value& profile) {
    const int64_t carried = used(profile);
    const int64_t most = maximum(profile);
    return worded("Вес: %s / %s%s", format_mass(carried), format_mass(most), carried > most ? " · ПЕРЕГРУЗ" : "");
}
