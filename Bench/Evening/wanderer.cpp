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
#include "Data/Models/item_sources.h"
#include "Data/Models/rows.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/format.h"

namespace {

// The first evening, which the table looks at more closely.
constexpr double EARLY = 3 * 3600;
constexpr const char* MEDICINES[] = {"medkit_field", "ai2", "bandage"};

std::string clock(double seconds) {
    const auto minutes = static_cast<int64_t>(seconds / 60);
    return worded("%3d:%02d", minutes / 60, minutes % 60);
}

}

Wanderer::Wanderer(uint64_t seed) : _random(seed), _profile(starter_profile::make("c1", "Странник", 1.7e9)) {
    _profile.set({"reputation"}, Value::record({{"schema", 1}, {"npcs", Value::record()}}));
    for (const Value& item : _profile["inventory"].items())
        _bag[item["definition_id"].text()] += item["quantity"].real(1);
    _health = _profile["health"].real();
    _at = ways::of_map("razdolye");
    const Value starts_in = _profile["equipment"];
    for (const auto& [slot, item] : starts_in.entries())
        if (item.is_record()) {
            _wear(item["definition_id"].text());
            _profile.set({"equipment", slot.view(), "condition"}, item["condition"].real(100));
        }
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
    const size_t tasks = campaign_model::data()["quests"].size();
    while ((_profile["level"].whole() < level || _memories.tasks.size() < tasks) && _now < habits::GIVES_UP) {
        _rest();
        if (_worst_condition() < habits::RAGGED)
            _seek_mender();
        Plans plans;
        _plan_tasks(plans);
        const auto next = std::ranges::min_element(plans, {}, &Plan::seconds);
        // What is far away waits until he has nothing better to do on the spot.
        const bool works = next != plans.end() && next->seconds < 900;
        const double before = _now, had = _income;
        Memories::Stretch& stretch = _memories.stretches[size_t(std::min<int64_t>(2, _profile["level"].whole() / 10))];
        works ? next->act() : _hunt();
        Memories::Way& way = works ? stretch.tasks : stretch.hunting;
        way.seconds += _now - before;
        way.rubles += _income - had;
    }
}

void Wanderer::_note(const std::string& line) {
    _memories.diary.push_back(worded("%s  lvl %2d  %6.0f ₽  ", clock(_now), _profile["level"].whole(), _rubles) +
                              line);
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
    while (_hunger < 60 && consume(_hunger, "hunger")) {
    }
    while (_thirst < 60 && consume(_thirst, "thirst")) {
    }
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
        _wear_out(0, std::min(step, whole) * habits::SPEED * geometry::meters_per_pixel() / 1000, 0);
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
    const double seconds = ways::seconds(_at, spot);
    _pass(seconds);
    _wear_out(0, seconds * habits::SPEED * geometry::meters_per_pixel() / 1000, 0);
    _at = spot;
    _visits[_at.map] = _now;
}

bool Wanderer::_reaches(const Spot& spot) {
    _go(spot);
    return _at.map == spot.map;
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
        const double fired =
            std::min(_has(forecast.arm->ammo), std::ceil(forecast.cartridges * _random.real(0.85, 1.2)));
        _take(forecast.arm->ammo, -fired);
        _wear_out(0, 0, fired);
    }
    _wear_out(forecast.hits * luck, 0, 0);
    const double before = _now;
    _now += forecast.seconds * _random.real(0.85, 1.2);
    _health -= std::max(0.0, harm);
    if (_health <= 0)
        return _die(enemy["name"].text());
    _pass(0);
    _look_back(before);
    patrol.returns = _now + ecology_model::data()["respawn_seconds"].real();
    if (enemy["world_boss"].boolean()) {
        _memories.bosses[patrol.enemy] = {_profile["level"].whole(), forecast.seconds, forecast.rubles()};
        _note(worded("beat %s in %.1f minutes, %.0f ₽ in cartridges", enemy["name"].text(), forecast.seconds / 60,
                     forecast.rubles()));
    }
    _won(patrol, enemy);
}

void Wanderer::_won(const Patrol& patrol, const Value& enemy) {
    _learn(ecology_model::kill_xp(_profile["level"].whole(), enemy));
    for (const Value& row : ecology_model::data()["enemies"][patrol.enemy]["loot"].items())
        if (_random.chance(row["chance"].real()))
            _find(row["id"].text(), row["count"].real(1));
    _pass(habits::SEARCH);
    _bosses.insert(patrol.enemy);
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

bool Wanderer::_dares_guards(std::string_view site) const {
    return std::ranges::all_of(_patrols, [&](const Patrol& patrol) {
        return patrol.site != site || patrol.returns > _now || _dares(patrol.enemy);
    });
}

bool Wanderer::_beats_guards(std::string_view site) {
    const std::string map = _at.map;
    for (Patrol& patrol : _patrols)
        if (patrol.site == site && patrol.returns <= _now && _at.map == map) {
            _fight(patrol);
            _rest();
        }
    return _at.map == map;
}

void Wanderer::_hunt() {
    Patrol* best = nullptr;
    double most = 0;
    for (Patrol& patrol : _patrols) {
        const double wait = std::max(0.0, patrol.returns - _now);
        if (wait > 300 || _away(patrol.spot) > habits::GIVES_UP || _enemy(patrol.enemy)["world_boss"].boolean() ||
            !_dares(patrol.enemy))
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
    if (!_reaches(best->spot))
        return;
    _pass(std::max(0.0, best->returns - _now));
    _fight(*best);
    _search(best->site);
}

// Who dares nothing lacks cartridges, medicine or something better to wear.
void Wanderer::_go_shopping() {
    Spot nearest;
    double least = 1e8;
    for (const auto& [map, its] : campaign_model::world()["maps"].entries()) {
        const Spot spot = ways::of_map(map.view());
        const bool has_merchants =
            !rows::find(game_data::parsed("merchants.json")["merchants"], "location_id", map).is_null();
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
