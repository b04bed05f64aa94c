// The field's time. A room has no loop of its own: whoever asks brings it up to the present, in steps that lie fixed on
// the server's clock, so that it makes no difference how often he asks.
#include <algorithm>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/vision_model.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Server/Field/ambush.h"
#include "Server/Field/boss_lair.h"
#include "Server/Field/company.h"
#include "Server/Field/crosses.h"
#include "Server/Field/fishing.h"
#include "Server/Field/hunt.h"
#include "Server/Field/lamps.h"
#include "Server/Field/moment.h"
#include "Server/Field/news.h"
#include "Server/Field/pet.h"
#include "Server/Field/rivals.h"
#include "Server/Field/searching.h"
#include "Server/Field/shard_hunt.h"
#include "Server/Field/towers.h"
#include "Server/Field/ways.h"
#include "Server/Field/weapons.h"

namespace {

// By then everybody has walked home: longer spans need no steps.
constexpr double ASLEEP = 60;
constexpr double REMEMBERED = 1.2;
// So long after his last shot he is still in a fight.
constexpr double FIGHTING = 8;
constexpr double EXPLODED = 1.3;

// The men of a lair, as long as he hasn't shot at them.
std::vector<int64_t> friends(const Value& profile, const field_run& run) {
    const Value& room = geometry::room_data(run.room, run.map);
    std::vector<int64_t> found;
    for (const Value& camp : room["camps"].items()) {
        const Value& lair = camp["lair"];
        if (lair.empty() || !campaign_model::lair_at_peace(profile["campaign"], lair))
            continue;
        for (int64_t band = 0; band < static_cast<int64_t>(room["patrols"].size()); band++)
            if (room["patrols"][band]["lair"] == lair["flag"] && !run.angered.contains(band))
                found.push_back(band);
    }
    return found;
}

// Whoever has come to terms with him about his road leaves it, unless a comrade of his has yet to talk with them.
void clear_the_road(field_moment& moment) {
    field_run& run = moment.run;
    const std::vector<int64_t> bands = friends(moment.profile, run);
    if (bands.empty() || !company::fellows(moment).empty())
        return;
    const Value& story = moment.profile["campaign"]["story"];
    const Value& patrols = geometry::room_data(run.room, run.map)["patrols"];
    std::erase_if(run.enemies, [&](const enemy& one) {
        return one.alive() && std::ranges::count(bands, one.band) > 0 &&
               !story[patrols[one.band]["lair"].view()].is_null();
    });
}

quarry perceived(const Value& profile, const field_run& run, double now) {
    const Value& cordon = profile["travel"]["cordon"];
    quarry him;
    him.id = profile["id"].text();
    him.point = run.way.at(now);
    him.velocity = run.way.velocity(now);
    him.bend = run.way.bend(now);
    him.aim = cordon["aim"].real();
    him.stands = run.way.stands(now);
    him.level = profile["level"].whole(1);
    him.running = cordon["running"].boolean() || cordon["riding"].boolean();
    him.reloading = cordon["weapon"]["reload_end"].real() > now;
    if (vision_model::active(profile, "flashlight"))
        him.shines = vision_model::spec(profile, "flashlight")["range_m"].real() / geometry::meters_per_pixel();
    him.noise = run.noise;
    him.fights = now < cordon["shot_at"].real() + FIGHTING;
    him.has_fallen = profile["health"].whole() <= 0;
    him.is_silent = run.is_silent(now);
    him.arrives = now < run.arrived_at + field_run::ARRIVING;
    him.safe_until = run.safe_until();
    him.friends = friends(profile, run);
    if (run.map != gang_model::rules()["hq"]["lands"].view())
        return him;
    him.guarded = gang_model::rules()["capture"]["radius"].real();
    for (const Value& territory : profile["gang"]["territories"].items())
        him.flags.push_back(to_point(gang_model::territory(territory.view())["point"]));
    return him;
}

// Himself first.
std::vector<quarry> everybody(const field_moment& moment, double now) {
    // A shot of somebody else rings in the air for a moment.
    constexpr double ECHO = 0.25;
    std::vector<quarry> them = {perceived(moment.profile, moment.run, now)};
    for (const character* other : company::fellows(moment)) {
        them.push_back(perceived(other->profile, other->run, now));
        if (now > other->profile["travel"]["cordon"]["shot_at"].real() + ECHO)
            them.back().noise = 0;
    }
    return them;
}

// What has been thrown goes off.
void explode(field_moment& moment, const Value& thrown) {
    const Value item = Value::record({{"definition_id", thrown["weapon_id"]}});
    Random chance = moment.chance("blast", thrown["number"].whole());
    for (enemy& one : moment.run.enemies) {
        const double share = one.is_there() ? field::reached(moment, thrown, one.point) : 0;
        if (share <= 0)
            continue;
        const strike_model::Hit hit = strike_model::given(moment.profile, item, one.spec, {chance.real(), 1, 1});
        field::wound(moment, one,
                     {rounded(static_cast<double>(hit.damage) * share), false, hit.blocked, one.point,
                      thrown["weapon_id"].text(), "grenade"});
    }
    moment.run.noise = std::max(moment.run.noise, 1400.0);
    field::blast_character(moment, thrown,
                           field::reached(moment, thrown, moment.run.way.at(thrown["detonate_at"].real())), chance);
    rivals::blast(moment, thrown, chance);
}

void explode_due(field_moment& moment, double now) {
    const Value thrown = moment.cordon()["projectiles"];
    if (thrown.empty())
        return;
    Value left = Value::list();
    for (Value one : thrown.items()) {
        if (one["detonate_at"].real() <= now && !one["done"].boolean()) {
            one.set("done", true);
            explode(moment, one);
        }
        if (one["detonate_at"].real() + EXPLODED > now)
            left.add(one);
    }
    if (left != thrown)
        moment.set("projectiles", left);
}

void step_room(field_moment& moment, double now) {
    field_run& run = moment.run;
    Random chance = moment.chance("step", run.step);
    hunt room({run.map, run.room, &geometry::walls(run.room, run.map)}, run.enemies, everybody(moment, now), now,
              Random(chance.next()));
    room.on_hit = [&](enemy& one, double hits, const quarry& him) {
        if (moment.profile["id"].view() == him.id)
            field::strike(moment, one, hits, chance);
        else
            moment.with->tell(him.id, news::blow(one, hits, him.point, now));
    };
    room.step();
    for (enemy& one : run.enemies)
        if (one.alive() && one.health <= 0)
            field::fall(moment, one);
    run.noise = 0;
}

void step_his_own(field_moment& moment, double now) {
    field_run& run = moment.run;
    pet::step(moment, now);
    explode_due(moment, now);
    // Where a body lies, nobody stands yet who may have been back for a while.
    const bool has_room = std::erase_if(run.enemies, [&](const enemy& one) {
                              return !one.alive() && now >= one.died_at + enemy::LIES;
                          }) > 0;
    if (has_room ||
        std::ranges::any_of(run.back.entries(), [&](const Entry& killed) { return killed.value.real() <= now; }))
        run.settle(now);
}

// Nobody was there for long: all have gone home.
void put_home(field_run& run, double now) {
    run.lived = static_cast<int64_t>(now / hunt::STEP);
    std::erase_if(run.enemies, [&](const enemy& one) { return !one.alive() && now >= one.died_at + enemy::LIES; });
    for (enemy& one : run.enemies)
        if (one.alive())
            one.go_home(now);
    run.step = static_cast<int64_t>(now / hunt::STEP);
    run.settle(now);
}

// Where several are, the room waits a little to hear of everybody's way; each one's own things don't.
void pass_steps(field_moment& moment) {
    constexpr auto AWAKE = static_cast<int64_t>(ASLEEP / hunt::STEP);
    field_run& run = moment.run;
    const double known = moment.with ? moment.with->known_until(run, moment.now) : moment.now;
    const auto last = static_cast<int64_t>(moment.now / hunt::STEP),
               last_of_all = static_cast<int64_t>(known / hunt::STEP);
    const int64_t first = std::min(run.step, run.lived) + 1;
    for (int64_t next = first; next <= std::min(last, first + AWAKE); next++) {
        const double now = static_cast<double>(next) * hunt::STEP;
        if (next > run.step && next <= last_of_all) {
            run.step = next;
            step_room(moment, now);
        }
        if (next > run.lived) {
            run.lived = next;
            step_his_own(moment, now);
        }
    }
    if (run.step < last_of_all)
        put_home(run, moment.now);
}

}

Random field_moment::chance(std::string_view what, int64_t number) const {
    const uint64_t whose = text_hash(profile["id"].view()),
                   where = text_hash(run.map + "/" + run.room, text_hash(what));
    return Random((whose << 32 | where) ^ static_cast<uint64_t>(number) * 0x9E3779B97F4A7C15u);
}

bool field::lives(const Value& profile) {
    const Value& travel = profile["travel"];
    const bool is_there =
        geometry::active(travel["map_id"].view()) || !geometry::camp_id(profile).empty() || is_duel(profile);
    return is_there && travel["cordon"].is_record() && travel["journey"].is_null();
}

bool field::is_duel(const Value& profile) {
    return !profile["duel_id"].is_null();
}

double field::reached(const field_moment& moment, const Value& thrown, Point body) {
    const Point point = to_point(thrown["point"]);
    const bool is_there = thrown["map_id"].view() == moment.run.map && thrown["room"].view() == moment.run.room &&
                          ways::sees(point, body, geometry::walls(moment.run.room, moment.run.map));
    return is_there ? std::clamp(1.3 - point.distance(body) / thrown["radius"].real(), 0.0, 1.0) : 0.0;
}

void field::follow(field_moment& moment) {
    field_run& run = moment.run;
    const std::string map = moment.profile["travel"]["map_id"].text(), room = moment.cordon()["room"].text("yard");
    if (run.map == map && run.room == room)
        return;
    if (moment.with)
        moment.with->part(run);
    run.enter(map, room, moment.now);
    run.way.restart(moment.now, geometry::position(moment.profile));
    run.held = false;
    run.heard_at = run.arrived_at = moment.now;
    if (moment.with)
        moment.with->share(moment);
}

bool field::break_off(field_moment& moment) {
    if (moment.profile["adventure"]["encounter"]["phase"].view() != "field")
        return false;
    put_home(moment.run, moment.now);
    moment.events.clear();
    moment.profile.set({"adventure", "encounter"}, {});
    moment.set("projectiles", Value::list());
    show(moment);
    return true;
}

void field::go_on(field_moment& moment) {
    field_run& run = moment.run;
    lamps::go_on(moment);
    shard_hunt::go_on(moment);
    if (!lives(moment.profile)) {
        if (moment.with)
            moment.with->part(run);
        news::take(moment);
        run.heard_at = moment.now;
        // Nobody hunts him in an anomaly, but he may load his weapon there.
        if (anomaly_model::inside(moment.profile))
            weapons::refresh(moment);
        return;
    }
    follow(moment);
    run.way.add(moment.now, geometry::position(moment.profile));
    if (moment.with)
        moment.with->share(moment);
    news::take(moment);
    crosses::go_on(moment);
    pass_steps(moment);
    clear_the_road(moment);
    run.way.forget(moment.now - REMEMBERED);
    if (run.is_silent(moment.now)) {
        run.held = false;
        // He has just come back, and may still wait for the place to be shown.
        run.arrived_at = moment.now;
    }
    run.heard_at = moment.now;
    if (!is_duel(moment.profile)) {
        boss_lair::go_on(moment);
        searching::go_on(moment);
        fishing::go_on(moment);
        towers::go_on(moment);
        ambush::go_on(moment);
    }
    weapons::refresh(moment);
}
