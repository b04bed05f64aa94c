// Experience, enemies, searchable places and the adventure record.
#include "Data/Models/adventure_model.h"

#include "Data/Models/area_progress.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/encounter_targets.h"
#include "Data/Models/loot_rows.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// The numbers are small enough to work out the expected results by hand. The threshold of a level
// comes from base, linear, quadratic and the two extra values; kill_xp feeds the tests of rewards.
// The dog's health of 20 and damage of 10 are also what the fights below are measured against.
const Value ADVENTURE = R"({
    "progression": {"base": 100, "linear": 50, "quadratic": 10, "extra_from_level": 4, "extra_quadratic": 5,
        "region_cap": 25, "max_level": 40, "kill_xp": {"start_level": 3, "full_level": 8, "threat_reference": 20,
        "minimum_weight": 0.5, "maximum_weight": 3, "kills_per_level": [[5, 10], [15, 20]], "level_fraction": 0.08,
        "higher_per_level": 0.1, "higher_max_levels": 3, "zero_difference": [[1, 5], [10, 8]]}},
    "quest": {"map_id": "yurga", "region_id": "barn", "merchant_id": "shop", "item_id": "letter"},
    "enemy": {"id": "stray", "name": "Бродяга", "health": 5, "damage": 1, "xp": 1, "resistances": {}},
    "enemies": {"wild_dog": {"id": "wild_dog", "name": "Пёс", "health": 20, "damage": 10, "level": 5, "xp": 20},
                "boar": {"id": "boar", "name": "Кабан", "health": 60, "damage": 20, "xp": 40}}})"_json;

// "pack_2" is a kind whose own name ends in a number. It is here to show that such a number isn't
// cut off as if it counted bodies.
const Value ECOLOGY = R"({"enemies": {"wild_dog": {"xp": 20, "xp_growth": 2.5}, "pack_2": {}}})"_json;

// Sites are named by map and region, such as "yurga/barn". Barn and lair are searchable and shop
// isn't; lair alone names an enemy. Yurga has level 11 and razdolye none, which decides where a
// beginner is taken to recover.
const Value WORLD = R"({"fog_grid_size": 64, "reveal_radius": 0.03, "maps": {
    "world": {"width_km": 10, "sectors": [{"id": "siberia", "name": "Сибирь", "origin": [0, 0], "fog_index": 0}], "regions": [
        {"id": "yurga", "center": [0.5, 0.5], "radius": 0.01, "location_id": "yurga"},
        {"id": "razdolye", "center": [0.9, 0.9], "radius": 0.01, "location_id": "razdolye"},
        {"id": "lair", "center": [0.2, 0.2], "radius": 0.01, "searchable": true, "enemy_id": "boar"}]},
    "yurga": {"width_km": 1, "level": 11, "peaceful": true, "hospital_id": "ward", "regions": [
        {"id": "barn", "center": [0.1, 0.1], "radius": 0.1, "searchable": true},
        {"id": "shop", "center": [0.8, 0.8], "radius": 0.1}]},
    "razdolye": {"width_km": 1, "peaceful": true, "hospital_id": "ward", "regions": [{"id": "ward", "center": [0.5, 0.5], "radius": 0.1}]}}})"_json;

// The yard belongs to the region barn. Its box has a loot_override and so becomes a site of its
// own, "yurga/barn/yard:box", while the chest shares the barn's. The solid covers 500 to 600 both
// ways, and the field test puts the enemy inside it. The cellar has no region but names its site
// itself.
const Value SCENES =
    R"({"movement": {"radius": 12, "speed": 120, "interaction_radius": 56}, "arenas": {}, "maps": {"yurga": {"rooms": {
    "yard": {"bounds": [0, 0, 1000, 1000], "solids": [[500, 500, 100, 100]], "spawn": [50, 50], "region": "barn", "objects": [
        {"id": "chest", "kind": "search", "point": [100, 100]},
        {"id": "box", "kind": "search", "point": [200, 100], "loot_override": {"enemy_id": "boar"}},
        {"id": "trader", "kind": "npc", "region": "shop", "point": [800, 800]}]},
    "cellar": {"bounds": [0, 0, 100, 100], "solids": [], "spawn": [50, 50], "site": "cellar"}}}}})"_json;

// Boots and axe have slots, letter and bread don't. The checks of loot depend on that: a row may
// carry a condition only for an item that is worn or wielded.
const Value ITEMS = R"({"items": [{"id": "letter", "category": "junk"}, {"id": "bread", "category": "food"},
    {"id": "boots", "slots": ["feet"]}, {"id": "axe", "slots": ["melee"], "damage": [{"type": "physical", "value": 3}]}]})"_json;

const Value CREATURES = R"({"entities": {"wild_dog": {"kind": "quadruped"}, "boar": {"kind": "quadruped"}}})"_json;

// Puts the small world above in place of the shipped definitions. A test declares one before it
// calls the models and doesn't name it again: the definitions count for as long as the object
// lives.
struct Zone {
    Definitions definitions = {
        {"adventure.json", ADVENTURE},
        {"ecology.json", ECOLOGY},
        {"world.json", WORLD},
        {"local_scenes.json", SCENES},
        {"items.json", ITEMS},
        {"creature_rigs.json", CREATURES},
        {"campaign.json",
         R"({"quests": [{"id": "q1"}, {"id": "q2"}, {"id": "q3"}, {"id": "q4"}, {"id": "q5"}, {"id": "q6"}]})"_json},
        {"crafting.json", R"({"recipes": [{"id": "soup"}]})"_json}};
};

// The sound record that the other builders and most checks start from. The barn is beaten and
// searched but still holds loot, so it isn't complete. Its two rows of bread differ by source, one
// being the pet's, and the letter is still to be found. Tests change single values in it, so a new
// value here has to stay valid.
Value profile() {
    return R"({"level": 10, "xp": 5, "workshop": {"xp_recipes": ["soup"]}, "campaign": {"tracked": ["q1", "q2"]},
        "travel": {"map_id": "yurga", "position": [0.5, 0.5]}, "stats": {},
        "adventure": {"quest_state": "active", "sequence": 1, "dialogue": [{"speaker": "Бекен", "text": "Ну?", "at": 1}],
            "encounter": null, "areas": {"yurga/barn": {"enemy_defeated": true, "searched": true, "quest_spawned": false,
                "loot": [{"id": "bread", "count": 2}, {"id": "bread", "count": 1, "source": "pet"}]}}}})"_json;
}

// A fight with the dog that roams the yard.
Value fighting() {
    Value fighter = profile();
    // The values sit close to their limits, so that one small change breaks a rule: the roll
    // starts and ends at 3, the enemy has all of the dog's 20 health, and the damage of 4 lies
    // between min 1 and max 5.
    fighter.set({"adventure", "encounter"},
                R"({"id": "7", "site": "yurga/roaming", "phase": "enemy_roll", "enemy_health": 20,
        "hits": 0, "enemy_hits": 0, "round": 1, "event_seq": 0, "last_damage": 0, "last_target": "", "incoming_damage": 1,
        "deadline": 0, "next_attack": 0, "search_end": 0, "updated_at": 5, "roll_started": 3, "roll_end": 3, "roll_seed": 9,
        "pending_roll": {"damage": 4, "critical": false, "blocked": false, "min": 1, "max": 5, "absorbed": 0},
        "weapons": [{"slot": "melee", "definition_id": "axe", "damage": 3}, {"slot": "unarmed", "definition_id": "axe", "damage": 1}],
        "loot": [{"id": "boots", "count": 1, "condition": 57.5}]})"_json);
    return fighter;
}

// The same fight in the field.
Value in_field() {
    Value fighter = fighting();
    // The phase and the field record belong together: "field" as a phase is refused when there is
    // no such record.
    fighter.set({"adventure", "encounter", "phase"}, "field");
    // The second value of attack_target stands right at its upper limit of 40000. The hazard goes
    // off at 6 and lingers until 36, the longest that is allowed, so 36.5 is refused further down.
    fighter.set({"adventure", "encounter", "field"}, R"({"map_id": "yurga", "room": "yard", "point": [100, 100],
        "attack_target": [0, 40000], "at": 5, "attack_at": 0, "windup_end": 0, "route_at": 0, "direction": 3, "attack_seq": 0,
        "moving": false, "route": [[1, 2]], "max_health": 20, "enemy_id": "wild_dog", "name": "Пёс", "hazards": [
            {"id": "h", "source": "dog", "shape": "circle", "kind": "energy", "resolved": false, "cancelled": false,
             "point": [1, 1], "origin": [1, 1], "started": 1, "launch_at": 1, "detonate_at": 6, "radius": 600, "arc": 0,
             "base_damage": 1, "enemy_level": 1, "damage": 0.5, "angle": -3, "linger_until": 36, "tick": 0.1,
             "tick_damage": 1, "ticks": {}}]})"_json);
    return fighter;
}

// A pack of three that fights in the field as one enemy.
Value against_pack() {
    // Rebuilds the dog's fight into one against three. The health has to agree everywhere: the
    // targets have 0 + 4 + 10 = 14, which is the enemy_health, and the maximum is 3 × 10 = 30. The
    // selected target is b, because a is already dead.
    Value fighter = in_field();
    Value fight = fighter["adventure"]["encounter"];
    fight.set("enemy_spec",
              R"({"id": "pack", "name": "Стая", "health": 30, "damage": 10, "merge": {"id": "heap", "health": 1},
        "targets": [{"id": "a", "health": 10, "name": "А"}, {"id": "b", "health": 10, "name": "Б"}, {"id": "c", "health": 10, "name": "В"}]})"_json);
    fight.set("targets", R"([{"id": "a", "health": 0}, {"id": "b", "health": 4}, {"id": "c", "health": 10}])"_json);
    fight.set("selected_target", "b");
    fight.set("merged", false);
    fight.set("enemy_health", 14);
    fight.set({"field", "enemy_id"}, "pack");
    fight.set({"field", "name"}, "Стая");
    fight.set({"field", "max_health"}, 30);
    fight.set({"field", "cycle_done"}, Value::list({"b"}));
    // Taken before the first body is added, so that no body contains a list of bodies itself.
    const Value field = fight["field"];
    for (const Value& member : fight["targets"].items()) {
        // The name of each body comes from the pack's own specification, so that bodies and
        // targets can't disagree.
        const Value spec = encounter_targets::definition(fight, fight["enemy_spec"], member["id"].view());
        Value body = field;
        body.set("enemy_id", member["id"]);
        body.set("name", spec["name"]);
        body.set("max_health", 10);
        body.set("health", member["health"]);
        fight.set({"field", "bodies", member["id"].text()}, body);
    }
    fighter.set({"adventure", "encounter"}, fight);
    return fighter;
}

// expect_validity takes a check of one record, while valid_state can also be given an earlier
// record to compare with. This picks the full check.
bool sound(const Value& record) {
    return adventure_model::valid_state(record);
}

}

TEST(experience, grows_with_the_level) {
    const Zone zone;
    // The threshold is 100 + 50 × (level − 1) + 10 × (level − 1)², and above level 4 also 5 ×
    // (level − 4)². Level 4 gives 100 + 150 + 90 = 340, and level 6 gives 100 + 250 + 250 + 20 =
    // 620.
    const int64_t needed[][2] = {{1, 100}, {2, 160}, {4, 340}, {5, 465}, {6, 620}};
    for (const auto& [level, xp] : needed)
        EXPECT_EQ(adventure_model::xp_required(level), xp) << level;
    const Value rows = R"([[5, 10], [15, 20]])"_json;
    // Between two rows the value is interpolated: level 10 lies halfway from 5 to 15, so it gets
    // 15, halfway from 10 to 20. Levels outside the rows take the value of the nearest one.
    EXPECT_EQ(ecology_model::knot(rows, 3), 10);
    EXPECT_EQ(ecology_model::knot(rows, 10), 15);
    EXPECT_EQ(ecology_model::knot(rows, 40), 20);
}

TEST(enemies, a_body_is_a_kind_with_a_number) {
    const Zone zone;
    // An ending of underscore and digits is cut off, unless the whole id is a known kind:
    // "pack_2_103" becomes "pack_2" and stops there. "ghost" needn't be known to lose its number.
    // Without digits, as in "ghost_", or with nothing in front, as in "_12", the id stays as it
    // is.
    const char* cases[][2] = {
        {"wild_dog", "wild_dog"}, {"wild_dog_101", "wild_dog"}, {"pack_2_103", "pack_2"}, {"pack_2", "pack_2"},
        {"ghost_7", "ghost"},     {"ghost_", "ghost_"},         {"_12", "_12"},           {"", ""},
    };
    for (const auto& [id, kind] : cases)
        EXPECT_EQ(ecology_model::kind(id), kind);
    EXPECT_EQ(ecology_model::same_level_xp("wild_dog_101", 10), ecology_model::same_level_xp("wild_dog", 10));
}

TEST(experience, depends_on_who_beats_whom) {
    const Zone zone;
    // The record's own xp of 7 differs from the 20 that the ecology gives the kind, so the result
    // shows which of the two was used.
    const Value dog = R"({"id": "wild_dog", "level": 10, "xp": 7})"_json;
    // At level 10: 20 + 2.5 × 9 = 42 of its own, and all of 1540 / 15 kills × weight 1.
    EXPECT_EQ(adventure_model::xp_required(10), 1540);
    // 1540 / 15 is 102.67, and the fraction is dropped. At level 1, below start_level, only the
    // kind's own 20 counts.
    EXPECT_EQ(ecology_model::same_level_xp("wild_dog", 10), 102);
    EXPECT_EQ(ecology_model::same_level_xp("wild_dog", 1), 20);
    EXPECT_EQ(ecology_model::kill_xp(10, dog), 102);
    // The reward is reckoned at the player's level 12, not at the dog's 8, and then multiplied by
    // the modifier for four levels below, 1 − 4 / 8 = 0.5.
    EXPECT_EQ(ecology_model::kill_xp(12, changed(dog, {"level", "8"})),
              static_cast<int64_t>(ecology_model::same_level_xp("wild_dog", 12) * 0.5));
    // A world boss pays the xp in its own record whatever the levels are, and so does a kind that
    // the ecology doesn't know.
    EXPECT_EQ(ecology_model::kill_xp(1, changed(dog, {"world_boss", "true"})), 7);
    EXPECT_EQ(ecology_model::kill_xp(1, changed(dog, {"id", "\"unheard\""})), 7);

    struct Case {
        int64_t player;
        int64_t enemy;
        double modifier;
        unsigned colour;
    };
    // Stronger enemies add 0.1 a level for at most three levels, so 5 and 3 levels above both give
    // 1.3. Weaker ones lose a share of zero_difference, which goes by steps and isn't
    // interpolated: it is 5 up to level 9 and 8 from level 10. So 9 against 4 gives 0, but 10
    // against 7 gives 1 − 3 / 8 = 0.625.
    const Case cases[] = {{5, 10, 1.3, 0xff5b4a}, {5, 8, 1.3, 0xff9a3c}, {5, 5, 1, 0xf2d36b}, {12, 8, 0.5, 0x7fcf6a},
                          {12, 3, 0, 0x9a9a92},   {5, 3, 0.6, 0xf2d36b}, {9, 4, 0, 0x9a9a92}, {10, 7, 0.625, 0x7fcf6a}};
    for (const Case& c : cases) {
        EXPECT_DOUBLE_EQ(ecology_model::level_modifier(c.player, c.enemy), c.modifier) << c.player << c.enemy;
        // The colour follows the gap in levels and not the modifier alone: 5 and 3 levels above
        // pay the same but differ in colour. Both rows that pay nothing share one colour.
        EXPECT_EQ(ecology_model::con_color(c.player, c.enemy), rgb(c.colour)) << c.player << c.enemy;
    }
}

TEST(enemy, is_found_by_place_and_fight) {
    const Zone zone;
    const Value free = profile();
    EXPECT_EQ(adventure_model::enemy(free)["id"].text(), "wild_dog");
    // A site key decides before anything else. Lair and box both name the boar, the one by its
    // region and the other by its loot_override, and this holds during a fight as well, as the
    // lines about the pack show.
    EXPECT_EQ(adventure_model::enemy(free, "world/lair")["id"].text(), "boar");
    EXPECT_EQ(adventure_model::enemy(free, "yurga/barn/yard:box")["id"].text(), "boar");
    const Value pack = against_pack();
    EXPECT_EQ(adventure_model::enemy(pack)["id"].text(), "pack");
    EXPECT_EQ(adventure_model::enemy(pack, "world/lair")["id"].text(), "boar");
    EXPECT_EQ(adventure_model::target_enemy(pack, "world/lair")["id"].text(), "boar");
    // Without a site key the selected target counts, here b, while enemy() gives the pack as a
    // whole.
    EXPECT_EQ(adventure_model::target_enemy(pack)["name"].text(), "Б");

    // Who strikes: in the enemies' turn one after the other, else the first that lives.
    struct Case {
        const char* phase;
        int hits;
        const char* name;
    };
    // Only b and c are alive, so enemy_hits runs over two names: 0 gives Б, 1 gives В, and 5 gives
    // В again because 5 mod 2 is 1. A negative count is taken like 0. In the field the count
    // doesn't matter.
    const Case cases[] = {
        {"field", 1, "Б"}, {"enemy", 0, "Б"}, {"enemy", 1, "В"}, {"enemy_roll", 5, "В"}, {"enemy", -7, "Б"}};
    for (const Case& c : cases) {
        Value fight = pack["adventure"]["encounter"];
        fight.set("phase", c.phase);
        fight.set("enemy_hits", c.hits);
        EXPECT_EQ(encounter_targets::attacker(fight, fight["enemy_spec"])["name"].text(), c.name) << c.phase << c.hits;
    }
    // A merged pack has one target, the heap, holding the 14 health that were left. It strikes for
    // 15, half as much again as the pack's 10, and its full health is the pack's 30, not the 1
    // written in "merge". The list of targets is gone, so it can't be split again.
    Value merged = pack["adventure"]["encounter"];
    merged.set("merged", true);
    merged.set("targets", R"([{"id": "heap", "health": 14}])"_json);
    const Value heap = encounter_targets::attacker(merged, merged["enemy_spec"]);
    EXPECT_EQ(heap["damage"].real(), 15);
    EXPECT_EQ(heap["health"].whole(), 30);
    EXPECT_FALSE(heap.has("targets"));
}

TEST(enemy, hits_and_lets_flee_by_level) {
    const Zone zone;
    Value player = R"({"level": 3, "stats": {"armor": 50, "physical_resistance": 20}})"_json;
    EXPECT_EQ(adventure_model::incoming(player), 7);
    EXPECT_EQ(adventure_model::incoming_range(player).low, 4);
    EXPECT_EQ(adventure_model::incoming_range(player).high, 10);
    // However thick the armor, a hit still does at least 1. A record with an incoming damage of 0
    // is accordingly refused as unsound.
    player.set({"stats", "armor"}, 1e6);
    EXPECT_EQ(adventure_model::incoming_range(player).low, 1);
    EXPECT_EQ(adventure_model::incoming_range(player).high, 2);

    struct Case {
        int64_t player;
        const char* enemy;
        int64_t chance;
    };
    // The chance is 88, less 6 for each level the enemy is above the player and less its
    // flee_penalty, kept between 10 and 95: 9 against 13 gives 88 − 24 = 64. The first row would
    // be 82 by that rule, yet a beginner gets 95 there. The last row has the lowest 64-bit number,
    // where a plain subtraction of the levels would overflow.
    const Case cases[] = {{2, R"({"level": 3})", 95},
                          {2, R"({"level": 4})", 76},
                          {9, R"({"level": 9})", 88},
                          {9, R"({"level": 13})", 64},
                          {9, R"({"level": 29})", 10},
                          {9, R"({"level": 4})", 95},
                          {9, R"({"level": 9, "flee_penalty": 20})", 68},
                          {9, R"({"level": -9223372036854775808})", 95}};
    for (const Case& c : cases)
        EXPECT_EQ(ecology_model::flee_chance(Value::record({{"level", c.player}}), json::read(c.enemy).value()),
                  c.chance)
            << c.player << c.enemy;
}

TEST(loot, is_named_by_kind_source_and_condition) {
    struct Case {
        const char* row;
        const char* key;
        const char* item;
    };
    // A key is the source, the id and the condition with three decimals, so equal items in
    // different condition or from different sources stay apart. A source other than those known,
    // like "sky", is left out of the key. definition_id() takes the additions off again.
    const Case cases[] = {{R"({"id": "boots", "condition": 57.5})", "boots@57.500", "boots"},
                          {R"({"id": "boots", "condition": 57.5, "source": "pet"})", "pet:boots@57.500", "boots"},
                          {R"({"id": "letter", "source": "quest"})", "quest:letter", "letter"},
                          {R"({"id": "bread", "source": "sky"})", "bread", "bread"}};
    for (const Case& c : cases) {
        EXPECT_EQ(loot_rows::key(json::read(c.row).value()), c.key);
        EXPECT_EQ(loot_rows::definition_id(c.key), c.item);
    }
}

TEST(site, has_a_definition_and_a_state) {
    const Zone zone;
    struct Case {
        const char* key;
        bool known;
        bool guarded;
    };
    // The box is a site through its loot_override, the chest isn't, and the shop isn't searchable.
    // "roaming" exists on any map that is known, but not on "nowhere". Keys with too few or too
    // many parts have no definition.
    const Case cases[] = {{"yurga/barn", true, false},
                          {"world/lair", true, true},
                          {"yurga/barn/yard:box", true, true},
                          {"yurga/barn/yard:chest", false, false},
                          {"yurga/shop", false, false},
                          {"yurga/cellar", true, false},
                          {"yurga/roaming", true, false},
                          {"nowhere/roaming", false, false},
                          {"yurga", false, false},
                          {"", false, false},
                          {"a/b/c/d", false, false}};
    for (const Case& c : cases) {
        EXPECT_EQ(!area_progress::definition(c.key).empty(), c.known) << c.key;
        // An empty record gives the state of a site nobody has visited yet. Without a guard its
        // enemy counts as beaten from the start, and that goes for unknown sites too.
        EXPECT_EQ(area_progress::state(Value(), c.key)["enemy_defeated"].boolean(), !c.guarded) << c.key;
    }
    EXPECT_EQ(area_progress::base_site("yurga/barn/yard:box"), "yurga/barn");
    // Beaten and searched isn't enough: the barn is complete only once its loot is gone.
    EXPECT_FALSE(area_progress::complete(profile(), "yurga/barn"));
    EXPECT_TRUE(area_progress::complete(changed(profile(), {"adventure.areas.yurga/barn.loot", "[]"}), "yurga/barn"));
}

TEST(site, is_searched_until_the_letter_turns_up) {
    const Zone zone;
    const Value player = profile();
    EXPECT_TRUE(area_progress::quest_search_needed(player, "yurga/barn"));
    // The box lies in the barn, so the search goes by the base site and the letter may turn up
    // there as well.
    EXPECT_TRUE(area_progress::quest_search_needed(player, "yurga/barn/yard:box"));
    EXPECT_FALSE(area_progress::quest_search_needed(player, "world/lair"));
    // Each of these alone ends the search: the quest has moved on, the letter was already placed,
    // it lies in the barn's loot, or the player carries it. Otherwise a second letter could
    // appear.
    const Change ends[] = {{"adventure.quest_state", "\"ready\""},
                           {"adventure.areas.yurga/barn.quest_spawned", "true"},
                           {"adventure.areas.yurga/barn.loot.0.id", "\"letter\""},
                           {"inventory", R"([{"instance_id": "1", "definition_id": "letter"}])"}};
    for (const Change& end : ends)
        EXPECT_FALSE(area_progress::quest_search_needed(changed(player, end), "yurga/barn")) << end.path;
}

TEST(adventure_record, is_checked_without_an_encounter) {
    const Zone zone;
    // A line of dialogue with 1201 characters is too long; the quotes make it a JSON text.
    const std::string long_line = "\"" + std::string(1201, 'x') + "\"";
    const std::string bread = R"({"id": "bread", "count": 1})";
    // Each row changes one value of the sound profile, and those without `true` have to be
    // refused. Level 10 needs 1540, so 1539 is the most xp that may be left over. 2147483648 is
    // one more than a signed 32-bit number holds. A condition is refused for bread, which has no
    // slots, and for two boots in one row, as each worn item has a condition of its own.
    expect_validity(sound, profile(),
                    {
                        {"workshop", "", true},
                        {"workshop.xp_recipes", R"(["soup", "soup"])"},
                        {"workshop.xp_recipes", R"(["stone"])"},
                        {"campaign.tracked", R"(["q1", "q2", "q3", "q4", "q5"])", true},
                        {"campaign.tracked", R"(["q1", "q2", "q3", "q4", "q5", "q6"])"},
                        {"campaign.tracked", R"(["q1", "q1"])"},
                        {"campaign.tracked", R"([1])"},
                        {"level", "41"},
                        {"level", "10.5"},
                        {"xp", "1539", true},
                        {"xp", "1540"},
                        {"adventure", ""},
                        {"adventure.quest_state", "\"lost\""},
                        {"adventure.sequence", "2147483648"},
                        {"adventure.dialogue.0.text", long_line},
                        {"adventure.dialogue.0.at", "-1"},
                        {"adventure.encounter", ""},
                        {"adventure.encounter", "0"},
                        {"adventure.areas", ""},
                        {"adventure.container_areas", "[]"},
                        {"adventure.areas.yurga/attic",
                         R"({"enemy_defeated": true, "searched": true, "quest_spawned": false, "loot": []})"},
                        {"adventure.areas.yurga/barn", "1"},
                        {"adventure.areas.yurga/barn.searched", "1"},
                        {"adventure.areas.yurga/barn.respawn_at", "null"},
                        {"adventure.areas.yurga/barn.loot.1.source", ""},
                        {"adventure.areas.yurga/barn.loot.1.source", "\"sky\""},
                        {"adventure.areas.yurga/barn.loot.0.count", "21"},
                        {"adventure.areas.yurga/barn.loot.0.count", "2.5"},
                        {"adventure.areas.yurga/barn.loot.0", R"({"id": "bread", "count": 1, "condition": 5})"},
                        {"adventure.areas.yurga/barn.loot.0", R"({"id": "boots", "count": 2, "condition": 5})"},
                        {"adventure.areas.yurga/barn.loot.0", R"({"id": "boots", "count": 1, "condition": 5})", true},
                    });
    // Against the last sound profile only what changed is looked through, and all of that.
    const Value before = profile();
    // Passing the earlier record spares the work for parts that are equal, so it may only be one
    // that was found sound before.
    EXPECT_TRUE(adventure_model::valid_state(changed(before, {"xp", "6"}), before));
    const Change faults[] = {{"adventure.areas.yurga/barn.loot.0.count", "21"},
                             {"adventure.container_areas", R"({"yurga/attic": {}})"}};
    for (const Change& fault : faults)
        EXPECT_FALSE(adventure_model::valid_state(changed(before, fault), before)) << fault.path;
    // At the region's cap a full bar stays full.
    Value capped = profile();
    // Level 25 is the region_cap, where xp may equal the 9265 that the next level needs. At level
    // 10 the same is refused, since the player would have risen.
    capped.set("level", 25);
    capped.set("xp", adventure_model::xp_required(25));
    EXPECT_TRUE(adventure_model::valid_state(capped));
}

TEST(adventure_record, is_checked_with_an_encounter) {
    const Zone zone;
    const std::string weapon = R"({"slot": "melee", "definition_id": "axe", "damage": 3})";
    // The rules tie values together: health may not exceed the dog's 20, a roll may not end before
    // it started, and max may not lie below min. No two weapons share a slot. "player_roll" is
    // refused only because the pending roll names no weapon, and "field" because there is no field
    // record.
    expect_validity(sound, fighting(),
                    {
                        {"adventure.encounter.site", "\"yurga/shop\""},
                        {"adventure.encounter.phase", "\"nap\""},
                        {"adventure.encounter.enemy_health", "21"},
                        {"adventure.encounter.incoming_damage", "0"},
                        {"adventure.encounter.last_target", "\"dog\""},
                        {"adventure.encounter.targets", "[]"},
                        {"adventure.encounter.updated_at", "-1"},
                        {"adventure.encounter.roll_end", "2.999"},
                        {"adventure.encounter.roll_seed", "-1"},
                        {"adventure.encounter.pending_roll.max", "0"},
                        {"adventure.encounter.pending_roll.absorbed", ""},
                        {"adventure.encounter.phase", "\"player_roll\""},
                        {"adventure.encounter.phase", "\"initiative\""},
                        {"adventure.encounter.phase", "\"player\"", true},
                        {"adventure.encounter.phase", "\"field\""},
                        {"adventure.encounter.weapons.1.slot", "\"melee\""},
                        {"adventure.encounter.weapons.1.slot", "\"head\""},
                        {"adventure.encounter.weapons.1.definition_id", "\"broom\""},
                        {"adventure.encounter.loot.0.count", "0"},
                        {"adventure.encounter.enemy_spec", "{}"},
                        {"adventure.encounter.enemy_spec", R"({"health": 20})", true},
                    });
    // The counterpart to the refused "player_roll" row above: with the weapon in the pending roll
    // the same phase is sound.
    Value player_roll = fighting();
    player_roll.set({"adventure", "encounter", "phase"}, "player_roll");
    player_roll.set({"adventure", "encounter", "pending_roll", "weapon"},
                    R"({"slot": "melee", "definition_id": "axe"})"_json);
    EXPECT_TRUE(adventure_model::valid_state(player_roll));
}

TEST(adventure_record, is_checked_with_a_fight_in_the_field) {
    const Zone zone;
    // The field must agree with the rest of the record: the map is the one the player is on, and
    // name and health are the dog's. The point 550, 550 lies inside the yard's solid. Damage to a
    // boss needs all four kinds at once. A hazard may not start after its launch at 1, nor linger
    // more than 30 past its detonation at 6.
    expect_validity(sound, in_field(),
                    {
                        {"travel.map_id", "\"world\""},
                        {"adventure.encounter.field.room", "\"attic\""},
                        {"adventure.encounter.field.bodies", "{}"},
                        {"adventure.encounter.field.point", "[550, 550]"},
                        {"adventure.encounter.field.attack_target", "[0, 40000.5]"},
                        {"adventure.encounter.field.attack_target", "[-0.1, 5]"},
                        {"adventure.encounter.field.direction", "8"},
                        {"adventure.encounter.field.max_health", "19"},
                        {"adventure.encounter.field.name", "\"Кот\""},
                        {"adventure.encounter.field.boss_damage", R"({"physical": 1, "energy": 1, "chemical": 1})"},
                        {"adventure.encounter.field.boss_damage",
                         R"({"physical": 1, "energy": 1, "chemical": 1, "radiation": 100})", true},
                        {"adventure.encounter.field.hazards", "", true},
                        {"adventure.encounter.field.hazards.0.shape", "\"band\""},
                        {"adventure.encounter.field.hazards.0.width", "0"},
                        {"adventure.encounter.field.hazards.0.started", "2"},
                        {"adventure.encounter.field.hazards.0.radius", "0"},
                        {"adventure.encounter.field.hazards.0.linger_until", "36.5"},
                        {"adventure.encounter.field.hazards.0.linger_until", "", true},
                        {"adventure.encounter.field.hazards.0.detonate_at", "\"soon\""},
                        {"adventure.encounter.field.hazards.0.tick", "0.05"},
                    });
    // The pack adds rules between its parts. 15 isn't the sum of 0 + 4 + 10, a dead target can't
    // be selected, and a merged pack can't keep three targets. Each target needs a body with the
    // same health in the same room. cycle_done and attacker_id may name only members of the pack,
    // and cycle_done none twice.
    expect_validity(sound, against_pack(),
                    {
                        {"adventure.encounter.enemy_health", "15"},
                        {"adventure.encounter.selected_target", "\"a\""},
                        {"adventure.encounter.targets.2.more", "1"},
                        {"adventure.encounter.merged", "true"},
                        {"adventure.encounter.field.bodies.c", ""},
                        {"adventure.encounter.field.bodies.c.health", "9"},
                        {"adventure.encounter.field.bodies.c.room", "\"cellar\""},
                        {"adventure.encounter.field.cycle_done", R"(["b", "b"])"},
                        {"adventure.encounter.field.cycle_done", R"(["z"])"},
                        {"adventure.encounter.field.attacker_id", "\"c\"", true},
                        {"adventure.encounter.field.attacker_id", "\"z\""},
                    });
}

// The two locks differ: any encounter at all sets the wide one, while equipment is locked only
// during real danger.
TEST(encounter, locks_equipment_while_it_is_hot) {
    struct Case {
        const char* encounter;
        bool locked;
        bool equipment;
    };
    // A living enemy locks equipment unless it is dormant, awaits contact or patrols, and in a
    // pack one such body is enough. A patrolling enemy still counts while its windup runs:
    // windup_end 4 is ahead at 3 and over at 5. Hazards count until they detonate or are
    // cancelled, so one due at 3 is spent at 3. Projectiles in flight lock it too, but only in the
    // field phase.
    const Case cases[] = {
        {"null", false, false},
        {R"({"phase": "warning"})", true, false},
        {R"({"phase": "defeat"})", true, true},
        {R"({"phase": "loot", "field": {"projectiles": [1]}})", true, false},
        {R"({"phase": "field", "enemy_health": 0, "field": {}})", true, false},
        {R"({"phase": "field", "enemy_health": 5, "field": {}})", true, true},
        {R"({"phase": "field", "enemy_health": 5, "awaiting_contact": true, "field": {}})", true, false},
        {R"({"phase": "field", "enemy_health": 5, "field": {"dormant": true}})", true, false},
        {R"({"phase": "field", "field": {"at": 3, "health": 1, "mode": "patrol", "windup_end": 4}})", true, true},
        {R"({"phase": "field", "field": {"at": 5, "health": 1, "mode": "patrol", "windup_end": 4}})", true, false},
        {R"({"phase": "field", "enemy_health": 5, "field": {"bodies": {"a": {"health": 0}, "b": {"mode": "patrol"}}}})",
         true, false},
        {R"({"phase": "field", "enemy_health": 5, "field": {"bodies": {"a": {"health": 0}, "b": {}}}})", true, true},
        {R"({"phase": "field", "field": {"at": 3, "hazards": [{"detonate_at": 4, "cancelled": true}, {"detonate_at": 3}]}})",
         true, false},
        {R"({"phase": "field", "field": {"at": 3, "hazards": [{"detonate_at": 4}]}})", true, true},
        {R"({"phase": "field", "field": {"projectiles": [{}]}})", true, true},
    };
    for (const Case& c : cases) {
        // The record holds nothing but the encounter, so neither lock may depend on definitions or
        // on other parts of the profile.
        const Value player = Value::record({{"adventure", Value::record({{"encounter", *json::read(c.encounter)}})}});
        EXPECT_EQ(adventure_model::locked(player), c.locked) << c.encounter;
        EXPECT_EQ(adventure_model::equipment_locked(player), c.equipment) << c.encounter;
    }
    EXPECT_FALSE(adventure_model::locked(Value()));
}

TEST(adventure, leads_home_and_to_the_goal) {
    const Zone zone;
    const Value player = profile();
    // Yurga's hospital is nearer but not known yet.
    EXPECT_EQ(adventure_model::recovery_location(player), "razdolye");
    // Once yurga is discovered it wins, as the player is already there. Its level of 11 is no
    // obstacle at level 10.
    Value knows = changed(player, {"travel.discovered_regions", R"(["yurga"])"});
    EXPECT_EQ(adventure_model::recovery_location(knows), "yurga");
    // A beginner could never leave it.
    knows.set("level", 3);
    EXPECT_EQ(adventure_model::recovery_location(knows), "razdolye");

    // On the quest's own map the marker stands at the barn, and on the world map at the region
    // that leads to yurga. Razdolye has no part in the quest and gets none. Once the quest is
    // ready, the marker moves to the merchant's region, the shop.
    EXPECT_EQ(adventure_model::quest_marker(player, "yurga"), R"({"point": [0.1, 0.1], "ready": false})"_json);
    EXPECT_EQ(adventure_model::quest_marker(player, "world"), R"({"point": [0.5, 0.5], "ready": false})"_json);
    EXPECT_TRUE(adventure_model::quest_marker(player, "razdolye").empty());
    const Value ready = changed(player, {"adventure.quest_state", "\"ready\""});
    EXPECT_EQ(adventure_model::quest_marker(ready, "yurga"), R"({"point": [0.8, 0.8], "ready": true})"_json);
    EXPECT_TRUE(adventure_model::quest_marker(changed(player, {"adventure.quest_state", ""}), "yurga").empty());

    const Value bosses =
        R"({"adventure": {"areas": {"a": {"respawn_at": 5}, "b": {"respawn_at": 8}, "c": {"respawn_at": 7}, "d": {}}}})"_json;
    // Gives the earliest respawn after the first number, or the second number if none comes
    // sooner. With 5 the area due at exactly 5 no longer counts, so 7 is next; after 8 nothing is
    // left and the limit of 100 comes back. Areas without a respawn are passed over.
    EXPECT_EQ(adventure_model::next_respawn(bosses, 5, 100), 7);
    EXPECT_EQ(adventure_model::next_respawn(bosses, 5, 7), 7);
    EXPECT_EQ(adventure_model::next_respawn(bosses, 8, 100), 100);
}

TEST(adventure, knows_whom_the_player_stands_at) {
    const Zone zone;
    // The trader stands at 800, 800, so the player is 20 away and within the interaction_radius of
    // 56. From 100, 800 it would be 700.
    const Value player = changed(profile(), {"travel.cordon", R"({"room": "yard", "point": [780, 800]})"});
    EXPECT_TRUE(adventure_model::near(player, "shop"));
    EXPECT_FALSE(adventure_model::near(player, "barn"));
    // The map asked about has to be the one the player is on, and during a journey the player
    // stands at nobody.
    EXPECT_FALSE(adventure_model::near(player, "shop", "razdolye"));
    EXPECT_FALSE(adventure_model::near(changed(player, {"travel.cordon.point", "[100, 800]"}), "shop"));
    EXPECT_FALSE(adventure_model::near(changed(player, {"travel.journey", "{}"}), "shop"));
    // Places without a field are known by their regions alone.
    const Value patient = changed(player, {"travel.map_id", "\"razdolye\""});
    // The profile's position 0.5, 0.5 is the very centre of the ward. The next line moves it 0.4
    // away, past the radius of 0.1.
    EXPECT_TRUE(adventure_model::near(patient, "ward", "razdolye"));
    EXPECT_FALSE(adventure_model::near(changed(patient, {"travel.position", "[0.9, 0.5]"}), "ward", "razdolye"));
}

TEST(adventure, explains_refusals) {
    EXPECT_EQ(adventure_model::error_message("quest_tracking_full"),
              "Уже отслеживаются 5 заданий. Снимите отслеживание с одного из них.");
    // Two codes may share a text, so messages aren't unique in general. That is why the check
    // below is limited to the codes it lists.
    EXPECT_EQ(adventure_model::error_message("wrong_phase"), adventure_model::error_message("stale_command"));
    EXPECT_EQ(adventure_model::error_message(""), "Не удалось выполнить действие. Повторите попытку.");
    // The black market tells its refusals apart by their texts.
    const char* codes[] = {"inventory_full", "insufficient_zps", "market_busy",     "currency_limit",
                           "market_changed", "gang_look_boss",   "gang_look_owned", "gang_not_member",
                           "market_level",   "market_owned",     "pet_owned",       ""};
    std::vector<std::string> texts;
    for (const char* code : codes)
        texts.push_back(adventure_model::error_message(code));
    // Sorting brings equal texts next to each other, where adjacent_find sees them; reaching the
    // end means that no two are alike. A new code with a text of its own belongs in the list
    // above.
    std::sort(texts.begin(), texts.end());
    EXPECT_EQ(std::adjacent_find(texts.begin(), texts.end()), texts.end());
}
