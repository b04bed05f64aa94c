/*
 * Answers questions about a profile's adventure by putting it beside the rules of adventure.json
 * and the world's maps; nothing here changes the profile. Questions about the opponent go through
 * enemy(), which takes it from the running encounter or from a site's definition.
 * encounter_targets then picks the member of a group, and incoming_from() turns the attacker's
 * spec into damage. The rest finds places and times: the hospital after a defeat, the next
 * respawn, the quest's goal and whether the player stands at a region.
 */
#include "Data/Models/adventure_model.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "Data/Models/area_progress.h"
#include "Data/Models/creature_rig.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/encounter_targets.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/talent_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/number.h"

namespace {

constexpr std::string_view FALLBACK_ENEMY = "wild_dog";
constexpr std::string_view FALLBACK_HOSPITAL = "razdolye";
// `field` isn't listed, because there field_is_hot() decides from what is going on.
constexpr std::array<std::string_view, 6> LOCKING_PHASES = {"initiative",  "player",     "enemy",
                                                            "player_roll", "enemy_roll", "defeat"};

const Value& encounter_of(const Value& profile) {
    return profile["adventure"]["encounter"];
}

const Value& regions(std::string_view map) {
    return adventure_model::world()["maps"][map]["regions"];
}

// Whether a question about a site is one about the running encounter.
bool concerns(const Value& encounter, std::string_view site) {
    // An empty site means the running encounter, wherever it is.
    return encounter.is_record() && (site.empty() || encounter["site"].view() == site);
}

bool hunts(const Value& body, const Value& encounter, double now) {
    // A body without a mode of its own patrols while the encounter awaits contact and chases
    // otherwise; one without health takes the encounter's. A patrolling body still counts until
    // its windup has ended.
    const std::string mode = body["mode"].text(encounter["awaiting_contact"].boolean() ? "patrol" : "chase");
    return !body["dormant"].boolean() && body["health"].real(encounter["enemy_health"].real()) > 0 &&
           (mode == "chase" || body["windup_end"].real() > now);
}

bool threatens(const Value& hazard, double now) {
    return !hazard["resolved"].boolean() && !hazard["cancelled"].boolean() && hazard["detonate_at"].real() > now;
}

bool field_is_hot(const Value& encounter) {
    const Value& field = encounter["field"];
    // The time is the record's own, not the device's clock, so the same profile gives the same
    // answer.
    const double now = field["at"].real(encounter["updated_at"].real());
    // Without bodies the field record itself carries the mode and health of a lone enemy.
    if (field["bodies"].empty() && hunts(field, encounter, now))
        return true;
    for (const Entry& body : field["bodies"].entries())
        if (hunts(body.value, encounter, now))
            return true;
    for (const Value& hazard : field["hazards"].items())
        if (threatens(hazard, now))
            return true;
    return !field["projectiles"].empty();
}

}

const Value& adventure_model::rules() {
    static const Value& parsed = game_data::parsed("adventure.json");
    return parsed;
}

std::vector<std::string> adventure_model::shapes(std::string_view enemy) {
    std::vector<std::string> all;
    // The search in `all` ends a chain that leads back into itself: A followed by B followed by A
    // gives A, B. The step runs after push_back, so back() is the shape just added.
    for (std::string next(enemy); !next.empty() && std::ranges::find(all, next) == all.end();
         next = rules()["enemies"][all.back()]["followed_by"].text())
        all.push_back(next);
    return all;
}

const Value& adventure_model::world() {
    return world_geometry::world();
}

int64_t adventure_model::xp_required(int64_t level) {
    const Value& curve = rules()["progression"];
    const double above = static_cast<double>(level) - 1;
    // With extra_from_level at 4, level 6 gives above = 5 and extra = 2: base + 5 linear + 25
    // quadratic + 4 extra_quadratic. Up to level 4 the extra stays 0.
    const double extra = std::max(0.0, above + 1 - curve["extra_from_level"].real(4));
    return cut(curve["base"].real() + curve["linear"].real() * above + curve["quadratic"].real() * above * above +
               curve["extra_quadratic"].real() * extra * extra);
}

Value adventure_model::enemy(const Value& profile, std::string_view site) {
    const Value& encounter = encounter_of(profile);
    if (concerns(encounter, site)) {
        // The encounter's own spec comes before the rules. Without one, the encounter's site names
        // the enemy, which matters when the caller left the site empty. An id that the rules don't
        // know ends at their general `enemy`.
        if (encounter["enemy_spec"].is_record())
            return encounter["enemy_spec"];
        site = encounter["site"].view();
    }
    const std::string id = area_progress::definition(site)["enemy_id"].text(FALLBACK_ENEMY);
    return rules()["enemies"].has(id) ? rules()["enemies"][id] : rules()["enemy"];
}

Value adventure_model::target_enemy(const Value& profile, std::string_view site) {
    const Value spec = enemy(profile, site);
    const Value& encounter = encounter_of(profile);
    return concerns(encounter, site) ? encounter_targets::selected(encounter, spec) : spec;
}

Value adventure_model::attacking_enemy(const Value& profile, std::string_view site) {
    const Value spec = enemy(profile, site);
    const Value& encounter = encounter_of(profile);
    return concerns(encounter, site) ? encounter_targets::attacker(encounter, spec) : spec;
}

bool adventure_model::locked(const Value& profile) {
    // An encounter counts in whatever phase it is, whereas equipment_locked() goes by the phase.
    return !encounter_of(profile).is_null();
}

bool adventure_model::equipment_locked(const Value& profile) {
    const Value& encounter = encounter_of(profile);
    const std::string_view phase = encounter["phase"].view();
    if (phase == "field")
        return field_is_hot(encounter);
    return std::find(LOCKING_PHASES.begin(), LOCKING_PHASES.end(), phase) != LOCKING_PHASES.end();
}

int64_t adventure_model::incoming(const Value& profile, std::string_view site) {
    return incoming_from(profile, attacking_enemy(profile, site));
}

int64_t adventure_model::incoming_from(const Value& profile, const Value& spec) {
    const Value& stats = profile["stats"];
    const double level = static_cast<double>(spec["level"].whole(1));
    // Enemy level 10 against player level 5: gap 5, threat 1 + 0.5 + 0.225 = 1.725, base 180. With
    // 180 armor half gets through, with 20 resistance 0.8 of that, so 100 damage becomes 69. An
    // enemy of lower level gets no discount, resistance stops at 90, and a hit costs at least 1.
    const double gap = std::max(0.0, level - profile["level"].real(1));
    const double threat = 1 + 0.1 * gap + 0.009 * gap * gap;
    const double base = 100 + 8 * std::max(1.0, level);
    const double mitigation = base / (base + std::max(0.0, stats["armor"].real()));
    const double resistance = std::clamp(stats["physical_resistance"].real(), 0.0, 90.0) / 100;
    // What flies dives at one and bursts.
    const double blast =
        creature_rig::flies(spec["id"].view()) ? 1 - talent_model::bonus(profile, "blast_resistance") : 1;
    return std::max<int64_t>(1, rounded(spec["damage"].real() * threat * mitigation * (1 - resistance) * blast));
}

adventure_model::Damage adventure_model::incoming_range(const Value& profile) {
    const double middle = static_cast<double>(incoming(profile));
    // A middle of 15 gives 10 to 20. For a middle of 1 the lower limit matters: it gives 1 to 2,
    // not 0 to 2.
    return {std::max<int64_t>(1, cut(std::floor(0.7 * middle))), std::max<int64_t>(2, cut(std::ceil(1.3 * middle)))};
}

std::string adventure_model::recovery_location(const Value& profile) {
    const Point from = ecology_model::world_point(profile);
    const Value& discovered = profile["travel"]["discovered_regions"];
    // Stays the answer when no region qualifies. The same town is also spared the tests for
    // discovery and danger below, so they can't rule it out for a new or weak character.
    std::string nearest(FALLBACK_HOSPITAL);
    double least = std::numeric_limits<double>::infinity();
    for (const Value& region : regions("world").items()) {
        const std::string_view location = region["location_id"].view();
        const Value& map = world()["maps"][location];
        if (!map["peaceful"].boolean() || !map.has("hospital_id"))
            continue;
        // From a town that is too dangerous for him he might never find home.
        if (location != FALLBACK_HOSPITAL &&
            (!discovered.contains(region["id"]) || travel_model::too_dangerous(profile, map["level"].whole(1))))
            continue;
        const double away = ecology_model::distance(from, to_point(region["center"]));
        // Of two equally near hospitals the one listed first wins.
        if (away < least) {
            least = away;
            nearest = location;
        }
    }
    return nearest;
}

double adventure_model::next_respawn(const Value& profile, double now, double end) {
    for (const Entry& area : profile["adventure"]["areas"].entries()) {
        const double respawn = area.value["respawn_at"].real();
        // Each find moves the end closer: between 100 and 500, respawns at 90, 300 and 200 take it
        // to 300, then to 200.
        if (respawn > now && respawn < end)
            end = respawn;
    }
    return end;
}

Value adventure_model::quest_marker(const Value& profile, std::string_view map_id) {
    const std::string_view state = profile["adventure"]["quest_state"].view();
    if (state != "active" && state != "ready")
        return Value::record();
    const bool ready = state == "ready";
    const Value& quest = rules()["quest"];
    const Value& destination = quest["map_id"];
    // An active quest leads to its region, a ready one to the merchant. On the world map the goal
    // is instead the region that stands for the quest's whole map.
    const Value& target = ready ? quest["merchant_id"] : quest["region_id"];
    for (const Value& region : regions(map_id).items()) {
        const bool here = map_id == "world" ? region["location_id"] == destination
                                            : map_id == destination.view() && region["id"] == target;
        if (here)
            return Value::record({{"point", region["center"]}, {"ready", ready}});
    }
    return Value::record();
}

bool adventure_model::near(const Value& profile, std::string_view region_id) {
    return near(profile, region_id, rules()["quest"]["map_id"].view());
}

bool adventure_model::near(const Value& profile, std::string_view region_id, std::string_view map_id) {
    const Value& travel = profile["travel"];
    // Someone on a journey isn't near anything, even if the stored position lies in the region.
    if (map_id.empty() || travel["map_id"].view() != map_id || !travel["journey"].is_null())
        return false;
    if (geometry::active(map_id))
        return geometry::near_region(profile, region_id, {"npc"});
    const Value region = rows::find(regions(map_id), "id", region_id);
    return !region.is_null() && world_geometry::contains_region(to_point(travel["position"]), region);
}

Colour adventure_model::quest_color(int64_t quest_level, int64_t player_level) {
    const double above = static_cast<double>(quest_level) - static_cast<double>(player_level);
    // For a player of level 10 the first colour goes up to quest level 13, the second up to 16,
    // and the third starts at 17.
    return above <= 3 ? rgb(0x8fc786) : above <= 6 ? rgb(0xe9a44d) : rgb(0xe56e67);
}
