// The heart of the laboratory, as the field tells it to live and to die.
#include "Platform/Core/clock.h"
#include "Systems/Retro/Rooms/retro_core.h"
#include "Tests/Systems/Retro/built_place.h"

TEST(retro_core, bursts_only_for_those_who_see_it_die) {
    BuiltPlace hall(geometry::scenes(), "uley", "core_hall");
    auto* core = hall->child<retro_core>("VizoDove");
    ASSERT_NE(core, nullptr);
    const auto tell = [&](bool alive, bool bursts, double seconds) {
        // Like the field, in every frame.
        for (double left = seconds; left > 0; left -= 0.05) {
            core->set_alive(alive, bursts && left == seconds);
            Clock::move(0.05);
            hall.tree.frame();
        }
    };
    const auto shows = [&](const char* part) { return core->child<Model>(part)->visible(); };

    // Found dead.
    tell(false, false, 0.1);
    EXPECT_FALSE(core->bursting());
    EXPECT_TRUE(shows("uley_core_broken") && !shows("uley_core_heart"));
    tell(true, false, 0.1);
    EXPECT_TRUE(shows("uley_core_heart") && !shows("uley_core_broken"));

    // Seen dying.
    tell(false, true, 1.5);
    EXPECT_TRUE(core->bursting() && shows("uley_core_heart"));
    tell(false, false, 0.3);
    EXPECT_FALSE(core->bursting() || core->alive());
    EXPECT_TRUE(shows("uley_core_broken"));

    // Whole again in the middle of it.
    tell(true, false, 0.1);
    tell(false, true, 0.8);
    tell(true, false, 0.1);
    EXPECT_TRUE(core->alive() && !core->bursting());
    EXPECT_EQ(core->child<Model>("uley_core_shell")->scale, (Point3{1, 1, 1}));
}
