// What hits do to both sides, and what the dead leave behind.
#include <algorithm>
#include <utility>

#include "Data/Models/adventure_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/loot_rows.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Platform/Core/number.h"
#include "Server/Field/boss_lair.h"
#include "Server/Field/company.h"
#include "Server/Field/encounters.h"
#include "Server/Field/hunt.h"
#include "Server/Field/moment.h"
#include "Server/Field/strength.h"
#include "Server/Field/ways.h"
#include "Server/Field/wear.h"
#include "Server/Inventory/consuming.h"
#include "Server/Progress/deeds.h"

namespace {

// How long a band falters when its leader falls.
constexpr double FALTERS = 2;
// A world boss stays away longer than others.
constexpr double BOSS_AWAY = 3600;

// Whoever guards a gang's flag is replaced while somebody still pulls at it.
double away_for(const field_run& run, const enemy& one) {
    return gang_model::guarded_from(run.map, one.home).empty()
               ? ecology_model::data()["respawn_seconds"].real(900)
               : gang_model::rules()["capture"]["guards_seconds"].real();
}

// Equal finds lie on one heap: nobody could tell them apart.
void put_on_heap(Value& loot, Value row) {
    const std::string key = loot_rows::key(row);
    for (size_t i = 0; i < loot.size(); i++)
        if (loot_rows::key(loot[i]) == key) {
            loot.set({i, "count"}, std::min(loot_rows::MOST_OF_ONE, loot[i]["count"].whole() + row["count"].whole()));
            return;
        }
    if (loot.size() < loot_rows::MOST)
        loot.add(std::move(row));
}

void count(field_moment& moment, const char* what, int64_t more) {
    if (more > 0)
        moment.run.tally.set(what, moment.run.tally[what].whole() + more);
}

// Some bosses rise again in another shape.
void wake_next(field_moment& moment, const enemy& fallen) {
    constexpr double WAKES = 8;
    enemy next;
    next.group = adventure_model::rules()["enemies"][fallen.group]["followed_by"].text();
    if (next.group.empty())
        return;
    next.id = next.group + fallen.id.substr(fallen.id.rfind('_'));
    next.band = fallen.band;
    next.fighters = fallen.fighters;
    const Value& band = geometry::room_data(moment.run.room, moment.run.map)["patrols"][fallen.band];
    next.home = next.point = to_point(band["rises"][next.group], fallen.home);
    if (!enemies::complete(next))
        return;
    next.health = next.spec["health"].whole();
    next.notice = 1;
    next.feel(enemy::Mood::coming, moment.now, WAKES);
    moment.run.joining.push_back(std::move(next));
}

// Where he gets to it: the core of the Hive hangs in the middle of its pedestal.
Point beside_its_walls(const enemy& one, const field_moment& moment) {
    constexpr double STEP = 12;
    const geometry::Walls& walls = geometry::walls(moment.run.room, moment.run.map);
    const Point to = geometry::position(moment.profile), way = (to - one.point).direction() * STEP;
    Point free = one.point;
    for (Point at = one.point; at.distance(to) > STEP; at += way)
        if (!geometry::clear(at, walls))
            free = at + way;
    free = {std::round(free.x), std::round(free.y)};
    // He may stand so close to them that nothing lies between.
    return geometry::clear(free, walls) ? free : to;
}

// Where somebody who walks can search it. A dog slips through the gap between house and fence; what falls beyond it
// lies at the nearest place to which a way leads, unless its killer has slipped through, too.
Point fallen_to(const enemy& one, const field_moment& moment) {
    if (one.its->speed == 0)
        return beside_its_walls(one, moment);
    const field_run& run = moment.run;
    const Point entrance = to_point(geometry::room_data(run.room, run.map)["spawn"]);
    Point nearest = one.point;
    for (const Point from : {geometry::position(moment.profile), entrance}) {
        nearest = ways::reached(one.point, from, run.room, run.map);
        if (nearest.distance(one.point) <= geometry::reach())
            return one.point;
    }
    return nearest;
}

Value left_behind(const field_moment& moment, std::string_view kind, Random& chance) {
    Value loot = Value::list();
    const Value& rows = ecology_model::data()["enemies"][kind]["loot"];
    for (const Value& row : rows.items())
        if (chance.chance(row["chance"].real(1)))
            put_on_heap(loot, Value::record({{"id", row["id"]},
                                             {"count", std::min(loot_rows::MOST_OF_ONE, row["count"].whole(1))}}));
    // A dog finds what its master overlooks.
    const Value pet = pet_model::active(moment.profile);
    if (!pet.empty() && !rows.empty() && chance.chance(pet["find_chance"].real() / 100)) {
        const Value& found = rows[chance.whole(0, static_cast<int64_t>(rows.size()) - 1)];
        put_on_heap(loot, Value::record({{"id", found["id"]}, {"count", 1}, {"source", "pet"}}));
    }
    return loot;
}

}

void field::fall(field_moment& moment, enemy& one) {
    field_run& run = moment.run;
    one.feel(enemy::Mood::dead, moment.now);
    one.health = 0;
    one.moving = false;
    one.died_at = moment.now;
    one.windup_end = std::min(one.windup_end, moment.now);
    one.point = fallen_to(one, moment);
    const bool is_boss = one.spec["world_boss"].boolean();
    run.back.set(one.id, moment.now + (is_boss ? BOSS_AWAY : away_for(run, one)));
    bool is_last = true;
    for (enemy& other : run.enemies) {
        const bool is_mate = other.alive() && other.band == one.band,
                   is_led =
                       is_mate ? one.member == 0 : other.hunts() && other.point.distance(one.point) < one.its->leads;
        is_last = is_last && !is_mate;
        if (is_led && other.mood != enemy::Mood::aiming)
            other.feel(enemy::Mood::resting, moment.now, FALTERS);
    }
    // What blew itself up leaves nothing and was nobody's kill.
    const bool burst = one.its->way == habit::Way::dive && one.attacks > 0;
    one.ended_band = is_last && !burst;
    if (!one.ended_band)
        return;
    gain(moment, one);
    if (moment.with)
        moment.with->share_with_the_fallen(moment, one);
    if (is_boss)
        wake_next(moment, one);
}

void field::gain(field_moment& moment, enemy& one) {
    const bool is_boss = one.spec["world_boss"].boolean(), pays = moment.run.paid[one.id].real() <= moment.now;
    Random chance = moment.chance(one.id, static_cast<int64_t>(one.died_at));
    one.loot = pays ? left_behind(moment, one.group, chance) : Value::list();
    one.corpse.clear();
    one.searched = false;
    // An empty body is nothing to look for.
    if (is_boss || !one.loot.empty())
        one.corpse = one.id + ":" + std::to_string(static_cast<int64_t>(one.died_at));
    if (is_boss)
        boss_lair::begin_departure(moment, one, encounters::site(moment.run, one));
    if (pays) {
        // Among others, a great boss may be back sooner; and of a band another one may fall last: it counts for all.
        if (is_boss)
            moment.run.paid.set(one.id, one.died_at + BOSS_AWAY);
        else
            for (const enemy& mate : moment.run.enemies)
                if (mate.band == one.band && moment.run.back.has(mate.id))
                    moment.run.paid.set(mate.id, moment.run.back[mate.id]);
        killed(moment, one);
    } else {
        deeds::report(moment.profile, {deed::Kind::helped, one.group, 1, encounters::site(moment.run, one)},
                      moment.now);
    }
}

void field::wound(field_moment& moment, enemy& one, const Wound& wound) {
    if (!one.alive())
        return;
    if (!moment.run.angered.contains(one.band))
        moment.run.angered.add(one.band);
    const int64_t weight = rounded(std::ceil(static_cast<double>(wound.damage) * strength::share(moment)));
    const int64_t taken = std::min(one.health, weight);
    one.health -= taken;
    count(moment, "hit", taken);
    count(moment, "critical", wound.critical);
    Value event = Value::record({{"target", "enemy"},
                                 {"target_id", one.id},
                                 {"damage", taken},
                                 {"critical", wound.critical},
                                 {"blocked", wound.blocked},
                                 {"weapon_id", wound.weapon},
                                 {"point", to_value(one.point)},
                                 {"impact", to_value(wound.impact)}});
    if (!wound.source.empty())
        event.set("source", wound.source);
    moment.events.push_back(std::move(event));
    if (one.health <= 0)
        return fall(moment, one);
    quarry him;
    him.id = moment.profile["id"].text();
    him.point = moment.run.way.at(moment.now);
    him.fights = true;
    hunt room({moment.run.map, moment.run.room, &geometry::walls(moment.run.room, moment.run.map)}, moment.run.enemies,
              {him}, moment.now, moment.chance("provoked", moment.run.step));
    room.provoke(one);
}

void field::feel(field_moment& moment, int64_t damage) {
    wear::meet_hit(moment);
    // A third of all that somebody can bear, at once.
    if (3 * damage < moment.profile["stats"]["health"].whole() || moment.profile["health"].whole() <= 0)
        return;
    Value needs = moment.profile["needs"];
    add_effect(needs, "pain", moment.now);
    moment.profile.set("needs", needs);
}

// So many full damages of the enemy, less what armour holds off; more for whoever fights below his level, and in the
// first seconds no more than lets him get away.
void field::strike(field_moment& moment, const enemy& one, double hits, Random& chance) {
    if (moment.profile["health"].whole() <= 0)
        return;
    strike_model::Hit hit = strike_model::taken(moment.profile, one.spec, {chance.real(), 1, chance.real()}, hits);
    hit.damage = rounded(static_cast<double>(hit.damage) / strength::share(moment));
    hit.damage = moment.run.hurt.soften(hit.damage, moment.profile, moment.now, one.spec["level"].whole(1));
    if (hit.damage == 0)
        return;
    moment.run.hurt.by = one.id;
    const int64_t left = moment.profile["health"].whole() - hit.damage;
    moment.profile.set("health", character_stats::health_value(moment.profile, std::max<int64_t>(0, left)));
    feel(moment, hit.damage);
    count(moment, "hurt", hit.damage);
    count(moment, "blocked", hit.absorbed);
    moment.events.push_back(Value::record({{"target", "player"},
                                           {"attacker_id", one.id},
                                           {"damage", hit.damage},
                                           {"blocked", hit.blocked},
                                           {"point", to_value(moment.run.way.at(moment.now))}}));
}

void field::killed(field_moment& moment, enemy& one) {
    const Value& group = adventure_model::rules()["enemies"][one.group];
    const std::string site = encounters::site(moment.run, one);
    one.earned = ecology_model::kill_xp(strength::level(moment), group);
    deeds::earn_experience(moment.profile, one.earned);
    deeds::report(moment.profile, {deed::Kind::killed, one.group, 1, site}, moment.now);
    if (!group["world_boss"].boolean())
        return;
    deeds::report(moment.profile, {deed::Kind::beat_boss, one.group, 1, site}, moment.now);
    // Whoever came to help only against a later shape has brought it down, too: for an hour he meets no other.
    const Value& first = geometry::room_data(moment.run.room, moment.run.map)["patrols"][one.band]["enemy"];
    deeds::report(moment.profile, {deed::Kind::beat_boss, first.view(), 1, site}, moment.now);
}

void field::tell_deeds(field_moment& moment) {
    constexpr std::pair<const char*, deed::Kind> KINDS[] = {{"hit", deed::Kind::hit},
                                                            {"critical", deed::Kind::critical},
                                                            {"hurt", deed::Kind::hurt},
                                                            {"blocked", deed::Kind::blocked}};
    const Value tally = std::exchange(moment.run.tally, Value::record());
    for (const auto& [key, kind] : KINDS)
        deeds::report(moment.profile, {kind, {}, tally[key].real()}, moment.now);
}
