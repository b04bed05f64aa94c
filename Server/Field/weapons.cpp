#include "Server/Field/weapons.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/ordnance_model.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/number.h"
#include "Server/Field/company.h"
#include "Server/Field/hunt.h"
#include "Server/Field/rivals.h"
#include "Server/Field/ways.h"
#include "Server/Field/wear.h"
#include "Server/Inventory/backpack.h"

namespace {

constexpr std::array<std::string_view, 4> SLOTS = {"secondary_weapon", "primary_weapon", "melee", "grenade"};
constexpr double DRAWING = 2;
// Shots of one answer: a line that was held up doesn't empty the magazine at once.
constexpr int MOST_AT_ONCE = 12;
// Half a frame early is no cheating: clocks of both sides differ by more.
constexpr double EARLY = 0.02;
// Whoever was still firing after so long has gone on until he let go, at most so long after the client last said so.
// Anything shorter is one shot: on a slow line its end is heard of late.
constexpr double TAP = 0.1, LET_GO = 0.13;
// How far apart people keep.
constexpr double BODY = 36;
// Half the angle in which a blow meets somebody.
constexpr double SWING = 0.7;

Value fists() {
    return Value::record({{"definition_id", "unarmed"}});
}

// What is in the hands: the chosen slot, or what else is worn for the first time.
std::string_view chosen_slot(const Value& profile) {
    const std::string_view slot = profile["travel"]["cordon"]["weapon_slot"].view();
    // Bare hands hold the blade's place.
    if (slot == "unarmed" && profile["equipment"]["melee"].is_record())
        return "melee";
    if (!slot.empty())
        return slot;
    for (const std::string_view other : SLOTS)
        if (!profile["equipment"][other].is_null())
            return other;
    return "unarmed";
}

Value held_item(const Value& profile, std::string_view slot) {
    const Value& worn = profile["equipment"][slot];
    return worn.is_record() ? worn : fists();
}

int64_t carried(const Value& profile, std::string_view kind) {
    int64_t count = 0;
    for (const Value& item : profile["inventory"].items())
        if (item["definition_id"].view() == kind)
            count += item["quantity"].whole(1);
    return count;
}

void use_one(Value& profile, std::string_view kind) {
    for (const Value& item : profile["inventory"].items())
        if (item["definition_id"].view() == kind)
            return backpack::take(profile, item["instance_id"].view(), 1);
}

void note_trace(field_moment& moment, const Value& weapon, Point from, Point to, double angle, double at) {
    const int64_t number = moment.cordon()["shot_id"].whole() + 1;
    moment.set("shot_id", number);
    moment.set("shot_at", at);
    moment.set("shot_kind", "shot");
    Value traces = moment.cordon()["shot_traces"];
    const auto short_number = [](double long_one, double part) { return std::round(long_one * part) / part; };
    field::keep_latest(traces, number,
                       Value::record({{"id", number},
                                      {"weapon_id", weapon["definition_id"]},
                                      {"origin", to_value(from)},
                                      {"end", to_value(Point{short_number(to.x, 10), short_number(to.y, 10)})},
                                      {"angle", short_number(angle, 1000)},
                                      {"at", short_number(at, 100)}}));
    moment.set("shot_traces", traces);
}

void hit(field_moment& moment, enemy& one, const Value& weapon, Point from, Point impact, Random& chance) {
    quarry him;
    him.point = from;
    him.aim = moment.cordon()["aim"].real();
    const hunt room({moment.run.map, moment.run.room, &geometry::walls(moment.run.room, moment.run.map)},
                    moment.run.enemies, {him}, moment.now, Random(1));
    const strike_model::Hit taken =
        strike_model::given(moment.profile, weapon, one.spec, {chance.real(), chance.real(), 1});
    const double share = room.exposed(one, from);
    field::wound(moment, one,
                 {taken.damage > 0 ? std::max<int64_t>(1, rounded(static_cast<double>(taken.damage) * share)) : 0,
                  taken.critical, taken.blocked || share < 1, impact, weapon["definition_id"].text(), ""});
}

// Those whom he may hurt, each wherever his client last showed him.
struct Foe {
    const character* who;
    std::vector<Point> places;
};
std::vector<Foe> foes(const field_moment& moment) {
    std::vector<Foe> found;
    if (moment.with)
        for (const character* other : moment.with->foes(moment.profile))
            found.push_back({other, moment.with->seen(*other, moment)});
    return found;
}

// Everybody within reach of a blow that the eyes are on; the nearest is hit.
void swing(field_moment& moment, const Value& weapon, const Value& rule, double angle, double at, Random& chance) {
    const Point from = moment.run.way.at(at);
    const geometry::Walls& walls = geometry::walls(moment.run.room, moment.run.map);
    enemy* nearest = nullptr;
    const character* man = nullptr;
    double least = 0;
    Point end = from + Point{std::cos(angle), std::sin(angle)} * rule["range"].real(60);
    const auto is_nearer = [&](Point there, double contact) {
        const Point way = there - from;
        const bool reached =
            way.length() < rule["range"].real(60) + contact / 2 && std::abs(wrapped(way.angle() - angle)) < SWING;
        if (!reached || ((nearest || man) && way.length() >= least) || !ways::sees(from, there, walls))
            return false;
        least = way.length();
        end = there;
        return true;
    };
    for (enemy& one : moment.run.enemies)
        if (one.is_there() && is_nearer(one.point, one.its->contact))
            nearest = &one;
    for (const Foe& foe : foes(moment))
        for (const Point place : foe.places)
            if (is_nearer(place, BODY))
                man = foe.who;
    note_trace(moment, weapon, from, end, angle, at);
    moment.run.noise = std::max(moment.run.noise, 120.0);
    if (man)
        rivals::strike(moment, *man, weapon, chance, at);
    else if (nearest)
        hit(moment, *nearest, weapon, from, nearest->point, chance);
    if (man || nearest)
        wear::use(moment, weapon);
}

// Men duck when a bullet passes close by, and shoot a little later; not for somebody who stands there as a target.
void duck(field_moment& moment, Point from, const strike_model::Line& line) {
    constexpr double CLOSE = 50, DUCKS = 0.5;
    if (moment.run.way.stands(moment.now))
        return;
    const Point way = (line.end - from).direction();
    for (enemy& one : moment.run.enemies) {
        const Point there = one.point - from;
        const double along = there.dot(way);
        const bool passes = along > 0 && along < line.end.distance(from) + CLOSE && std::abs(there.cross(way)) < CLOSE;
        if (one.mood == enemy::Mood::hunting && one.its->way == habit::Way::shoot && passes)
            one.until = std::max(one.until, moment.now + DUCKS);
    }
}

// A moving body is met anywhere between where the client saw it last and where it is now: there it was shown.
void shoot(field_moment& moment, const Value& weapon, const Value& rule, double angle, double at, const Value& seen,
           Random& chance) {
    constexpr int GHOSTS = 3;
    const Point from = moment.run.way.at(at);
    std::vector<strike_model::Target> targets;
    std::vector<enemy*> whose;
    std::vector<const character*> men;
    const Value& bodies = seen["adventure"]["encounter"]["field"]["bodies"];
    for (enemy& one : moment.run.enemies) {
        // Close to a great boss one stands within its width, and still has to turn to it.
        const bool is_behind =
            one.spec["world_boss"].boolean() && (one.point - from).dot(Point{1, 0}.turned(angle)) < 0;
        if (!one.is_there() || is_behind)
            continue;
        const Point before = to_point(bodies[one.id]["point"], one.point);
        const bool moved = before != one.point && before.distance(one.point) < 200;
        for (int i = 0; i < (moved ? GHOSTS : 1); i++) {
            targets.push_back({one.point + (before - one.point) * (i / (GHOSTS - 1.0)), one.hit_radius});
            whose.push_back(&one);
        }
    }
    for (const Foe& foe : foes(moment))
        for (const Point place : foe.places) {
            targets.push_back({place});
            men.push_back(foe.who);
        }
    const strike_model::Line line = strike_model::line(from, from, angle, rule["range"].real(640),
                                                       geometry::walls(moment.run.room, moment.run.map), targets);
    note_trace(moment, weapon, from, line.end, angle, at);
    moment.run.noise = std::max(moment.run.noise, rule["loud"].real(900));
    wear::use(moment, weapon);
    duck(moment, from, line);
    const auto met = static_cast<size_t>(line.met);
    if (line.met >= 0 && met < whose.size())
        hit(moment, *whose[met], weapon, from, line.end, chance);
    else if (line.met >= 0)
        rivals::strike(moment, *men[met - whose.size()], weapon, chance, at);
}

// Whether there is anything to fire or swing with at that moment.
bool is_ready(const field_moment& moment, const Value& record, double at) {
    return record["ready_at"].real() <= at && record["reload_end"].real() <= at &&
           (record["capacity"].whole() == 0 || record["rounds"].whole() > 0) && record["family"].view() != "grenade" &&
           !moment.cordon()["riding"].boolean() && moment.profile["health"].whole() > 0;
}

void fire(field_moment& moment, const Value& weapon, double angle, bool aimed, double at, const Value& seen) {
    const Value rule = field_loadout::weapon_definition(weapon["definition_id"].view());
    Random chance = moment.chance("shot", moment.cordon()["shot_id"].whole() + 1);
    if (strike_model::is_blow(rule["family"].view()))
        return swing(moment, weapon, rule, angle, at, chance);
    const double spread = rule["spread"].real() * PI / 180 * (aimed ? 0.35 : 1);
    const std::string_view ammo = item_catalog::definition_of(weapon)["ammo"].view();
    const std::string id = weapon["instance_id"].text();
    use_one(moment.profile, ammo);
    moment.run.loaded.set(id, std::max<int64_t>(0, moment.run.loaded[id].whole() - 1));
    shoot(moment, weapon, rule, angle + chance.real(-0.5, 0.5) * spread, at, seen, chance);
}

}

bool weapons::is_drawing(const field_moment& moment) {
    return moment.cordon()["weapon"]["ready_at"].real() > moment.now;
}

void weapons::refresh(field_moment& moment) {
    const Value& profile = moment.profile;
    const std::string slot(chosen_slot(profile));
    const Value item = held_item(profile, slot), before = moment.cordon()["weapon"];
    const Value& definition = item_catalog::definition_of(item);
    const Value rule = field_loadout::weapon_definition(item["definition_id"].view());
    const std::string_view id = item["instance_id"].view(), ammo = definition["ammo"].view();
    const int64_t capacity = rule["capacity"].whole(), left = ammo.empty() ? 0 : carried(profile, ammo);
    const bool is_other =
        before["item_id"] != item["definition_id"] || before["slot"].view() != slot || before["capacity"] != capacity;
    // That of the same weapon stays, but for what has changed.
    Value record = is_other ? Value::record() : before;
    const auto tell = [&record](std::string_view key, const Value& present) {
        if (const Value& told = record[key]; told != present || (told.is_null() && !record.has(key)))
            record.set(key, present);
    };
    tell("item_id", item["definition_id"]);
    tell("slot", slot);
    tell("family", rule["family"]);
    tell("interval", rule["interval"]);
    tell("range", rule["range"]);
    tell("capacity", capacity);
    tell("ready_at", record["ready_at"].real());
    tell("reload_end", record["reload_end"].real());
    tell("reload_seconds", rule["reload"]);
    if (capacity > 0) {
        const double reload_end = record["reload_end"].real();
        const bool is_loaded = reload_end > 0 && reload_end <= moment.now;
        // A weapon comes loaded into the field, as soon as there is anything to load.
        const bool is_new = left > 0 && !moment.run.loaded.has(id);
        if (is_new)
            moment.run.loaded = backpack::still_carried(profile, moment.run.loaded);
        if (is_loaded || is_new)
            moment.run.loaded.set(id, std::min(capacity, left));
        if (is_loaded) {
            // Who held on meanwhile fires from now on, not for the time that has passed.
            moment.run.next_shot = std::max(moment.run.next_shot, reload_end);
            record.set("reload_end", 0.0);
        }
        tell("rounds", std::min({capacity, left, moment.run.loaded[id].whole()}));
        tell("ammo", left);
        tell("ammo_kind", ammo);
    } else {
        tell("rounds", 0);
        tell("ammo", slot == "grenade" ? carried(profile, item["definition_id"].view()) : -1);
    }
    if (moment.cordon()["weapon_slot"].view() != slot)
        moment.set("weapon_slot", slot);
    if (!same(record, before))
        moment.set("weapon", record);
}

bool weapons::draw(field_moment& moment, std::string_view slot) {
    const bool has_it = slot == "unarmed" || moment.profile["equipment"][slot].is_record();
    if (!has_it)
        return false;
    if (moment.cordon()["weapon_slot"].view() == slot)
        return true;
    if (slot == "grenade")
        moment.run.sheathed = moment.cordon()["weapon_slot"].text();
    moment.set("weapon_slot", slot);
    moment.set("weapon", {});
    moment.run.held = false;
    refresh(moment);
    moment.profile.set({"travel", "cordon", "weapon", "ready_at"}, moment.now + DRAWING);
    return true;
}

void weapons::reload(field_moment& moment) {
    const Value weapon = moment.cordon()["weapon"];
    const int64_t rounds = weapon["rounds"].whole();
    if (rounds >= weapon["capacity"].whole() || weapon["ammo"].whole() <= rounds ||
        weapon["reload_end"].real() > moment.now || is_drawing(moment))
        return;
    moment.profile.set({"travel", "cordon", "weapon", "reload_end"}, moment.now + weapon["reload_seconds"].real());
}

void weapons::pull(field_moment& moment, const Trigger& trigger, const Value& seen) {
    field_run& run = moment.run;
    const bool was_held = std::exchange(run.held, trigger.held);
    double until = std::min(moment.now, run.held_at + LET_GO);
    if (trigger.held) {
        run.act();
        run.pulled_at = was_held ? run.pulled_at : moment.now;
        run.held_at = moment.now;
        until = moment.now + EARLY;
    } else if (!was_held || run.held_at < run.pulled_at + TAP) {
        return;
    }
    const Value item = held_item(moment.profile, chosen_slot(moment.profile));
    if (item["condition"].real(100) <= 0)
        return;
    const double interval = std::max(0.05, moment.cordon()["weapon"]["interval"].real(0.22));
    // A fresh press fires now. One that was held on has fired ever since.
    double at = was_held ? run.next_shot : std::max(run.next_shot, moment.now);
    at = std::max(at, moment.now - MOST_AT_ONCE * interval);
    while (at <= until) {
        const Value record = moment.cordon()["weapon"];
        if (!is_ready(moment, record, at)) {
            const double ready = std::max(record["ready_at"].real(), record["reload_end"].real());
            if (ready <= at || ready > moment.now)
                break;
            at = ready;
            refresh(moment);
            continue;
        }
        fire(moment, item, moment.cordon()["aim"].real(), trigger.aimed, std::min(at, moment.now), seen);
        at += interval;
        refresh(moment);
    }
    run.next_shot = at;
}

void weapons::throw_grenade(field_moment& moment, double angle, double power) {
    const Value item = held_item(moment.profile, "grenade");
    const std::string kind = item["definition_id"].text();
    const Value& rule = field_loadout::rules()["grenades"][kind];
    const Value flight =
        ordnance_model::trajectory(geometry::position(moment.profile), angle, power, moment.run.room, moment.run.map);
    const int64_t number = moment.cordon()["throw_seq"].whole() + 1;
    const double landing = moment.now + flight["duration"].real();
    moment.set("throw_seq", number);
    // Others see a throw as a shot of its own kind.
    moment.set("shot_id", moment.cordon()["shot_id"].whole() + 1);
    moment.set("shot_at", moment.now);
    moment.set("shot_kind", "grenade");
    Value thrown = moment.cordon()["projectiles"].is_list() ? moment.cordon()["projectiles"] : Value::list();
    thrown.add(Value::record({{"id", moment.profile["id"].text() + ":" + std::to_string(number)},
                              {"number", number},
                              {"map_id", moment.run.map},
                              {"room", moment.run.room},
                              {"weapon_id", kind},
                              {"point", flight["point"]},
                              {"radius", rule["radius"]},
                              {"path", flight["path"]},
                              {"started", moment.now},
                              {"land_at", landing},
                              {"detonate_at", landing + rule["fuse"].real()}}));
    moment.set("projectiles", thrown);
    backpack::take(moment.profile, item["instance_id"].view(), 1);
    moment.profile.set({"travel", "cordon", "weapon", "ready_at"}, moment.now + 1);
    // Nobody stands there with his fists after the last one.
    if (!moment.profile["equipment"]["grenade"].is_record() && !draw(moment, moment.run.sheathed))
        for (const std::string_view slot : SLOTS)
            if (draw(moment, slot))
                break;
}

void field::blast_character(field_moment& moment, const Value& thrown, double share, Random& chance) {
    if (share <= 0)
        return;
    double damage = 0;
    for (const Value& part : item_catalog::peek(thrown["weapon_id"].view())["damage"].items()) {
        const double resistance = moment.profile["stats"][part["type"].text() + "_resistance"].real() / 100;
        damage += mix(part["min"].real(), part["max"].real(), chance.real()) * (1 - resistance);
    }
    damage *= share * (1 - talent_model::bonus(moment.profile, "blast_resistance"));
    moment.profile.set("health", std::max<int64_t>(0, moment.profile["health"].whole() - rounded(damage)));
    feel(moment, rounded(damage));
}
