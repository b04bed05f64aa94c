// What all enemies have in common: strolling, noticing, moving, and the attack that is shown before it comes. How each
// kind hunts stands in hunting.cpp.
#include "Server/Field/hunt.h"

#include <algorithm>

#include "Platform/Core/number.h"
#include "Server/Field/ways.h"

namespace {

using Mood = enemy::Mood;

// Seconds of a clear view until somebody is sure.
constexpr double SURE = 0.5;
constexpr double BEHIND = 0.3;
// A lamp is seen from farther than it shines.
constexpr double LAMP_SEEN = 1.4;
// Nobody hunts what is further away, or what he has lost for so long.
constexpr double LOST = 1700, FORGOTTEN = 8;
// So long somebody looks for what he has half seen, and for whoever has shot.
constexpr double WONDERS = 4, LISTENS = 7;
// At so much of its speed it goes to look, goes home, and flees, unhurt or limping: whoever has beaten it can catch up.
constexpr double CREEPS = 0.5, TURNS_BACK = 0.7, RUNS = 0.9, LIMPS = 0.6;
// Whoever has fled so far from him has got away.
constexpr double FLED = 1100;
constexpr double STROLL = 190, STROLLING = 60;
constexpr double LEAST_GAP = 26;
// In a village nobody hunts further from home than this: its houses and roads are safe. Whoever shoots from there is
// worth a few steps more.
constexpr double OWN_GROUND = 300, DEFENDED = 630, NEIGHBOURS = 500;
// Elsewhere nobody runs after him further than this who doesn't shoot any more.
constexpr double CHASE = 1600;
// The ring in which a shot hits, and what a blow reaches beyond the bodies' distance.
constexpr double SHOT_RING = 42, BEYOND = 16;
// Who stands closer leaves him no way out between two of them.
constexpr double ROOM = 12;
// What is left of the pause between two attacks when nobody needs to take aim.
constexpr double PRESSED = 0.15;
// So much time lies between the blows of several.
constexpr double APART = 0.4, BITES_APART = 0.3;
// As many hits at once, at most, for whoever stays.
constexpr double DEEPEST = 4;
// Up to this level people still learn that one doesn't stay, from animals that are no stronger.
constexpr int64_t LEARNS = 2;
// Those are bitten so much more slowly.
constexpr double SLOWER = 3;
// Nobody misses whoever stands there; but the first blow of each finds him unprepared, and leaves him time to get away.
constexpr double FULLY = 1.5, WAKES_UP = 0.9;
constexpr double STUCK = 2.4;
// How far whoever charges runs on behind the place that was shown.
constexpr double OVERRUN = 110;
constexpr double STRIDE = 8;
// How long the crawler takes to shut when somebody looks at it.
constexpr double SHUTS = 0.6;

// Points go to the client with one digit, and stand here as it sees them.
Point tenths(Point p) {
    return {std::round(p.x * 10) / 10, std::round(p.y * 10) / 10};
}

double between(double a, double b) {
    return std::abs(wrapped(a - b));
}

}

void hunt::step() {
    for (enemy& one : _all)
        if (one.alive()) {
            _act(one);
            _keep_off(one);
        }
}

// A great boss leaves nobody in peace.
void hunt::_turn_to_another(enemy& one) {
    constexpr int64_t ATTACKS = 3;
    if (!one.spec["world_boss"].boolean() || one.attacks % ATTACKS != 0)
        return;
    const auto chosen = std::ranges::find(_them, one.prey, &quarry::id);
    for (auto next = chosen; chosen != _them.end();) {
        next = next + 1 == _them.end() ? _them.begin() : next + 1;
        if (next == chosen || !next->is_away()) {
            one.prey = next->id;
            return;
        }
    }
}

// Each minds one at a time: whom it was after, unless another is clearly nearer. An attack that was shown is carried
// out.
void hunt::_choose(enemy& one) {
    // A great boss follows whom it has turned to.
    constexpr double FOLLOWS = 1000;
    const double clearly = one.spec["world_boss"].boolean() ? 0 : 0.6;
    if (_them.size() == 1) {
        one.prey = _him->id;
        return;
    }
    const bool attacks = one.mood == Mood::aiming || one.mood == Mood::rushing || one.mood == Mood::holding;
    const quarry* best = nullptr;
    double least = 0;
    for (const quarry& each : _them) {
        _him = &each;
        const bool is_prey = one.hunts() && each.id == one.prey;
        if (_stance(one) == Stance::ignores || (!one.hunts() && !_perceives(one)))
            continue;
        double away = each.point.distance(one.point);
        if (is_prey && away < FOLLOWS)
            away *= attacks ? 0 : clearly;
        if (!best || away < least) {
            best = &each;
            least = away;
        }
    }
    _him = best ? best : &*std::ranges::min_element(_them, {}, [&](const quarry& each) {
        return each.point.distance(one.point) + (each.is_away() ? LOST * 10 : 0);
    });
    one.prey = _him->id;
}

void hunt::_act(enemy& one) {
    _choose(one);
    one.moving = false;
    if (_leaves_alone(one) && one.mood != Mood::calm && one.mood != Mood::returning && one.mood != Mood::fleeing) {
        one.feel(Mood::returning, now);
        one.windup_end = std::min(one.windup_end, now);
        one.notice = 0;
    }
    // It minds nobody else: see `exposed`.
    if (one.its->way == habit::Way::lurk)
        one.watched_since = !_is_watched(one) ? 0 : one.watched_since > 0 ? one.watched_since : now;
    _perceive(one);
    switch (one.mood) {
        case Mood::calm:
            return _stroll(one);
        case Mood::wary:
            if (now >= one.until)
                return one.feel(Mood::returning, now);
            // He looks up first, and doesn't step on what he looks for.
            if (one.goal.distance(one.point) > 60 && now > one.since + 0.8)
                _walk(one, one.goal, one.its->speed * CREEPS);
            return _face(one, one.goal);
        case Mood::hunting:
        case Mood::hidden:
            return _hunt(one);
        case Mood::aiming:
            return _carry_out(one);
        case Mood::rushing:
            return _rush(one);
        case Mood::holding:
            return _hold(one);
        case Mood::resting:
            return _rest(one);
        case Mood::fleeing: {
            const Point away = one.point + (one.point - _him->point).direction() * 300;
            _walk(one, ways::spot(away, _room.name, _room.map),
                  one.its->speed * (_share(one) < one.its->flees ? LIMPS : RUNS));
            if (one.point.distance(_him->point) > FLED || now > one.until)
                one.feel(Mood::returning, now);
            return;
        }
        case Mood::returning:
            if (one.point.distance(one.home) < 30 || !_walk(one, one.home, one.its->speed * TURNS_BACK))
                one.feel(Mood::calm, now, 2);
            return;
        case Mood::coming:
            if (now >= one.until)
                one.feel(Mood::hunting, now, 1);
            return;
        case Mood::dead:
            return;
    }
}

// A few steps about its home, then a while of nothing.
void hunt::_stroll(enemy& one) {
    // In the widest lands most are so far away that nobody sees them walk.
    constexpr double OUT_OF_SIGHT = 4800;
    if (now < one.until || one.point.distance(_him->point) > OUT_OF_SIGHT)
        return;
    const bool arrived = one.goal == Point{} || one.point.distance(one.goal) < 10;
    if (arrived || !_walk(one, one.goal, STROLLING)) {
        const Point wish = one.home + Point{1, 0}.turned(_chance.real(0, TAU)) * _chance.real(40, STROLL);
        one.goal = ways::open(one.point, wish, _room.name, _room.map) ? tenths(wish) : one.home;
        one.until = now + _chance.real(1, 6);
    }
}

// All reasons why an enemy leaves somebody alone; the first that holds counts.
hunt::Stance hunt::_stance(const enemy& one) const {
    // He can't defend himself: he lies there, or his client is silent or still draws the place.
    if (_him->is_away())
        return Stance::ignores;
    // They have come to terms with him, and he hasn't shot at them since. Where he is alone they leave the road: see
    // `clear_the_road`.
    if (std::ranges::count(_him->friends, one.band) > 0)
        return Stance::ignores;
    // It guards a flag of his own gang.
    if (std::ranges::any_of(_him->flags, [&](Point flag) { return flag.distance(one.home) <= _him->guarded; }))
        return Stance::ignores;
    // In a village he has left its ground. Those of one kind that live side by side defend each other.
    const auto defends = [&](const enemy& other) {
        return other.its == one.its && other.home.distance(one.home) <= NEIGHBOURS &&
               _him->point.distance(other.home) <= (_him->fights ? DEFENDED : OWN_GROUND);
    };
    if (_is_village && std::ranges::none_of(_all, defends))
        return Stance::lets_go;
    // Elsewhere he has run far enough, and shoots no more. Great bosses follow him everywhere.
    if (!_is_village && !_him->fights && !one.spec["world_boss"].boolean() && _him->point.distance(one.home) > CHASE)
        return Stance::lets_go;
    // He doesn't know yet that he is hunted, or has just been surprised.
    if (now < _him->safe_until)
        return Stance::watches;
    return Stance::hunts;
}

bool hunt::_perceives(const enemy& one) const {
    if (_leaves_alone(one))
        return false;
    const double away = one.point.distance(_him->point);
    double sight = mix(one.its->sees_by_day, one.its->sees_at_night, _darkness);
    const bool faces_him = between((_him->point - one.point).angle(),
                                   geometry::direction(static_cast<int>(one.direction)).angle()) < PI / 2;
    if (!faces_him && !one.hunts())
        sight *= BEHIND;
    if (_darkness > 0.5 && one.its->sees_at_night > 0)
        sight = std::max(sight, _him->shines * LAMP_SEEN);
    // Whoever knows that he is there finds him again.
    if (one.hunts())
        sight *= 2;
    const double speed = _him->velocity.length();
    const double hearing = speed < 20 ? 0 : _him->running ? one.its->hears_running : one.its->hears_steps;
    return away < hearing || (away < sight && _sees(one.point, _him->point));
}

void hunt::_perceive(enemy& one) {
    if (_perceives(one)) {
        // Right before him nobody wonders for long.
        const double near = one.point.distance(_him->point) < 120 ? 2 : 1;
        one.notice = std::min(1.0, one.notice + near * STEP / SURE);
        if (one.notice >= 1 && !one.hunts() && one.mood != Mood::fleeing)
            _join(one);
        else if (one.mood == Mood::calm)
            one.feel(Mood::wary, now, WONDERS);
        if (one.mood == Mood::wary)
            one.goal = tenths(_him->point);
        return;
    }
    one.notice = std::max(0.0, one.notice - STEP / FORGOTTEN);
    // A shot makes everybody look up who hears it, but for what is as high as a house or lies in wait.
    const bool hears = one.its->way != habit::Way::leap && one.its->way != habit::Way::lurk &&
                       _him->noise > one.point.distance(_him->point);
    if (hears && (one.mood == Mood::calm || one.mood == Mood::wary)) {
        one.feel(Mood::wary, now, LISTENS);
        one.goal = tenths(_him->point);
    }
    const bool lost = one.notice <= 0 || one.point.distance(_him->point) > LOST;
    if ((one.mood == Mood::hunting || one.mood == Mood::hidden) && lost)
        one.feel(Mood::returning, now);
}

void hunt::_join(enemy& one) {
    if (one.mood == Mood::dead || one.hunts())
        return;
    one.notice = 1;
    one.prey = _him->id;
    // Not all at once.
    one.feel(Mood::hunting, now, _chance.real(0.2, 0.9));
    one.side = _chance.chance(0.5) ? 1 : -1;
    one.done = 0;
    for (enemy* other : _band(one))
        _join(*other);
}

void hunt::provoke(enemy& one) {
    if (!one.alive())
        return;
    if (!_leaves_alone(one))
        return _join(one);
    // Nobody stays to be shot by somebody whom he may not reach.
    one.windup_end = std::min(one.windup_end, now);
    one.feel(Mood::fleeing, now, FLEES);
}

// --- The attack

// One aims at him at a time; at somebody who stands all do, but bites come one after the other, and so do shots: he
// sees what happens to him.
bool hunt::_may_attack(const enemy& one) const {
    if (_stance(one) != Stance::hunts || now < one.until)
        return false;
    const double lands = now + _windup(one);
    const bool shoots = one.its->way == habit::Way::shoot;
    return std::ranges::none_of(_all, [&](const enemy& other) {
        const bool attacks =
            &other != &one && other.prey == one.prey && (other.mood == Mood::aiming || other.mood == Mood::rushing);
        const double apart = shoots == (other.its->way == habit::Way::shoot) ? APART : 0;
        return attacks && (!_him->stands || std::abs(lands - other.windup_end) < apart);
    });
}

double hunt::_windup(const enemy& one) const {
    const std::vector<double>& windups = one.its->windups;
    return windups[static_cast<size_t>(one.done) % windups.size()];
}

// Where he will be when its next attack comes, as long as he keeps his way, be it straight or round in a circle.
Point hunt::_expected(const enemy& one) const {
    const double seconds = _windup(one), turned = _him->bend * seconds;
    if (std::abs(turned) < 0.05)
        return _him->point + _him->velocity * seconds;
    const Point ahead = _him->velocity * (std::sin(turned) / _him->bend);
    const Point aside = Point{-_him->velocity.y, _him->velocity.x} * ((1 - std::cos(turned)) / _him->bend);
    return _him->point + ahead + aside;
}

// The place of an attack never changes once it is shown.
void hunt::_aim(enemy& one, double reach) {
    const double windup = _windup(one);
    const Point way = _expected(one) - one.point;
    const double free = geometry::ray_length(one.point, way.direction(), std::min(reach, way.length()), *_room.walls);
    one.feel(Mood::aiming, now, windup);
    one.origin = one.point;
    one.target = tenths(one.point + way.direction() * std::max(1.0, free));
    one.windup_started = now;
    one.windup_end = one.until;
    one.struck = false;
    _face(one, one.target);
}

void hunt::_carry_out(enemy& one) {
    const habit& its = *one.its;
    const double left = one.windup_end - now;
    if (its.leaps()) {
        // It leaps so that it lands in time.
        const Point landing = one.landing();
        const double way = one.point.distance(landing);
        if (way > 1 && left < way / its.rush + STEP / 2)
            _move(one, (landing - one.point).direction() * std::min(way, its.rush * STEP));
    }
    if (left > STEP / 2)
        return;
    one.attacks++;
    one.done++;
    _judge(one);
    _turn_to_another(one);
}

void hunt::_judge(enemy& one) {
    const habit& its = *one.its;
    const bool last = one.done % its.row == 0;
    const double usual = last ? std::max(its.rest, its.pause) : _chance.real(its.pause, its.longest_pause);
    const double pause = usual * (_him->stands ? PRESSED : 1);
    switch (its.way) {
        case habit::Way::charge:
            // Who stood in the way is hit when it comes by.
            one.struck = !_meets(one, one.origin.distance(one.target) + BEYOND, its.arc);
            one.goal = _end_of_charge(one);
            return one.feel(Mood::rushing, now, 1.6);
        case habit::Way::shoot: {
            _hit_all(one, [&] {
                const bool hit = one.target.distance(_him->point) <= SHOT_RING && _sees(one.point, _him->point);
                return !hit ? 0 : one.point.distance(_him->point) > its.weak_from ? its.weak_hits : its.hits;
            });
            one.goal = last ? _cover(one) : Point{};
            return one.feel(last ? Mood::resting : Mood::hunting, now, pause);
        }
        case habit::Way::dive:
            _hit_all(one, [&] { return one.target.distance(_him->point) <= its.reach ? its.hits : 0; });
            // Nothing is left of it.
            one.health = 0;
            return;
        case habit::Way::lurk:
        case habit::Way::leap:
            // What doesn't move strikes from where it stands.
            if (its.speed > 0)
                one.point = ways::spot(one.landing(), _room.name, _room.map);
            if (!_hit_all(one, [&] { return one.target.distance(_him->point) <= its.reach ? its.hits : 0; }))
                return one.feel(Mood::resting, now, pause);
            return _stay(one, pause);
        case habit::Way::pack:
        case habit::Way::strike:
            break;
    }
    if (!_reaches(one, its.contact + BEYOND, its.arc))
        return one.feel(Mood::resting, now, pause);
    _hit(one, its.hits);
    // A bite brings the others in.
    for (enemy* other : _band(one))
        other->until = std::min(other->until, now + STEP);
    _stay(one, pause);
}

// At whoever stands in its way, or a little beyond the place that was shown.
Point hunt::_end_of_charge(const enemy& one) const {
    const Point way = (one.target - one.origin).direction();
    const double beyond = one.origin.distance(one.target) + OVERRUN;
    const double length = one.struck ? beyond : (_him->point - one.origin).dot(way) - one.its->contact;
    return tenths(one.origin + way * geometry::ray_length(one.origin, way, std::max(1.0, length), *_room.walls));
}

// How many full damages a blow is worth that takes so many from whoever moves. What armour and the first seconds of a
// fight leave of it: `field::strike`.
double hunt::_weight(const enemy& one, double hits) const {
    if (one.mood != Mood::holding)
        // The first one finds him unprepared.
        return _him->stands && one.attacks > 1 ? hits * FULLY : hits;
    if (_learns(one))
        return hits;
    // Each bite goes deeper than the one before, the first already. It may come a step late: the nearest number counts.
    const double deeper = std::floor((now - one.since - WAKES_UP) / one.its->again + 1.5);
    return std::min(DEEPEST, hits + deeper);
}

void hunt::_hit(enemy& one, double hits) {
    on_hit(one, _weight(one, hits), *_him);
}

bool hunt::_hit_all(enemy& one, const std::function<double()>& hits) {
    const quarry* chosen = _him;
    bool any = false;
    for (const quarry& each : _them) {
        _him = &each;
        const double its = each.is_away() ? 0 : hits();
        if (its > 0)
            _hit(one, its);
        any |= its > 0;
    }
    _him = chosen;
    return any;
}

// Whoever stands in its way is the one it minds from now on.
bool hunt::_meets(enemy& one, double radius, double arc) {
    const auto stands_there = [&](const quarry& each) {
        _him = &each;
        return !each.is_away() && _reaches(one, radius, arc);
    };
    const quarry* chosen = _him;
    if (stands_there(*chosen))
        return true;
    const auto met = std::ranges::find_if(_them, stands_there);
    _him = met == _them.end() ? chosen : &*met;
    one.prey = _him->id;
    return met != _them.end();
}

void hunt::_rush(enemy& one) {
    const Point way = (one.target - one.origin).direction();
    const double beyond = (one.point - one.origin).dot(way) - one.origin.distance(one.target);
    if (!one.struck && one.point.distance(_him->point) < one.its->contact + BEYOND) {
        one.struck = true;
        _hit(one, one.its->hits);
        return _stay(one, one.its->pause);
    }
    const Point before = one.point;
    const bool free = _move(one, way * one.its->rush * STEP);
    if (!free && one.point.distance(before) < one.its->rush * STEP / 2)
        return one.feel(Mood::resting, now, STUCK);
    if (beyond > OVERRUN || now >= one.until)
        one.feel(one.done % one.its->row == 0 ? Mood::resting : Mood::hunting, now,
                 one.done % one.its->row == 0 ? one.its->rest : one.its->pause);
}

// Whoever has struck stays at him, and its next blow is shown like the first.
void hunt::_stay(enemy& one, double pause) {
    if (one.its->again <= 0)
        return one.feel(Mood::resting, now, pause);
    one.feel(Mood::holding, now);
    _threaten(one, _learns(one) ? one.its->again * SLOWER : WAKES_UP);
}

void hunt::_threaten(enemy& one, double seconds) {
    one.origin = one.point;
    one.target = tenths(_him->point);
    one.windup_started = now;
    one.windup_end = now + seconds;
}

// Whoever still learns is bitten more rarely, and never deeper.
bool hunt::_learns(const enemy& one) const {
    return std::max(_him->level, one.spec["level"].whole(1)) <= LEARNS;
}

// Whoever still stays when he could be gone gets one after the other, and each bite goes deeper.
void hunt::_hold(enemy& one) {
    _face(one, _him->point);
    if (!_him->stands || one.point.distance(_him->point) > one.its->contact + BEYOND || _leaves_alone(one)) {
        one.windup_end = std::min(one.windup_end, now);
        return one.feel(Mood::resting, now, _chance.real(one.its->pause, one.its->longest_pause));
    }
    const double slower = _learns(one) ? SLOWER : 1;
    const auto has_just_bitten = [&](const enemy& other) {
        return &other != &one && other.prey == one.prey && other.mood == Mood::holding &&
               now + STEP / 2 < other.windup_started + BITES_APART * slower;
    };
    if (now + STEP / 2 < one.windup_end)
        return;
    if (std::ranges::any_of(_all, has_just_bitten)) {
        one.windup_end = now + STEP;
        return;
    }
    one.attacks++;
    _hit(one, 1);
    _threaten(one, one.its->again * slower);
}

// Men reload where he can't see them, if such a place is near.
Point hunt::_cover(const enemy& one) const {
    for (const double away : {110.0, 220.0})
        for (int way = 0; way < 8; way++) {
            const Point place = ways::spot(one.point + geometry::direction(way) * away, _room.name, _room.map);
            if (!_sees(place, _him->point))
                return place;
        }
    return {};
}

void hunt::_rest(enemy& one) {
    if (now >= one.until) {
        one.goal = {};
        return one.feel(Mood::hunting, now);
    }
    if (one.its->way == habit::Way::pack || one.its->way == habit::Way::strike)
        _hunt(one);
    if (one.its->way == habit::Way::shoot && one.its->row > 0 && one.goal != Point{})
        _walk(one, one.goal, one.its->speed);
}

double hunt::exposed(const enemy& one, Point from) const {
    const habit& its = *one.its;
    if (one.mood == Mood::resting && its.open != 1)
        return its.open;
    if (its.way == habit::Way::lurk)
        return one.watched_since > 0 && now > one.watched_since + SHUTS ? its.guarded : 1;
    if (its.guarded == 1 || one.mood == Mood::resting)
        return 1;
    const double front = geometry::direction(static_cast<int>(one.direction)).angle();
    return between((from - one.point).angle(), front) < PI / 3 ? its.guarded : 1;
}

// --- Moving

bool hunt::_move(enemy& one, Point step) {
    const double length = step.length();
    const double count = std::max(1.0, std::ceil(length / STRIDE));
    const Point before = one.point;
    for (double i = 0; i < count; i++) {
        const Point part = step / count;
        const auto go = [&](Point by) {
            const Point next = tenths(one.point + by);
            if (next == one.point || !geometry::clear(next, *_room.walls))
                return false;
            one.point = next;
            return true;
        };
        if (!go(part) && !go({part.x, 0}) && !go({0, part.y}))
            break;
    }
    const Point moved = one.point - before;
    one.moving = moved.length() > 0.5;
    if (one.moving)
        one.direction = geometry::facing(moved);
    return moved.length() > length * 0.9;
}

bool hunt::_walk(enemy& one, Point to, double speed) {
    const Point next = ways::next(one.point, to, _room.name, _room.map);
    const Point way = next - one.point;
    if (way.length() < 1)
        return false;
    Point step = way.direction() * std::min(way.length(), speed * STEP);
    // Nobody walks through another.
    for (const enemy& other : _all) {
        const Point apart = one.point + step - other.point;
        if (&other != &one && other.alive() && apart.length() < LEAST_GAP)
            step += apart.direction() * (LEAST_GAP - apart.length()) * 0.5;
    }
    const Point from_him = one.point + step - _him->point;
    if (!_him->is_away() && from_him.length() < one.its->contact + ROOM)
        step += from_him.direction() * (one.its->contact + ROOM - from_him.length());
    const Point before = one.point;
    _move(one, step);
    return one.point != before;
}

// Whoever has struck steps back, so that he sees what bites him and always has a way out. What has leapt lies where it
// fell.
void hunt::_keep_off(enemy& one) {
    const bool is_free = one.mood == Mood::hunting || one.mood == Mood::holding || one.mood == Mood::resting;
    const Point from_him = one.point - _him->point;
    const double missing = one.its->contact + ROOM - from_him.length();
    if (!is_free || _him->is_away() || missing <= 0 || one.its->contact <= 0 || one.its->way == habit::Way::leap)
        return;
    const int64_t looks = one.direction;
    _move(one, from_him.direction() * std::min(missing, std::max(one.its->speed, one.its->rush) * STEP));
    one.direction = looks;
}

void hunt::_face(enemy& one, Point at) const {
    if (one.point.distance(at) > 1)
        one.direction = geometry::facing(at - one.point);
}

bool hunt::_sees(Point from, Point to) const {
    return ways::sees(from, to, *_room.walls);
}

// Whether he is in the area that was shown.
bool hunt::_reaches(const enemy& one, double radius, double arc) const {
    const Point way = _him->point - one.point;
    return way.length() <= radius &&
           (way.length() < one.its->contact * 0.8 || between(way.angle(), (one.target - one.origin).angle()) <= arc) &&
           _sees(one.point, _him->point);
}

bool hunt::_is_watched(const enemy& one) const {
    return between((one.point - _him->point).angle(), _him->aim) < 0.6 && _sees(_him->point, one.point);
}

double hunt::_share(const enemy& one) const {
    return static_cast<double>(one.health) / std::max(1.0, one.spec["health"].real());
}

// Those who fight together: the same band, and where an enemy calls, all of its way that hear it. Somebody's dog minds
// nobody else: else each band would bring the next one.
std::vector<enemy*> hunt::_band(const enemy& one) const {
    const auto is_its_own = [](const enemy& some) { return some.id.starts_with(some.group); };
    const bool calls = one.its->calls > 0 && is_its_own(one);
    std::vector<enemy*> found;
    for (enemy& other : _all) {
        const bool hears =
            calls && other.its == one.its && is_its_own(other) && other.point.distance(one.point) < one.its->calls;
        if (&other != &one && other.alive() && (other.band == one.band || hears))
            found.push_back(&other);
    }
    return found;
}
