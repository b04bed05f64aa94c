// A character who walks, on good lines and bad ones: afterwards both sides agree to the last digit.
#include "Data/Models/geometry.h"
#include "Platform/Core/json.h"
#include "Systems/Field/canvas.h"
#include "Systems/Retro/retro_field.h"
#include "Tests/Systems/Field/played_field.h"
#include "Tests/read_json.h"

namespace {

class walking : public PlayedField {};

}

TEST_F(walking, goes_where_the_keys_say_and_is_confirmed) {
    begin("Ходок");
    const Point start = page->canvas->point;
    EXPECT_EQ(start, geometry::position(auth->profile()));
    page->retro->yaw = 0;
    hold('W');
    play_on(2);
    EXPECT_TRUE(page->canvas->walking);
    hold('W', false);
    hold('D');
    play_on(0.5);
    hold('D', false);
    ASSERT_TRUE(settled());
    const Point way = page->canvas->point - start;
    EXPECT_LT(way.y, -200);
    EXPECT_GT(way.x, 30);
    EXPECT_FALSE(page->canvas->walking);
}

TEST_F(walking, loses_and_doubles_no_step_on_a_bad_line) {
    begin("Упрямец");
    // Lost on the way there, lost on the way back, sent twice, late, refused, answered by nobody.
    troubles(read_json(R"([
        {"on": "cordon_move", "do": "drop", "after": 2, "times": 1},
        {"on": "cordon_move", "do": "lose", "after": 3, "times": 1},
        {"on": "cordon_move", "do": "repeat", "after": 3, "times": 2},
        {"on": "cordon_move", "do": "delay", "seconds": 0.7, "after": 2, "times": 2},
        {"on": "cordon_move", "do": "refuse", "status": 429, "error": "slow_down", "after": 1, "times": 2},
        {"on": "cordon_move", "do": "refuse", "status": 503, "after": 1, "times": 1}])"));
    const Point start = page->canvas->point;
    double walked = 0;
    page->retro->yaw = 0;
    for (int turn = 0; turn < 6; turn++) {
        const int key = turn % 2 == 0 ? 'A' : 'W';
        hold(key);
        const double before = page->canvas->gait_distance;
        play_on(1.5);
        hold(key, false);
        walked += page->canvas->gait_distance - before;
    }
    ASSERT_TRUE(settled());
    // In open ground the way that he saw himself go is the way that was counted.
    const Point way = page->canvas->point - start;
    EXPECT_NEAR(std::abs(way.x) + std::abs(way.y), walked, 1);
}
