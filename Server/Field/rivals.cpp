#include "Server/Field/rivals.h"

#include <algorithm>

#include "Data/Models/arena_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/number.h"
#include "Server/Arena/duels.h"
#include "Server/Field/company.h"
#include "Server/Field/news.h"
#include "Server/Field/weapons.h"
#include "Server/Social/groups.h"

namespace {

// People bear less than beasts, and shoot better: so much is left of a hit, that a fight lasts for some seconds.
constexpr double AMONG_PEOPLE = 0.6;
// Whoever has come near enough for a blade has earned more.
constexpr double BY_HAND = 1.5;

bool are_together(game& all, const Value& one, const Value& other) {
    const std::vector<std::string> group = groups::members(all, one["id"].view());
    return std::ranges::find(group, other["id"].view()) != group.end();
}

bool wants_it(const Value& profile) {
    return pvp_model::state(profile)["enabled"].boolean();
}

bool is_open_to_all(std::string_view map) {
    return map == gang_model::rules()["hq"]["lands"].view();
}

bool is_green(const Value& profile) {
    const Value& travel = profile["travel"];
    return !gang_model::green_at(travel["map_id"].view(), travel["cordon"]["room"].view(), geometry::position(profile))
                .empty();
}

// In the gangs' lands nobody is asked, but where a green light burns; and one's own people are one's own.
bool is_fair_game(const Value& one, const Value& other) {
    const bool are_one_gang = one["gang"]["id"].is_text() && one["gang"]["id"] == other["gang"]["id"];
    return !are_one_gang && !is_green(one) && !is_green(other);
}

// His client shows that he has hit somebody.
void mark_hit(Value& profile) {
    const int64_t number = pvp_model::state(profile)["hit"]["seq"].whole();
    profile.set({"pvp", "hit"}, Value::record({{"seq", number + 1}}));
}

void fight_on(Value& profile, double at) {
    const double until = pvp_model::state(profile)["combat_until"].real();
    profile.set({"pvp", "combat_until"}, std::max(until, at + rivals::FIGHTS));
}

}

bool rivals::is_peaceful(std::string_view map, std::string_view room) {
    return travel_model::map_definition(map)["peaceful"].boolean() ||
           geometry::room_data(room, map)["safe_zone"].boolean();
}

bool rivals::may_hurt_people(const Value& one) {
    const std::string_view map = one["travel"]["map_id"].view();
    return (is_open_to_all(map) || wants_it(one)) && geometry::active(map) && field::lives(one) &&
           !is_peaceful(map, one["travel"]["cordon"]["room"].view());
}

bool rivals::may_hurt(game& all, const Value& one, const Value& other) {
    const Value &here = one["travel"], &there = other["travel"];
    // A room beside a road is another one for everybody who steps aside there.
    const bool meet = there["map_id"] == here["map_id"] && there["cordon"]["room"] == here["cordon"]["room"];
    if (!meet || one["id"] == other["id"] || other["health"].whole() <= 0 || duels::active(all, other["id"].view()))
        return false;
    const bool is_open = is_open_to_all(here["map_id"].view()) ? is_fair_game(one, other) : wants_it(other);
    return is_open && field::lives(other) && may_hurt_people(one) && !are_together(all, one, other);
}

bool rivals::is_shot_at(const character& who, double now) {
    constexpr double LATELY = 8;
    const auto is_hit = [](const Value& row) { return row["kind"].view() == "hit"; };
    return pvp_model::state(who.profile)["combat_until"].real() > now + FIGHTS - LATELY ||
           std::ranges::any_of(who.run.news.items(), is_hit);
}

strike_model::Hit rivals::hit(const Value& attacker, const Value& weapon, const Value& victim,
                              const strike_model::Luck& luck) {
    const Value& stats = victim["stats"];
    Value resistances = Value::record();
    for (const char* kind : {"physical", "energy", "chemical", "radiation"})
        resistances.set(kind, std::clamp(stats[std::string(kind) + "_resistance"].real(), 0.0, 90.0));
    strike_model::Hit hit = strike_model::given(attacker, weapon, Value::record({{"resistances", resistances}}), luck);
    // Armour holds as against a beast of the attacker's level.
    const double strength = 100 + 8 * attacker["level"].real(1);
    const double armour = strength / (strength + std::max(0.0, stats["armor"].real()));
    const double power = 1 + arena_model::worn_pvp(attacker).power / 100,
                 resilience = 1 - arena_model::worn_pvp(victim).resilience / 100;
    const bool is_blow = field_loadout::weapon_definition(weapon["definition_id"].view())["capacity"].whole() == 0 &&
                         !item_catalog::fits(weapon["definition_id"].view(), "grenade");
    const double left =
        static_cast<double>(hit.damage) * armour * power * resilience * (is_blow ? BY_HAND : AMONG_PEOPLE);
    hit.damage = left > 0 ? std::max<int64_t>(1, rounded(left)) : 0;
    return hit;
}

void rivals::strike(field_moment& moment, const character& other, const Value& weapon, Random& chance, double at) {
    const strike_model::Hit taken =
        hit(moment.profile, weapon, other.profile, {chance.real(), chance.real(), chance.real()});
    moment.with->tell(other.id, news::hit(moment.profile, taken.damage, at));
    fight_on(moment.profile, at);
    mark_hit(moment.profile);
}

void rivals::blast(field_moment& moment, const Value& thrown, Random& chance) {
    // Whoever runs there or away meanwhile finds out himself.
    constexpr double NEAR = 400;
    if (!moment.with)
        return;
    const Value item = Value::record({{"definition_id", thrown["weapon_id"]}});
    for (const character* other : moment.with->foes(moment.profile)) {
        if (geometry::position(other->profile).distance(to_point(thrown["point"])) > NEAR)
            continue;
        const strike_model::Hit taken = hit(moment.profile, item, other->profile, {chance.real(), 1, 1});
        moment.with->tell(other->id, news::blast(moment.profile, taken.damage, thrown));
        fight_on(moment.profile, moment.now);
        if (field::reached(moment, thrown, geometry::position(other->profile)) > 0)
            mark_hit(moment.profile);
    }
}

void rivals::suffer(field_moment& moment, const Value& hit, int64_t damage) {
    Value& profile = moment.profile;
    const int64_t health = profile["health"].whole();
    if (health <= 0)
        return;
    profile.set("health", character_stats::health_value(profile, std::max<int64_t>(0, health - damage)));
    profile.set({"pvp", "hurt"}, Value::record({{"id", hit["by"]}, {"name", hit["name"]}, {"at", hit["at"]}}));
    fight_on(profile, hit["at"].real());
    moment.run.hurt.by = hit["by"].text();
    moment.run.hurt.last_at = moment.now;
    field::feel(moment, damage);
}
