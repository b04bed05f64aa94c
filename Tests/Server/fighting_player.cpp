#include "Tests/Server/fighting_player.h"

#include <algorithm>
#include <limits>

#include "Data/Models/character_stats.h"
#include "Data/Models/field_fight.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/number.h"
#include "Server/Field/hunt.h"
#include "Server/Field/ways.h"
#include "Server/Field/weapons.h"
#include "Server/Inventory/backpack.h"
#include "Server/Travel/whereabouts.h"

namespace {

// Noon of some day.
constexpr double START = 1800000000;
constexpr double BEAT = 0.1;
// How long it takes to see that something is coming.
constexpr double REACTION = 0.3;
// Until he has turned to whoever comes.
constexpr double LOOKS_UP = 1;
// The same with another of them.
constexpr double TURNS = 0.3;

bool has_fled(const enemy& one) {
    return static_cast<double>(one.health) < one.its->flees * one.spec["health"].real();
}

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

fighting_player::fighting_player(int number, int level, std::string_view weapon, std::string_view map,
                                 std::string_view room, int64_t band)
    : now(START + number * 1000), _chance(static_cast<uint64_t>(number) + 1), _map(map), _room(room), _band(band) {
    profile = starter_profile::make("fighter" + std::to_string(number), "Боец", now);
    _arm(level, weapon);
    const Point home = to_point(geometry::room_data(room, map)["patrols"][band]["home"]);
    const double angle = number;
    // In a village they stay near home.
    const bool is_village = geometry::room_data(room, map)["safe_zone"].boolean();
    _ready_at = now + LOOKS_UP;
    // As near as one comes before it is sure.
    stand(
        whereabouts::free_point(home + Point{std::cos(angle), std::sin(angle)} * (is_village ? 250 : 400), room, map));
    quarry him;
    him.point = geometry::position(profile);
    hunt noticed({_map, _room, &geometry::walls(room, map)}, run.enemies, {him}, now, _chance);
    for (enemy& one : run.enemies)
        if (one.band == band)
            noticed.provoke(one);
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
        backpack::add(profile, ammo, 400);
}

void fighting_player::stand(Point point) {
    whereabouts::put(profile, _map, _room, point, now);
    run.enter(_map, _room, now);
    run.way.restart(now, point);
    run.heard_at = now;
}

const enemy* fighting_player::_nearest(bool hunts) const {
    const Point here = geometry::position(profile);
    const enemy* nearest = nullptr;
    for (const enemy& one : run.enemies)
        if (one.is_there() && (one.hunts() || !hunts) &&
            (!nearest || one.point.distance(here) < nearest->point.distance(here)))
            nearest = &one;
    return nearest;
}

// In any direction, as a client does it: the two nearest of the eight take turns.
void fighting_player::_step(Point way, double speed) {
    constexpr double PART = BEAT / 2;
    const geometry::Obstacles around = field_fight::bodies(profile);
    const double heading = std::atan2(-way.x, way.y) / (PI / 4), lower = std::floor(heading);
    const Point before = geometry::position(profile);
    Point after = before;
    for (int i = 0; i < 2; i++) {
        const bool second = _chance.real() < heading - lower;
        const int direction = static_cast<int>(modulo(static_cast<int64_t>(lower) + second, 8));
        after = geometry::move(after, _room, direction, PART, _map, speed, around, true);
    }
    if (after.distance(before) < 2)
        _turn_at = now;
    whereabouts::move(profile, after);
    run.way.add(now, after);
}

void fighting_player::_walk(Habit habit) {
    if (habit == Habit::wakes) {
        constexpr double WAKES_UP = 0.5;
        habit = hurt_at > 0 && now > hurt_at + WAKES_UP ? Habit::knows : Habit::stands;
    }
    if (habit == Habit::stands || habit == Habit::waits)
        return;
    const bool looks = habit == Habit::strafes || habit == Habit::knows;
    // One leg after the other; who has learnt it turns when he sees something coming.
    const auto is_coming = [&](const enemy& one) {
        return one.alive() && one.mood == enemy::Mood::aiming && now > one.windup_started + REACTION;
    };
    const auto coming = std::ranges::find_if(run.enemies, is_coming);
    const bool has_learnt = habit == Habit::dodges || habit == Habit::knows;
    if (now > _turn_at || (has_learnt && coming != run.enemies.end() && _seen != coming->windup_started)) {
        _way = looks ? (_way == 2 ? 6 : 2)
                     : static_cast<int>(modulo(_way + (_chance.chance(0.5) ? 2 : 6) + _chance.whole(-1, 1), 8));
        _turn_at = now + _chance.real(0.8, looks ? 2.6 : 1.8);
        _seen = coming != run.enemies.end() ? coming->windup_started : 0;
    }
    // Runs now and then, not all the time.
    const bool runs = profile["stamina"].real() > 5 && static_cast<int64_t>(now / 3) % 3 == 0;
    const enemy* nearest = _nearest();
    Point way = geometry::direction(_way);
    if (looks && nearest) {
        // Whoever is far off is gone after.
        const Point to = nearest->point - geometry::position(profile);
        const double aside = to.length() > 500 ? PI / 5 : PI / 2;
        way = to.direction().turned(_way == 2 ? -aside : aside);
    }
    _step(way, runs ? 1.6 : 1);
    // Two points a second.
    if (runs && static_cast<int64_t>(now / BEAT) % 5 == 0)
        profile.set("stamina", profile["stamina"].whole() - 1);
}

// Whoever is surprised on his way follows it with his gun a fifth of a second late.
Point fighting_player::_seen_at(const enemy& target) const {
    constexpr size_t LATE = 2;
    const auto place = static_cast<size_t>(&target - run.enemies.data()) + 1;
    if (!_stops || ways.size() < LATE || ways[ways.size() - LATE].size() <= place)
        return target.point;
    return ways[ways.size() - LATE][place];
}

void fighting_player::_shoot(bool at_hunters) {
    const enemy* target = _nearest(at_hunters);
    if (target && _target != target->id) {
        _target = target->id;
        _ready_at = std::max(_ready_at, now + TURNS);
    }
    field_moment moment{profile, run, now};
    const Value weapon = moment.cordon()["weapon"];
    if (weapon["rounds"].whole() == 0)
        weapons::reload(moment);
    const bool fires =
        now > _ready_at && target && target->point.distance(geometry::position(profile)) < weapon["range"].real();
    if (target) {
        // A hand isn't a vice.
        const double aim = (_seen_at(*target) - geometry::position(profile)).angle() + _chance.real(-0.13, 0.13);
        moment.set("aim", aim);
    }
    weapons::pull(moment, {fires}, profile);
    field::show(moment);
}

void fighting_player::fight(Habit habit, double seconds) {
    const double end = now + seconds;
    while (now < end && profile["health"].whole() > 0 && (habit == Habit::waits || !has_won())) {
        now += BEAT;
        _bind_up();
        _walk(habit);
        field_moment moment{profile, run, now};
        field::go_on(moment);
        if (habit == Habit::waits)
            field::show(moment);
        else
            _shoot();
        if (hurt_at == 0 && health() < 1)
            hurt_at = now;
        std::vector<Point> places = {geometry::position(profile)};
        for (const enemy& one : run.enemies)
            places.push_back(one.point);
        ways.push_back(places);
    }
    // A kill may have brought a level.
    character_stats::refresh(profile);
}

bool fighting_player::_walk_to(Point goal) {
    constexpr double THERE = 30, LONGEST = 180;
    double end = now + LONGEST;
    while (now < end && profile["health"].whole() > 0) {
        const Point here = geometry::position(profile);
        if (here.distance(goal) < THERE)
            return true;
        if (_stops && std::ranges::any_of(run.enemies, &enemy::hunts)) {
            const double before = now;
            fight(*_stops);
            end += now - before;
            continue;
        }
        now += BEAT;
        _bind_up();
        // He runs for as long as he has breath, and walks until he has it back.
        const double stamina = profile["stamina"].real();
        const bool runs = profile["travel"]["cordon"]["running"].boolean() ? stamina > 0 : stamina > 40;
        const double pace = geometry::rules()["speed"].real() * geometry::room_speed(_room, _map) *
                            (runs ? geometry::run_multiplier(_room, _map) : 1);
        const Point way = ways::next(here, goal, _room, _map) - here;
        const Point next = here + way.direction() * std::min(way.length(), pace * BEAT);
        const Point there = geometry::clear(next, _room, _map) ? next : ways::spot(next, _room, _map);
        profile.set("stamina", std::clamp(stamina + (runs ? -2 : 1) * BEAT, 0.0, 100.0));
        whereabouts::move(profile, there);
        run.way.add(now, there);
        field_moment moment{profile, run, now};
        moment.set("running", runs);
        field::go_on(moment);
        _shoot(true);
    }
    return false;
}

bool fighting_player::go(std::string_view id) {
    const Value object = rows::find(geometry::objects(_room, _map), "id", id);
    if (object.is_null() || !_walk_to(ways::spot(to_point(object["point"]), _room, _map)))
        return false;
    if (!object.has("to"))
        return true;
    const std::string from = object["kind"].view() == "door" ? _room : _map;
    (object["kind"].view() == "door" ? _room : _map) = object["to"].text();
    const Value& spawn = geometry::room_data(_room, _map)["spawn"];
    const Value& back = rows::find(geometry::objects(_room, _map), "to", from)["point"];
    const Point arrival = to_point(object["arrival"], to_point(back, to_point(spawn)));
    stand(whereabouts::free_point(arrival + (to_point(spawn) - arrival).direction() * 90, _room, _map));
    return true;
}

bool fighting_player::go_fighting(std::string_view object, Habit habit, int bandages) {
    _stops = habit;
    _bandages = bandages;
    return go(object);
}

void fighting_player::_bind_up() {
    // As the game has it.
    constexpr double PAUSE = 30;
    if (_bandages == 0 || health() > 0.5 || profile["health"].whole() <= 0 || field_loadout::cooldown(profile, now) > 0)
        return;
    _bandages--;
    const int64_t better = profile["health"].whole() + item_catalog::peek("bandage")["consumable"]["health"].whole();
    profile.set("health", std::min(better, profile["stats"]["health"].whole()));
    profile.set({"needs", "medicine_ready_at"}, now + PAUSE);
}

bool fighting_player::has_won() const {
    const auto is_beaten = [&](const enemy& one) {
        return !one.alive() || (!one.hunts() && (_band < 0 || one.band != _band || has_fled(one)));
    };
    return profile["health"].whole() > 0 && std::ranges::all_of(run.enemies, is_beaten);
}

double fighting_player::health() const {
    return profile["health"].real() / profile["stats"]["health"].real();
}
