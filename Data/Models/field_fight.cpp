#include "Data/Models/field_fight.h"

#include <algorithm>
#include <array>
#include <limits>
#include <string_view>
#include <unordered_set>

#include "Data/Models/checks.h"
#include "Data/Models/creature_rig.h"
#include "Data/Models/encounter_targets.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/world_geometry.h"

namespace {

constexpr double ANY = std::numeric_limits<double>::max();
// The least number above 0: for bounds that exclude 0 itself.
constexpr double SOME = std::numeric_limits<double>::denorm_min();
constexpr size_t MOST_TICKS = 8;
constexpr size_t LONGEST_ROUTE = 128;
constexpr std::array<std::string_view, 4> DAMAGE = {"physical", "energy", "chemical", "radiation"};
constexpr std::array<std::string_view, 5> SHAPES = {"circle", "line", "cone", "ring", "band"};

bool is_field_point(const Value& value) {
    return is_point(value, 0, geometry::MAX_COORD);
}

// Whether all these keys hold a number of 0 or more.
template <size_t Size>
bool hold_amounts(const Value& record, const std::array<const char*, Size>& keys) {
    return std::all_of(keys.begin(), keys.end(), [&](const char* key) { return record[key].is_number(0, ANY); });
}

// A zone that goes on hurting after it went off.
bool valid_lingering(const Value& hazard) {
    const double detonate_at = hazard["detonate_at"].real();
    return hazard["linger_until"].is_number(detonate_at, detonate_at + 30) && hazard["tick"].is_number(0.1, 5) &&
           hazard["tick_damage"].is_number(SOME, 3) && hazard["ticks"].is_record() &&
           hazard["ticks"].size() <= MOST_TICKS;
}

bool valid_hazard(const Value& hazard) {
    static constexpr std::array AMOUNTS = {"started", "launch_at", "detonate_at", "arc", "base_damage", "enemy_level"};
    const bool has_width = hazard.has("width") || hazard["shape"].view() == "band";
    return hazard["id"].is_text() && hazard["source"].is_text() && checks::is_one_of(hazard["shape"], SHAPES) &&
           checks::is_one_of(hazard["kind"], DAMAGE) && (!has_width || hazard["width"].is_number(SOME, 300)) &&
           checks::given(hazard, "decoy", false).is_boolean() && hazard["resolved"].is_boolean() &&
           hazard["cancelled"].is_boolean() && is_field_point(hazard["point"]) && is_field_point(hazard["origin"]) &&
           hold_amounts(hazard, AMOUNTS) && hazard["started"].real() <= hazard["launch_at"].real() &&
           hazard["launch_at"].real() <= hazard["detonate_at"].real() && hazard["radius"].is_number(SOME, 600) &&
           hazard["damage"].is_number(SOME, 3) && hazard["angle"].is_number() &&
           (!hazard.has("linger_until") || valid_lingering(hazard));
}

bool valid_hazards(const Value& hazards) {
    if (!hazards.is_list() || hazards.size() > field_fight::MOST_HAZARDS)
        return false;
    for (const Value& hazard : hazards.items())
        if (!valid_hazard(hazard))
            return false;
    return true;
}

bool valid_boss_damage(const Value& shares) {
    return shares.size() == DAMAGE.size() && std::all_of(DAMAGE.begin(), DAMAGE.end(), [&](std::string_view kind) {
               return shares[kind].is_number(0, 100);
           });
}

bool valid_route(const Value& route) {
    if (!route.is_list() || route.size() > LONGEST_ROUTE)
        return false;
    for (const Value& point : route.items())
        if (!is_field_point(point))
            return false;
    return true;
}

// What a body repeats of its enemy's definition; a member of a group may leave it to the group's.
bool is_body_of(const Value& body, const Value& enemy, const Value& group) {
    const auto its = [&](std::string_view key) -> const Value& { return enemy.has(key) ? enemy[key] : group[key]; };
    return body["max_health"].is_number() && body["max_health"].real() == its("health").real() &&
           body["enemy_id"].is_text() && body["enemy_id"].view() == its("id").view() && body["name"].is_text() &&
           body["name"].view() == its("name").view();
}

bool valid_body(const Value& body, const Value& enemy, const Value& group, const geometry::Walls& walls) {
    static constexpr std::array TIMES = {"at", "attack_at", "windup_end", "route_at"};
    return is_body_of(body, enemy, group) && creature_rig::valid_events(body) &&
           (!body.has("boss_damage") || valid_boss_damage(body["boss_damage"])) && is_field_point(body["point"]) &&
           is_field_point(body["attack_target"]) && geometry::clear(to_point(body["point"]), walls) &&
           hold_amounts(body, TIMES) && body["direction"].is_whole(0, 7) && body["attack_seq"].is_whole(0, 1000000) &&
           body["moving"].is_boolean() && valid_route(body["route"]);
}

// The order in which a group strikes names its members only.
bool valid_order(const Value& field) {
    const Value& done = field["cycle_done"];
    if (!done.is_list() || done.size() > field_fight::MOST_BODIES)
        return false;
    std::unordered_set<std::string_view> seen;
    for (const Value& id : done.items())
        if (!id.is_text() || !field["bodies"].has(id.view()) || !seen.insert(id.view()).second)
            return false;
    const Value attacker = checks::given(field, "attacker_id", "");
    return attacker.is_text() && (attacker.view().empty() || field["bodies"].has(attacker.view()));
}

// Whoever stands as he stood among the same enemies in the same room isn't looked at again.
bool valid_group(const Value& encounter, const Value& enemy, const geometry::Walls& walls, const Value& previous) {
    const Value& field = encounter["field"];
    const Value& bodies = field["bodies"];
    const bool is_merged = encounter["merged"].boolean();
    const Value &before = previous["field"], &stood = before["bodies"];
    const bool goes_on = previous["phase"].view() == "field" && same(previous["enemy_spec"], enemy) &&
                         before["map_id"] == field["map_id"] && before["room"] == field["room"] &&
                         previous["merged"] == encounter["merged"];
    if (!bodies.is_record() || bodies.size() != encounter["targets"].size())
        return false;
    for (const Value& member : encounter["targets"].items()) {
        const std::string_view id = member["id"].view();
        const Value& body = bodies[id];
        if (body["health"] != member["health"])
            return false;
        if (goes_on && body.is_record() && same(stood[id], body))
            continue;
        if (body["map_id"] != field["map_id"] || body["room"] != field["room"])
            return false;
        const Value row = is_merged ? Value() : rows::find(enemy["targets"], "id", member["id"]);
        if (!valid_body(body, is_merged ? encounter_targets::definition(encounter, enemy, id) : row, enemy, walls))
            return false;
    }
    return valid_order(field);
}

bool is_fighting_ground(const Value& travel, const Value& field) {
    const Value& map = field["map_id"];
    if (!map.is_text() || map != travel["map_id"] || !field["room"].is_text())
        return false;
    const bool known = map.view() == "world" ? !world_geometry::sector_at(to_point(travel["position"])).empty()
                                             : geometry::active(map.view());
    return known && geometry::scene(map.view())["rooms"].has(field["room"].view());
}

}

bool field_fight::valid(const Value& profile, const Value& encounter, const Value& enemy, const Value& previous) {
    const Value& field = encounter["field"];
    if (!is_fighting_ground(profile["travel"], field) || !valid_hazards(checks::given(field, "hazards", Value::list())))
        return false;
    const geometry::Walls& walls = geometry::walls(field["room"].view(), field["map_id"].view());
    if (!valid_body(field, enemy, {}, walls))
        return false;
    return encounter.has("targets") ? valid_group(encounter, enemy, walls, previous) : !field.has("bodies");
}

geometry::Obstacles field_fight::bodies(const Value& profile) {
    const Value& encounter = profile["adventure"]["encounter"];
    return geometry::obstacles(encounter["phase"].view() == "field" ? encounter["field"]
                                                                    : profile["travel"]["cordon"]["population"]);
}
