// How each kind of enemy hunts between its attacks; what all have in common stands in hunt.cpp, not here. No hit of
// theirs is heavy, but whoever stays put after it gets the next ones quickly; each has a moment at which it is weak.
#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/number.h"
#include "Server/Field/hunt.h"
#include "Server/Field/ways.h"

namespace {

using Mood = enemy::Mood;

// A dog alone keeps off and waits so long for the others, until one of them is here.
constexpr double ALONE_KEEPS = 640, ALONE_WAITS = 14, HERE = ALONE_KEEPS * 1.3;
// So long after its pause each waits for its moment: a pack until he looks elsewhere, whoever charges for a longer
// run-up, whoever shoots for a better place, whoever strikes for his back. Then it comes as it is.
constexpr double PACK_WAITS = 1.1, CHARGE_WAITS = 1, SHOOT_WAITS = 1.5, STRIKE_WAITS = 4;
constexpr double SINKS = 2.2;
// What comes up beneath him is so near before, and reaches so far by then.
constexpr double BENEATH = 260, COMES_UP = 700;
// One leap is enough from here. What can't walk strikes wherever he is in its hall.
constexpr double LEAPS = 420, LEAP = 700, HALL = 2000;

}

void hunt::_hunt(enemy& one) {
    const std::vector<enemy*> band = _band(one);
    if (one.its->flees > 0 && band.empty() && _share(one) < one.its->flees && one.mood != Mood::aiming &&
        !_holds_out(one))
        return one.feel(Mood::fleeing, now, FLEES);
    switch (one.its->way) {
        case habit::Way::pack:
            return _hunt_pack(one);
        case habit::Way::charge:
            return _hunt_charge(one);
        case habit::Way::shoot:
            return _hunt_shoot(one);
        case habit::Way::strike:
            return _hunt_strike(one);
        case habit::Way::lurk:
            return _hunt_lurk(one);
        case habit::Way::leap:
            return _hunt_leap(one);
        case habit::Way::dive:
            return _hunt_dive(one);
    }
}

// Whoever guards a flag or a tower stays there to the last, and so do those whom somebody is sent to beat: he has won
// once the others lie there.
bool hunt::_holds_out(const enemy& one) const {
    const Value& site = geometry::room_data(_room.name, _room.map)["patrols"][one.band]["site"];
    const Value tower = rows::find(geometry::objects(_room.name, _room.map), "kind", "radio");
    return !gang_model::guarded_from(_room.map, one.home).empty() || (!tower.is_null() && tower["region"] == site) ||
           campaign_model::must_fall(_room.map + "/" + site.text(), one.group);
}

// Dogs circle on opposite sides and come from behind, or while he reloads.
void hunt::_hunt_pack(enemy& one) {
    const habit& its = *one.its;
    const Point from_him = one.point - _him->point;
    const std::vector<enemy*> band = _band(one);
    const bool mate_is_coming = std::ranges::any_of(
        band, [&](const enemy* other) { return other->hunts() && other->point.distance(_him->point) > HERE; });
    const bool mate_is_here = std::ranges::any_of(
        band, [&](const enemy* other) { return other->hunts() && other->point.distance(_him->point) <= HERE; });
    if (mate_is_coming && !mate_is_here && now < one.since + ALONE_WAITS && one.mood == Mood::hunting &&
        one.attacks == 0) {
        if (from_him.length() < ALONE_KEEPS - 60)
            _walk(one, ways::spot(_him->point + from_him.direction() * ALONE_KEEPS, _room.name, _room.map), its.speed);
        return _face(one, _him->point);
    }
    // Whoever runs away is run down.
    const double speed = from_him.length() > its.near * 1.4 ? its.rush : its.speed;
    // Nobody leaps against the fence behind which he stands: there is a gate. And on its way round somebody who stays
    // put it would lose him behind a corner, turn back, and so for ever.
    const bool sees = _sees(one.point, _him->point);
    if (one.mood == Mood::hunting && _stance(one) == Stance::hunts &&
        (!sees || (_him->stands && from_him.length() > its.reach))) {
        _walk(one, ways::spot(_him->point, _room.name, _room.map), sees ? speed : its.speed);
        return;
    }
    double angle = from_him.angle();
    for (const enemy* other : band) {
        const double gap = wrapped(angle - (other->point - _him->point).angle());
        if (other->hunts() && std::abs(gap) < PI * 0.6)
            one.side = gap >= 0 ? 1 : -1;
    }
    const bool from_behind = std::abs(wrapped(angle - _him->aim)) > PI * 0.45;
    const bool waited = now > one.until + PACK_WAITS;
    if (one.mood == Mood::hunting && _expected(one).distance(one.point) < its.reach && _may_attack(one) &&
        (from_behind || _him->reloading || waited || _him->stands))
        return _aim(one, its.reach);
    angle += one.side * 0.7;
    // He sees them first, and from further off.
    const double radius = _stance(one) == Stance::watches ? its.near * 2 : its.near;
    const Point ahead = _him->velocity * 0.5;
    _walk(one, ways::spot(_him->point + ahead + Point{1, 0}.turned(angle) * radius, _room.name, _room.map), speed);
    if (!one.moving)
        one.side = -one.side;
}

// From where its way to him is free, as near to its own side as can be.
Point hunt::_run_up(const enemy& one) const {
    const double angle = (one.point - _him->point).angle();
    for (const double turned : {0.3, -0.6, 1.1, -1.5, 2.1, -2.7}) {
        const Point beside = Point{1, 0}.turned(angle + one.side * turned) * one.its->near;
        const Point place = ways::spot(_him->point + beside, _room.name, _room.map);
        if (ways::open(place, _him->point, _room.name, _room.map))
            return place;
    }
    return _him->point;
}

// Keeps its distance for a run-up, then comes straight.
void hunt::_hunt_charge(enemy& one) {
    const habit& its = *one.its;
    const Point from_him = one.point - _him->point;
    // Whoever stands behind a tree is butted round it.
    const bool free = ways::open(one.point, _him->point, _room.name, _room.map) ||
                      (from_him.length() < its.contact * 2 && _sees(one.point, _him->point));
    if (free && from_him.length() < its.reach &&
        (from_him.length() > its.near * 0.4 || now > one.until + CHARGE_WAITS) && _may_attack(one))
        return _aim(one, its.reach);
    if (!_walk(one, _run_up(one), its.speed))
        one.side = -one.side;
    _face(one, _him->point);
}

// Men with guns lie in different directions and change their place after each burst.
void hunt::_hunt_shoot(enemy& one) {
    const habit& its = *one.its;
    const double away = one.point.distance(_him->point);
    const bool sees = _sees(one.point, _him->point);
    if (sees && away < its.reach && _may_attack(one) &&
        (_him->stands || one.goal == Point{} || one.point.distance(one.goal) < 20 || now > one.until + SHOOT_WAITS))
        return _aim(one, its.reach);
    const bool placed = one.goal != Point{} && one.goal.distance(_him->point) < its.far * 1.4 &&
                        one.goal.distance(_him->point) > its.near * 0.6;
    if (!placed) {
        const double angle = (one.point - _him->point).angle();
        for (int tries = 0; tries < 6; tries++) {
            const double turned = angle + _chance.real(-1.1, 1.1);
            one.goal = ways::spot(_him->point + Point{1, 0}.turned(turned) * _chance.real(its.near, its.far),
                                  _room.name, _room.map);
            const bool alone = std::ranges::none_of(_all, [&](const enemy& other) {
                return &other != &one && other.alive() && other.hunts() && other.point.distance(one.goal) < 140;
            });
            if (alone && _sees(one.goal, _him->point))
                break;
        }
    }
    if (!_walk(one, sees || !placed ? one.goal : _him->point, its.speed))
        one.goal = one.point;
    if (!one.moving)
        _face(one, _him->point);
}

// Goes round to his back, then runs in.
void hunt::_hunt_strike(enemy& one) {
    const habit& its = *one.its;
    const Point from_him = one.point - _him->point;
    const double behind = std::abs(wrapped(from_him.angle() - _him->aim));
    const bool may = one.mood == Mood::hunting && _may_attack(one);
    if (may && from_him.length() < its.reach)
        return _aim(one, its.reach);
    if (may && (behind > PI * 0.6 || _him->reloading || _him->stands || now > one.until + STRIKE_WAITS)) {
        _walk(one, _him->point, its.rush);
        return;
    }
    const double turn = wrapped(_him->aim + PI - from_him.angle());
    const double angle = from_him.angle() + std::clamp(turn, -0.8, 0.8);
    _walk(one, ways::spot(_him->point + Point{1, 0}.turned(angle) * its.near, _room.name, _room.map), its.speed);
}

// Moves while nobody looks, sinks, and comes up where he is going. Then it lies open.
void hunt::_hunt_lurk(enemy& one) {
    const habit& its = *one.its;
    if (one.mood == Mood::hunting) {
        if (!_is_watched(one))
            _walk(one, _him->point, its.speed * 0.4);
        if (now <= one.until + SINKS)
            return _face(one, _him->point);
        one.feel(Mood::hidden, now, 0.6);
    }
    if (one.point.distance(_him->point) > BENEATH)
        _walk(one, _him->point, its.speed);
    else if (_may_attack(one))
        _aim(one, COMES_UP);
}

// What is as high as a house walks in sight until one leap is enough.
void hunt::_hunt_leap(enemy& one) {
    const bool walks = one.its->speed > 0;
    if (walks && one.point.distance(_him->point) > LEAPS)
        _walk(one, _him->point, one.its->speed);
    else if (_may_attack(one))
        return _aim(one, walks ? LEAP : HALL);
    if (!one.moving)
        _face(one, _him->point);
}

void hunt::_hunt_dive(enemy& one) {
    if (one.point.distance(_him->point) < one.its->reach * 0.7 && _may_attack(one)) {
        _aim(one, one.its->reach);
        one.target = one.point;
        return;
    }
    _walk(one, _him->point, one.its->speed);
}
