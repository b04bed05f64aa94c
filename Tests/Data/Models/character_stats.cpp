/*
 * Checks how a character's stats are worked out from base values, level, worn items, talents and
 * needs, and how the results are bounded, explained and validated. The numbers come from
 * definition tables held by the fixture, while each test builds its own profile and passes it in.
 * The calculation yields the maximum values, and refresh then fits the current health and stamina
 * to them. Items of one set add a share of their own stats, and the set's text is made from the
 * same shares.
 */
#include "Data/Models/character_stats.h"

#include "Tests/Data/Models/definitions.h"

namespace {

// Armor has a maximum of 40, the other two stats have none. A tier is a number of items and the
// share they give, so two miner pieces give a tenth; the full share needs all four. The hat's luck
// is not among the stats, which tests that such values stay out of the totals.
class stats : public testing::Test {
    Definitions _definitions{
        {"character_stats.json", R"({
            "stats": [{"id": "health", "base": 100, "unit": ""}, {"id": "stamina", "base": 50, "unit": ""},
                      {"id": "armor", "base": 0, "max": 40, "unit": "%"}],
            "level_growth": {"health": 2.5},
            "minimum_alive_percent": 1,
            "set_bonus": {"full": 0.25, "tiers": [[2, 0.1]]}
        })"_json},
        {"items.json", R"({"items": [
            {"id": "hat", "name": "Каска «Старатель»", "slots": ["head"], "equipment_set": "miner",
             "stats": [{"stat": "armor", "value": 7}, {"stat": "luck", "value": 9}]},
            {"id": "coat", "slots": ["chest"], "equipment_set": "miner", "stats": [{"stat": "armor", "value": 8.9}]},
            {"id": "trousers", "slots": ["legs"], "equipment_set": "miner", "stats": [{"stat": "armor", "value": -3}]},
            {"id": "gloves", "slots": ["hands"], "equipment_set": "miner"}
        ]})"_json},
        {"talents.json", R"({"nodes": [{"id": "strong", "key": "health", "value": 1.5, "ranks": 5}]})"_json},
        {"survival.json", R"({"effects": {"satiated": {"speed_multiplier": 1}}})"_json},
    };
};

// The item id serves as slot, instance id and definition id at once, so the keys here are not the
// slots named in items.json, and each item is a separate instance.
Value wearing(std::initializer_list<const char*> items) {
    Value equipment = Value::record();
    for (const char* item : items)
        equipment.set(item, Value::record({{"instance_id", item}, {"definition_id", item}}));
    return Value::record({{"equipment", equipment}});
}

// Health is 110 + 4 levels × 2.5 + 1.5 from the talent = 121.5, cut to 121. Stamina rises by a
// fifth while satiated lasts, from 50 to 60. Hat and coat give 15.9 armor, and the set adds a
// tenth, which makes 17 without the fraction; a hat counted twice would give more.
TEST_F(stats, add_level_equipment_talents_and_needs) {
    Value profile = wearing({"hat", "coat"});
    // The same thing in a second slot counts once.
    profile.set({"equipment", "face"}, profile["equipment"]["hat"]);
    profile.set("level", 5);
    profile.set("base_stats", R"({"health": 110})"_json);
    profile.set("talents", R"({"strong": 1})"_json);
    profile.set("needs", R"({"updated_at": 10, "effects": [{"id": "satiated", "expires_at": 11}]})"_json);
    EXPECT_EQ(character_stats::calculate(profile), R"({"health": 121, "stamina": 60, "armor": 17})"_json);

    // Both values lie outside the range on purpose: 500 falls to the calculated 121, and -5 rises
    // to 0.
    profile.set("health", 500);
    profile.set("stamina", -5);
    character_stats::refresh(profile);
    EXPECT_EQ(profile["health"], 121);
    EXPECT_EQ(profile["stamina"], 0);
}

TEST_F(stats, follow_whatever_changes_them) {
    Value profile = Value::record({{"id", "one"}});
    EXPECT_EQ(character_stats::calculate(profile), R"({"health": 100, "stamina": 50, "armor": 0})"_json);
    // The rows add up, because each change stays in the profile for the next, so their order
    // matters. Level 3 adds two steps of 2.5, and two ranks of strong add 3. The last two rows
    // differ in updated_at alone: the effect ends at 11, so it works at 10 and not at 12.
    const struct {
        const char* part;
        Value value;
        const char* stats;
    } changes[] = {
        {"equipment", wearing({"hat"})["equipment"], R"({"health": 100, "stamina": 50, "armor": 7})"},
        {"level", 3, R"({"health": 105, "stamina": 50, "armor": 7})"},
        {"base_stats", R"({"stamina": 60})"_json, R"({"health": 105, "stamina": 60, "armor": 7})"},
        {"talents", R"({"strong": 2})"_json, R"({"health": 108, "stamina": 60, "armor": 7})"},
        {"needs", R"({"updated_at": 10, "effects": [{"id": "satiated", "expires_at": 11}]})"_json,
         R"({"health": 108, "stamina": 72, "armor": 7})"},
        {"needs", R"({"updated_at": 12, "effects": [{"id": "satiated", "expires_at": 11}]})"_json,
         R"({"health": 108, "stamina": 60, "armor": 7})"},
    };
    for (const auto& change : changes) {
        profile.set(change.part, change.value);
        EXPECT_EQ(character_stats::calculate(profile), *json::read(change.stats)) << change.part;
    }
}

// A value in base_stats replaces the default and is not added to it: stamina -10 ends at 0, not
// 40. Converting 1e300 to an integer is undefined in C++, so the maximum has to be applied before
// that.
TEST_F(stats, stay_within_their_bounds) {
    Value profile = R"({"base_stats": {"armor": 1e300, "stamina": -10}})"_json;
    EXPECT_EQ(character_stats::calculate(profile), R"({"health": 100, "stamina": 0, "armor": 40})"_json);
}

// Three items still get the share of the tier for two, as no higher tier is reached. In the
// bonuses fractions go up: a tenth of the hat's luck, 0.9, becomes 1.
TEST_F(stats, of_a_set_grow_with_the_items_worn) {
    EXPECT_EQ(character_stats::set_share("miner", 1), 0);
    EXPECT_EQ(character_stats::set_share("miner", 3), 0.1);
    EXPECT_EQ(character_stats::set_share("miner", 4), 0.25);
    EXPECT_EQ(character_stats::set_share("unknown", 4), 0);
    EXPECT_EQ(character_stats::set_bonuses(wearing({"hat", "coat"})), R"({"armor": 2, "luck": 1})"_json);
    EXPECT_EQ(character_stats::set_bonuses(wearing({"hat"})), Value::record());
}

// The set's name is the part in «» of the item's own name. The text names the share in force and
// those still to be reached, so it gets shorter as pieces are added. The hat must stay first in
// items.json for this lookup.
TEST_F(stats, of_a_set_are_explained) {
    const Value hat = game_data::parsed("items.json")["items"][0];
    EXPECT_EQ(character_stats::set_line(wearing({"hat"}), hat),
              "Комплект «Старатель»: надето 1 из 4\n2 вещей: +10%, весь комплект: +25%");
    EXPECT_EQ(character_stats::set_line(wearing({"hat", "coat"}), hat),
              "Комплект «Старатель»: надето 2 из 4 · бонус +10% к характеристикам вещей\nВесь комплект: +25%");
    EXPECT_EQ(character_stats::set_line(wearing({"hat", "coat", "trousers", "gloves"}), hat),
              "Комплект «Старатель»: надето 4 из 4 · бонус +25% к характеристикам вещей");
}

// One percent of 200 is 2: less than that becomes 0, exactly 2 is still alive, and anything above
// the maximum is cut to 200.
TEST_F(stats, health_next_to_nothing_is_death) {
    const Value profile = R"({"stats": {"health": 200}})"_json;
    const std::pair<int, int> cases[] = {{-5, 0}, {1, 0}, {2, 2}, {500, 200}};
    for (const auto& [value, health] : cases)
        EXPECT_EQ(character_stats::health_value(profile, value), health);
}

// The fraction is dropped after the sign is chosen, so 0.5 reads "+0%" while a true zero has no
// sign.
TEST_F(stats, are_written_with_sign_and_unit) {
    const std::pair<double, const char*> cases[] = {{-3, "-3%"}, {0, "0%"}, {2.9, "+2%"}, {0.5, "+0%"}};
    for (const auto& [value, text] : cases)
        EXPECT_EQ(character_stats::format_bonus("armor", value), text);
}

// The keys must be exactly the defined stats. Counting them is not enough: the row with luck in
// place of armor also has three. A number written as 3.0 is whole and passes, and armor may equal
// its maximum of 40.
TEST_F(stats, must_be_complete_whole_and_in_bounds) {
    const std::pair<const char*, bool> cases[] = {
        {R"({"health": 1, "stamina": 3.0, "armor": 40})", true},
        {R"({"health": 1, "stamina": 3, "armor": 41})", false},
        {R"({"health": 1, "stamina": 3, "armor": -1})", false},
        {R"({"health": 1, "stamina": 2.5, "armor": 0})", false},
        {R"({"health": 1, "stamina": 3})", false},
        {R"({"health": 1, "stamina": 3, "luck": 0})", false},
        {R"({"health": 1, "stamina": 3, "armor": 0, "luck": 0})", false},
        {R"([1, 2, 3])", false},
    };
    for (const auto& [values, valid] : cases)
        EXPECT_EQ(character_stats::valid_values(*json::read(values)), valid) << values;
}

}
