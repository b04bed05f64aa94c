#include "Server/Social/wanderers.h"

#include <array>
#include <map>
#include <vector>

#include "Data/Models/ambient_life.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/random.h"
#include "Server/Field/ways.h"

namespace {

constexpr std::string_view YARD = "yard";
// One walk, and the pause after it.
constexpr double LEG = 24, WALKING = 105, RIDING = 300;
constexpr double ROAMS = 420;
// Between two shots at a tin, which now and then is put up again.
constexpr double SHOT = 3, SHOTS = 8;
constexpr double SHOWN = 1.1;

struct Stand {
    Point point;
    double aim = 0;
};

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
    Stand stand{way.front(), 0};
    for (size_t i = 1; i < way.size(); i++) {
        const Point part = way[i] - way[i - 1];
        if (part.length() <= 0)
            continue;
        stand.aim = part.angle();
        if (gone <= part.length())
            return {way[i - 1] + part.direction() * gone, stand.aim};
        gone -= part.length();
        stand.point = way[i];
    }
    return stand;
}

// Where the walk of this number ends.
Point goal(const Value& person, int64_t number) {
    const std::string_view id = person["id"].view();
    const double angle = share(id, number) * TAU, away = ROAMS * share(id, ~number);
    return ways::spot(to_point(person["at"]) + Point{std::cos(angle), std::sin(angle)} * away, YARD,
                      person["map"].view());
}

Stand walking(const Value& person, double now) {
    struct Leg {
        int64_t number = -1;
        std::vector<Point> way;
    };
    static std::map<std::string, Leg, std::less<>> legs;
    const auto number = static_cast<int64_t>(now / LEG);
    Leg& leg = legs[person["id"].text()];
    if (leg.number != number)
        leg = {number, ways::route(goal(person, number - 1), goal(person, number), YARD, person["map"].view())};
    return along(leg.way, (now - static_cast<double>(number) * LEG) * WALKING);
}

// Up and down the main street, always on the right.
Stand riding(const Value& person, double now) {
    const Value& street = geometry::room_data(YARD, person["map"].view())["retro_street"][0];
    const Point from = to_point(street[0]), to = to_point(street[1]);
    const Point way = (to - from).direction(), right = Point{-way.y, way.x} * 22;
    const std::vector<Point> round = {from + way * 150 + right, to - way * 150 + right, to - way * 150 - right,
                                      from + way * 150 - right, from + way * 150 + right};
    return along(round, std::fmod(now * RIDING + share(person["id"].view(), 1) * 5000, length(round)));
}

Stand stand(const Value& person, double now) {
    const std::string_view habit = person["habit"].view();
    if (habit == "walks")
        return walking(person, now);
    if (habit == "rides")
        return riding(person, now);
    const Point at = to_point(person["at"]);
    if (habit == "shoots")
        return {at, person["aim"].real()};
    // Beside the fire, on one side for a while.
    const double side = share(person["id"].view(), static_cast<int64_t>(now / 300)) * TAU;
    return {ways::spot(at + Point{std::cos(side), std::sin(side)} * 70, YARD, person["map"].view()),
            wrapped(side + PI)};
}

Value worn(const Value& person, bool is_dark) {
    Value equipment = ambient_life::outfit(person["outfit"].view());
    const auto wear = [&](std::string_view item) {
        const Value slot = item_catalog::peek(item)["slots"][0];
        if (slot.is_text())
            equipment.set(slot.view(),
                          item_catalog::make_instance(item, "of_" + person["id"].text() + "_" + std::string(item)));
    };
    for (const char* key : {"weapon", "vehicle"})
        if (person.has(key))
            wear(person[key].view());
    if (is_dark)
        wear("flashlight");
    return equipment;
}

// The last shot, with its trace while it can still be seen.
void shoot(const Value& person, const Stand& stand, double now, Value& field) {
    auto number = static_cast<int64_t>(now / SHOT);
    if (number % static_cast<int64_t>(2 * SHOTS) >= static_cast<int64_t>(SHOTS))
        number -= number % static_cast<int64_t>(SHOTS) + 1;
    const double at = static_cast<double>(number) * SHOT;
    field.set("shot_id", number);
    field.set("shot_at", at);
    field.set("shot_kind", "shot");
    if (now > at + SHOWN)
        return;
    const double angle = stand.aim + (share(person["id"].view(), number) - 0.5) * 0.08;
    const strike_model::Line line =
        strike_model::line(stand.point, stand.point, angle, field["weapon"]["range"].real(640),
                           geometry::walls(YARD, person["map"].view()), {});
    field.set("shot_traces", Value::list({Value::record({{"id", number},
                                                         {"weapon_id", person["weapon"]},
                                                         {"origin", to_value(stand.point)},
                                                         {"end", to_value(line.end)},
                                                         {"angle", angle},
                                                         {"at", at}})}));
}

Value row(const Value& person, double now) {
    const Stand here = stand(person, now);
    const bool is_dark = world_clock::darkness(now) > 0.5, rides = person["habit"].view() == "rides";
    Value field = Value::record({{"room", YARD},
                                 {"point", to_value(Point{std::round(here.point.x), std::round(here.point.y)})},
                                 {"seq", static_cast<int64_t>(now * 10)},
                                 {"sample_at", now},
                                 {"aim", std::round(here.aim * 100) / 100},
                                 {"riding", rides}});
    if (rides)
        field.set("drive_heading", field["aim"]);
    if (person.has("weapon")) {
        const Value rule = field_loadout::weapon_definition(person["weapon"].view());
        field.set("weapon",
                  Value::record({{"item_id", person["weapon"]}, {"family", rule["family"]}, {"range", rule["range"]}}));
    }
    if (person["habit"].view() == "shoots")
        shoot(person, here, now, field);
    const Value equipment = worn(person, is_dark);
    if (is_dark)
        field.set("vision",
                  Value::record({{"flashlight", item_catalog::definition_of(equipment["device_1"])["vision"]}}));
    return Value::record({{"id", "wanderer_" + person["id"].text()},
                          {"name", person["name"]},
                          {"level", person["level"]},
                          {"online", true},
                          {"map_id", person["map"]},
                          {"distance_km", 0.0},
                          {"equipment", equipment},
                          {"health", 100},
                          {"max_health", 100},
                          {"pvp", false},
                          {"gang_name", ""},
                          {"gang_color", 0},
                          {"field", field}});
}

}

// Everybody who looks in the same moment sees the same.
Value wanderers::on(std::string_view map, double now) {
    constexpr double MOMENT = 0.1;
    struct Seen {
        int64_t moment = -1;
        Value people;
    };
    static std::map<std::string, Seen, std::less<>> all;
    Seen& seen = all[std::string(map)];
    if (const auto moment = static_cast<int64_t>(now / MOMENT); moment != seen.moment) {
        Value found = Value::list();
        for (const Value& person : game_data::parsed("wanderers.json")["people"].items())
            if (person["map"].view() == map)
                found.add(row(person, static_cast<double>(moment) * MOMENT));
        seen = {moment, reuse(std::move(found), seen.people)};
    }
    return seen.people;
}
