#include "Bench/Evening/wanderer.h"

#include <algorithm>
#include <cmath>

#include "Bench/Evening/habits.h"
#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Definitions/item_sources.h"

namespace {

// The first evening, which the table looks at more closely.
constexpr double EARLY = 3 * 3600;
constexpr const char* MEDICINES[] = {"medkit_field", "ai2", "bandage"};

std::string name_of(std::string_view item) {
    return item_catalog::peek(item)["name"].text(item);
}

std::string clock(double seconds) {
    const auto minutes = static_cast<int64_t>(seconds / 60);
    return format("%3d:%02d", minutes / 60, minutes % 60);
}

}

Wanderer::Wanderer(uint64_t seed) : _random(seed), _profile(starter_profile::make("c1", "Странник", 1.7e9)) {
    _profile.set({"reputation"}, Value::record({{"schema", 1}, {"npcs", Value::record()}}));
    for (const Value& item : _profile["inventory"].items())
        _bag[item["definition_id"].text()] += item["quantity"].real(1);
    _health = _profile["health"].real();
    _at = ways::of_map("razdolye");
    for (const Entry& slot : _profile["equipment"].entries())
        if (!slot.value["definition_id"].view().empty())
            _wear(slot.value["definition_id"].text());
    for (const auto& [map, scene] : game_data::parsed("local_scenes.json")["maps"].entries())
        for (const Entry& room : scene["rooms"].entries())
            for (const Value& patrol : room.value["patrols"].items()) {
                const std::string site = map.text() + "/" + patrol["site"].text();
                Spot spot = ways::of_site(site);
                if (room.name() == "yard")
                    spot = {map.text(), {patrol["home"][0].real(), patrol["home"][1].real()}};
                _patrols.push_back({map.text(), site, patrol["enemy"].text(), spot});
            }
    for (const Value& region : campaign_model::world()["maps"]["world"]["regions"].items())
        if (region.has("enemy_id")) {
            const std::string site = "world/" + region["id"].text();
            _patrols.push_back({"world", site, region["enemy_id"].text(), ways::of_site(site)});
        }
}

void Wanderer::play(int64_t level) {
    while (_profile["level"].whole() < level && _now < habits::GIVES_UP) {
        _rest();
        Plans plans;
        _plan_tasks(plans);
        const auto next = std::ranges::min_element(plans, {}, &Plan::seconds);
        // What is far away waits until he has nothing better to do on the spot.
        if (next != plans.end() && next->seconds < 900)
            next->act();
        else
            _hunt();
    }
}

void Wanderer::_note(const std::string& line) {
    _memories.diary.push_back(format("%s  lvl %2d  %6.0f ₽  ", clock(_now), _profile["level"].whole(), _rubles) + line);
}

void Wanderer::_pass(double seconds) {
    const double before = _now;
    _now += seconds;
    const Value& needs = survival_model::definitions();
    _hunger = std::max(0.0, _hunger - seconds / needs["hunger_seconds_per_point"].real());
    _thirst = std::max(0.0, _thirst - seconds / needs["thirst_seconds_per_point"].real());
    const double most = _profile["stats"]["health"].real();
    if (_hunger > 50 && _thirst > 50) {
        const double pace = needs["health_regeneration_seconds_per_point"].real() /
                            std::max(1.0, most * needs["health_regeneration_percent"].real() / 100);
        _health = std::min(most, _health + seconds / pace);
    }
    _look_back(before);
    _eat_and_drink();
}

void Wanderer::_look_back(double before) {
    for (double hour = std::floor(before / 3600) + 1; hour * 3600 <= _now; hour++)
        _memories.hours.push_back({hour, _profile["level"].whole(), _rubles, _memories.tasks.size()});
    if (before >= EARLY)
        return;
    double income = 1;
    for (const auto& [what, amount] : _memories.earned)
        income += amount;
    _memories.cartridges_share = _memories.spent["cartridges"] / income;
}

void Wanderer::_eat_and_drink() {
    const auto consume = [&](double& need, std::string_view key) {
        std::string best;
        double cheapest = 1e9;
        for (const auto& [item, count] : _bag) {
            const Value& definition = item_catalog::peek(item);
            const double fills = definition["consumable"][key].real();
            if (count < 1 || fills < 5 || definition["consumable"]["toxicity"].real() > 5 || _wanted(item))
                continue;
            if (const double cost = definition["mass_g"].real(100) / fills; cost < cheapest) {
                cheapest = cost;
                best = item;
            }
        }
        if (best.empty())
            return false;
        const Value& definition = item_catalog::peek(best);
        need = std::min(100.0, need + definition["consumable"][key].real());
        // A canteen is five gulps.
        _take(best, definition.has("servings_max") ? -0.2 : -1);
        if (!definition.has("servings_max") && definition.has("returns_item"))
            _take(definition["returns_item"].text(), 1);
        return true;
    };
    while (_hunger < 60 && consume(_hunger, "hunger")) {}
    while (_thirst < 60 && consume(_thirst, "thirst")) {}
}

void Wanderer::_rest() {
    const double most = _profile["stats"]["health"].real();
    while (_health < most * habits::WAITS && _has("bandage") > 2) {
        _take("bandage", -1);
        _health = std::min(most, _health + item_catalog::peek("bandage")["consumable"]["health"].real());
        _pass(3);
    }
    if (_health >= most * habits::WAITS)
        return;
    const double start = _now;
    // Whoever has nothing to eat doesn't heal, and goes on as he is.
    while (_health < most * habits::RESTED && _hunger > 50 && _thirst > 50)
        _pass(10);
    if (_now < EARLY)
        _memories.waited_early += _now - start;
}

// --- Ways

bool Wanderer::_open(const std::string& map) const {
    return item_sources::entry_level(map) <= _profile["level"].whole();
}

double Wanderer::_away(const Spot& spot) const {
    const std::vector<std::string>& route = ways::between(_at.map, spot.map);
    if (route.empty() || !std::ranges::all_of(route, [&](const std::string& map) { return _open(map); }))
        return 1e9;
    return ways::seconds(_at, spot);
}

void Wanderer::_go(const Spot& spot) {
    const std::vector<std::string> route = ways::between(_at.map, spot.map);
    for (size_t i = 0; i + 1 < route.size(); i++) {
        const double whole = ways::seconds(_at, spot);
        const Spot next = ways::of_map(route[i + 1]);
        const double step = std::max(5.0, whole - ways::seconds(next, spot));
        _pass(std::min(step, whole));
        _at = next;
        const bool road = _at.map.starts_with("zone_");
        if (!road) {
            if (!_visits.contains(_at.map))
                _pass(habits::LOOKS_AROUND);
            _visits[_at.map] = _now;
            if (campaign_model::world()["maps"][_at.map]["peaceful"].boolean())
                _trade();
        }
        // Whoever stands on the road is in the way, unless he is worth no cartridge any more.
        if (road)
            for (Patrol& patrol : _patrols)
                if (patrol.map == _at.map && patrol.returns <= _now && _worth(patrol.enemy) && _dares(patrol.enemy)) {
                    _fight(patrol);
                    _rest();
                    if (_at.map != route[i + 1])
                        return;
                }
    }
    _pass(ways::seconds(_at, spot));
    _at = spot;
    _visits[_at.map] = _now;
}

// --- Fights

const Value& Wanderer::_enemy(const std::string& id) const {
    return adventure_model::rules()["enemies"][id];
}

// The blade will do for what hardly bites; otherwise he shoots, as long as he has cartridges.
Forecast Wanderer::_forecast(const std::string& enemy) const {
    auto known = _forecasts.find(enemy);
    if (known == _forecasts.end()) {
        std::vector<Forecast> all;
        for (const Arm& arm : _arms)
            // A blade doesn't reach what flies, and nobody goes near a boss with one.
            if (!arm.blade() || (enemy != "fpv_drone" && !_enemy(enemy)["world_boss"].boolean()))
                all.push_back(fight::forecast(_profile, arm, _enemy(enemy)));
        known = _forecasts.emplace(enemy, all).first;
    }
    Forecast best;
    double least = 1e18;
    for (const Forecast& forecast : known->second) {
        if (!forecast.arm->blade() && _has(forecast.arm->ammo) < forecast.cartridges * 1.1)
            continue;
        const double scratch = forecast.harm / _profile["stats"]["health"].real();
        const double cost = forecast.arm->blade() && scratch < habits::SCRATCH
                                ? 0
                                : forecast.rubles() + forecast.harm * habits::HEALTH_PRICE;
        if (cost < least) {
            least = cost;
            best = forecast;
        }
    }
    return best;
}

double Wanderer::_heals(std::string_view medicine) const {
    const Value& effect = item_catalog::peek(medicine)["consumable"];
    return effect["health"].real() + effect["health_percent"].real() / 100 * _profile["stats"]["health"].real();
}

bool Wanderer::_dares(const std::string& enemy) const {
    const Forecast forecast = _forecast(enemy);
    // Medicine goes down once in half a minute, the strongest first.
    double doses = std::floor(forecast.seconds / 30), healed = 0;
    for (const char* medicine : MEDICINES) {
        const double taken = std::min(doses, std::floor(_has(medicine)));
        healed += taken * _heals(medicine);
        doses -= taken;
    }
    return forecast.arm && forecast.harm - healed < _health * habits::DARES;
}

bool Wanderer::_worth(const std::string& enemy) const {
    const int64_t level = _profile["level"].whole();
    return ecology_model::kill_xp(level, _enemy(enemy)) * habits::KILLS_WORTH > adventure_model::xp_required(level);
}

void Wanderer::_fight(Patrol& patrol) {
    const Value enemy = _enemy(patrol.enemy);
    const Forecast forecast = _forecast(patrol.enemy);
    if (!forecast.arm)
        return;
    const double luck = _random.real(0.6, 1.5);
    double harm = forecast.harm * luck;
    double doses = std::floor(forecast.seconds / 30);
    for (const char* medicine : MEDICINES)
        while (doses >= 1 && harm > _health * 0.7 && _has(medicine) >= 1) {
            harm -= _heals(medicine);
            _take(medicine, -1);
            doses--;
        }
    if (!forecast.arm->blade()) {
        const double fired = std::min(_has(forecast.arm->ammo), std::ceil(forecast.cartridges * _random.real(0.85, 1.2)));
        _take(forecast.arm->ammo, -fired);
    }
    const double before = _now;
    _now += forecast.seconds * _random.real(0.85, 1.2);
    _health -= std::max(0.0, harm);
    if (_health <= 0)
        return _die(enemy["name"].text());
    _pass(0);
    _look_back(before);
    patrol.returns = _now + ecology_model::data()["respawn_seconds"].real();
    if (enemy["world_boss"].boolean())
        _note(format("beat %s in %.1f minutes, %.0f ₽ in cartridges", enemy["name"].text(), forecast.seconds / 60,
                     forecast.rubles()));
    _won(patrol, enemy);
}

void Wanderer::_won(const Patrol& patrol, const Value& enemy) {
    _learn(ecology_model::kill_xp(_profile["level"].whole(), enemy));
    for (const Value& row : ecology_model::data()["enemies"][patrol.enemy]["loot"].items())
        if (_random.chance(row["chance"].real()))
            _take(row["id"].text(), row["count"].real(1));
    _pass(habits::SEARCH);
    _bosses[patrol.enemy] = true;
    for (const auto& [id, record] : _profile["campaign"]["quests"].entries()) {
        if (record["done"].boolean())
            continue;
        for (const Value& target : campaign_model::current_stage(_profile, id.view())["kills"].items())
            if (target["enemy"].view() == patrol.enemy && target["site"].view() == patrol.site) {
                const std::string key = campaign_model::kill_key(record["stage"].whole(), target);
                _profile.set({"campaign", "quests", id.view(), "kills", key}, record["kills"][key].whole() + 1);
            }
    }
}

void Wanderer::_die(const std::string& by) {
    _memories.deaths.push_back(_now);
    _note("died by " + by);
    _at = ways::of_map("razdolye");
    _health = _profile["stats"]["health"].real() / 2;
    _pass(60);
}

void Wanderer::_learn(int64_t xp) {
    _xp += xp;
    int64_t level = _profile["level"].whole();
    while (_xp >= adventure_model::xp_required(level)) {
        _xp -= adventure_model::xp_required(level++);
        _memories.levels[level] = _now;
    }
    if (level == _profile["level"].whole())
        return;
    _profile.set("level", level);
    character_stats::refresh(_profile);
    _forecasts.clear();
    _note("reached the level");
}

void Wanderer::_hunt() {
    Patrol* best = nullptr;
    double most = 0;
    for (Patrol& patrol : _patrols) {
        const double wait = std::max(0.0, patrol.returns - _now);
        if (wait > 300 || _enemy(patrol.enemy)["world_boss"].boolean() || !_dares(patrol.enemy))
            continue;
        const Forecast forecast = _forecast(patrol.enemy);
        const double healing = forecast.harm / _profile["stats"]["health"].real() * 600 * 0.5;
        const double seconds = std::max(wait, _away(patrol.spot)) + forecast.seconds + healing + 5;
        const double gain = double(ecology_model::kill_xp(_profile["level"].whole(), _enemy(patrol.enemy))) / seconds;
        if (gain > most) {
            most = gain;
            best = &patrol;
        }
    }
    if (!best)
        return _go_shopping();
    _go(best->spot);
    if (_at.map != best->spot.map)
        return;
    if (best->returns > _now)
        _pass(best->returns - _now);
    if (getenv("HUNT")) _note("hunts " + best->enemy + " at " + best->site);
    _fight(*best);
    _search(best->site);
}

// Who dares nothing lacks cartridges, medicine or something better to wear.
void Wanderer::_go_shopping() {
    Spot nearest;
    double least = 1e8;
    for (const auto& [map, its] : campaign_model::world()["maps"].entries()) {
        const Spot spot = ways::of_map(map.view());
        const bool has_merchants = !rows::find(game_data::parsed("merchants.json")["merchants"], "location_id", map).is_null();
        if (const double away = _away(spot); has_merchants && away < least) {
            least = away;
            nearest = spot;
        }
    }
    if (nearest.map == _at.map || nearest.map.empty())
        _trade();
    else
        _go(nearest);
    _pass(60);
}

// --- Things and money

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
                _take(row["id"].text(), row["count"].real(1));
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

void Wanderer::_sell(const std::string& merchant) {
    double sum = 0;
    std::vector<std::pair<std::string, double>> sold;
    const int64_t rank = reputation_model::level(_profile, merchant);
    for (const auto& [item, count] : _bag) {
        const Value& definition = item_catalog::peek(item);
        const std::string_view category = definition["category"].view();
        const bool worn = std::ranges::any_of(_profile["equipment"].entries(),
                                              [&](const Entry& slot) { return slot.value["definition_id"].view() == item; });
        const bool useful = definition.has("consumable") || category == "ammo" || category == "medicine" ||
                            definition.has("servings_max") || definition.has("water_capacity") || item == "matches" ||
                            definition.has("detector") || definition.has("fishing_rod") || item == "camp_kit" || item.starts_with("blueprint_") || definition["quest_item"].boolean();
        double spare = count - (worn ? 1 : 0);
        if (useful || _wanted(item) || definition["tool"].is_record())
            continue;
        // A handful of stuff for things that he makes himself.
        if (definition["stack_limit"].whole() == 50)
            spare -= 4;
        if (spare < 1)
            continue;
        const double price = std::floor(merchant_model::quoted_price(merchant, item, rank));
        if (price < 1)
            continue;
        // The best buyer in the place gets it.
        sold.emplace_back(item, std::floor(spare));
        sum += price * std::floor(spare);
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
        _note(format("bought %s for %.0f ₽", name_of(item), price));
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
        while (_has(arm.ammo) < most && _rubles > 60 && _buy(merchant, arm.ammo, "cartridges")) {}
    }
    while (_has("bandage") < habits::BANDAGES_CARRIED && _rubles > 60 && _buy(merchant, "bandage", "medicine")) {}
    while (_profile["level"].whole() >= 8 && _has("ai2") < 4 && _rubles > 900 && _buy(merchant, "ai2", "medicine")) {}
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

// --- Tasks

// Seconds that he walks farther for what has waited long.
double Wanderer::_overdue(const Value& quest) const {
    return habits::OVERDUE * double(_profile["level"].whole() - quest["level"].whole());
}

void Wanderer::_plan_tasks(Plans& plans) {
    for (const Value& quest : campaign_model::data()["quests"].items()) {
        const std::string id = quest["id"].text();
        const std::string state = campaign_model::state(_profile, id);
        if (state == "available") {
            const Spot giver = ways::of_person(quest["npc"].view());
            plans.push_back({_away(giver) + habits::TALK - _overdue(quest), [this, id, giver] {
                                 _go(giver);
                                 if (_at.map != giver.map)
                                     return;
                                 _pass(habits::TALK);
                                 _profile.set({"campaign", "quests", id},
                                              Value::record({{"stage", 0}, {"accepted_at", _now}, {"done", false}}));
                                 for (const Entry& given : campaign_model::quest(id)["stages"][0]["gives"].entries())
                                     _take(given.key.text(), given.value.real());
                             }});
        }
        if (state == "active") {
            const size_t before = plans.size();
            _plan_stage(plans, quest, campaign_model::current_stage(_profile, id));
            for (size_t i = before; i < plans.size(); i++)
                plans[i].seconds -= _overdue(quest);
        }
    }
}

void Wanderer::_plan_stage(Plans& plans, const Value& quest, const Value& stage) {
    const size_t before = plans.size();
    bool lacking = false;
    for (const auto& [item, count] : stage["items"].entries())
        if (const double missing = count.real() - std::floor(_has(item.view()) + 0.01); missing > 0) {
            lacking = true;
            bool hidden = false;
            for (const Entry& site : stage["search_plan"].entries())
                if (site.value.has(item.view())) {
                    hidden = true;
                    if (_searched[site.key.text()] > _now)
                        continue;
                    const std::string where = site.key.text();
                    const Spot spot = ways::of_site(where);
                    bool guarded = false;
                    for (const Patrol& patrol : _patrols)
                        guarded |= patrol.site == where && patrol.returns <= _now && !_dares(patrol.enemy);
                    if (!guarded)
                        plans.push_back({_away(spot) + habits::SEARCH, [this, where, spot] {
                                             _go(spot);
                                             for (Patrol& patrol : _patrols)
                                                 if (patrol.site == where && patrol.returns <= _now)
                                                     _fight(patrol), _rest();
                                             if (_at.map == spot.map)
                                                 _search(where);
                                         }});
                }
            if (!hidden)
                if (const std::optional<Plan> plan = _plan_item(item.text(), missing))
                    plans.push_back(*plan);
        }
    const std::string id = quest["id"].text();
    _plan_kills(plans, stage, id);
    _plan_towers(plans, stage);
    for (const Value& place : stage["visits"].items())
        if (_visits[place.text()] < _profile["campaign"]["quests"][id]["accepted_at"].real()) {
            const Spot spot = game_data::parsed("local_scenes.json")["maps"].has(place.view())
                                  ? ways::of_map(place.view())
                                  : ways::of_site("world/" + place.text());
            const std::string name = place.text();
            plans.push_back({_away(spot), [this, spot, name] {
                                 _go(spot);
                                 if (_at.map == spot.map)
                                     _visits[name] = _now;
                             }});
        }
    if (const std::string boss = stage["boss"].text(); !boss.empty() && !_bosses[boss]) {
        lacking = true;
        for (Patrol& patrol : _patrols)
            if (patrol.enemy == boss && patrol.returns <= _now && _dares(boss))
                plans.push_back({_away(patrol.spot), [this, &patrol] {
                                     _go(patrol.spot);
                                     if (_at.map == patrol.spot.map)
                                         _fight(patrol);
                                 }});
    }
    if (plans.size() > before || lacking)
        return;
    const Spot teller = ways::of_person(stage["npc"].view());
    plans.push_back({(_away(teller) + habits::TALK) * 0.7, [this, quest, stage, teller] {
                         _go(teller);
                         if (_at.map == teller.map)
                             _report(quest, stage);
                     }});
}

std::optional<Wanderer::Plan> Wanderer::_plan_item(const std::string& item, double count, int depth) {
    std::optional<Plan> best;
    const auto offer = [&](double seconds, std::function<void()> act) {
        if (seconds < 1e8 && (!best || seconds < best->seconds))
            best = Plan{seconds, std::move(act)};
    };
    using Way = ItemSource::Way;
    for (const ItemSource& source : item_sources::of(item)) {
        if (source.level > _profile["level"].whole())
            continue;
        if (source.way == Way::bought) {
            const double price = double(merchant_model::purchase_price(_profile, source.where, item)) *
                                 std::ceil(count / source.count);
            const Spot stall = ways::of_person(source.where);
            if (price <= _rubles)
                offer(_away(stall) + habits::TRADE + price / 4, [this, stall, source, count] {
                    _go(stall);
                    _pass(habits::TRADE);
                    for (double left = count; left > 0; left -= source.count)
                        _buy(source.where, source.item, "tasks");
                });
        }
        if (source.way == Way::found && !source.where.starts_with("world/") && !(_searched[source.where] > _now)) {
            const Spot spot = ways::of_site(source.where);
            offer((_away(spot) + habits::SEARCH) / std::clamp(source.count / count, 0.02, 1.0), [this, spot, source] {
                _go(spot);
                if (_at.map == spot.map)
                    _search(source.where);
            });
        }
        if (source.way == Way::taken)
            for (Patrol& patrol : _patrols)
                if (source.where == patrol.site + "/" + patrol.enemy && patrol.returns <= _now &&
                    !_enemy(patrol.enemy)["world_boss"].boolean() && _dares(patrol.enemy))
                    offer((_away(patrol.spot) + _forecast(patrol.enemy).seconds) / std::clamp(source.count / count, 0.02, 1.0),
                          [this, &patrol] {
                              _go(patrol.spot);
                              if (_at.map == patrol.spot.map && patrol.returns <= _now)
                                  _fight(patrol);
                          });
        if (source.way == Way::made || source.way == Way::cooked || source.way == Way::filled ||
            source.way == Way::caught || source.way == Way::reaped) {
            std::optional<Plan> need;
            for (const auto& [part, each] : source.needs)
                if (const double missing = std::max(1.0, each * std::ceil(count / source.count)) - _has(part);
                    missing > 0.01 && !need && depth < 3) {
                    need = _plan_item(part, missing, depth + 1);
                    if (!need)
                        need = Plan{1e9, {}};
                }
            if (need) {
                if (need->act)
                    offer(need->seconds * 1.3 + 30, need->act);
                continue;
            }
            const Spot place = source.way == Way::filled   ? ways::of_map(source.where.substr(0, source.where.find('/')))
                               : source.way == Way::caught ? ways::of_map(source.where)
                                                           : _at;
            const double each = source.way == Way::caught   ? habits::FISH
                                : source.way == Way::reaped ? habits::ANOMALY
                                : source.way == Way::filled ? habits::WELL
                                                            : habits::ROAST;
            offer(_away(place) + each * std::ceil(count / source.count), [this, place, each, source] {
                _go(place);
                _pass(each);
                for (const auto& [part, used] : source.needs)
                    _take(part, -used);
                _take(source.item, source.count);
            });
        }
    }
    return best;
}

void Wanderer::_plan_kills(Plans& plans, const Value& stage, const std::string& quest) {
    for (const Value& target : stage["kills"].items()) {
        if (campaign_model::kill_count(_profile, quest, target) >= target["count"].whole())
            continue;
        bool possible = false;
        for (Patrol& patrol : _patrols)
            if (patrol.enemy == target["enemy"].view() && patrol.site == target["site"].view() && _dares(patrol.enemy)) {
                possible = true;
                const double wait = std::max(0.0, patrol.returns - _now);
                plans.push_back({std::max(wait, _away(patrol.spot)), [this, &patrol] {
                                     _go(patrol.spot);
                                     if (_at.map != patrol.spot.map)
                                         return;
                                     _pass(std::max(0.0, patrol.returns - _now));
                                     _fight(patrol);
                                 }});
            }
        if (!possible)
            plans.push_back({1e9, {}});
    }
}

void Wanderer::_plan_towers(Plans& plans, const Value& stage) {
    const Value towers = game_data::parsed("radio.json")["towers"];
    for (const Value& tower : towers.items()) {
        const std::string id = tower["id"].text();
        if (!stage.has("radio_repairs") || !stage["radio_towers"].contains(tower["id"]) || _towers[id])
            continue;
        const std::string site = tower["location_id"].text() + "/relay";
        const Spot spot = ways::of_site(site);
        const bool dares = std::ranges::all_of(
            _patrols, [&](const Patrol& p) { return p.site != site || p.returns > _now || _dares(p.enemy); });
        plans.push_back({dares ? _away(spot) : 1e9, [this, site, spot, id] {
                             _go(spot);
                             for (Patrol& patrol : _patrols)
                                 if (patrol.site == site && patrol.returns <= _now && _at.map == spot.map)
                                     _fight(patrol), _rest();
                             if (_at.map != spot.map)
                                 return;
                             _pass(game_data::parsed("radio.json")["repair_seconds"].real());
                             _towers[id] = true;
                         }});
    }
}

void Wanderer::_report(const Value& quest, const Value& stage) {
    _pass(habits::TALK);
    const std::string id = quest["id"].text();
    for (const auto& [item, count] : stage["items"].entries())
        _take(item.text(), -count.real());
    const int64_t now = _profile["campaign"]["quests"][id]["stage"].whole();
    int64_t next = stage["next"].whole(now + 1);
    std::string ending = stage["ending"].text();
    for (const Value& option : stage["talk"]["options"].items())
        if (option["default"].boolean()) {
            next = option["effects"]["stage"].whole(next);
            ending = option["effects"]["ending"].text(ending);
        }
    if (!ending.empty())
        _profile.set({"campaign", "quests", id, "ending"}, ending);
    if (!stage["end"].boolean() && next < int64_t(quest["stages"].size())) {
        _profile.set({"campaign", "quests", id, "stage"}, next);
        for (const Entry& given : quest["stages"][next]["gives"].entries())
            _take(given.key.text(), given.value.real());
        return;
    }
    _profile.set({"campaign", "quests", id, "done"}, true);
    _profile.set({"reputation", "npcs", quest["npc"].view(), "met"}, true);
    const Value end = quest["endings"][_profile["campaign"]["quests"][id]["ending"].text()];
    const double rubles = end["rubles"].real(quest["rubles"].real());
    _rubles += rubles;
    _memories.earned["tasks"] += rubles;
    _memories.tasks.push_back(_now);
    _note(format("did «%s» (level %d) for %.0f ₽", quest["name"].text(), quest["level"].whole(), rubles));
    const Value rewards = end.has("rewards") ? end["rewards"] : quest["rewards"];
    for (const Entry& reward : rewards.entries())
        _take(reward.key.text(), reward.value.real());
    _learn(quest["xp"].whole());
}
