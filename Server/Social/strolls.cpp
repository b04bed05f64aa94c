/*
 * Works out where a person is, which way he looks and what he is doing, from his row, the map and
 * the time. The public functions pick his `place` for the moment; `where` then runs the function
 * of that place's habit and gets a `Stand`, which `field` turns into a record. What looks like
 * chance comes from `share`, which gives the same value for the same person and number, so that
 * separate calls agree. The only thing kept between calls is the current way of each walker.
 */
#include "Server/Social/strolls.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/random.h"
#include "Server/Field/ways.h"

namespace {

constexpr std::string_view YARD = "yard";
// Seconds in one place.
constexpr double STAYS = 40 * 60;
// One walk, and the pause after it.
constexpr double LEG = 24, WALKING = 105, RIDING = 300;
// The farthest that a goal is drawn from `at`, before `ways::spot` has its say.
constexpr double ROAMS = 420;
// Between two shots at a tin; then long nothing, so that nobody learns not to listen.
constexpr double SHOT = 3;
// Shots are numbered by time, and of each 200 numbers only the first 5 are fired: a burst from
// second 0 to 12, then quiet until ten minutes are full.
constexpr int64_t SHOTS = 5, ROUND = 200;
constexpr double SHOWN = 1.1;

struct Stand {
    Point point;
    double aim = 0;
    // True only while he is under way; `carries_light` depends on it.
    bool moves = false;
};

// The number is multiplied before it is mixed with the hash, so that neighbouring numbers give
// seeds far apart. Any change here moves everybody's walks, rides and shots.
double share(std::string_view who, int64_t number) {
    Random chance(text_hash(who) ^ static_cast<uint64_t>(number) * 0x9E3779B97F4A7C15u);
    chance.next();
    return chance.real();
}

double length(const std::vector<Point>& way) {
    double sum = 0;
    for (size_t i = 1; i < way.size(); i++)
        sum += way[i - 1].distance(way[i]);
    return sum;
}

// Somebody who has gone so far along a way; at its end he looks on.
Stand along(const std::vector<Point>& way, double gone) {
    // The way must have at least one point. On a way through 0, 100 and 150, somebody who has gone
    // 120 uses up the first part and stands 20 into the second; after 200 he stands at 150, still
    // facing along the last part, and no longer moves.
    Stand stand{way.front(), 0};
    for (size_t i = 1; i < way.size(); i++) {
        const Point part = way[i] - way[i - 1];
        // Two equal points have no direction, so the aim of the part before is kept.
        if (part.length() <= 0)
            continue;
        stand.aim = part.angle();
        if (gone <= part.length())
            return {way[i - 1] + part.direction() * gone, stand.aim, true};
        gone -= part.length();
        stand.point = way[i];
    }
    return stand;
}

// Which of his places it is now.
const Value& place(const Value& person, double now) {
    // His share shifts the moment of change, so that not everybody moves at once: with 0.75 he
    // moves on 600 seconds into each span of 2400. An empty list doesn't divide by zero here. The
    // result refers into `person`, which has to outlive it.
    const Value& places = person["places"];
    const double moved = now / STAYS + share(person["id"].view(), 0);
    return places[static_cast<int64_t>(moved) % std::max<int64_t>(1, std::ssize(places))];
}

std::string_view room_of(const Value& place) {
    return place.has("room") ? place["room"].view() : YARD;
}

// Where the walk of this number ends. Who fetches something goes to and fro.
Point goal(const Value& person, const Value& place, int64_t number) {
    // Even numbers end at `to`, odd ones at `at`.
    if (place.has("to"))
        return to_point(place[number % 2 ? "at" : "to"]);
    const std::string_view id = person["id"].view();
    // The inverted number gives the distance a seed of its own; with the same one, each direction
    // would have its fixed distance.
    const double angle = share(id, number) * TAU, away = ROAMS * share(id, ~number);
    return ways::spot(to_point(place["at"]) + Point{std::cos(angle), std::sin(angle)} * away, room_of(place),
                      place["map"].view());
}

Stand walk(const Value& person, const Value& place, double now) {
    struct Leg {
        int64_t number = -1;
        std::vector<Point> way;
    };
    // Finding a route is the costly part, so it is done once per leg and kept under the person's
    // id until the number changes. The map is shared by all calls and has no lock, so they must
    // not overlap.
    static std::map<std::string, Leg, std::less<>> legs;
    const auto number = static_cast<int64_t>(now / LEG);
    Leg& leg = legs[person["id"].text()];
    // A leg starts at the goal of the one before, so that he goes on from where he stood.
    if (leg.number != number)
        leg = {number, ways::route(goal(person, place, number - 1), goal(person, place, number), room_of(place),
                                   place["map"].view())};
    // At 250 it is leg 10, begun at 240, so he has gone 1050 units. A way of 840 was done after 8
    // seconds, and `along` lets him stand at its end for the other 16.
    return along(leg.way, (now - static_cast<double>(number) * LEG) * WALKING);
}

// Up and down the main street, always on the right.
Stand ride(const Value& person, const Value& place, double now) {
    const Value& street = geometry::room_data(YARD, place["map"].view())["retro_street"][0];
    const Point from = to_point(street[0]), to = to_point(street[1]);
    // Turns the direction by a quarter: for a street along (1, 0) this is (0, 22), which is the
    // right-hand side where y grows downwards.
    const Point way = (to - from).direction(), right = Point{-way.y, way.x} * 22;
    // The first point comes again at the end, so that the turn back is ridden too and the wrap of
    // `fmod` makes no jump. A street of 1000 gives a round of 700 + 44 + 700 + 44 = 1488. The
    // share sets riders apart on it.
    const std::vector<Point> round = {from + way * 150 + right, to - way * 150 + right, to - way * 150 - right,
                                      from + way * 150 - right, from + way * 150 + right};
    return along(round, std::fmod(now * RIDING + share(person["id"].view(), 1) * 5000, length(round)));
}

// At his own place by the fire, so that nobody stands in another.
Stand warm(const Value&, const Value& place, double) {
    const std::string_view map = place["map"].view();
    const Point here = ways::spot(to_point(place["at"]), YARD, map);
    // Measured from the spot he got, not from `at`, so that he faces the fire wherever
    // `ways::spot` puts him.
    return {here, (to_point(geometry::room_data(YARD, map)["camps"][0]["fire"]) - here).angle()};
}

Stand stand_still(const Value&, const Value& place, double) {
    return {ways::spot(to_point(place["at"]), room_of(place), place["map"].view()), place["aim"].real()};
}

// Takes `at` unchanged, without `ways::spot`; the trace in `add_shot` starts from this point.
Stand shoot(const Value&, const Value& place, double) {
    return {to_point(place["at"]), place["aim"].real()};
}

struct Habit {
    std::string_view name;
    Stand (*stand)(const Value& person, const Value& place, double now);
};
// The first entry also serves for a habit that isn't listed, so `walks` has to stay in front.
constexpr Habit HABITS[] = {
    {"walks", walk}, {"rides", ride}, {"warms", warm}, {"shoots", shoot}, {"stands", stand_still}};

Stand where(const Value& person, const Value& place, double now) {
    const auto* habit = std::ranges::find(HABITS, place["habit"].view(), &Habit::name);
    return (habit == std::end(HABITS) ? HABITS : habit)->stand(person, place, now);
}

// The last shot, with its trace while it can still be seen.
void add_shot(const Value& person, const Value& place, const Stand& stand, double now, Value& field) {
    // Number 1203 is 3 into its round and stays; 1250 is 50 into it and goes back by 46 to 1204,
    // the last one fired. If that was at night, the loop goes back to the last shot of the round
    // before, 1004, and on until it finds one by day.
    auto number = static_cast<int64_t>(now / SHOT);
    number -= std::max<int64_t>(0, number % ROUND - SHOTS + 1);
    // The last before it got dark.
    while (world_clock::night(static_cast<double>(number) * SHOT))
        number -= number % ROUND + ROUND - SHOTS + 1;
    const double at = static_cast<double>(number) * SHOT;
    field.set("shot_id", number);
    field.set("shot_at", at);
    field.set("shot_kind", "shot");
    // Later than that only the number, time and kind of the shot are told.
    if (now > at + SHOWN)
        return;
    // Strays by up to 0.04 to either side. It is drawn from the shot's number, so the trace stays
    // the same in each call that shows it.
    const double angle = stand.aim + (share(person["id"].view(), number) - 0.5) * 0.08;
    const strike_model::Line line =
        strike_model::line(stand.point, stand.point, angle, field["weapon"]["range"].real(640),
                           geometry::walls(YARD, place["map"].view()), {});
    field.set("shot_traces", Value::list({Value::record({{"id", number},
                                                         {"weapon_id", person["holds"]},
                                                         {"origin", to_value(stand.point)},
                                                         {"end", to_value(line.end)},
                                                         {"angle", angle},
                                                         {"at", at}})}));
}

}

std::string_view strolls::map(const Value& person, double now) {
    return place(person, now)["map"].view();
}

std::string_view strolls::room(const Value& person, double now) {
    return room_of(place(person, now));
}

bool strolls::carries_light(const Value& person, double now) {
    const Value& its = place(person, now);
    // `where` comes last because it may have to find a route. Riders count as moving, too.
    return world_clock::darkness(now) > 0.5 && room_of(its) == YARD && where(person, its, now).moves;
}

Value strolls::field(const Value& person, double now) {
    const Value& its = place(person, now);
    const Stand here = where(person, its, now);
    const bool rides = its["habit"].view() == "rides";
    // Only what is told gets rounded; `add_shot` works with the exact `here`.
    const double aim = std::round(here.aim * 100) / 100;
    Value field = Value::record({{"room", room_of(its)},
                                 {"point", to_value(Point{std::round(here.point.x), std::round(here.point.y)})},
                                 {"seq", static_cast<int64_t>(now * 10)},
                                 {"at", now},
                                 {"aim", aim},
                                 {"riding", rides}});
    if (rides)
        field.set("drive", Value::record({{"vehicle_id", person["wears"]["transport"]},
                                          {"speed", RIDING},
                                          {"heading", aim},
                                          {"steering", 0.0}}));
    if (person.has("holds")) {
        const Value rule = field_loadout::weapon_definition(person["holds"].view());
        field.set("weapon",
                  Value::record({{"item_id", person["holds"]}, {"family", rule["family"]}, {"range", rule["range"]}}));
    }
    // Has to follow the weapon, whose range `add_shot` reads from `field`; without one it takes
    // 640.
    if (its["habit"].view() == "shoots")
        add_shot(person, its, here, now, field);
    return field;
}
