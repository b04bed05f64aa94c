#include "Systems/Audio/loop_layer.h"

#include "Tests/Platform/Sound/heard.h"

namespace {

class loops : public Heard {
protected:
    loops() {
        layer->wall_clock_keys = {"radio"};
        layer->intermittent_keys = {"travel"};
    }
    void expect(const char* when, double level, double position, bool plays = true) {
        EXPECT_EQ(layer->active().playing(), plays) << when;
        EXPECT_NEAR(layer->active().level(), level, 1.5) << when;
        EXPECT_NEAR(layer->active().position(), position, 0.1) << when;
    }

    loop_layer* layer = tree->root().add<loop_layer>("Music");
    const Sound wind = hum(100, 40), radio = hum(200, 40), travel = hum(300, 5);
};

TEST_F(loops, fade_into_each_other_and_go_on_where_they_were_left) {
    layer->select("wind", wind, -10);
    pass(0.9);
    expect("half faded in", -45, 0.9);
    pass(9.1);
    expect("faded in", -10, 10);
    const Player& old = layer->active();
    layer->select("radio", radio, -20, 2);
    pass(1);
    expect("half changed", -50, 1);
    EXPECT_NEAR(old.level(), -45, 1.5);
    pass(1.1);
    EXPECT_FALSE(old.playing());
    layer->select("wind", wind, -10);
    pass(5);
    expect("back to the wind", -10, 15);
    layer->select("radio", radio, -20);
    pass(2);
    expect("the radio went on meanwhile", -20, 9.1);
    layer->select("", {}, 0);
    pass(2);
    expect("silence", -80, 0, false);
    layer->clear();
    layer->select("wind", wind, -10);
    pass(2);
    expect("remembered after all", -10, 17);
}

TEST_F(loops, the_newest_of_quick_changes_wins) {
    layer->select("wind", wind, -10);
    pass(5);
    layer->select("radio", radio, -10);
    pass(0.5);
    const Player& radio_player = layer->active();
    layer->select("travel", travel, -10);
    pass(0.5);
    EXPECT_NE(&layer->active(), &radio_player);
    EXPECT_TRUE(radio_player.playing());
    pass(2);
    EXPECT_FALSE(radio_player.playing());
    expect("the newest", -10, 2.5);
    layer->select("missing", {}, -10);
    pass(2);
    expect("nothing under the new key", -80, 0, false);
    EXPECT_EQ(layer->key(), "missing");
}

TEST_F(loops, travel_music_rests_and_a_pause_stops_rests_and_places) {
    layer->select("travel", travel, -10);
    pass(2);
    layer->suspend(true);
    pass(30);
    expect("paused in the middle", -10, 2);
    layer->suspend(false);
    pass(3.2);
    expect("over", -10, 0, false);
    layer->suspend(true);
    pass(200);
    layer->suspend(false);
    pass(59);
    expect("no rest is shorter than a minute", -10, 0, false);
    // A rest counts only while its key is the one.
    layer->select("wind", wind, -10);
    pass(100);
    layer->select("travel", travel, -10);
    double rested = 59;
    for (; !layer->active().playing() && rested < 121; rested += 0.1)
        pass(0.1);
    EXPECT_LT(rested, 121);
    pass(2);
    expect("half faded in", -45, 2.05);
}

}
