#include "Server/Field/ambush.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/camp_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/terrain_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Server/Field/encounters.h"
#include "Server/Field/ways.h"
#include "Server/areas.h"

namespace {

// Seconds until they come out of the dark, and until one may try to slip away again.
constexpr double WARNING = 30, NEXT_FLIGHT = 15;
// How many levels above his own they may be.
constexpr int64_t ABOVE = 3;
constexpr double EDGE_OF_LIGHT = 520;

const Value& encounter_of(const field_moment& moment) {
    return moment.profile["adventure"]["encounter"];
}

// Somebody who lives in that land, and whom he can stand up to.
std::string visitor(const Value& profile, const Value& camp, Random chance) {
    const std::string land = terrain_model::at(to_point(camp["position"]))["terrain_type"].text("forest");
    const Value &biomes = ecology_model::data()["biomes"], &known = adventure_model::rules()["enemies"];
    const Value living = biomes.has(land) ? biomes[land] : biomes["forest"];
    std::string weakest;
    double all = 0;
    const auto fits = [&](std::string_view kind) {
        return known[kind]["level"].whole(1) <= profile["level"].whole(1) + ABOVE;
    };
    for (const Entry& one : living.entries()) {
        if (weakest.empty() || known[one.name()]["level"].whole(1) < known[weakest]["level"].whole(1))
            weakest = one.name();
        all += fits(one.name()) ? one.value.real() : 0;
    }
    double drawn = chance.real() * all;
    for (const Entry& one : living.entries())
        if (fits(one.name()) && (drawn -= one.value.real()) < 0)
            return std::string(one.name());
    return weakest;
}

// What his weapons do to them, so that he knows before he decides.
Value weapons_against(const Value& profile, const Value& enemy) {
    Value all = Value::list();
    for (const char* slot : {"primary_weapon", "secondary_weapon", "melee"}) {
        const Value& weapon = profile["equipment"][slot];
        if (!weapon.is_record())
            continue;
        const auto damage = [&](double luck) {
            return strike_model::given(profile, weapon, enemy, {luck, 1, 1}).damage;
        };
        all.add(Value::record({{"slot", slot},
                               {"definition_id", weapon["definition_id"]},
                               {"damage", damage(0)},
                               {"damage_max", damage(1)}}));
    }
    return all;
}

void warn(field_moment& moment, const Value& camp) {
    const std::string kind =
        visitor(moment.profile, camp, moment.chance("visitor", static_cast<int64_t>(camp["attack_at"].real())));
    const Value enemy = adventure_model::rules()["enemies"][kind];
    Value made = encounters::make(moment, "warning", moment.run.map + "/roaming", enemy);
    made.set("enemy_health", enemy["health"]);
    made.set("weapons", weapons_against(moment.profile, enemy));
    made.set("deadline", moment.now + WARNING);
    made.set("warning_flee_used", false);
    made.set("next_flee_at", 0.0);
    moment.profile.set({"adventure", "encounter"}, made);
}

// They come from all sides, and he has nothing at his back but the fire.
void begin(field_moment& moment) {
    const std::string kind = encounter_of(moment)["enemy_spec"]["id"].text();
    const std::vector<Value> members = enemies::members(kind);
    Random chance = moment.chance("ambush", moment.profile["adventure"]["sequence"].whole());
    const Point here = geometry::position(moment.profile);
    const double first = chance.real(0, TAU);
    // Numbers of their own, also beside those who lie there from another night.
    const int64_t number = 201 + 16 * (moment.profile["adventure"]["sequence"].whole() % 40);
    for (int64_t i = 0; i < std::ssize(members); i++) {
        enemy one;
        one.id = std::string(ecology_model::kind(members[static_cast<size_t>(i)]["id"].view())) + "_" +
                 std::to_string(number + i);
        one.band = number;
        one.group = kind;
        one.member = i;
        const double angle = first + TAU * static_cast<double>(i) / static_cast<double>(members.size());
        one.home = one.point =
            ways::spot(here + Point{std::cos(angle), std::sin(angle)} * EDGE_OF_LIGHT, moment.run.room, moment.run.map);
        if (!enemies::complete(one))
            continue;
        one.health = one.spec["health"].whole();
        one.notice = 1;
        one.feel(enemy::Mood::hunting, moment.now);
        moment.run.enemies.push_back(std::move(one));
    }
    moment.profile.set({"adventure", "encounter"}, {});
    moment.run.surprise(moment.now);
}

Refusal objection(const turn& now) {
    const Value& encounter = now.profile["adventure"]["encounter"];
    if (encounter["phase"].view() != "warning")
        return "wrong_phase";
    return now.payload["encounter_id"] == encounter["id"] ? nullptr : "stale_command";
}

Refusal attack(turn& now) {
    if (const Refusal refused = objection(now))
        return refused;
    // Whoever answers sees what comes.
    now.run.arrived_at = 0;
    begin(now.field);
    return nullptr;
}

Refusal flee(turn& now) {
    if (const Refusal refused = objection(now))
        return refused;
    const Value& encounter = now.profile["adventure"]["encounter"];
    if (encounter["warning_flee_used"].boolean() || now.now < encounter["next_flee_at"].real())
        return "flee_cooldown";
    const int64_t chance = ecology_model::flee_chance(now.profile, encounter["enemy_spec"]);
    if (now.field.chance("flight", now.profile["adventure"]["sequence"].whole())
            .chance(static_cast<double>(chance) / 100)) {
        now.profile.set({"adventure", "encounter"}, {});
        return nullptr;
    }
    now.profile.set({"adventure", "encounter", "warning_flee_used"}, true);
    now.profile.set({"adventure", "encounter", "next_flee_at"}, now.now + NEXT_FLIGHT);
    now.profile.set({"adventure", "encounter", "updated_at"}, now.now);
    return nullptr;
}

}

double ambush::moment(const Value& profile, const Value& camp, double now) {
    Random chance(text_hash(profile["id"].view(), text_hash(camp["id"].view())) ^ static_cast<uint64_t>(now));
    return now + (world_clock::night(now) ? chance.real(45, 150) : chance.real(120, 480));
}

void ambush::go_on(field_moment& moment) {
    const Value encounter = encounter_of(moment);
    if (encounter["phase"].view() == "warning") {
        if (encounter["deadline"].real() <= moment.now)
            return begin(moment);
        // He may take another weapon meanwhile.
        const Value weapons = weapons_against(moment.profile, encounter["enemy_spec"]);
        if (weapons != encounter["weapons"])
            moment.profile.set({"adventure", "encounter", "weapons"}, weapons);
        return;
    }
    const std::string id = geometry::camp_id(moment.profile);
    if (id.empty() || !encounter.is_null() || moment.profile["health"].whole() <= 0)
        return;
    const Value& camps = moment.profile["workshop"]["camps"];
    for (size_t i = 0; i < camps.size(); i++) {
        const Value camp = camps[i];
        const double comes = camp["attack_at"].real();
        if (camp["id"].view() != id || comes <= 0 || comes > moment.now || !camp_model::burning(camp, moment.now))
            continue;
        moment.profile.set({"workshop", "camps", i, "attack_at"}, 0.0);
        return warn(moment, camp);
    }
}

Commands ambush_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"attack", attack, {"wrong_phase", "stale_command"}, anything},
        {"flee", flee, {"wrong_phase", "stale_command", "flee_cooldown"}, anything},
    };
    return TABLE;
}
