/*
 * Runs the talent model over three small nodes and checks the sums, limits and wording it derives
 * from them. The fixture keeps the table installed as talents.json while a test runs, and the
 * tests pass in profiles that hold only a level and the ranks learnt. The last test needs no
 * table: it hands a node and a rank straight to the text function.
 */
#include "Data/Models/talent_model.h"

#include "Tests/Data/Models/definitions.h"

namespace {

// The runner node names stamina twice, as its key and among its bonuses. The test of sums relies
// on this to show which of the two counts.
const Value TALENTS = R"({"nodes": [
    {"id": "legs", "tree": "survival", "key": "speed", "value": 0.02, "ranks": 5, "rank_levels": [1, 2, 5, 9, 14]},
    {"id": "runner", "tree": "survival", "key": "stamina", "value": 10, "bonuses": {"speed": 0.01, "stamina": 99},
     "ranks": 3, "rank_levels": [1, 1, 1]},
    {"id": "brawler", "tree": "combat", "key": "fists", "value": 1, "ranks": 8, "rank_levels": [1]}
]})"_json;

class talents : public testing::Test {
    Definitions _definitions{{"talents.json", TALENTS}};
};

TEST_F(talents, add_up_over_nodes) {
    const Value profile = R"({"level": 10, "talents": {"legs": 2, "runner": 3}})"_json;
    // Two ranks of legs give 2 × 0.02 and three of runner give 3 × 0.01 through its bonuses.
    EXPECT_DOUBLE_EQ(talent_model::bonus(profile, "speed"), 0.07);
    // Only the node's own value counts for its key, 3 × 10; the 99 under bonuses is passed over.
    EXPECT_DOUBLE_EQ(talent_model::bonus(profile, "stamina"), 30);
    // A level is worth one point, so 10 − (2 + 3) are left.
    EXPECT_EQ(talent_model::available(profile), 5);
    EXPECT_EQ(talent_model::spent(profile, "combat"), 0);
}

TEST_F(talents, are_valid_within_ranks_and_level) {
    // Ranks 5 + 3 + 2 use up the ten points of level 10, and one more breaks the record. The fifth
    // rank of legs asks for level 14 to be learnt, yet a record holding it at level 10 passes,
    // since only the total and the rank limits matter here. A whole number may be written as 2.0.
    const std::pair<const char*, bool> cases[] = {
        {R"({"level": 1})", true},
        {R"({"level": 10, "talents": {"legs": 5, "runner": 3, "brawler": 2}})", true},
        {R"({"level": 10, "talents": {"legs": 5, "runner": 3, "brawler": 3}})", false},
        {R"({"level": 10, "talents": {"legs": 2.0}})", true},
        {R"({"level": 10, "talents": {"legs": 2.5}})", false},
        {R"({"level": 10, "talents": {"legs": -1}})", false},
        {R"({"level": 10, "talents": {"legs": 6}})", false},
        {R"({"level": 10, "talents": {"wings": 0}})", false},
        {R"({"level": 10, "talents": null})", false},
        {R"({"level": 10.5})", false},
        {R"({"level": 9223372036854775807, "talents": {"legs": 9223372036854775807}})", false},
    };
    for (const auto& [profile, valid] : cases)
        EXPECT_EQ(talent_model::valid(*json::read(profile)), valid) << profile;
}

TEST_F(talents, are_learnt_with_a_free_point_at_the_level_of_the_next_rank) {
    // The third rank of legs needs level 5. At level 4 points are free but the level is short, at
    // level 5 with five ranks taken no point is left, and a full node has no next rank.
    const std::pair<const char*, bool> cases[] = {
        {R"({"level": 5, "talents": {"legs": 2}})", true},
        {R"({"level": 4, "talents": {"legs": 2}})", false},
        {R"({"level": 5, "talents": {"legs": 2, "runner": 3}})", false},
        {R"({"level": 50, "talents": {"legs": 5}})", false},
    };
    for (const auto& [profile, can_learn] : cases)
        EXPECT_EQ(talent_model::can_learn(*json::read(profile), TALENTS["nodes"][0]), can_learn) << profile;
}

TEST(talent, says_what_a_rank_gives) {
    struct Case {
        const char* node;
        int rank;
        const char* text;
    };
    // A value is multiplied by the rank before it is worded: 0.015 rounds to 2%, 2 × 2500 g reads
    // as 5 kg without a decimal, and the rifle's crit adds 2 × 3 points to a base of 5%. A key
    // without a wording of its own, such as luck, is shown as it stands.
    const Case cases[] = {
        {R"({"key": "hunger_saving", "value": 0.1})", 2, "Расход еды: −20%"},
        {R"({"key": "speed", "value": 0.015})", 1, "Скорость передвижения: +2%"},
        {R"({"key": "health", "value": 5})", 3, "Максимальное здоровье: +15"},
        {R"({"key": "luck", "value": 0.5})", 1, "luck: +50%"},
        {R"({"key": "carry_g", "value": 2500})", 1, "Бонус переносимого веса: +2.5 кг"},
        {R"({"key": "carry_g", "value": 2500})", 2, "Бонус переносимого веса: +5 кг"},
        {R"({"key": "crit_rifle", "value": 0.03})", 2, "Шанс крита: 11% (база 5% + бонус 6 п.п.)"},
        {R"({"key": "mastery_rifle", "value": 1})", 0, "Владение: 0. Обычное распределение урона."},
        {R"({"key": "block_fraction", "value": 0.1, "bonuses": {"block_chance": 0.02}})", 3,
         "Бонус шанса защиты: +6 п.п.\nПоглощение при защите: 35%"},
        {R"({"key": "search_speed", "value": 0.5})", 1,
         "Обычный обыск: 7 с\nКонтейнеры, тела врагов и боссов.\nДолгий обыск сокращается до 4 с на III ранге."},
        {R"({"id": "brawler", "key": "fists", "value": 1})", 2, "Урон кулаков: 4–7 до брони\nШанс крита: 11%"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(talent_model::effect_text(*json::read(c.node), c.rank), c.text);
}

}
