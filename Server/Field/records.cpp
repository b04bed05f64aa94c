// What a client sees of its room: the population while nothing happens, a fight as soon as somebody is after him.
// Points come with one digit and times with two: each answer carries only what has changed. What every client takes for
// granted isn't told at all.
#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/field_fight.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Platform/Core/number.h"
#include "Server/Field/encounters.h"
#include "Server/Field/moment.h"
#include "Server/Field/pet.h"
#include "Server/Field/strength.h"
#include "Server/Field/weapons.h"
#include "Server/Progress/deeds.h"

namespace {

using Mood = enemy::Mood;

constexpr double RINGS = 0.6;

double hundredths(double time) {
    return std::round(time * 100) / 100;
}

const char* mode(const enemy& one) {
    switch (one.mood) {
        case Mood::hunting:
        case Mood::hidden:
        case Mood::coming:
        // Nobody changes clothes with a dog at his leg.
        case Mood::rushing:
        case Mood::holding:
            return "chase";
        case Mood::aiming:
            return "windup";
        case Mood::resting:
            return "burst";
        case Mood::returning:
        case Mood::fleeing:
            return "return";
        case Mood::dead:
            return "dead";
        default:
            return "patrol";
    }
}

// Empty for one that has noticed nothing.
const char* awareness(const enemy& one) {
    return one.hunts() ? "aggressive" : one.mood == Mood::wary ? "suspicious" : "";
}

// What shows above the ground: the mud gives nothing away, and who leaps is drawn on his way.
bool is_ability(const enemy& one) {
    return one.its->way == habit::Way::lurk || one.its->way == habit::Way::leap;
}

// What never changes in a room.
Value made(const field_run& run, const enemy& one) {
    Value body = Value::record({
        {"enemy_id", one.id},
        {"name", one.spec["name"]},
        {"level", one.spec["level"].whole(1)},
        {"max_health", one.spec["health"]},
        {"site", encounters::site(run, one)},
    });
    if (one.hit_radius != strike_model::Target().radius)
        body.set("hit_radius", one.hit_radius);
    // Whoever tumbles rolls on it.
    if (!one.its->motion.empty())
        body.set("footprint_radius", 13);
    return body;
}

// The damage kinds that reach a boss, in percent.
Value boss_damage(const Value& spec) {
    Value shares = Value::record();
    for (const char* kind : {"physical", "energy", "chemical", "radiation"})
        shares.set(kind, std::clamp(100 - spec["resistances"][kind].real(), 0.0, 100.0));
    return shares;
}

Value made_for_fight(const field_run& run, const enemy& one) {
    Value body = made(run, one);
    body.merge(Value::record({{"map_id", run.map}, {"room", run.room}, {"route_at", 0}, {"route", Value::list()}}));
    if (one.its->way == habit::Way::dive)
        body.set("attack_radius", one.its->reach);
    else if (one.its->way != habit::Way::shoot && !is_ability(one))
        body.set("attack_arc", one.its->arc);
    if (one.spec["world_boss"].boolean())
        body.set("boss_damage", boss_damage(one.spec));
    return body;
}

// The record stays as the client has it: only those values are touched that are others now.
[[gnu::always_inline]] inline void update(Value& body, std::string_view key, const Value& present) {
    if (const Value& before = body[key]; before != present || (before.is_null() && !body.has(key)))
        body.set(key, present);
}

[[gnu::always_inline]] inline void update(Value& body, std::string_view key, Point present) {
    const Value& before = body[key];
    if (before.size() != 2 || before[0].real() != present.x || before[1].real() != present.y)
        body.set(key, to_value(present));
}

bool says_nothing(const Value& value) {
    return !value.boolean() && value.real() == 0 && value.view().empty() && value.empty();
}

// The same with keys that only stand there while they say something.
[[gnu::always_inline]] inline void update_rare(Value& body, std::string_view key, const Value& present) {
    if (!says_nothing(present))
        update(body, key, present);
    else if (body.has(key))
        body.remove(key);
}

void update(Value& body, const enemy& one) {
    update(body, "point", one.point);
    update(body, "direction", one.direction);
    update(body, "moving", one.moving);
    update(body, "health", one.health);
    update(body, "max_health", one.spec["health"]);
    update(body, "mode", mode(one));
    update_rare(body, "awareness", awareness(one));
    update_rare(body, "contact_radius", one.alive() ? one.its->contact : 0);
    update_rare(body, "dormant", one.alive() && !one.is_there());
    update_rare(body, "preparing", one.mood == Mood::coming);
    if (one.alive()) {
        // A comrade may have left him alive.
        for (const char* key : {"dead_at", "corpse_until", "corpse_id"})
            if (body.has(key))
                body.remove(key);
        return;
    }
    update(body, "dead_at", hundredths(one.died_at));
    update(body, "corpse_until", hundredths(one.died_at + enemy::LIES));
    update(body, "corpse_id", one.corpse.empty() ? Value() : Value(one.corpse));
}

// Whoever leaps or charges is there when it hurts: told by time, and not by where he was at the last answer.
Value motion(const enemy& one) {
    constexpr double DOG_LEAP = 14;
    const bool charges = one.mood == Mood::rushing, leaps = one.mood == Mood::aiming && one.its->leaps();
    if (!charges && !leaps && (one.mood != Mood::aiming || one.its->motion.empty()))
        return {};
    double started = one.windup_started, start = (started + one.windup_end) / 2, end = one.windup_end;
    Point to = one.landing();
    if (leaps)
        start = std::max(started, end - one.origin.distance(to) / one.its->rush);
    if (charges) {
        to = one.goal;
        started = start = one.since;
        end = start + one.origin.distance(to) / one.its->rush;
    }
    Value told = Value::record({{"kind", leaps || charges ? "leap" : one.its->motion.c_str()},
                                {"started", hundredths(started)},
                                {"start", hundredths(start)},
                                {"end", hundredths(end)},
                                {"origin", to_value(one.origin)},
                                {"point", to_value(to)}});
    if (leaps || charges)
        told.set("height", leaps ? DOG_LEAP : 0.0);
    return told;
}

void update_for_fight(Value& body, const enemy& one) {
    const bool has_aimed = one.windup_started > 0;
    update(body, one);
    update(body, "aim_point", one.point);
    update(body, "attack_target", has_aimed ? one.target : one.home);
    update(body, "attack_seq", one.attacks);
    update(body, "attack_kind", is_ability(one) && one.mood == Mood::aiming ? "ability" : one.its->kind.c_str());
    update(body, "at", hundredths(one.since));
    update(body, "attack_at", hundredths(one.windup_end));
    update(body, "windup_end", hundredths(one.windup_end));
    update_rare(body, "attack_player", one.hunts() ? "player" : "");
    update_rare(body, "windup_started", hundredths(one.windup_started));
    if (one.its->way == habit::Way::shoot && has_aimed)
        update(body, "attack_origin", one.origin);
    update_rare(body, "motion", motion(one));
}

// Where something comes down or up.
Value hazards(const field_run& run) {
    Value shown = Value::list();
    for (const enemy& one : run.enemies) {
        if (one.mood != Mood::aiming || !is_ability(one) || shown.size() >= field_fight::MOST_HAZARDS)
            continue;
        const double started = hundredths(one.windup_started), ends = std::max(started, hundredths(one.windup_end));
        shown.add(Value::record({{"id", one.id + ":" + std::to_string(one.attacks)},
                                 {"source", one.id},
                                 {"shape", "circle"},
                                 {"kind", "physical"},
                                 {"color", "c8a060"},
                                 {"point", to_value(one.target)},
                                 {"origin", to_value(one.origin)},
                                 {"started", started},
                                 {"launch_at", started},
                                 {"detonate_at", ends},
                                 {"radius", one.its->reach},
                                 {"damage", std::clamp(one.its->hits, 0.1, 3.0)},
                                 {"base_damage", one.spec["damage"].real()},
                                 {"enemy_level", one.spec["level"].whole(1)},
                                 {"arc", PI},
                                 {"angle", 0},
                                 {"carried", true},
                                 {"resolved", false},
                                 {"cancelled", false}}));
    }
    return shown;
}

// The next shape of a boss, while it wakes up.
Value reinforcement(const field_run& run) {
    const auto next = std::ranges::find(run.enemies, Mood::coming, &enemy::mood);
    if (next == run.enemies.end())
        return {};
    return Value::record({{"phase", "preparing"},
                          {"started", hundredths(next->since)},
                          {"ready_at", hundredths(next->until)},
                          {"name", next->spec["name"]}});
}

// A fight is told a moment longer than it lasts: its last hit and the fall are what it was for.
bool rings_out(const field_moment& moment) {
    const bool is_told = moment.profile["adventure"]["encounter"]["phase"].view() == "field" || !moment.events.empty();
    return is_told && std::ranges::any_of(moment.run.enemies, [&](const enemy& one) {
               return !one.alive() && moment.now < one.died_at + RINGS;
           });
}

// Who takes part: all that live when it begins or have just fallen, and whoever comes later. The dead stay until it is
// over. Of more than a client takes he is shown whoever is after him, and then the nearest; who is shown already
// doesn't give way to somebody a few steps nearer.
std::vector<const enemy*> taking_part(const field_moment& moment, const Value& shown) {
    constexpr double IS_AFTER_HIM = 1e6, STAYS = 300;
    const Point him = moment.run.way.at(moment.now);
    std::vector<std::pair<double, const enemy*>> found;
    found.reserve(moment.run.enemies.size());
    for (const enemy& one : moment.run.enemies) {
        const bool is_shown = shown.has(one.id), falls = moment.now < one.died_at + RINGS,
                   is_after_him = one.hunts() && one.prey == moment.profile["id"].view();
        if (one.alive() || falls || is_shown)
            found.emplace_back(
                one.point.distance(him) - (is_shown ? STAYS : 0) - (is_after_him || falls ? IS_AFTER_HIM : 0), &one);
    }
    if (found.size() > field_fight::MOST_BODIES) {
        std::ranges::nth_element(found, found.begin() + field_fight::MOST_BODIES);
        found.resize(field_fight::MOST_BODIES);
        std::ranges::sort(found, {}, [](const auto& one) { return one.second; });
    }
    std::vector<const enemy*> members;
    members.reserve(found.size());
    for (const auto& [away, one] : found)
        members.push_back(one);
    return members;
}

// Whether the fight is told as one of these, each as strong as it is now: a great boss grows with its foes, and whoever
// comes to others finds theirs.
bool tells_of(const Value& encounter, const std::vector<const enemy*>& members) {
    int64_t health = 0;
    for (const enemy* one : members)
        health += one->spec["health"].whole();
    return health == encounter["enemy_spec"]["health"].whole() &&
           std::ranges::equal(members, encounter["targets"].items(), {}, &enemy::id,
                              [](const Value& row) { return row["id"].text(); });
}

// The row of a group holds only what differs from the group.
Value member_row(const enemy& one, const Value& group) {
    Value row = Value::record({{"id", one.id}});
    for (const char* key : {"name", "level", "health", "damage", "resistances", "xp", "material", "world_boss"})
        if (one.spec.has(key) && (key == std::string_view("health") || one.spec[key] != group[key]))
            row.set(key, one.spec[key]);
    return row;
}

// A group of all that take part, named after the one that is nearest to him.
Value group_spec(const std::vector<const enemy*>& members, const enemy& first) {
    Value group = first.spec;
    group.remove("habit");
    group.set("id", first.id);
    int64_t health = 0;
    Value rows = Value::list();
    for (const enemy* one : members) {
        health += one->spec["health"].whole();
        rows.add(member_row(*one, group));
    }
    group.set("health", health);
    group.set("targets", rows);
    return group;
}

void add_events(field_moment& moment, Value& encounter) {
    int64_t seq = encounter["event_seq"].whole();
    Value events = encounter["damage_events"];
    for (Value event : moment.events) {
        event.set("seq", ++seq);
        event.set("at", hundredths(moment.now));
        encounter.set("last_damage", event["damage"]);
        encounter.set("last_target", event["target"]);
        field::keep_latest(events, seq, std::move(event));
    }
    encounter.set("event_seq", seq);
    encounter.set("damage_events", events);
}

void show_fight(field_moment& moment) {
    const field_run& run = moment.run;
    Value encounter = moment.profile["adventure"]["encounter"];
    const bool goes_on = encounter["phase"].view() == "field";
    const std::vector<const enemy*> members = taking_part(moment, goes_on ? encounter["field"]["bodies"] : Value());
    const Point him = run.way.at(moment.now);
    const enemy& first = **std::ranges::min_element(
        members, {}, [&](const enemy* one) { return (one->hunts() ? 0 : 1e6) + one->point.distance(him); });
    const bool has_changed = !goes_on || !tells_of(encounter, members);
    if (!goes_on) {
        encounter = encounters::make(moment, "field", encounters::site(run, first), Value());
        deeds::report(moment.profile, {deed::Kind::met}, moment.now);
    }
    if (has_changed) {
        const Value spec = group_spec(members, first);
        encounter.set("enemy_spec", spec);
        encounter.set("merged", false);
        Value field = made_for_fight(run, first);
        update_for_fight(field, first);
        field.merge(
            Value::record({{"enemy_id", spec["id"]}, {"max_health", spec["health"]}, {"cycle_done", Value::list()}}));
        field.remove("aim_point");
        encounter.set("field", field);
    }
    // The same members stand in the same places.
    const Value before = encounter["field"]["bodies"], listed = encounter["targets"];
    Value targets = has_changed ? Value::list() : listed, bodies = has_changed ? Value::record() : before;
    int64_t health = 0;
    std::string_view selected = members.front()->id;
    for (size_t i = 0; i < members.size(); i++) {
        const enemy& one = *members[i];
        if (one.health > 0 && health == 0)
            selected = one.id;
        health += one.health;
        if (targets[i]["health"] != one.health)
            targets.set(i, Value::record({{"id", one.id}, {"health", one.health}}));
        const Value& known = before[one.id];
        Value body = known.is_null() ? made_for_fight(run, one) : known;
        update_for_fight(body, one);
        if (!same(body, bodies[one.id]))
            bodies.set(one.id, std::move(body));
    }
    if (!same(targets, listed))
        encounter.set("targets", targets);
    encounter.set("selected_target", selected);
    encounter.set("enemy_health", health);
    encounter.set("updated_at", moment.now);
    encounter.set({"field", "at"}, moment.now);
    encounter.set({"field", "bodies"}, bodies);
    encounter.set({"field", "hazards"}, hazards(run));
    if (const Value next = reinforcement(run); next != encounter["field"]["reinforcement"])
        encounter.set({"field", "reinforcement"}, next);
    add_events(moment, encounter);
    moment.profile.set({"adventure", "encounter"}, encounter);
    // All of them are in the fight.
    if (!moment.cordon()["population"].empty())
        moment.set("population", Value::list());
}

}

void field::keep_latest(Value& list, int64_t number, Value row) {
    // Those of a second and a little more, as long as the client shows them.
    constexpr size_t MOST = 12;
    // A list that grew would be told whole each time.
    if (list.size() != MOST)
        list = Value::list(std::vector<Value>(MOST, Value::record()));
    list.set({number % static_cast<int64_t>(MOST)}, std::move(row));
}

void field::show_population(field_moment& moment) {
    const Value before = moment.cordon()["population"];
    std::vector<Value> population;
    for (const enemy& one : moment.run.enemies) {
        const Value& same_place = before[population.size()];
        Value body = same_place["enemy_id"].view() == one.id ? same_place : made(moment.run, one);
        update(body, one);
        population.push_back(std::move(body));
    }
    moment.set("population", reuse(Value::list(std::move(population)), before));
}

void field::show(field_moment& moment) {
    follow(moment);
    for (enemy& one : moment.run.joining)
        moment.run.enemies.push_back(std::move(one));
    moment.run.joining.clear();
    weapons::refresh(moment);
    // Who falls there has lost, and that is all.
    if (is_duel(moment.profile))
        return;
    pet::show(moment);
    strength::show(moment);
    const Value encounter = moment.profile["adventure"]["encounter"];
    const std::string_view phase = encounter["phase"].view();
    if (phase == "defeat")
        return;
    if (moment.profile["health"].whole() <= 0)
        return encounters::defeat(moment);
    const bool is_hunted = std::ranges::any_of(moment.run.enemies, &enemy::hunts);
    if (!is_hunted)
        moment.run.warned_at = 0;
    else if (moment.run.warned_at <= 0)
        moment.run.warned_at = moment.now;
    if (is_hunted || rings_out(moment))
        return show_fight(moment);
    if (phase == "field") {
        moment.profile.set({"adventure", "encounter"}, {});
        tell_deeds(moment);
    }
    show_population(moment);
}
