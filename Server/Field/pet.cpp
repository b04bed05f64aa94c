#include "Server/Field/pet.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/geometry.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"
#include "Server/Field/hunt.h"
#include "Server/Field/ways.h"

namespace {

constexpr double SPEED = 300, HEEL = 60;
// Its usual place, a little to the left of where its master looks: nearer he would hardly see it. It gets up only for a
// longer way.
constexpr double AHEAD = 180, ASIDE = 0.35, COMES = 20, STAYS = 60;
// How far from its master it attacks, and how near it must come.
constexpr double GUARDS = 260, BITES = 46;
constexpr double PAUSE = 1.6;
// Further away it is simply there again.
constexpr double LOST = 700;

enemy* prey(field_run& run, Point master) {
    enemy* nearest = nullptr;
    for (enemy& one : run.enemies)
        if (one.hunts() && one.is_there() && one.point.distance(master) < GUARDS &&
            (!nearest || one.point.distance(run.pet.point) < nearest->point.distance(run.pet.point)))
            nearest = &one;
    return nearest;
}

// Where it stays while nobody is after its master; at his heel where there is no room.
Point place_beside(const field_moment& moment, Point master) {
    const double angle = moment.cordon()["aim"].real() - ASIDE;
    const Point ahead = master + Point{std::cos(angle), std::sin(angle)} * AHEAD;
    return ways::open(master, ahead, moment.run.room, moment.run.map) ? ahead : master;
}

}

void pet::step(field_moment& moment, double now) {
    const Value its = pet_model::active(moment.profile);
    follower& here = moment.run.pet;
    if (its.empty() || moment.cordon()["riding"].boolean()) {
        here = {};
        return;
    }
    const Point master = moment.run.way.at(now);
    if (here.point == Point{} || here.point.distance(master) > LOST)
        here.point = ways::spot(master + Point{HEEL, 0}, moment.run.room, moment.run.map);
    enemy* target = prey(moment.run, master);
    const Point goal = target ? target->point : place_beside(moment, master);
    const double near = target ? BITES * 0.8 : goal == master ? HEEL : here.moving ? COMES : STAYS;
    const Point next = ways::next(here.point, goal, moment.run.room, moment.run.map);
    const Point way = next - here.point;
    const double left = here.point.distance(goal) - near;
    const double covered = std::clamp(std::min(left, way.length()), 0.0, SPEED * hunt::STEP);
    here.moving = covered > 0.5;
    if (here.moving) {
        here.direction = geometry::facing(way);
        here.point += way.direction() * covered;
    }
    if (!target || here.point.distance(target->point) > BITES || now < here.attack_at + PAUSE)
        return;
    here.attack_at = now;
    Random chance = moment.chance("pet", moment.run.lived);
    const double resistance = std::clamp(target->spec["resistances"]["physical"].real(), 0.0, 100.0) / 100;
    const double bite = mix(its["damage_min"].real(), its["damage_max"].real(), chance.real()) * (1 - resistance);
    field::wound(moment, *target, {rounded(bite), false, bite <= 0, target->point, "", "pet"});
}

void pet::show(field_moment& moment) {
    const follower& here = moment.run.pet;
    const Value its = pet_model::active(moment.profile);
    if (its.empty() || here.point == Point{}) {
        if (moment.cordon().has("pet"))
            moment.profile.remove({"travel", "cordon", "pet"});
        return;
    }
    const Value shown = Value::record({{"id", its["id"]},
                                       {"point", to_value(Point{std::round(here.point.x), std::round(here.point.y)})},
                                       {"direction", here.direction},
                                       {"moving", here.moving},
                                       {"attack_at", std::round(here.attack_at * 100) / 100}});
    if (shown != moment.cordon()["pet"])
        moment.set("pet", shown);
}
