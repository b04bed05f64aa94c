/*
 * Lets one played person catch up with the clock while he is out, at the moment somebody asks for
 * him. live cuts the time since its last call into beats and hands each to the caller, who walks,
 * bandages and shoots within it. recovers has to be asked before live: it carries him from a fall
 * to the hospital and says when there is nothing to live. What must last between calls stands in
 * one record under OUT in his state, mostly as times.
 */
#include "Server/Social/bot_body.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <utility>

#include "Data/Models/character_stats.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Server/Field/ways.h"
#include "Server/Field/weapons.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/bots.h"
#include "Server/Travel/whereabouts.h"

namespace {

// In his state, and never written down.
constexpr std::string_view OUT = "out";
// So long after the last word about him he goes back to his own day.
constexpr double LINGERS = 90;
// The longest piece of time that he lives at once, and how far back he lives anything.
constexpr double BEAT = 0.2, LONGEST = 4;
// How long he lies where he fell.
constexpr double LIES = 6;

}

bool bot_body::is_out(const character& who, double now) {
    return now < who.state[OUT]["at"].real() + LINGERS;
}

const Value& bot_body::remembers(std::string_view what) const {
    return who.state[OUT][what];
}

void bot_body::remember(std::string_view what, Value value) {
    who.state.set({OUT, what}, std::move(value));
}

void bot_body::_make_ready(double now) {
    Value& profile = who.profile;
    profile.set("level", bots::person(who.id)["level"]);
    character_stats::refresh(profile);
    profile.set("health", profile["stats"]["health"]);
    profile.set({"travel", "journey"}, {});
    // Nobody goes out with bare hands.
    constexpr const char *SLOT = "secondary_weapon", *PISTOL = "pm";
    const auto is_worn = [&](const char* slot) { return profile["equipment"][slot].is_record(); };
    if (std::ranges::none_of(std::array{"primary_weapon", SLOT, "melee"}, is_worn)) {
        const Value lent = item_catalog::make_instance(PISTOL, "lent_pistol");
        profile.add("inventory", lent);
        profile.set({"equipment", SLOT}, lent);
    }
    // The new record drops what else he remembered, such as `fell` and `bandaged`. `rests` stays,
    // since the followers still read it to know that he is back from the hospital.
    who.state.set(OUT, Value::record({{"at", now}, {"rests", remembers("rests")}}));
}

void bot_body::live(double now, const std::function<void(double now, double seconds)>& beat) {
    const double last = remembers("at").real();
    if (now > last + LINGERS)
        _make_ready(now);
    remember("at", now);
    // After a long pause only the last four seconds are lived. A clock that stood still or went
    // back gives a span of 0.
    const double from = std::clamp(last, now - LONGEST, now);
    // Half a second makes 3 beats of about 0.17. One beat is lived even when no time has passed,
    // so the division below never meets a zero.
    const int beats = std::max(1, static_cast<int>(std::ceil((now - from) / BEAT)));
    const double seconds = (now - from) / beats;
    for (int i = 1; i <= beats && who.profile["health"].whole() > 0; i++) {
        const double then = from + i * seconds;
        beat(then, seconds);
        who.profile.set({"travel", "updated_at"}, then);
        who.profile.set({"travel", "cordon", "at"}, then);
        who.profile.set({"travel", "cordon", "seq"}, static_cast<int64_t>(then * 10));
        who.used_at = then;
    }
}

// The first call after a fall notes the time and calls `falls`. Calls within LIES seconds only
// return true, and the next one heals him, puts him in the yard and starts the rest of `seconds`.
// Fallen at 100 with 180 to rest, and asked at 106, he is moved then and free from 286.
bool bot_body::recovers(double now, double seconds, const std::function<void()>& falls) {
    Value& profile = who.profile;
    if (profile["health"].whole() > 0 && profile["adventure"]["encounter"]["phase"].view() != "defeat")
        return now < remembers("rests").real();
    const double fell = remembers("fell").real();
    if (fell <= 0) {
        remember("fell", now);
        falls();
    }
    if (fell <= 0 || now < fell + LIES)
        return true;
    profile.set({"adventure", "encounter"}, {});
    profile.remove({"pvp", "death"});
    profile.set("health", profile["stats"]["health"]);
    whereabouts::put(profile, geometry::HOME, "yard", now);
    // Without `at` in this record is_out lets him go back to his own day, and without `fell` the
    // next fall counts as a new one.
    who.state.set(OUT, Value::record({{"rests", now + seconds}}));
    return true;
}

Point bot_body::here() const {
    return geometry::position(who.profile);
}

double bot_body::reach() const {
    const Value& weapon = who.profile["travel"]["cordon"]["weapon"];
    return weapon["item_id"].view() == "unarmed" ? 0 : weapon["range"].real();
}

void bot_body::walk(Point goal, bool runs, double seconds, double faster) {
    constexpr double THERE = 12;
    constexpr int MOST_CORNERS = 4;
    const Value& travel = who.profile["travel"];
    const std::string map = travel["map_id"].text(), room = travel["cordon"]["room"].text();
    const Point before = here();
    double length = geometry::rules()["speed"].real() * geometry::room_speed(room, map) * seconds * faster *
                    (runs ? geometry::run_multiplier(room, map) : 1);
    Point at = before;
    goal = before.distance(goal) < THERE ? before : ways::spot(goal, room, map);
    // Each turn goes straight to the next corner, or as far as the length still reaches. A
    // remainder of 1 or less isn't walked.
    for (int corner = 0; corner < MOST_CORNERS && length > 1 && at != goal; corner++) {
        const Point part = ways::next(at, goal, room, map) - at;
        if (part.length() <= 0)
            break;
        at += part.direction() * std::min(length, part.length());
        length -= part.length();
    }
    at = {std::round(at.x), std::round(at.y)};
    if (!geometry::clear(at, room, map))
        at = ways::spot(at, room, map);
    who.profile.set({"travel", "cordon", "running"}, runs && at != before);
    if (at != before)
        whereabouts::face(who.profile, at - before);
    whereabouts::move(who.profile, at);
}

bool bot_body::bandages(bool in_fight, double now, double seconds, const std::function<void()>& begins) {
    constexpr double TAKES = 2.5, PAUSE = 14, HELPS = 0.35, HEALS = 0.04, WEAK = 0.45;
    const double most = who.profile["stats"]["health"].real(1), health = who.profile["health"].real();
    const auto heal = [&](double share) {
        // Rounding up keeps the small shares of single beats from being lost: 50 of 100 and 0.2
        // seconds give 50.8, which becomes 51.
        who.profile.set("health", std::min(rounded(most), rounded(std::ceil(health + most * share))));
    };
    const double until = remembers("bandaged").real();
    if (until > now)
        return true;
    // Only the beat in which the bandage ended gives its healing: 40 of 100 become 75.
    if (until > now - seconds)
        heal(HELPS);
    else if (!in_fight && health < most)
        heal(HEALS * seconds);
    if (!in_fight || health > most * WEAK || now < until + PAUSE)
        return false;
    remember("bandaged", now + TAKES);
    begins();
    return true;
}

// His pockets are never empty.
void bot_body::_load(field_moment& moment) {
    const Value weapon = moment.cordon()["weapon"];
    const int64_t capacity = weapon["capacity"].whole();
    const std::string ammo = weapon["ammo_kind"].text();
    if (!ammo.empty() && weapon["ammo"].whole() < capacity)
        backpack::add(who.profile, ammo, 2 * capacity);
    if (capacity > 0 && weapon["rounds"].whole() == 0)
        weapons::reload(moment);
}

// The aim wavers by up to 0.11 radians. Time is cut into windows of 0.8 seconds, and in every
// third he holds his fire. The hash of his id shifts the windows, so that not all pause together:
// at 2.6 a shift of 0 gives window 3 and a pause, a shift of 0.9 gives window 4 and fire.
void bot_body::shoot(field_moment& moment, Point target, bool may) {
    constexpr double HAND = 0.11, BURST = 0.8;
    const Value seen = who.profile;
    _load(moment);
    const auto beat = static_cast<int64_t>(moment.now * 10);
    Random chance = moment.chance("hand", beat);
    moment.set("aim", (target - here()).angle() + chance.real(-HAND, HAND));
    // A burst, and a breath.
    const bool breathes = static_cast<int64_t>(moment.now / BURST + text_hash(who.id) % 10 / 10.0) % 3 == 0;
    weapons::pull(moment, {may && !breathes}, seen);
}

// Loads as shoot does, so an empty weapon is reloaded between fights too.
void bot_body::lower(field_moment& moment) {
    const Value seen = who.profile;
    _load(moment);
    weapons::pull(moment, {false}, seen);
}
