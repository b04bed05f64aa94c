// The part of the wanderer that finds, sells, buys and wears things.
#include "Bench/Evening/wanderer.h"

#include <algorithm>
#include <cmath>

#include "Bench/Evening/habits.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/repair_model.h"
#include "Data/Models/reputation_model.h"
#include "Platform/Core/format.h"

double Wanderer::_has(std::string_view item) const {
    const auto found = _bag.find(item);
    return found == _bag.end() ? 0 : found->second;
}

void Wanderer::_take(const std::string& item, double count) {
    double& has = _bag[item];
    has = std::max(0.0, has + count);
    if (has < 0.05) {
        has = 0;
        // An empty canteen stays a canteen.
        if (count < 0 && item_catalog::peek(item).has("servings_max"))
            _bag[item_catalog::peek(item)["returns_item"].text()] += 1;
    }
    if (count > 0 && _gain(item_catalog::peek(item)) > habits::BETTER)
        _wear(item);
}

void Wanderer::_find(const std::string& item, double count) {
    double price = 0;
    for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items())
        price = std::max(price, std::floor(merchant_model::quoted_price(merchant["id"].view(), item, 0)));
    _income += price * count;
    _take(item, count);
}

void Wanderer::_take_all(const Value& things) {
    for (const Entry& thing : things.entries())
        _take(thing.key.text(), thing.value.real());
}

bool Wanderer::_wanted(const std::string& item) const {
    for (const Entry& quest : _profile["campaign"]["quests"].entries())
        if (!quest.value["done"].boolean() && campaign_model::current_stage(_profile, quest.name())["items"].has(item))
            return true;
    return false;
}

void Wanderer::_search(const std::string& site) {
    const Value container = geometry::container_sites(site.substr(0, site.find('/')))[site];
    if (container.is_null() || _searched[site] > _now)
        return;
    _pass(habits::SEARCH);
    _searched[site] = _now + habits::REFILLS;
    for (const Value& category : container["loot_categories"].items())
        for (const Value& row : game_data::parsed("loot.json")["categories"][category.view()].items())
            if (_random.chance(row["chance"].real()))
                _find(row["id"].text(), row["count"].real(1));
    for (const Entry& quest : _profile["campaign"]["quests"].entries()) {
        if (quest.value["done"].boolean())
            continue;
        const Value stage = campaign_model::current_stage(_profile, quest.name());
        for (const Entry& item : stage["search_plan"][site].entries())
            if (_has(item.name()) < stage["items"][item.name()].real())
                _take(item.key.text(), item.value.real());
    }
}

// All merchants of the place, one after the other, if it is worth it.
void Wanderer::_trade() {
    _mend();
    for (const Value& region : campaign_model::world()["maps"][_at.map]["regions"].items())
        if (region["well"].boolean()) {
            const double empty = _has("canteen");
            if (empty >= 1 && !_wanted("canteen"))
                _bag["canteen_clean"] += empty, _bag["canteen"] = 0, _pass(habits::WELL);
            if (const double part = std::ceil(_has("canteen_clean")); part > _has("canteen_clean"))
                _bag["canteen_clean"] = part, _pass(habits::WELL);
        }
    for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items()) {
        if (merchant["location_id"].view() != _at.map)
            continue;
        const std::string id = merchant["id"].text();
        const double before = _rubles;
        const double spent = _memories.spent.empty() ? 0 : _memories.spent["all"];
        _sell(id);
        _shop(id);
        if (_rubles == before && (_memories.spent.empty() || _memories.spent["all"] == spent))
            continue;
        const Spot stall = ways::of_person(id);
        _pass(ways::seconds(_at, stall) + habits::TRADE);
        _at = stall;
    }
}

// How many of a thing he never sells.
double Wanderer::_kept(const std::string& item) const {
    const Value& definition = item_catalog::peek(item);
    const std::string_view category = definition["category"].view();
    if (category == "ammo" || category == "medicine" || definition["quest_item"].boolean() || item == "matches" ||
        item == "camp_kit")
        return 1e9;
    for (const char* useful :
         {"consumable", "servings_max", "water_capacity", "detector", "fishing_rod", "tool", "blueprint_recipe"})
        if (definition.has(useful))
            return 1e9;
    for (const Entry& slot : _profile["equipment"].entries())
        if (slot.value["definition_id"].view() == item)
            return 1;
    // A handful of stuff for things that he makes himself.
    return definition["stack_limit"].whole() == 50 ? 4 : 0;
}

void Wanderer::_sell(const std::string& merchant) {
    double sum = 0;
    std::vector<std::pair<std::string, double>> sold;
    const int64_t rank = reputation_model::level(_profile, merchant);
    for (const auto& [item, count] : _bag) {
        const double spare = count < 1 ? 0 : std::floor(count - _kept(item));
        if (spare < 1)
            continue;
        const double price = std::floor(merchant_model::quoted_price(merchant, item, rank));
        if (price < 1 || _wanted(item))
            continue;
        sold.emplace_back(item, spare);
        sum += price * spare;
    }
    if (sum < 12)
        return;
    for (const auto& [item, count] : sold) {
        const double money = std::floor(merchant_model::quoted_price(merchant, item, rank)) * count;
        _bag[item] -= count;
        _rubles += money;
        _memories.earned[item_catalog::peek(item)["category"].text()] += money;
    }
}

bool Wanderer::_buy(const std::string& merchant, const std::string& item, const std::string& why) {
    const Value offer = merchant_model::offer(merchant, item);
    const double price = double(merchant_model::purchase_price(_profile, merchant, item));
    const std::string key = merchant + "/" + item;
    if (!offer["can_buy"].boolean() || price > _rubles || _bought_at[key] > _now ||
        item_catalog::peek(item)["required_level"].whole(1) > _profile["level"].whole())
        return false;
    _bought_at[key] = _now + offer["cooldown_seconds"].real();
    _rubles -= price;
    _memories.spent[why] += price;
    _memories.spent["all"] += price;
    if (why == "gear")
        _note(worded("bought %s for %.0f ₽", item_catalog::peek(item)["name"].text(item), price));
    _take(item, offer["pack"].real(1));
    return true;
}

// The cheapest that fills, until he carries so many.
void Wanderer::_buy_meals(const std::string& merchant, std::string_view need, double least, double wanted) {
    const auto fills = [&](std::string_view item) {
        const Value& effect = item_catalog::peek(item)["consumable"];
        return effect[need].real() >= least && effect["toxicity"].real() <= 5 && !effect.has("psyche");
    };
    double carried = 0;
    for (const auto& [item, count] : _bag)
        carried += fills(item) ? count : 0;
    std::string cheapest;
    double price = 1e9;
    for (const Value& offer : merchant_model::definition(merchant)["offers"].items())
        if (offer["can_buy"].boolean() && fills(offer["definition_id"].view()) && offer["buy_price"].real() < price) {
            price = offer["buy_price"].real();
            cheapest = offer["definition_id"].text();
        }
    while (!cheapest.empty() && carried < wanted && _buy(merchant, cheapest, "food"))
        carried++;
}

// Cartridges for the boss of a task, if this is the gun that kills it most cheaply.
double Wanderer::_for_boss(const Arm& arm) const {
    for (const Entry& quest : _profile["campaign"]["quests"].entries()) {
        const std::string boss = campaign_model::current_stage(_profile, quest.name())["boss"].text();
        if (boss.empty() || quest.value["done"].boolean() || _bosses.contains(boss))
            continue;
        const Arm* cheapest = nullptr;
        double least = 1e9;
        for (const Arm& other : _arms)
            if (const double rubles = fight::forecast(_profile, other, _enemy(boss)).rubles();
                !other.blade() && rubles < least) {
                least = rubles;
                cheapest = &other;
            }
        if (cheapest && cheapest->item == arm.item)
            return std::ceil(fight::forecast(_profile, arm, _enemy(boss)).cartridges * 1.3);
    }
    return 0;
}

void Wanderer::_shop(const std::string& merchant) {
    // Cartridges for what he shoots with.
    for (const Arm& arm : _arms) {
        if (arm.blade())
            continue;
        const double wanted = std::min(120.0, habits::CARTRIDGE_SECONDS / arm.interval / 4);
        const double most = std::max(wanted, _for_boss(arm));
        while (_has(arm.ammo) < most && _rubles > 60 && _buy(merchant, arm.ammo, "cartridges")) {
        }
    }
    while (_has("bandage") < habits::BANDAGES_CARRIED && _rubles > 60 && _buy(merchant, "bandage", "medicine")) {
    }
    while (_profile["level"].whole() >= 8 && _has("ai2") < 4 && _rubles > 900 && _buy(merchant, "ai2", "medicine")) {
    }
    while (_has("medkit_field") < 5 && _rubles > 6000 && _buy(merchant, "medkit_field", "medicine")) {
    }
    _buy_meals(merchant, "hunger", 15, 3);
    _buy_meals(merchant, "thirst", 25, _has("canteen_clean") > 0.5 ? 0 : 3);
    if (_has("canteen") + _has("canteen_clean") < 1)
        _buy(merchant, "canteen", "food");

    const Value offers = merchant_model::definition(merchant)["offers"];
    for (;;) {
        std::string best;
        double most = habits::BETTER;
        for (const Value& offer : offers.items()) {
            const std::string item = offer["definition_id"].text();
            const Value& definition = item_catalog::peek(item);
            if (!offer["can_buy"].boolean() || offer["buy_price"].real() > _rubles * habits::SPENDS ||
                definition["required_level"].whole(1) > _profile["level"].whole())
                continue;
            if (const double gain = _gain(definition); gain > most) {
                most = gain;
                best = item;
            }
        }
        if (best.empty() || !_buy(merchant, best, "gear"))
            return;
    }
}

// How much better this is than what he wears: 1 is the same, 0 nothing to wear.
double Wanderer::_gain(const Value& item) const {
    const Value slot = item["slots"][0];
    if (!slot.is_text() || item["required_level"].whole(1) > _profile["level"].whole() || slot == Value("grenade") ||
        slot == Value("transport") || slot == Value("device_1") || slot == Value("night_vision"))
        return 0;
    const Value& worn = item_catalog::definition_of(_profile["equipment"][slot.view()]);
    const auto worth = [&](const Value& definition) {
        if (definition.empty())
            return 0.5;
        if (!definition["damage"].empty()) {
            const Arm arm = fight::arm(definition["id"].view());
            // Against somebody of his level; what a shot costs counts, too.
            const Value enemy = Value::record({{"health", 60 + 14 * _profile["level"].real()}});
            return 100 / (arm.seconds(enemy) + arm.shots(enemy) * arm.price * 0.04);
        }
        double sum = 0.5;
        for (const Value& stat : definition["stats"].items())
            sum += stat["value"].real();
        return sum + definition["carry_bonus_g"].real() / 4000;
    };
    return worth(item) / worth(worn);
}

void Wanderer::_wear(const std::string& item) {
    const Value& definition = item_catalog::peek(item);
    const std::string slot = definition["slots"][0].text();
    _profile.set({"equipment", slot}, item_catalog::make_instance(item, "worn_" + slot));
    character_stats::refresh(_profile);
    _forecasts.clear();
    _arms.clear();
    for (const char* armed : {"primary_weapon", "secondary_weapon", "melee"})
        if (const Value worn = _profile["equipment"][armed]["definition_id"]; worn.is_text())
            _arms.push_back(fight::arm(worn.view()));
}

void Wanderer::_wear_out(double hits, double kilometres, double shots) {
    const Value worn = _profile["equipment"];
    for (const auto& [slot, item] : worn.entries()) {
        const std::string id = item["definition_id"].text();
        if (!item_catalog::durable(id))
            continue;
        const bool is_gun = !item_catalog::peek(id)["damage"].empty();
        const double uses = is_gun ? shots : hits + (slot == "feet" ? kilometres : 0);
        const double left = item["condition"].real(100) - uses * item_catalog::wear_rate(id);
        _profile.set({"equipment", slot.view(), "condition"}, std::max(1.0, left));
        _memories.coat_worn += slot == "chest" ? uses * item_catalog::wear_rate(id) : 0;
        _memories.ruined += item["condition"].real(100) > 1 && left <= 1;
    }
}

double Wanderer::_worst_condition() const {
    double worst = 100;
    for (const Entry& slot : _profile["equipment"].entries())
        worst = std::min(worst, slot.value["condition"].real(100));
    return worst;
}

// Whoever repairs there does it for money.
void Wanderer::_mend() {
    for (const Entry& mender : repair_model::rules()["providers"].entries()) {
        if (ways::of_person(mender.name()).map != _at.map || _worst_condition() > habits::SHABBY)
            continue;
        const Value worn = _profile["equipment"];
        for (const auto& [slot, item] : worn.entries()) {
            const double price = double(repair_model::quote(item));
            if (price <= 0 || price > _rubles)
                continue;
            _rubles -= price;
            _memories.spent["repairs"] += price;
            _memories.spent["all"] += price;
            _profile.set({"equipment", slot.view(), "condition"}, 100.0);
        }
        _pass(habits::TRADE);
    }
}

void Wanderer::_seek_mender() {
    Spot nearest;
    double least = habits::GIVES_UP;
    for (const Entry& mender : repair_model::rules()["providers"].entries())
        if (const Spot spot = ways::of_person(mender.name()); _away(spot) < least) {
            least = _away(spot);
            nearest = spot;
        }
    if (least < habits::GIVES_UP && _rubles > 200 && _reaches(nearest))
        _mend();
}
