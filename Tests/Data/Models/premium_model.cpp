/*
 * Checks when premium time ends, how the rest of it is worded and where it splits a stretch of
 * time.
 */
#include "Data/Models/premium_model.h"

#include "Tests/Data/Models/definitions.h"

namespace {

TEST(premium_time, ends_on_the_second) {
    const Value profile = R"({"premium_until": 100000, "travel": {"updated_at": 99999.8}})"_json;
    EXPECT_TRUE(premium_model::active(profile));
    EXPECT_FALSE(premium_model::active(profile, 100000));
    // With no time given, travel.updated_at is now: the 0.2 s left round up to 1.
    EXPECT_EQ(premium_model::remaining(profile), "Осталось 00 ч. 00 мин. 01 с.");
    EXPECT_EQ(premium_model::remaining(profile, 100000), "PREMIUM не активен");
    // 90061 = 86400 + 3600 + 60 + 1; once days are shown, seconds are dropped.
    EXPECT_EQ(premium_model::remaining(profile, 100000 - 90061), "Осталось 1 д. 01 ч. 01 мин.");
    EXPECT_EQ(premium_model::boundary(profile, 1, 200000), 100000);
    EXPECT_EQ(premium_model::boundary(profile, 100000, 200000), 200000);
    EXPECT_TRUE(premium_model::description(3).starts_with("3 реальных дня\n\n•"));
}

}
