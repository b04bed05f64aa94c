// The player's shelter: what fits where, what a look at each spot offers, benches and free repairs.
#include "Data/Models/shelter_model.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

class shelter : public testing::Test {
    // The definitions lean on each other. An item names the kind of spot it fits in shelter_piece
    // and its trade in bench_profession; the trade lists its teachers, who have a map and a region
    // in the campaign, and the region has its circle in the world. "nobody" is missing among the
    // npcs on purpose: the search has to go on to the chef.
    const Definitions _definitions = {
        {"shelter.json", R"({"map": "village", "room": "shelter", "unlock_quest": "home",
            "slots": [{"id": "dresser", "name": "Комод"}, {"id": "bench_a"}, {"id": "bench_b"}, {"id": "painting"}, {"id": "door"},
                      {"id": "lamp", "name": "Лампа"}, {"id": "workbench", "name": "Верстак"}],
            "pieces": [{"id": "dresser_1", "tier": 1}, {"id": "dresser_2", "tier": 2}, {"id": "dresser_3", "tier": 3}],
            "levels": [{"level": 1}, {"level": 2}], "stash": {"dresser_2": 40},
            "benches": {"cook": {"item": "stove", "material": "spice"}},
            "bench_levels": [{"level": 2, "cost": {"steel": 4}, "specific": 3}], "bench_teacher_level": 2,
            "repair": {"window_seconds": 100, "free_per_hour": 2, "premium_per_hour": 6}})"_json},
        {"items.json", R"({"items": [
            {"id": "dresser_1", "shelter_piece": "dresser"}, {"id": "dresser_2", "shelter_piece": "dresser", "name": "Дубовый комод"},
            {"id": "dresser_3", "shelter_piece": "dresser"}, {"id": "stove", "shelter_piece": "bench", "bench_profession": "cook", "name": "Плита"},
            {"id": "saw", "shelter_piece": "bench"}, {"id": "sunset", "painting": "sunset.png"}, {"id": "steel"}]})"_json},
        {"campaign.json", R"({"npcs": {"chef": {"map": "town", "region": "kitchen"}}})"_json},
        {"professions.json", R"({"professions": {"cook": {"teachers": ["nobody", "chef"]}}})"_json},
        {"world.json", R"({"maps": {"town": {"regions": [{"id": "kitchen", "center": [0, 0], "radius": 1}]}}})"_json},
        {"local_scenes.json", Value::record()},
    };
};

}

TEST_F(shelter, is_bare_at_first) {
    // A shelter of the wrong type is read like a missing one: level 1, no room in the stash, no
    // benches and both free repairs.
    for (const char* profile : {"{}", R"({"shelter": 5})"}) {
        const Value bare = json::read(profile).value();
        EXPECT_EQ(shelter_model::level(bare), 1);
        EXPECT_EQ(shelter_model::capacity(bare), 0);
        EXPECT_EQ(shelter_model::bench_level(bare, "cook"), 0);
        EXPECT_EQ(shelter_model::repairs(bare, 1000), R"({"left": 2, "limit": 2, "next_in": 0})"_json);
    }
}

TEST_F(shelter, offers_what_a_spot_is_good_for) {
    struct Case {
        const char* slot;
        const char* placed;
        std::vector<const char*> carried;
        const char* action;
        const char* name;
    };
    // The best fitting piece is offered and the others are counted: two dresser_1 and one
    // dresser_2 make 3. Once dresser_1 stands there, another like it no longer counts, which
    // leaves 1. A second stove isn't offered while one stands on the other bench spot, but a saw
    // is. A spot the definitions don't know gives empty texts.
    const Case cases[] = {
        {"dresser", "{}", {}, "none", "Комод: нужен предмет с верстака убежища"},
        {"dresser", "{}", {"dresser_1", "dresser_2", "dresser_1"}, "place", "Разместить: Дубовый комод (Доступно 3/3)"},
        {"dresser",
         R"({"dresser": "dresser_1"})",
         {"dresser_1", "dresser_2"},
         "place",
         "Разместить: Дубовый комод (Доступно 1/1)"},
        {"dresser", R"({"dresser": "dresser_2"})", {"dresser_2", "dresser_3"}, "stash", "Открыть: Дубовый комод"},
        {"workbench", "{}", {}, "none", "Верстак пропал? Выйдите и вернитесь: новый будет у двери"},
        {"bench_a", "{}", {}, "none", "Место под станок профессии"},
        {"bench_b", R"({"bench_a": "stove"})", {"stove"}, "none", "Место под станок профессии"},
        {"bench_b", R"({"bench_a": "stove"})", {"stove", "saw"}, "place", "Разместить: saw (Доступно 1/1)"},
        {"bench_a", R"({"bench_a": "stove"})", {"stove"}, "bench", "Работать: Плита"},
        {"painting", "{}", {"sunset", "steel", "sunset"}, "painting", "Повесить картину (в рюкзаке: 2)"},
        {"door", "{}", {"dresser_2"}, "door", "Выйти из убежища"},
        {"lamp", R"({"lamp": "steel"})", {}, "none", "steel"},
        {"cellar", "{}", {}, "", ""},
    };
    for (const Case& c : cases) {
        // Level 2 matters for dresser_3, which is of tier 3: carrying it doesn't turn the standing
        // dresser_2 into an offer to replace it, and the stash opens instead.
        Value profile = R"({"inventory": [], "shelter": {"level": 2}})"_json;
        profile.set({"shelter", "placed"}, json::read(c.placed).value());
        for (const char* item : c.carried)
            profile.add({"inventory"}, Value::record({{"definition_id", item}}));
        const Value offer = shelter_model::offer(profile, c.slot);
        EXPECT_EQ(offer["action"].text(), c.action) << c.slot << " with " << c.placed;
        // An item without a name is shown by its id, as with "saw" and "steel".
        EXPECT_EQ(offer["name"].text(), c.name) << c.slot << " with " << c.placed;
    }
    const Value working = R"({"shelter": {"placed": {"bench_a": "stove"}}})"_json;
    EXPECT_EQ(shelter_model::offer(working, "bench_a")["profession"], "cook");
    // Bench pieces fit either bench spot, although the spots are called bench_a and bench_b and
    // the piece says just "bench".
    EXPECT_TRUE(shelter_model::fits("saw", "bench_b"));
    EXPECT_FALSE(shelter_model::fits("saw", "dresser"));
    // Steel has no shelter_piece, and that absence must not match an empty spot name.
    EXPECT_FALSE(shelter_model::fits("steel", ""));
}

TEST_F(shelter, has_benches_at_home_and_at_teachers) {
    Value profile =
        R"({"shelter": {"placed": {"bench_a": "stove"}, "benches": {}}, "professions": {"cook": {"rank": 0}},
        "travel": {"map_id": "village", "cordon": {"room": "shelter"}, "position": [0, 0], "journey": null}})"_json;
    // A stove that stands in the shelter works at level 1 even with no level noted under benches.
    EXPECT_EQ(shelter_model::bench_here(profile, "cook"), 1);
    profile.set({"shelter", "benches", "cook"}, 4);
    EXPECT_EQ(shelter_model::bench_here(profile, "cook"), 4);
    profile.set({"shelter", "placed", "bench_a"}, "saw");
    // The noted level 4 is still there, but a saw belongs to no trade, so without the stove there
    // is no bench for a cook.
    EXPECT_EQ(shelter_model::bench_here(profile, "cook"), 0);

    // In town the bench is the chef's: the position [0, 0] lies in the kitchen and the level comes
    // from bench_teacher_level, not from the 4 noted at home.
    profile.set({"travel", "map_id"}, "town");
    // Each change breaks one condition of using the teacher's bench. It serves a cook of rank 0
    // and no longer one of rank 1, and [2, 0] is 2 away from the centre of a kitchen with radius
    // 1.
    const Change changes[] = {
        {"professions.cook.rank", "1"}, {"professions.cook", ""}, {"travel.map_id", ""}, {"travel.position", "[2, 0]"}};
    expect_validity([](const Value& it) { return shelter_model::bench_here(it, "cook") == 2; }, profile, changes);
}

TEST_F(shelter, pays_from_backpack_and_dresser) {
    // The cost joins two parts: 4 steel from the level's common cost and 3 of the material named
    // for the cook's bench, here spice.
    const Value cost = shelter_model::bench_cost("cook", 2);
    EXPECT_EQ(cost, R"({"steel": 4, "spice": 3})"_json);
    // No such level is defined, and the answer is an empty cost.
    EXPECT_TRUE(shelter_model::bench_cost("cook", 9).empty());
    // Neither place holds enough steel alone: 3 in the backpack and 1 in the dresser, where a
    // missing quantity counts as one, make the 4 needed. Emptying the stash below leaves 3, and
    // the price can't be paid.
    const Value profile =
        R"({"rubles": 10, "inventory": [{"definition_id": "steel", "quantity": 3}, {"definition_id": "spice", "quantity": 3}],
        "shelter": {"stash": [{"definition_id": "steel"}]}})"_json;
    EXPECT_TRUE(shelter_model::can_pay(profile, cost, 10));
    EXPECT_FALSE(shelter_model::can_pay(profile, cost, 11));
    EXPECT_FALSE(shelter_model::can_pay(changed(profile, {"shelter.stash", "[]"}), cost, 10));
}

TEST_F(shelter, gives_repairs_back_one_by_one) {
    struct Case {
        const char* used;
        double premium_until;
        int64_t left;
        double next_in;
    };
    // At time 1000 with a window of 100 s, a repair made at 900 has just left the count and one
    // made at 901 hasn't. The list needn't be sorted: of 950 and 920 the older leaves first, at
    // 1020, hence 20. Premium raises the limit to 6, so 6 - 2 = 4. In the last case the count
    // falls below the limit of 2 at 1040, hence 40.
    const Case cases[] = {
        {"[900, 901]", 0, 1, 0},
        {"[950, 920]", 0, 0, 20},
        {"[950, 920]", 2000, 4, 0},
        // Premium time is over: two of these four have to leave before one is free again.
        {"[950, 920, 930, 940]", 999, 0, 40},
    };
    for (const Case& c : cases) {
        Value profile = Value::record({{"premium_until", c.premium_until}});
        profile.set({"shelter", "repairs"}, json::read(c.used).value());
        const Value repairs = shelter_model::repairs(profile, 1000);
        EXPECT_EQ(repairs["left"], c.left) << c.used;
        EXPECT_EQ(repairs["next_in"], c.next_in) << c.used;
    }
}
