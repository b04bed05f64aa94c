// What follows from a character's deeds.
#include "Server/Progress/deeds.h"

#include <gtest/gtest.h>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/starter_profile.h"

namespace {

constexpr double NOW = 1'780'000'000;

TEST(deeds, are_counted_known_and_rewarded_once) {
    Value profile = starter_profile::make("p1", "Яна", NOW);
    for (int i = 0; i < 12; i++)
        deeds::report(profile, {deed::Kind::killed, "wild_dog", 1, "razdolye/yard"}, NOW + i);
    EXPECT_EQ(profile["field_record"]["counters"]["kills"], 12);
    EXPECT_TRUE(profile["field_record"]["entries"].contains("enemy:wild_dog"));
    EXPECT_EQ(profile["achievements"]["earned"]["kills_1"], NOW + 9);
    EXPECT_EQ(player_profile::fault(profile, {}, {}), "");
}

TEST(deeds, at_the_right_place_count_for_the_running_stage) {
    struct Case {
        const char* enemy;
        const char* site;
        int counted;
    };
    const Case cases[] = {{"marauders", "burned_ozerki/relay", 1},
                          {"marauders", "topi/relay", 0},
                          {"wild_dog", "burned_ozerki/relay", 0}};
    for (const Case& c : cases) {
        Value profile = starter_profile::make("p1", "Яна", NOW);
        const Value& quests = campaign_model::data()["quests"];
        for (const Value& quest : quests.items())
            for (size_t stage = 0; stage < quest["stages"].size(); stage++)
                if (quest["stages"][stage]["kills"][0]["site"].view() == "burned_ozerki/relay") {
                    profile.set({"campaign", "quests", quest["id"].view()},
                                Value::record({{"stage", stage}, {"accepted_at", NOW}, {"done", false}}));
                    deeds::report(profile, {deed::Kind::killed, c.enemy, 1, c.site}, NOW);
                    EXPECT_EQ(
                        campaign_model::kill_count(profile, quest["id"].view(), quest["stages"][stage]["kills"][0]),
                        c.counted)
                        << c.enemy << " at " << c.site;
                }
    }
}

TEST(deeds, experience_brings_as_many_levels_as_it_pays_for) {
    Value profile = starter_profile::make("p1", "Яна", NOW);
    deeds::earn_experience(profile, adventure_model::xp_required(1) + adventure_model::xp_required(2) + 5);
    EXPECT_EQ(profile["level"], 3);
    EXPECT_EQ(profile["xp"], 5);
    deeds::earn_experience(profile, 1'000'000'000'000);
    EXPECT_EQ(player_profile::fault(profile, {}, {}), "");
}

}
