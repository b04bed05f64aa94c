#include "Bench/Evening/fight.h"

#include <algorithm>
#include <cmath>

#include "Bench/Evening/habits.h"
#include "Data/Models/adventure_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"

namespace {

double price_of(std::string_view ammo) {
    double least = 1000;
    for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items())
        for (const Value& offer : merchant["offers"].items())
            if (offer["definition_id"].view() == ammo && offer["can_buy"].boolean())
                least = std::min(least, offer["buy_price"].real() / offer["pack"].real(1));
    return least;
}

// What one of its hits takes, as the client's own rule tells it.
double incoming(const Value& profile, const Value& enemy) {
    Value facing = Value::record({{"level", profile["level"]}, {"stats", profile["stats"]}});
    facing.set({"adventure", "encounter"}, Value::record({{"enemy_spec", enemy}, {"site", ""}}));
    return double(adventure_model::incoming(facing));
}

const Value& habits_of(const Value& enemy) {
    const Value& behaviors = game_data::parsed("enemy_behaviors.json");
    return behaviors["archetypes"][behaviors["enemies"][enemy["id"].view()].view()];
}

// What its weak moments add to all that hits it, between its attacks and after a row of them.
double opened(const Value& enemy) {
    const Value& its = habits_of(enemy);
    if (its["open"].real(1) == 1)
        return 1;
    double windup = 0;
    for (const Value& each : its["windups"].items())
        windup += each.real() / static_cast<double>(its["windups"].size());
    const double row = its["row"].real(1), rests = (row - 1) * its["pause"][0].real() + its["rest"].real();
    return 1 + (its["open"].real() - 1) * rests / (rests + row * windup);
}

}

double Arm::shots(const Value& enemy) const {
    const double resisted = enemy["resistances"][type].real() / 100;
    const double needed = std::ceil(enemy["health"].real() / std::max(1.0, damage * (1 - resisted) * opened(enemy)));
    return needed / (blade()                         ? habits::BLOWS_HIT
                     : enemy["world_boss"].boolean() ? habits::BOSS_SHOTS_HIT
                                                     : habits::SHOTS_HIT);
}

double Arm::seconds(const Value& enemy) const {
    const double fired = shots(enemy);
    return fired * interval + (capacity > 0 ? std::floor(fired / capacity) * reload : 0);
}

Arm fight::arm(std::string_view item) {
    const Value rule = field_loadout::weapon_definition(item);
    const Value& definition = item_catalog::peek(item);
    const Value hit = definition["damage"][0];
    const std::string ammo = definition["ammo"].text();
    return {.item = std::string(item),
            .ammo = ammo,
            .type = hit["type"].text(),
            .damage = (hit["min"].real() + hit["max"].real()) / 2 * rule["damage_scale"].real(1),
            .interval = rule["interval"].real(1),
            .capacity = rule["capacity"].real(),
            .reload = rule["reload"].real(),
            .price = ammo.empty() ? 0 : price_of(ammo)};
}

std::vector<Value> fight::members(const Value& enemy) {
    std::vector<Value> members;
    // Whoever begins with the first of several that follow each other meets them all.
    for (Value next = enemy; next.has("followed_by");) {
        if (members.empty())
            members.push_back(enemy);
        next = adventure_model::rules()["enemies"][next["followed_by"].view()];
        members.push_back(next);
    }
    for (const Value& row : enemy["targets"].items()) {
        Value member = enemy;
        member.remove("targets");
        member.remove("merge");
        member.merge(row);
        members.push_back(member);
    }
    return members.empty() ? std::vector<Value>{enemy} : members;
}

Forecast fight::forecast(const Value& profile, const Arm& arm, const Value& enemy) {
    const bool boss = enemy["world_boss"].boolean();
    const double landed = boss ? habits::BOSS_HITS / habits::BOSS_STRIKES : habits::ENEMY_HITS / habits::ENEMY_STRIKES;
    std::vector<Value> standing = members(enemy);
    std::vector<double> blows;
    for (const Value& member : standing)
        blows.push_back(incoming(profile, member) * (boss ? habits_of(member)["hits"].real(1) : 1));

    Forecast forecast = {.arm = &arm};
    if (!arm.blade())
        forecast.harm -= landed * habits::HEAD_START * blows[0];
    // The strongest first; all who still stand strike back.
    for (size_t i = 0; i < standing.size(); i++) {
        const double seconds = arm.seconds(standing[i]) + 0.5;
        forecast.seconds += seconds;
        if (!arm.blade())
            forecast.cartridges += arm.shots(standing[i]);
        for (size_t other = i; other < (boss ? i + 1 : standing.size()); other++) {
            forecast.harm += landed * seconds * blows[other];
            forecast.hits += landed * seconds;
        }
    }
    forecast.harm = std::max(0.0, forecast.harm);
    return forecast;
}
