// Work with the hands: crafting, professions, repairs.
#include "Data/Models/profession_model.h"
#include "Data/Models/repair_model.h"
#include "Data/Models/workshop_model.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// Checks the rules of making, improving, taking apart and repairing things against small invented
// definitions. The work fixture puts professions, items and camp recipes in place for its tests,
// and some tests lay further files over them; the repair tests bring their own. Most expected
// numbers follow by hand from these tables, so a changed value here moves results in several
// tests. Tables of cases and of single changes to a valid profile probe the limits.
const Value PROFESSIONS = R"({
    "professions": {
        "sapper": {"talents": [{"id": "quick", "key": "craft_speed", "value": 0.1}, {"id": "quicker", "key": "craft_speed", "value": 0.2}]},
        "technician": {"talents": [{"id": "thrift", "key": "dismantle_yield", "value": 0.5}, {"id": "luck", "key": "salvage", "value": 0.01}]}},
    "talent_points_every": 5,
    "recipes": [
        {"id": "knives", "profession": "sapper", "seconds": 40, "count": 2, "product": "knife", "ingredients": {"steel": 8, "wood": 2}},
        {"id": "suits", "profession": "sapper", "seconds": 40, "product": "", "variants": [
            {"id": "suit_red", "product": "suit", "ingredients": {"cloth": 6}}]}],
    "sockets": {"common": 1, "rare": 3},
    "bench": {
        "gemcutter": {"facet_power": [1, 1.5, 2]},
        "assembler": {"upgrade": {"field": "mount", "target": "socketed", "per_level": 0.5}},
        "weaponsmith": {"upgrade": {"field": "upgrade", "target": "weapon", "per_level": 0.02}},
        "outfitter": {"upgrade": {"field": "upgrade", "target": "clothing", "per_level": 0.1}}},
    "dismantle": {
        "blocked_slots": ["transport"], "blocked_flags": ["bound"], "rarity": {"rare": 2}, "condition": [0.5, 0.5], "recipe_cap": 0.5,
        "categories": [{"slots": ["melee"], "profession": "technician", "parts": {"steel": [1, 0.5], "wood": [1, 0]}},
                       {"slots": ["melee", "chest"], "profession": "sapper", "parts": {"cloth": [2, 0]}}],
        "salvage": {"technician": "gear"}, "free_profession": "technician"}})"_json;

// Fields left out matter as much as those given: the knife has no rarity and counts as common, and
// steel has no slot, so it is neither socketed nor taken apart. The medal carries a blocked flag,
// and the cart has a blocked slot beside an allowed one.
const Value ITEMS = R"({"items": [
    {"id": "knife", "slots": ["melee"], "damage": [{"type": "physical", "value": 3}]},
    {"id": "club", "slots": ["melee"], "rarity": "rare", "required_level": 4},
    {"id": "suit", "slots": ["chest"], "stats": [{"stat": "health", "value": 30}]},
    {"id": "crown", "slots": ["chest"], "rarity": "legendary"},
    {"id": "medal", "slots": ["chest"], "bound": true},
    {"id": "cart", "slots": ["chest", "transport"], "rarity": "rare"},
    {"id": "steel"},
    {"id": "ruby", "cell": {"armor": {"health": 10}, "weapon": {"damage": 0.1}}}]})"_json;

// Gives the knife and the suit a second way to be made, beside the profession recipes. Costs and
// the limit on dismantling depend on comparing the two.
const Value CRAFTING = R"({"camp": {"radius": 0.5}, "recipes": [
    {"id": "carve", "item_id": "knife", "ingredients": {"steel": 1}, "default": true},
    {"id": "sew", "item_id": "suit", "ingredients": {"cloth": 9}}]})"_json;

class work : public testing::Test {
    const Definitions _definitions = {
        {"professions.json", PROFESSIONS}, {"items.json", ITEMS}, {"crafting.json", CRAFTING}};
};

}

TEST_F(work, knows_recipes_by_default_or_by_study) {
    const Value profile = R"({"workshop": {"learned": ["sew", "gone"]}})"_json;
    EXPECT_TRUE(workshop_model::known({}, "carve"));
    EXPECT_FALSE(workshop_model::known({}, "sew"));
    EXPECT_TRUE(workshop_model::known(profile, "sew"));
    // A learned id without a recipe behind it does not count.
    EXPECT_FALSE(workshop_model::known(profile, "gone"));
    // 3 + 3 + 1: stacks add up, a missing quantity means one, and the steel in the equipment is
    // left out.
    EXPECT_EQ(
        workshop_model::count(R"({"inventory": [{"definition_id": "steel", "quantity": 3}, {"definition_id": "wood"},
        {"definition_id": "steel", "quantity": 3}, {"definition_id": "steel"}], "equipment": {"melee": {"definition_id": "steel"}}})"_json,
                              "steel"),
        7);
    EXPECT_EQ(workshop_model::error_message("fuel_missing"), "Сначала добавьте ветки в слот топлива.");
    EXPECT_EQ(workshop_model::error_message("not_available"), workshop_model::error_message(""));
}

TEST_F(work, finds_the_fire_of_ones_own_camp) {
    const Definitions definitions = {
        {"local_scenes.json", R"({"movement": {"interaction_radius": 30}, "arenas": {"camp": {
        "bounds": [0, 0, 500, 500], "solids": [], "objects": [{"kind": "campfire", "point": [100, 100]}]}}})"_json}};
    // Both distances sit at their limit: the camp is 0.5 away on the map, just the camp radius,
    // and the fire is 42 units away in the room, where 43 is already too far. Each change below
    // breaks one condition alone.
    const Value profile = R"({"travel": {"map_id": "world", "journey": null, "position": [1, 1],
        "cordon": {"room": "camp", "camp_id": "mine", "point": [100, 142]}}, "workshop": {"camps": [
        {"id": "mine", "position": [1, 1.5]}, {"id": "other", "position": [1, 1]}]}})"_json;
    const auto near = [](const Value& it) { return workshop_model::near(it, workshop_model::camp(it, "mine")); };
    const Change changes[] = {
        {"travel.cordon.point", "[100, 143]"}, {"travel.cordon.camp_id", R"("other")"},
        {"travel.position", "[1, 0.9]"},       {"travel.journey", "{}"},
        {"travel.map_id", R"("town")"},
    };
    expect_validity(near, profile, changes);
}

TEST_F(work, counts_talents_and_speed) {
    Value profile = R"({"professions": {"sapper": {"level": 12, "talents": {"quick": 1, "quicker": 0}}}})"_json;
    const Value knives = profession_model::recipe("knives");
    // 12 / 5 gives 2 whole points, less the one spent on quick.
    EXPECT_EQ(profession_model::talent_points(profession_model::active(profile, "sapper")), 1);
    EXPECT_EQ(profession_model::talent_points({}), 0);
    EXPECT_DOUBLE_EQ(profession_model::craft_seconds(profile, knives), 36);
    EXPECT_DOUBLE_EQ(profession_model::craft_seconds({}, knives), 40);
    // Rank 9 would bring the saving to 0.1 + 9 * 0.2 = 1.9 and the time below zero; it stops at a
    // quarter of the 40 s instead.
    profile.set({"professions", "sapper", "talents", "quicker"}, 9);
    EXPECT_DOUBLE_EQ(profession_model::craft_seconds(profile, knives), 10);

    struct Case {
        int recipe_level;
        unsigned colour;
    };
    // Only the lead of level 12 over the recipe counts, and the colour changes at leads of 5, 10
    // and 15: recipe 8 is a lead of 4, recipe 7 of 5, recipe 2 of 10 and recipe -3 of 15.
    for (const Case& c : {Case{20, 0xff9a3c},
                          {8, 0xff9a3c},
                          {7, 0xf0d050},
                          {3, 0xf0d050},
                          {2, 0x7fd36a},
                          {-2, 0x7fd36a},
                          {-3, 0x8a8a86}})
        EXPECT_EQ(profession_model::color(profession_model::active(profile, "sapper"), c.recipe_level), rgb(c.colour))
            << c.recipe_level;
}

TEST_F(work, finds_what_a_recipe_makes) {
    // The answer is a pair: the recipe that holds the ingredients' group, then the variant that
    // makes the product. A recipe without variants fills both places, as knives does below.
    EXPECT_EQ(profession_model::recipe_of("suit_red")[1]["product"], "suit");
    EXPECT_EQ(profession_model::recipe_of("suit_red")[0]["id"], "suits");
    // Looks among whole recipes only, so a variant's id finds nothing.
    EXPECT_TRUE(profession_model::recipe("suit_red").empty());
    EXPECT_EQ(profession_model::recipe_of("knives")[0], profession_model::recipe_of("knives")[1]);
    // A recipe with variants makes nothing by itself; one of them has to be named.
    EXPECT_TRUE(profession_model::recipe_of("suits").empty());
}

TEST_F(work, lists_teachers_by_profession) {
    const Definitions definitions = {{"world.json", R"({"maps": {"town": {"regions": [{"id": "square"},
        {"id": "bar", "resident": {"npc_id": "danya", "name": "Даня", "teaches": ["cook", "sapper"]}}]}}})"_json}};
    // The square has no resident and is passed over; a profession nobody teaches gives an empty
    // list.
    EXPECT_EQ(profession_model::teachers("sapper"),
              R"([{"npc": "danya", "name": "Даня", "place": "town", "map": "town"}])"_json);
    EXPECT_TRUE(profession_model::teachers("fisher").empty());
}

TEST_F(work, adds_up_gems_and_upgrades) {
    struct Case {
        const char* item;
        const char* kind;
        const char* stat;
        double value;
    };
    // Facets count from 1 and are held within the table, a missing one being 1. So facets [2] on
    // two rubies give 10 * 1.5 + 10 = 25, facet 9 acts as 3, and the lowest 64-bit number acts as
    // 1. A mount of 1 multiplies by 1.5: 20 becomes 30. An upgrade of 2 adds 0.2 of the suit's own
    // 30 health to the gem's 10, making 16; for the weapon 5 * 0.02 is simply added to 0.1.
    const Case cases[] = {
        {R"({"definition_id": "suit"})", "armor", "health", 0},
        {R"({"definition_id": "suit", "cells": ["ruby", "ruby"], "cell_facets": [2]})", "armor", "health", 25},
        {R"({"definition_id": "suit", "cells": ["ruby"], "cell_facets": [9], "mount": 1})", "armor", "health", 30},
        {R"({"definition_id": "suit", "cells": ["ruby"], "cell_facets": [-9223372036854775808], "cell_power": 0.5})",
         "armor", "health", 5},
        {R"({"definition_id": "suit", "cells": ["ruby"], "upgrade": 2})", "armor", "health", 16},
        {R"({"definition_id": "suit", "upgrade": 2})", "weapon", "damage", 0},
        {R"({"definition_id": "knife", "cells": ["ruby"], "upgrade": 5})", "weapon", "damage", 0.2},
    };
    for (const Case& c : cases)
        EXPECT_DOUBLE_EQ(profession_model::cell_stats(json::read(c.item).value(), c.kind)[c.stat].real(), c.value)
            << c.item;
    EXPECT_EQ(profession_model::sockets(ITEMS["items"][1]), 3);
    EXPECT_EQ(profession_model::sockets(ITEMS["items"][0]), 1);
    // The cart is rare, yet its transport slot leaves it without sockets.
    EXPECT_EQ(profession_model::sockets(ITEMS["items"][5]), 0);
    EXPECT_EQ(profession_model::sockets(ITEMS["items"][6]), 0);
}

TEST_F(work, dismantling_never_gives_more_than_making_took) {
    const Value skilled = R"({"professions": {"technician": {"talents": {"thrift": 2, "luck": 3}}}})"_json;
    const auto parts = [](const Value& profile, const char* item) {
        return profession_model::dismantle_parts(profile, json::read(item).value());
    };
    // Steel is (1 + 0.5 * level 4) * 2 for rare = 6, wood 1 * 2. Both categories list melee and
    // the first one wins, so there is no cloth. A missing condition means whole; at 0 half the
    // parts remain.
    EXPECT_EQ(parts({}, R"({"definition_id": "club"})"), R"({"steel": 6, "wood": 2})"_json);
    EXPECT_EQ(parts({}, R"({"definition_id": "club", "condition": 0})"), R"({"steel": 3, "wood": 1})"_json);
    // Thrift at rank 2 adds 2 * 0.5 and so doubles the parts. No recipe makes the club, so nothing
    // caps them. The knife is capped at half of the least any recipe takes of each material: 1
    // steel from carve against 8 / 2 from knives, and no wood at all, so wood drops out.
    EXPECT_EQ(parts(skilled, R"({"definition_id": "club"})"), R"({"steel": 12, "wood": 4})"_json);
    // One way to make a knife takes a single piece of steel and no wood.
    EXPECT_EQ(parts(skilled, R"({"definition_id": "knife"})"), R"({"steel": 0.5})"_json);
    for (const char* item : {"crown", "medal", "cart", "steel", "unknown"})
        EXPECT_FALSE(profession_model::salvageable(skilled, Value::record({{"definition_id", item}}))) << item;
    // Rank 3 of luck at 0.01 each.
    EXPECT_DOUBLE_EQ(profession_model::salvage_chance(skilled, "club"), 0.03);
    EXPECT_EQ(profession_model::salvage_chance(skilled, "knife"), 0);
    EXPECT_TRUE(profession_model::dismantle_free(skilled));
    EXPECT_FALSE(profession_model::dismantle_free({}));
}

TEST_F(work, materials_cost_what_the_cheapest_way_takes) {
    const Value buy = R"({"steel": 10, "wood": 1, "knife": 1000})"_json;
    // Carving takes 1 steel for 10, against (8 * 10 + 2) / 2 = 41 by the other recipe and 1000 to
    // buy.
    EXPECT_EQ(profession_model::material_cost("knife", buy, {}), 10);
    // Cloth has no price in the first list and no recipe, so the second list sets it: 6 * 2 by the
    // variant beats 9 * 2 by sewing.
    EXPECT_EQ(profession_model::material_cost("suit", buy, R"({"cloth": 2})"_json), 12);
    EXPECT_EQ(profession_model::material_cost("steel", buy, {}), 10);
    const Definitions circle = {
        {"crafting.json", R"({"recipes": [{"id": "1", "item_id": "egg", "ingredients": {"hen": 1}},
        {"id": "2", "item_id": "hen", "ingredients": {"egg": 2}}]})"_json}};
    // A hen takes two eggs and an egg takes a hen. Coming back to the hen, the search stops and
    // takes its price from the second list, so an egg costs 7 and a hen 14. Without that stop it
    // would go round forever.
    EXPECT_EQ(profession_model::material_cost("hen", {}, R"({"hen": 7})"_json), 14);
}

TEST(repair, prices_wear) {
    const Definitions definitions = {
        {"items.json", ITEMS},
        {"campaign.json",
         R"({"npcs": {"smith": {"map": "town", "region": "bar"}, "tailor": {"map": "town", "region": "bar"}}})"_json},
        {"world.json", R"({"maps": {"town": {"regions": [{"id": "bar", "center": [0, 0], "radius": 1}]}}})"_json},
        {"local_scenes.json", Value::record()},
        {"reputation.json", R"({"levels": [{"points": 0, "buy_discount": 10}]})"_json},
        {"repair.json", R"({"value_base": 100, "value_per_level": 50, "base_fraction": 0.5, "minimum": 5,
            "rarity_multiplier": {"common": 1, "rare": 3}, "providers": {"smith": "weapons", "tailor": "equipment"}})"_json}};
    // The player stands at the centre of the bar, where both menders are, and is not on a journey.
    const Value profile = R"({"travel": {"map_id": "town", "position": [0, 0], "journey": null}})"_json;
    struct Case {
        const char* item;
        int64_t price;
        const char* provider;
        int64_t here;
    };
    // An item without a level counts as level 1, so full wear costs (100 + 50) * 0.5 = 75. Half of
    // that, 37.5, becomes 38, and a trace of wear still costs the minimum of 5. The provider takes
    // 10 percent off the rounded price and rounds up again: 34.2 becomes 35 and 67.5 becomes 68.
    const Case cases[] = {
        {R"({"definition_id": "knife"})", 0, "smith", 0},
        {R"({"definition_id": "knife", "condition": 99.5})", 5, "smith", 5},
        {R"({"definition_id": "knife", "condition": 50})", 38, "smith", 35},
        {R"({"definition_id": "suit", "condition": 0})", 75, "tailor", 68},
        {R"({"definition_id": "steel", "condition": 10})", 0, "", 0},
        {"null", 0, "smith", 0},
    };
    for (const Case& c : cases) {
        const Value item = json::read(c.item).value();
        EXPECT_EQ(repair_model::quote(item), c.price) << c.item;
        EXPECT_EQ(repair_model::provider(profile, item), c.provider) << c.item;
        EXPECT_EQ(repair_model::provider_quote(profile, item), c.here) << c.item;
    }
    EXPECT_FALSE(repair_model::available({}));
}

TEST(repair, accepts_only_sound_receipts) {
    // The receipt's revision is written 3.0 on purpose: a real number with a whole value has to
    // pass as equal to 3.
    const Value profile = R"({"remote_repair": {"revision": 3, "last": {"nonce": "0123456789abcdef0123456789abcdef",
        "instance_id": "a", "revision": 3.0, "condition": 99.5, "price": 1, "at": 0}}})"_json;
    // The two rows marked true have to stay valid. The list of six has as many members as the
    // receipt has fields, so a check by size alone would let it through. Revisions 0 and 4 miss
    // the receipt's 3 from either side, a condition of 100 leaves nothing to repair, and
    // 2147483648 is one more than a signed 32-bit number holds.
    const Change changes[] = {
        {"remote_repair", "", true},
        {"remote_repair", R"({"revision": 0, "last": null})", true},
        {"remote_repair.last", "null"},
        {"remote_repair.last", "[1, 2, 3, 4, 5, 6]"},
        {"remote_repair.revision", "0"},
        {"remote_repair.revision", "4"},
        {"remote_repair.extra", "1"},
        {"remote_repair.last.extra", "1"},
        {"remote_repair.last.nonce", R"("0123456789abcdef0123456789abcdeF")"},
        {"remote_repair.last.nonce", R"("0123456789abcdef0123456789abcde")"},
        {"remote_repair.last.instance_id", R"("")"},
        {"remote_repair.last.condition", "100"},
        {"remote_repair.last.price", "0"},
        {"remote_repair.last.price", "2147483648"},
        {"remote_repair.last.at", "1e12"},
    };
    expect_validity(repair_model::valid, profile, changes);
}
