// The check that every profile passes before the client uses it: level, experience, the adventure record and the
// running encounter. The fight in the field has rules of its own, in field_fight.cpp.
#include <algorithm>
#include <array>
#include <unordered_set>

#include "Data/Models/adventure_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/encounter_targets.h"
#include "Data/Models/field_fight.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/loot_rows.h"
#include "Data/Models/workshop_model.h"

namespace {

constexpr int64_t MILLION = 1000000;
constexpr size_t MOST_LINES = 16;
constexpr size_t LONGEST_LINE = 1200;

constexpr std::array<std::string_view, 4> QUEST_STATES = {"available", "active", "ready", "claimed"};
constexpr std::array<std::string_view, 11> PHASES = {"warning", "initiative",  "player_roll", "enemy_roll",
                                                     "player",  "enemy",       "field",       "loot",
                                                     "search",  "search_loot", "defeat"};
constexpr std::array<std::string_view, 5> WEAPON_SLOTS = {"primary_weapon", "secondary_weapon", "melee", "unarmed",
                                                          "grenade"};

// An id passes only if its definition isn't empty, so a recipe or quest that the client's data
// doesn't know makes the whole profile invalid.
bool valid_lists(const Value& profile) {
    const Value recipes = checks::given(profile["workshop"], "xp_recipes", Value::list());
    const Value tracked = checks::given(profile["campaign"], "tracked", Value::list());
    return checks::known_once(recipes, [](std::string_view id) { return !workshop_model::recipe(id).empty(); }) &&
           tracked.size() <= campaign_model::MAX_TRACKED &&
           checks::known_once(tracked, [](std::string_view id) { return !campaign_model::quest(id).empty(); });
}

bool valid_level(const Value& profile) {
    const Value& curve = adventure_model::rules()["progression"];
    // The level has to be in range before xp_required() computes with it.
    if (!profile["level"].is_whole(1, curve["max_level"].whole()))
        return false;
    const int64_t level = profile["level"].whole();
    const int64_t needed = adventure_model::xp_required(level);
    // Below the cap a full bar would already be the next level.
    const int64_t most = level < curve["region_cap"].whole(25) ? needed - 1 : needed;
    return profile["xp"].is_whole(0, most);
}

bool valid_dialogue(const Value& lines) {
    // Kind and length come first, so that an oversized list is turned down without being walked
    // through.
    if (!lines.is_list() || lines.size() > MOST_LINES)
        return false;
    for (const Value& line : lines.items())
        if (!checks::is_text(line["speaker"], 0, LONGEST_LINE) || !checks::is_text(line["text"], 0, LONGEST_LINE) ||
            !checks::is_moment(line["at"]))
            return false;
    return true;
}

bool is_weapon(const Value& weapon) {
    return checks::is_one_of(weapon["slot"], WEAPON_SLOTS) && weapon["definition_id"].is_text() &&
           !item_catalog::definition_of(weapon).empty();
}

bool valid_weapons(const Value& weapons) {
    if (!weapons.is_list() || weapons.size() > WEAPON_SLOTS.size())
        return false;
    // The views point into the text of `weapons`, which outlives the set. insert() reports false
    // for a slot that is already there, so two weapons can't share one.
    std::unordered_set<std::string_view> slots;
    for (const Value& weapon : weapons.items())
        if (!is_weapon(weapon) || !weapon["damage"].is_whole(0, MILLION) || !slots.insert(weapon["slot"].view()).second)
            return false;
    return true;
}

bool valid_loot(const Value& loot) {
    if (!loot.is_list() || loot.size() > loot_rows::MOST)
        return false;
    for (const Value& row : loot.items())
        if (!loot_rows::valid(row))
            return false;
    return true;
}

bool valid_pending_roll(const Value& roll, bool by_player) {
    // `min` is checked before it serves as the lower limit of `max`: with min 4, max may be 4 to
    // 1000000. The last field depends on who rolled: the player's roll names a weapon, the enemy's
    // has an `absorbed` figure.
    return roll["damage"].is_whole(0, MILLION) && roll["critical"].is_boolean() && roll["blocked"].is_boolean() &&
           roll["min"].is_whole(0, MILLION) && roll["max"].is_whole(roll["min"].whole(), MILLION) &&
           (by_player ? is_weapon(roll["weapon"]) : roll["absorbed"].is_whole(0, MILLION));
}

bool valid_roll(const Value& encounter) {
    const std::string_view phase = encounter["phase"].view();
    const bool initiative = phase == "initiative";
    // Outside the three rolling phases the roll fields aren't looked at, whatever they hold.
    if (!initiative && phase != "player_roll" && phase != "enemy_roll")
        return true;
    // An end equal to the start passes, an earlier one doesn't.
    if (!checks::is_moment(encounter["roll_started"]) || !checks::is_moment(encounter["roll_end"]) ||
        encounter["roll_end"].real() < encounter["roll_started"].real() ||
        !encounter["roll_seed"].is_whole(0, checks::MOST_MONEY))
        return false;
    return initiative ? encounter["initiative"].is_whole(1, 20)
                      : valid_pending_roll(encounter["pending_roll"], phase == "player_roll");
}

bool valid_numbers(const Value& encounter, const Value& enemy) {
    for (const char* key : {"round", "event_seq", "last_damage"})
        if (!encounter[key].is_whole(0, MILLION))
            return false;
    for (const char* key : {"deadline", "next_attack", "search_end", "updated_at"})
        if (!checks::is_moment(encounter[key]))
            return false;
    // The enemy can't have more health than its spec, so the caller has to work the spec out
    // first. incoming_damage starts at 1, the least that adventure_model::incoming_from() gives.
    return encounter["enemy_health"].is_whole(0, enemy["health"].whole()) && encounter["hits"].is_whole(0, 10) &&
           encounter["enemy_hits"].is_whole(0, 100) && encounter["incoming_damage"].is_whole(1, MILLION);
}

bool valid_encounter(const Value& profile, const Value& encounter, const Value& previous) {
    static constexpr std::array<std::string_view, 3> TARGETS = {"", "enemy", "player"};
    // The site must be known before the enemy is asked for: without a spec in the encounter,
    // adventure_model::enemy() would answer an unknown site with a fallback, and the checks below
    // would measure against the wrong figures.
    if (!checks::is_one_of(encounter["phase"], PHASES) || !encounter["id"].is_text() || !encounter["site"].is_text() ||
        area_progress::definition(encounter["site"].view()).empty())
        return false;
    // Called without a site, this gives the running encounter's enemy. The limit on health and the
    // checks of targets and field all rest on it.
    const Value enemy = adventure_model::enemy(profile);
    return valid_numbers(encounter, enemy) && checks::is_one_of(encounter["last_target"], TARGETS) &&
           encounter_targets::valid(encounter, enemy) &&
           (encounter["phase"].view() != "field" || field_fight::valid(profile, encounter, enemy, previous)) &&
           valid_roll(encounter) && valid_weapons(encounter["weapons"]) && valid_loot(encounter["loot"]);
}

}

bool adventure_model::valid_state(const Value& profile, const Value& previous) {
    const Value& adventure = profile["adventure"];
    // The key `encounter` must be there even when no fight runs: null says that there is none,
    // while a record without the key fails.
    if (!valid_lists(profile) || !valid_level(profile) || !checks::is_one_of(adventure["quest_state"], QUEST_STATES) ||
        !area_progress::valid(profile, previous) || !adventure["sequence"].is_whole(0, checks::MOST_MONEY) ||
        !valid_dialogue(adventure["dialogue"]) || !adventure.has("encounter"))
        return false;
    // The earlier encounter is handed on as it is, without a look at whether it is the same one;
    // in valid_encounter() it reaches only the check of the field fight.
    return adventure["encounter"].is_null() ||
           valid_encounter(profile, adventure["encounter"], previous["adventure"]["encounter"]);
}
