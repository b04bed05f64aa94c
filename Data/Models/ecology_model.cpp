#include "Data/Models/ecology_model.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/points.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

// Where the first place of the game lies, for a character whose own isn't on the map.
constexpr Point HOME = {0.315, 0.54};

const Value& kill_rules() {
    return adventure_model::rules()["progression"]["kill_xp"];
}

// Levels as reals: what the server sends can't overflow a difference.
double gap(int64_t player, int64_t enemy_level) {
    return static_cast<double>(enemy_level) - static_cast<double>(player);
}

// World bosses, and enemies that the definitions don't know, are worth what their own record says.
bool has_fixed_xp(const Value& spec) {
    return spec["world_boss"].boolean() ||
           !ecology_model::data()["enemies"].has(ecology_model::kind(spec["id"].view()));
}

}

const Value& ecology_model::data() {
    static const Value& parsed = game_data::parsed("ecology.json");
    return parsed;
}

const Value& ecology_model::world() {
    return world_geometry::world();
}

std::string_view ecology_model::kind(std::string_view id) {
    while (!data()["enemies"].has(id)) {
        const size_t before = id.find_last_not_of("0123456789");
        if (before == std::string_view::npos || before == 0 || before + 1 == id.size() || id[before] != '_')
            break;
        id = id.substr(0, before);
    }
    return id;
}

bool ecology_model::human(std::string_view id) {
    return data()["enemies"][kind(id)]["human"].boolean();
}

double ecology_model::knot(const Value& rows, int64_t level) {
    if (level <= rows[0][0].whole())
        return rows[0][1].real();
    for (size_t i = 1; i < rows.size(); i++) {
        const Value& a = rows[i - 1];
        const Value& b = rows[i];
        if (level > b[0].whole())
            continue;
        const double share = gap(a[0].whole(), level) / gap(a[0].whole(), b[0].whole());
        return mix(a[1].real(), b[1].real(), share);
    }
    return rows[rows.size() - 1][1].real();
}

int64_t ecology_model::same_level_xp(std::string_view id, int64_t level) {
    const Value& row = data()["enemies"][kind(id)];
    const Value& rule = kill_rules();
    level = std::max<int64_t>(1, level);
    const double own = row["xp"].real();
    const double base = std::floor(own + row["xp_growth"].real() * gap(1, level));

    const double start = rule["start_level"].real();
    const double blend =
        std::clamp((static_cast<double>(level) - start) / (rule["full_level"].real() - start), 0.0, 1.0);
    const double weight = std::clamp(std::sqrt(own / rule["threat_reference"].real()), rule["minimum_weight"].real(),
                                     rule["maximum_weight"].real());
    const Value& kills = rule["kills_per_level"];
    const double fraction = level <= kills[0][0].whole() ? rule["level_fraction"].real() : 1 / knot(kills, level);
    const double target = static_cast<double>(adventure_model::xp_required(level)) * fraction * weight;
    return cut(std::floor(base + std::max(0.0, target - base) * blend));
}

int64_t ecology_model::reward_xp(const Value& spec) {
    return has_fixed_xp(spec) ? spec["xp"].whole() : same_level_xp(spec["id"].view(), spec["level"].whole(1));
}

double ecology_model::level_modifier(int64_t player, int64_t enemy_level) {
    const Value& rule = kill_rules();
    const double above = gap(player, enemy_level);
    if (above >= 0)
        return 1 + rule["higher_per_level"].real() * std::min(above, rule["higher_max_levels"].real());
    double zero = 5;
    for (const Value& row : rule["zero_difference"].items())
        if (row[0].whole() <= player)
            zero = row[1].real();
    return std::max(0.0, 1 + above / zero);
}

int64_t ecology_model::kill_xp(int64_t player_level, const Value& spec) {
    if (has_fixed_xp(spec))
        return spec["xp"].whole();
    const int64_t player = std::max<int64_t>(1, player_level);
    const int64_t enemy = std::max<int64_t>(1, spec["level"].whole(1));
    if (player == enemy)
        return reward_xp(spec);
    const double same = static_cast<double>(same_level_xp(spec["id"].view(), player));
    return cut(std::floor(same * level_modifier(player, enemy)));
}

Colour ecology_model::con_color(int64_t player_level, int64_t enemy_level) {
    const double above = gap(player_level, enemy_level);
    if (above >= 5)
        return rgb(0xff5b4a);
    if (above >= 3)
        return rgb(0xff9a3c);
    if (above >= -2)
        return rgb(0xf2d36b);
    const bool worth = level_modifier(std::max<int64_t>(1, player_level), std::max<int64_t>(1, enemy_level)) > 0;
    return worth ? rgb(0x7fcf6a) : rgb(0x9a9a92);
}

std::string ecology_model::killer(const Value& death_marker) {
    const Value& killer = death_marker["killer"];
    if (killer.is_null())
        return {};
    return worded("Виновник: %s, ур. %d.\n%s", killer["name"].text(), killer["level"].whole(1),
                  data()["enemies"][kind(killer["id"].view())]["advice"].text());
}

int64_t ecology_model::flee_chance(const Value& profile, const Value& spec) {
    const int64_t enemy = spec["level"].whole(1);
    const int64_t player = profile["level"].whole(1);
    if (player <= 2 && enemy <= 3)
        return 95;
    const double above = gap(player, enemy);
    const double chance = 88 - 6 * std::max(0.0, above) + 2 * std::max(0.0, -above) - spec["flee_penalty"].real();
    return cut(std::clamp(chance, 10.0, 95.0));
}

Point ecology_model::world_point(const Value& profile) {
    const Value& travel = profile["travel"];
    const std::string_view map = travel["map_id"].view();
    if (map == "world")
        return to_point(travel["position"]);
    for (const Value& region : world()["maps"]["world"]["regions"].items())
        if (region["location_id"].is_text() && region["location_id"].view() == map)
            return to_point(region["center"]);
    return to_point(travel["world_position"], HOME);
}

double ecology_model::distance(Point a, Point b) {
    return a.distance(b);
}
