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
        {"on": "cordon_move", "do": "drop", "after": 2, "times": 2},
        {"on": "cordon_move", "do": "lose", "after": 3, "times": 2},
        {"on": "cordon_move", "do": "repeat", "after": 3, "times": 4},
        {"on": "cordon_move", "do": "delay", "seconds": 0.7, "after": 2, "times": 5},
        {"on": "cordon_move", "do": "refuse", "status": 429, "error": "slow_down", "after": 1, "times": 3},
        {"on": "cordon_sync", "do": "drop", "after": 1, "times": 2},
        {"on": "cordon_move", "do": "refuse", "status": 503, "after": 1, "times": 2}])"));
    // The street is open: the way that he sees himself go must be the way that is counted.
    Point expected = page->canvas->point;
    double walked = 0;
    page->retro->yaw = 0;
    for (int turn = 0; turn < 30; turn++) {
        const int key = "ADSW"[turn % 4];
        const Point way = key == 'A' ? Point{-1, 0} : key == 'D' ? Point{1, 0} : Point{0, key == 'W' ? -1.0 : 1.0};
        const double before = page->canvas->gait_distance;
        hold(key);
        play_on(1.5);
        hold(key, false);
        walked += page->canvas->gait_distance - before;
        expected += way * (page->canvas->gait_distance - before);
    }
    ASSERT_TRUE(settled());
    EXPECT_GT(walked, 1500);
    EXPECT_NEAR(page->canvas->point.distance(expected), 0, 1);
}
