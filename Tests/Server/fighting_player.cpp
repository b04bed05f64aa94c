#include "Tests/Server/fighting_player.h"

#include <algorithm>
#include <limits>

#include "Data/Models/character_stats.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/number.h"
#include "Server/Field/weapons.h"
#include "Server/Inventory/backpack.h"
#include "Server/Travel/whereabouts.h"

namespace {

// Noon of some day.
constexpr double START = 1800000000;
constexpr double BEAT = 0.1;
// How long it takes to see that something is coming.
constexpr double REACTION = 0.3;

}

fighting_player::fighting_player(int number, int level, std::string_view weapon, std::vector<std::string_view> enemies)
    : _chance(static_cast<uint64_t>(number) + 1) {
    now = START + number * 1000;
    profile = starter_profile::make("fighter" + std::to_string(number), "Боец", now);
    _arm(level, weapon);
    const Point middle = to_point(geometry::room_data(_room, _map)["spawn"]);
    stand(middle);
    run.enemies.clear();
    int place = 0, count = 101;
    for (const std::string_view kind : enemies) {
        const std::vector<Value> members = enemies::members(kind);
        for (size_t member = 0; member < members.size(); member++) {
            enemy one;
            one.id = std::string(kind) + "_" + std::to_string(count++);
            one.band = place;
            one.member = static_cast<int64_t>(member);
            one.group = kind;
            enemies::complete(one);
            one.health = one.spec["health"].whole();
            const double angle = number + place * 0.7 + static_cast<double>(member) * 0.15;
            one.point = one.home =
                whereabouts::free_point(middle + Point{std::cos(angle), std::sin(angle)} * 480, _room, _map);
            one.notice = 1;
            one.feel(enemy::Mood::hunting, now, 0.5);
            run.enemies.push_back(one);
        }
        place++;
    }
}

fighting_player::fighting_player(int level, std::string_view weapon, std::string_view map, std::string_view room,
                                 double seconds_later)
    : now(START + seconds_later), _chance(1), _map(map), _room(room) {
    profile = starter_profile::make("fighter", "Боец", now);
    _arm(level, weapon);
    const Value& size = geometry::room_data(room, map)["size"];
    stand(whereabouts::free_point(to_point(size) / 2, room, map));
    for (enemy& one : run.enemies) {
        one.notice = 1;
        one.feel(enemy::Mood::hunting, now, 0.5);
    }
}

void fighting_player::_arm(int level, std::string_view weapon) {
    profile.set("level", level);
    // Clothes of the level.
    profile.set({"base_stats", "armor"}, 5 * (level - 1));
    character_stats::refresh(profile);
    profile.set("health", profile["stats"]["health"]);
    if (!weapon.empty()) {
        Value item = Value::record({{"instance_id", "gun"}, {"definition_id", weapon}, {"condition", 100.0}});
        profile.add("inventory", item);
        const Value slot = item_catalog::peek(weapon)["slots"][0];
        profile.set({"equipment", "secondary_weapon"}, {});
        profile.set({"equipment", slot.view()}, item);
    }
    for (const char* ammo : {"ammo_pistol", "ammo_rifle", "ammo_heavy", "ammo_shell"})
        backpack::add(profile, ammo, 200);
}

void fighting_player::stand(Point point) {
    whereabouts::put(profile, _map, _room, point, now);
    run.enter(_map, _room, now);
    run.way.restart(now, point);
    run.heard_at = now;
}

const enemy* fighting_player::_nearest() const {
    const Point here = geometry::position(profile);
    const enemy* nearest = nullptr;
    for (const enemy& one : run.enemies)
        if (one.is_there() && (!nearest || one.point.distance(here) < nearest->point.distance(here)))
            nearest = &one;
    return nearest;
}

void fighting_player::_walk(Habit habit) {
    if (habit == Habit::stands || habit == Habit::waits)
        return;
    // One leg after the other; who has learnt it turns when he sees something coming.
    const auto is_coming = [&](const enemy& one) {
        return one.alive() && one.mood == enemy::Mood::aiming && now > one.windup_started + REACTION;
    };
    const auto coming = std::ranges::find_if(run.enemies, is_coming);
    if (now > _turn_at || (habit == Habit::dodges && coming != run.enemies.end() && _seen != coming->windup_started)) {
        _way = static_cast<int>(modulo(_way + (_chance.chance(0.5) ? 2 : 6) + _chance.whole(-1, 1), 8));
        _turn_at = now + _chance.real(0.8, 1.8);
        _seen = coming != run.enemies.end() ? coming->windup_started : 0;
    }
    // Runs now and then, not all the time.
    const bool runs = profile["stamina"].real() > 5 && static_cast<int64_t>(now / 3) % 3 == 0;
    const Point before = geometry::position(profile);
    const Point after = geometry::move(before, _room, _way, BEAT, _map, runs ? 1.6 : 1, {}, true);
    if (after.distance(before) < 2)
        _turn_at = now;
    // Two points a second.
    if (runs && static_cast<int64_t>(now / BEAT) % 5 == 0)
        profile.set("stamina", profile["stamina"].whole() - 1);
    whereabouts::move(profile, after);
    run.way.add(now, after);
}

void fighting_player::_shoot() {
    const enemy* target = _nearest();
    field_moment moment{profile, run, now};
    const Value weapon = moment.cordon()["weapon"];
    if (weapon["rounds"].whole() == 0)
        weapons::reload(moment);
    const bool fires = target && target->point.distance(geometry::position(profile)) < weapon["range"].real();
    if (target) {
        // A hand isn't a vice.
        const double aim = (target->point - geometry::position(profile)).angle() + _chance.real(-0.13, 0.13);
        moment.set("aim", aim);
    }
    weapons::pull(moment, {fires}, profile);
    field::show(moment);
}

void fighting_player::fight(Habit habit, double seconds) {
    const double end = now + seconds;
    while (now < end && profile["health"].whole() > 0 && (habit == Habit::waits || !has_won())) {
        now += BEAT;
        _walk(habit);
        field_moment moment{profile, run, now};
        field::go_on(moment);
        if (habit != Habit::waits)
            _shoot();
        std::vector<Point> places = {geometry::position(profile)};
        for (const enemy& one : run.enemies)
            places.push_back(one.point);
        ways.push_back(places);
    }
    // A kill may have brought a level.
    character_stats::refresh(profile);
}

bool fighting_player::has_won() const {
    return profile["health"].whole() > 0 && std::ranges::none_of(run.enemies, &enemy::hunts);
}

double fighting_player::health() const {
    return profile["health"].real() / profile["stats"]["health"].real();
}
