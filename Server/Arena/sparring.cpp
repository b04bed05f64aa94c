#include "Server/Arena/sparring.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"
#include "Server/Field/ways.h"
#include "Server/Field/weapons.h"
#include "Server/Travel/whereabouts.h"

namespace {

struct Named {
    std::string_view name;
    sparring::Way way;
};
constexpr Named WAYS[] = {{"shoots", sparring::Way::shoots},
                          {"rushes", sparring::Way::rushes},
                          {"waits", sparring::Way::waits},
                          {"throws", sparring::Way::throws},
                          {"stands", sparring::Way::stands}};

// What he heard of the other one so long ago is worth nothing.
constexpr double FORGETS = 5;
// He comes out of his corner after so long without a sign of the other one.
constexpr double PATIENCE = 6;
// When both have lost each other for so long, the crowd shouts where the other one is.
constexpr double SHOUTS = 10;
// How long somebody with a blade waits for his moment, and how long that lasts.
constexpr double HIDES = 18, CHARGES = 5;
// A fighter gets behind cover when he has lost such a part of his health in the open. Whoever has come near enough for
// a blade bears more.
constexpr double BEARS = 0.25, BEARS_AT_HAND = 0.45;
// After so long the crowd has had enough of hiding.
constexpr double BORES = 45;

const geometry::Walls& walls_of(const character& who) {
    return geometry::walls(who.run.room, who.run.map);
}

const Value& field_of(const character& who) {
    return who.profile["travel"]["cordon"];
}

const Value& weapon_of(const character& who) {
    return field_of(who)["weapon"];
}

bool is_blade(const Value& weapon) {
    return weapon["capacity"].whole() == 0;
}

bool is_spent(const Value& weapon) {
    return !is_blade(weapon) && weapon["rounds"].whole() == 0;
}

// The spot nearest to `to` that can't be seen from there, nor be reached at once.
Point cover(const character& who, Point from, Point to) {
    constexpr double APART = 60, NEAR = 110;
    const Value& bounds = geometry::room_data(who.run.room, who.run.map)["bounds"];
    const geometry::Walls& walls = walls_of(who);
    Point best = geometry::position(who.profile);
    double least = std::numeric_limits<double>::max();
    for (double x = bounds[0].real() + APART / 2; x < bounds[0].real() + bounds[2].real(); x += APART)
        for (double y = bounds[1].real() + APART / 2; y < bounds[1].real() + bounds[3].real(); y += APART) {
            const Point spot{x, y};
            if (spot.distance(to) >= least || spot.distance(from) < NEAR || !geometry::clear(spot, walls) ||
                ways::sees(spot, from, walls))
                continue;
            least = spot.distance(to);
            best = spot;
        }
    return best;
}

}

sparring::Way sparring::way_of(std::string_view name) {
    const auto* found = std::ranges::find(WAYS, name, &Named::name);
    return found == std::end(WAYS) ? Way::shoots : found->way;
}

void sparring::live(game& all, character& own, character& foe, bool fights, double now, double seconds) {
    company others(all, own, foe);
    field_moment moment{own.profile, own.run, now, {}, &others};
    // He has heard the bell.
    if (fights && known_at < 0) {
        known_at = now;
        bold_from = now + BORES;
    }
    if (fights && (charges_at <= 0 || now > charges_at + CHARGES))
        charges_at = now + HIDES * (0.4 + own.run.way.at(now).distance(believed) / 640);
    _look(own, foe, now, seconds);
    if (fights && way != Way::stands) {
        _flinch(moment);
        _walk(own, now, seconds);
    }
    field::go_on(moment);
    if (fights)
        _use_hands(moment, foe);
    else
        _take_up(moment);
    own.profile.set({"travel", "updated_at"}, now);
    moment.set("at", now);
    moment.set("seq", static_cast<int64_t>(now * 10));
    field::show(moment);
    others.deliver();
}

// --- What he knows

void sparring::_look(const character& own, const character& foe, double now, double seconds) {
    constexpr double CORNER_OF_THE_EYE = 1.4, FEELS = 130, HEARS_STEPS = 280, RUNS = 170;
    const Point here = geometry::position(own.profile), there = geometry::position(foe.profile);
    const double away = here.distance(there);
    const bool faces = std::abs(wrapped((there - here).angle() - field_of(own)["aim"].real())) < CORNER_OF_THE_EYE;
    const bool sees = (faces || away < FEELS) && ways::sees(here, there, walls_of(own));
    if (!sees)
        sees_since = 0;
    else if (sees_since <= 0)
        sees_since = now;
    const bool has_shot = field_of(foe)["shot_at"].real() > now - 2 * seconds,
               runs = away < HEARS_STEPS && foe.run.way.velocity(now).length() > RUNS;
    if (!sees && !has_shot && !runs) {
        if (now > known_at + SHOUTS)
            believed = there;
        return;
    }
    believed = there;
    known_at = now;
}

// --- Where he goes

void sparring::_flinch(const field_moment& moment) {
    const double health = moment.profile["health"].real(), most = moment.profile["stats"]["health"].real(1);
    const bool has_blade = is_blade(moment.cordon()["weapon"]);
    const double lost = (came_with - health) / most;
    if (moment.now < hides_until || came_with <= 0) {
        came_with = health;
    } else if (moment.now < bold_from && lost > (has_blade ? BEARS_AT_HAND : BEARS)) {
        const double pause = moment.chance("flinch", static_cast<int64_t>(health)).real(2, 4);
        hides_until = moment.now + pause * (has_blade ? 2 : 1);
        thinks_at = moment.now;
    }
}

void sparring::_decide(const character& own, double now) {
    Random chance = Random(static_cast<uint64_t>(now * 1000) * 2654435761u + own.run.map.size());
    const Point here = geometry::position(own.profile);
    const Value& weapon = weapon_of(own);
    const bool is_known = now < known_at + FORGETS, throws_now = weapon["family"].view() == "grenade",
               has_blade = is_blade(weapon) && !throws_now;
    thinks_at = now + chance.real(0.45, 1.1);
    side = chance.chance(0.6) ? -side : side;
    const bool is_busy = std::max(weapon["reload_end"].real(), weapon["ready_at"].real()) > now;
    if (is_spent(weapon) || throws_now || is_busy || now < hides_until) {
        goal = cover(own, believed, here);
    } else if (has_blade && now < charges_at && here.distance(believed) > 170) {
        // From cover to cover, until the moment has come.
        goal = cover(own, believed, believed);
    } else if (sees_since > 0 && has_blade) {
        // Not straight into the barrel, and never standing before it.
        const Point there = believed - here;
        const Point ahead = there.direction(), flank = believed + Point{-ahead.y, ahead.x} * side * 60;
        goal = there.length() < 130 ? flank : here + ahead.turned(side * 0.6) * 110;
    } else if (sees_since > 0) {
        const Point there = believed - here;
        const double far = way == Way::waits ? 420 : 300, near = 160;
        const double wanted = std::min(now < bold_from ? far : near, weapon["range"].real(300) * 0.6);
        const Point ahead = there.direction(), aside = Point{-ahead.y, ahead.x} * side;
        goal = here + aside * 130 + ahead * std::clamp(there.length() - wanted, -80.0, 80.0);
    } else if (way == Way::waits && now < bold_from && now < std::max(known_at, 0.0) + PATIENCE) {
        goal = cover(own, believed, here);
    } else if (is_known || now > known_at + SHOUTS) {
        goal = believed;
    } else {
        // He looks for him, behind one cover after the other.
        const Value& bounds = geometry::room_data(own.run.room, own.run.map)["bounds"];
        goal = {bounds[0].real() + chance.real() * bounds[2].real(),
                bounds[1].real() + chance.real() * bounds[3].real()};
        thinks_at = now + 2;
    }
    goal = ways::spot(goal, own.run.room, own.run.map);
}

void sparring::_walk(character& own, double now, double seconds) {
    constexpr double THERE = 10;
    const Point before = geometry::position(own.profile);
    if (now >= thinks_at || before.distance(goal) < THERE)
        _decide(own, now);
    const std::string &map = own.run.map, &room = own.run.room;
    const bool runs = sees_since <= 0 || now < hides_until || is_blade(weapon_of(own)) || is_spent(weapon_of(own));
    double length = geometry::rules()["speed"].real() * geometry::room_speed(room, map) * seconds *
                    (runs ? geometry::run_multiplier(room, map) : 1);
    Point here = before;
    for (int corners = 0; corners < 4 && length > 1 && here != goal; corners++) {
        const Point part = ways::next(here, goal, room, map) - here;
        if (part.length() <= 0)
            break;
        here += part.direction() * std::min(length, part.length());
        length -= part.length();
    }
    here = {std::round(here.x), std::round(here.y)};
    if (!geometry::clear(here, walls_of(own)))
        here = before;
    own.profile.set({"travel", "cordon", "running"}, runs && here != before);
    // Without anybody to look at he looks where he goes.
    if (now >= known_at + FORGETS)
        whereabouts::face(own.profile, here - before);
    whereabouts::move(own.profile, here);
}

// --- What he does there

void sparring::_take_up(field_moment& moment) {
    const Value& worn = moment.profile["equipment"];
    if (way == Way::throws && worn["grenade"].is_record())
        weapons::draw(moment, "grenade");
    else if (way == Way::rushes)
        weapons::draw(moment, worn["melee"].is_record() ? "melee" : "unarmed");
}

void sparring::_use_hands(field_moment& moment, const character& foe) {
    if (_throw(moment))
        return;
    const Value weapon = moment.cordon()["weapon"];
    // Out of cartridges everybody is a knife fighter.
    if (!is_blade(weapon) && weapon["ammo"].whole() <= 0)
        weapons::draw(moment, moment.profile["equipment"]["melee"].is_record() ? "melee" : "unarmed");
    // Whoever sees nobody fills his magazine.
    const bool is_low = 3 * weapon["rounds"].whole() < weapon["capacity"].whole();
    if (is_spent(weapon) || (is_low && sees_since <= 0))
        weapons::reload(moment);
    _strike(moment, foe);
}

// True while he has a grenade in his hand. He takes another one only where nobody sees him do it.
bool sparring::_throw(field_moment& moment) {
    constexpr double LEAST = 120, NEAR = 250, MOST = 560;
    const Point there = believed - geometry::position(moment.profile);
    const bool is_known = moment.now < known_at + FORGETS;
    if (moment.cordon()["weapon"]["family"].view() != "grenade")
        return way == Way::throws && moment.profile["equipment"]["grenade"].is_record() && is_known &&
               sees_since <= 0 && there.length() > NEAR && weapons::draw(moment, "grenade");
    moment.set("aim", there.angle());
    // Nobody waits with it in his hand for ever.
    if (!is_known && sees_since <= 0 && moment.now > known_at + 2 * FORGETS)
        return !weapons::draw(moment, moment.run.sheathed.empty() ? "primary_weapon" : moment.run.sheathed);
    if (!weapons::is_drawing(moment) && is_known && there.length() < MOST) {
        Random chance = moment.chance("throw", static_cast<int64_t>(moment.now * 10));
        const double missed = (1 - skill) * 0.15;
        weapons::throw_grenade(moment, there.angle() + chance.real(-missed, missed),
                               std::clamp((there.length() - LEAST) / (MOST - LEAST), 0.0, 1.0));
    }
    return true;
}

// Whoever stands there is a target. Who moves is shot at where he was, and not well: the eye follows him late, a
// master's, too, and the nearer he is, the more the hand has to turn.
void sparring::_strike(field_moment& moment, const character& foe) {
    constexpr double BODY = 25, STRAYS = 0.45, SWUNG_WIDE = 0.4;
    const double reacts = mix(1.2, 0.25, skill), late = mix(0.34, 0.25, skill);
    const Value weapon = moment.cordon()["weapon"], seen = moment.profile;
    const Point here = geometry::position(moment.profile);
    if (sees_since <= 0) {
        if (moment.now < known_at + FORGETS)
            moment.set("aim", (believed - here).angle());
        return weapons::pull(moment, {}, seen);
    }
    const Point there = foe.run.way.at(moment.now - late) - here;
    const double sees_for = moment.now - sees_since,
                 turns = foe.run.way.velocity(moment.now).length() / std::max(BODY, there.length());
    const double hand = (mix(0.2, 0.03, skill) + STRAYS * turns) * (1 + std::exp(-sees_for / 0.7)) *
                        (is_blade(weapon) ? SWUNG_WIDE : 1);
    Random chance = moment.chance("hand", static_cast<int64_t>(moment.now * 10));
    moment.set("aim", wrapped(there.angle() + (chance.real() + chance.real() - 1) * hand));
    const bool in_reach = there.length() < (is_blade(weapon) ? weapon["range"].real() + 10 : weapon["range"].real());
    if (moment.now > breathes_until + 0.9)
        breathes_until = moment.now + chance.real(0.3, 0.8) * mix(2.6, 0.8, skill);
    const bool fires = in_reach && sees_for > reacts && (is_blade(weapon) || moment.now > breathes_until);
    weapons::pull(moment, {fires}, seen);
}
