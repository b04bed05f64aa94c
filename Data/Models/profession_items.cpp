// The part of `profession_model` about items: gems and upgrades, what dismantling yields, what materials cost.
#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/workshop_model.h"

namespace {

const Value& dismantling() {
    return profession_model::data()["dismantle"];
}

bool fits_any(const Value& definition, std::initializer_list<const char*> slots) {
    return std::ranges::any_of(slots, [&](const char* slot) { return definition["slots"].contains(slot); });
}

// What the item's steps at the benches add to what the target names: 0.06 for three steps of 2 %.
double upgraded(const Value& item, std::string_view target) {
    for (const Entry& bench : profession_model::data()["bench"].entries()) {
        const Value& upgrade = bench.value["upgrade"];
        if (upgrade["target"].view() == target)
            return upgrade["per_level"].real() * item[upgrade["field"].text("upgrade")].real();
    }
    return 0;
}

double facet_power(int64_t facets) {
    const Value& powers = profession_model::data()["bench"]["gemcutter"]["facet_power"];
    const auto most = static_cast<int64_t>(powers.size());
    return most == 0 ? 1 : powers[std::clamp<int64_t>(facets, 1, most) - 1].real(1);
}

void add(Value& stats, std::string_view stat, double value) {
    stats.set(stat, stats[stat].real() + value);
}

Value make_ways() {
    Value ways = Value::record();
    const auto way = [&](const Value& product, const Value& ingredients, int64_t count) {
        if (!product.view().empty())
            ways.add(Path{product.view()},
                     Value::record({{"ingredients", ingredients}, {"count", std::max<int64_t>(count, 1)}}));
    };
    for (const Value& recipe : profession_model::data()["recipes"].items()) {
        const int64_t count = recipe["count"].whole(1);
        for (const Value& variant : recipe["variants"].items())
            way(variant["product"], variant["ingredients"], count);
        if (recipe["variants"].empty())
            way(recipe["product"], recipe["ingredients"], count);
    }
    for (const Value& recipe : workshop_model::data()["recipes"].items())
        way(recipe["item_id"], recipe["ingredients"], 1);
    return ways;
}

// What the thriftiest way uses of an ingredient for one item; nothing when one way does without.
double least_used(const Value& ways, std::string_view ingredient) {
    double least = INFINITY;
    for (const Value& way : ways.items())
        least = std::min(least, way["ingredients"][ingredient].real() / way["count"].real());
    return least;
}

Value make_caps() {
    const double share = dismantling()["recipe_cap"].real();
    Value caps = Value::record();
    for (const auto& [product, its_ways] : profession_model::ways().entries()) {
        Value its = Value::record();
        for (const Value& way : its_ways.items())
            for (const Entry& ingredient : way["ingredients"].entries())
                its.set(ingredient.name(), share * least_used(its_ways, ingredient.name()));
        caps.set(product.view(), its);
    }
    return caps;
}

// What making an item costs when everything that merchants sell is bought. One set of prices, and what it led to.
class Costs {
public:
    Costs(const Value& buy_prices, const Value& sell_prices) : _buy(buy_prices), _sell(sell_prices) {}

    bool hold(const Value& buy_prices, const Value& sell_prices) const {
        return _edition == game_data::edition() && same(_buy, buy_prices) && same(_sell, sell_prices);
    }

    double of(std::string_view item_id) {
        if (!_known.has(item_id))
            _known.set(item_id, making(item_id));
        return _known[item_id].real();
    }

private:
    double material(std::string_view item_id) {
        if (_buy.has(item_id))
            return _buy[item_id].real();
        return _known.has(item_id) ? _known[item_id].real() : making(item_id);
    }

    double making(std::string_view item_id) {
        const bool in_a_circle = std::ranges::find(_chain, item_id) != _chain.end();
        if (in_a_circle || profession_model::ways()[item_id].empty())
            return _buy[item_id].real(_sell[item_id].real());
        _chain.push_back(item_id);
        double cheapest = INFINITY;
        for (const Value& way : profession_model::ways()[item_id].items()) {
            double cost = 0;
            for (const Entry& ingredient : way["ingredients"].entries())
                cost += material(ingredient.name()) * ingredient.value.real();
            cheapest = std::min(cheapest, cost / way["count"].real());
        }
        _chain.pop_back();
        return cheapest;
    }

    Value _buy;
    Value _sell;
    int _edition = game_data::edition();
    Value _known = Value::record();
    // The items whose materials are being added up.
    std::vector<std::string_view> _chain;
};

}

const Value& profession_model::ways() {
    static game_data::Prepared<Value> prepared(make_ways);
    return prepared.get();
}

int64_t profession_model::sockets(const Value& definition) {
    if (definition["slots"].empty() || fits_any(definition, {"transport", "device_1", "night_vision", "grenade"}))
        return 0;
    return data()["sockets"][definition["rarity"].text("common")].whole();
}

bool profession_model::weapon(const Value& definition) {
    return fits_any(definition, {"primary_weapon", "secondary_weapon", "melee"});
}

Value profession_model::cell_stats(const Value& item, std::string_view kind) {
    const Value& definition = item_catalog::definition_of(item);
    Value stats = Value::record();
    const double power = item["cell_power"].real(1) * (1 + upgraded(item, "socketed"));
    int64_t place = 0;
    for (const Value& cell : item["cells"].items()) {
        const double factor = power * facet_power(item["cell_facets"][place++].whole(1));
        for (const Entry& stat : item_catalog::peek(cell.view())["cell"][kind].entries())
            add(stats, stat.name(), stat.value.real() * factor);
    }
    if (kind == "weapon" && weapon(definition) && upgraded(item, "weapon") > 0)
        add(stats, "damage", upgraded(item, "weapon"));
    if (kind == "armor" && !weapon(definition) && upgraded(item, "clothing") > 0)
        for (const Value& stat : definition["stats"].items())
            add(stats, stat["stat"].text(), stat["value"].real() * upgraded(item, "clothing"));
    return stats;
}

double profession_model::wear_saved(const Value& item) {
    return upgraded(item, "durable");
}

Value profession_model::dismantle_category(const Value& definition) {
    const Value& slots = definition["slots"];
    const auto worn_there = [&](const Value& slot) { return slots.contains(slot); };
    const auto set = [&](const Value& flag) { return definition[flag.view()].boolean(); };
    if (slots.empty() || definition["rarity"].view() == "legendary" ||
        std::ranges::any_of(dismantling()["blocked_slots"].items(), worn_there) ||
        std::ranges::any_of(dismantling()["blocked_flags"].items(), set))
        return {};
    for (const Value& category : dismantling()["categories"].items())
        if (std::ranges::any_of(category["slots"].items(), worn_there))
            return category;
    return {};
}

Value profession_model::dismantle_parts(const Value& profile, const Value& item) {
    const Value& definition = item_catalog::definition_of(item);
    const Value category = dismantle_category(definition);
    const Value& condition = dismantling()["condition"];
    const double scale = dismantling()["rarity"][definition["rarity"].text("common")].real(1) *
                         (condition[0].real() + condition[1].real() * item["condition"].real(100) / 100) *
                         (1 + bonus(profile, category["profession"].text(), "dismantle_yield"));
    const double level = definition["required_level"].real(1);
    const Value caps = recipe_caps(item["definition_id"].view());
    Value parts = Value::record();
    for (const auto& [part, amounts] : category["parts"].entries()) {
        double amount = (amounts[0].real() + amounts[1].real() * level) * scale;
        if (!caps.is_null())
            amount = std::min(amount, caps[part.view()].real());
        if (amount > 0)
            parts.set(part.view(), amount);
    }
    return parts;
}

double profession_model::salvage_chance(const Value& profile, std::string_view item_id) {
    const std::string profession = dismantle_category(item_catalog::peek(item_id))["profession"].text();
    const Value& find = dismantling()["salvage"][profession];
    const Value caps = recipe_caps(item_id);
    if (!find.is_text() || (!caps.is_null() && caps[find.view()].real() <= 0))
        return 0;
    return bonus(profile, profession, "salvage");
}

bool profession_model::salvageable(const Value& profile, const Value& item) {
    return !dismantle_parts(profile, item).empty() || salvage_chance(profile, item["definition_id"].view()) > 0;
}

bool profession_model::dismantle_free(const Value& profile) {
    return !active(profile, dismantling()["free_profession"].view()).is_null();
}

double profession_model::material_cost(std::string_view item_id, const Value& buy_prices, const Value& sell_prices) {
    static std::optional<Costs> costs;
    if (!costs || !costs->hold(buy_prices, sell_prices))
        costs.emplace(buy_prices, sell_prices);
    return costs->of(item_id);
}

Value profession_model::recipe_caps(std::string_view item_id) {
    static game_data::Prepared<Value> prepared(make_caps);
    return prepared.get()[item_id];
}
