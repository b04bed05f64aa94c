#include "Data/Models/strike_model.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/number.h"

namespace {

constexpr double USUAL_RANGE = 640;
constexpr double USUAL_CRITICAL = 0.05;
constexpr double CRITICAL = 1.5;
// What a guarded blow leaves out at least.
constexpr double ABSORBED = 0.05;
// How much a rank of mastery draws hits toward the upper end.
constexpr double MASTERY = 8;

// Rifles are handled alike, whatever they fire; so is what begins with a blade.
std::string skill(std::string_view family) {
    if (family == "starter")
        return "pistol";
    return std::string(family == "carbine" ? "longgun" : family);
}

std::string family_of(const Value& weapon) {
    return item_catalog::definition_of(weapon)["weapon_family"].text("melee");
}

double fists(const Value& profile) {
    return static_cast<double>(talent_model::rank(profile, "brawler"));
}

}

bool strike_model::is_blow(std::string_view family) {
    return family == "melee" || family == "unarmed";
}

std::vector<strike_model::Target> strike_model::targets(const Value& encounter) {
    std::vector<Target> found;
    if (encounter["phase"].view() != "field")
        return found;
    const auto add = [&](const Value& body) {
        if (body.has("aim_point") && body["health"].real(1) > 0 && !body["dormant"].boolean())
            found.push_back({to_point(body["aim_point"]), body["hit_radius"].real(25)});
    };
    const Value& field = encounter["field"];
    if (!field.has("bodies"))
        add(field);
    for (const Entry& body : field["bodies"].entries())
        add(body.value);
    return found;
}

strike_model::Line strike_model::line(Point ground, Point source, double angle, double range,
                                      const geometry::Walls& walls, std::span<const Target> targets) {
    const Point way = {std::cos(angle), std::sin(angle)};
    double reach = geometry::ray_length(ground, way, range, walls);
    int met = -1;
    for (size_t i = 0; i < targets.size(); i++) {
        const double entry = geometry::ray_circle(targets[i].point - source, way, targets[i].radius, reach);
        if (!std::isfinite(entry))
            continue;
        reach = std::min(reach, entry);
        met = static_cast<int>(i);
    }
    return {source + way * reach, met};
}

Point strike_model::end(Point ground, Point source, double angle, const Value& weapon, std::string_view room,
                        std::string_view map, const Value& encounter) {
    return line(ground, source, angle, weapon["range"].real(USUAL_RANGE), geometry::walls(room, map),
                targets(encounter))
        .end;
}

strike_model::Range strike_model::damage(const Value& profile, const Value& weapon) {
    Range sum;
    for (const Value& part : item_catalog::definition_of(weapon)["damage"].items()) {
        sum.least += part["min"].real(part["value"].real());
        sum.most += part["max"].real(part["value"].real());
    }
    if (family_of(weapon) == "unarmed")
        return {sum.least + fists(profile), sum.most + fists(profile)};
    const double share = 1 + profession_model::cell_stats(weapon, "weapon")["damage"].real() / 100;
    return {sum.least * share, sum.most * share};
}

double strike_model::critical_chance(const Value& profile, const Value& weapon) {
    const std::string family = family_of(weapon);
    if (family == "unarmed")
        return USUAL_CRITICAL + 0.03 * fists(profile);
    return USUAL_CRITICAL + talent_model::bonus(profile, is_blow(family) ? "crit_melee" : "crit_ranged");
}

strike_model::Hit strike_model::given(const Value& profile, const Value& weapon, const Value& enemy, const Luck& luck) {
    const std::string family = family_of(weapon);
    const double mastery = family == "unarmed" ? 0 : talent_model::bonus(profile, "mastery_" + skill(family));
    const Range range = damage(profile, weapon);
    const double rolled = mix(range.least, range.most, std::pow(luck.damage, 1 / (1 + MASTERY * mastery)));
    // Each kind of damage meets its own protection.
    double total = 0, let_through = 0;
    for (const Value& part : item_catalog::definition_of(weapon)["damage"].items()) {
        const double weight = part["max"].real(part["value"].real());
        const double resistance = std::min(100.0, enemy["resistances"][part["type"].view()].real());
        total += weight;
        let_through += weight * (1 - resistance / 100);
    }
    const double scale = field_loadout::weapon_definition(weapon["definition_id"].view())["damage_scale"].real(1);
    const bool critical = luck.critical < critical_chance(profile, weapon);
    const double taken = total > 0 ? rolled * scale * (let_through / total) * (critical ? CRITICAL : 1) : 0;
    return {taken > 0 ? std::max<int64_t>(1, rounded(taken)) : 0, critical, total > 0 && let_through <= 0};
}

strike_model::Hit strike_model::taken(const Value& profile, const Value& enemy, const Luck& luck, double share) {
    const double usual = static_cast<double>(adventure_model::incoming_from(profile, enemy));
    const bool blocked = luck.guard < talent_model::bonus(profile, "block_chance");
    const double absorbed = blocked ? ABSORBED + talent_model::bonus(profile, "block_fraction") : 0;
    const double rolled = usual * share * mix(0.7, 1.3, luck.damage);
    const int64_t damage = std::max<int64_t>(1, rounded(rolled * (1 - std::min(1.0, absorbed))));
    return {damage, false, blocked, std::max<int64_t>(0, rounded(rolled) - damage)};
}
