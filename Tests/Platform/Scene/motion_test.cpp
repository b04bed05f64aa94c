/*
 * Checks timers, tweens and easing curves against a held clock that moves only through the
 * fixture. pass() advances in frames of 1/60 s, while frame() can make one long step, and the
 * tests compare counts and positions at chosen moments. The aliases for Stage give each group of
 * tests its own suite name.
 */
#include "Platform/Scene/timer.h"
#include "Platform/Scene/tween.h"
#include "Tests/Platform/Scene/stage.h"

namespace {

using timer = Stage;
using tween = Stage;

TEST_F(timer, ticks_at_most_once_a_frame) {
    int ticks = 0;
    Timer poll = tree.root().every(1, [&] { ++ticks; });
    pass(2.5);
    EXPECT_EQ(ticks, 2);
    // Thirty periods pass in one frame, yet only one tick comes. The next period counts from this
    // late tick at 32.5 s: nothing by 33.4, a tick by 33.6.
    frame(30);
    EXPECT_EQ(ticks, 3);
    pass(0.9);
    EXPECT_EQ(ticks, 3);
    pass(0.2);
    EXPECT_EQ(ticks, 4);
    poll.stop();
    pass(2);
    EXPECT_EQ(ticks, 4);
}

TEST_F(timer, can_be_started_anew_by_its_own_call) {
    Timer delay;
    int calls = 0;
    std::function<void()> again = [&] {
        // The timer has already ended when its call runs, so the call may put a new one into the
        // same handle. Even with a delay of 0 that one waits for a later frame.
        EXPECT_FALSE(delay.running());
        if (++calls < 3)
            delay = tree.root().after(0, again);
    };
    delay = tree.root().after(0, again);
    frame();
    EXPECT_EQ(calls, 1);
    pass(1);
    EXPECT_EQ(calls, 3);
}

class Plate : public Node {
public:
    double height() const { return _height; }
    void set_height(double height) { _height = height; }
    static constexpr Property HEIGHT{&Plate::height, &Plate::set_height};

private:
    double _height = 10;
};

TEST_F(tween, plays_steps_together_and_in_turn) {
    Plate* plate = tree.root().add<Plate>();
    double opacity = -1;
    plate->tween()
        .slide(0.0, 1.0, 0.2, [&](double now) { opacity = now; })
        .with()
        .to(plate, Plate::HEIGHT, 20, 0.4)
        .wait(0.2)
        .to(plate, Plate::HEIGHT, 0, 0.4, Curve::quad_in)
        .call([&] { story += "done"; });
    struct Case {
        double at, opacity, height;
    };
    // The steps end at 0.2 (opacity), 0.4 (rise), 0.6 (wait) and 1.0 (fall). At 0.8 the fall is
    // halfway, and quad_in makes that 0.25, so the height is 20 - 5 = 15. At time 0 no frame has
    // run, so slide must set its first value at once.
    const Case cases[] = {{0, 0, 10}, {0.1, 0.5, 12.5}, {0.3, 1, 17.5}, {0.5, 1, 20}, {0.8, 1, 15}, {1, 1, 0}};
    double now = 0;
    for (const Case& c : cases) {
        EXPECT_EQ(story, "");
        pass(c.at - now);
        now = c.at;
        EXPECT_NEAR(opacity, c.opacity, 1e-6) << c.at;
        EXPECT_NEAR(plate->height(), c.height, 1e-6) << c.at;
    }
    EXPECT_EQ(plate->height(), 0);
    EXPECT_EQ(told(), "done");
}

TEST_F(tween, can_be_paused_stopped_and_repeated) {
    Plate* plate = tree.root().add<Plate>();
    Tween glow = plate->tween().to(plate, Plate::HEIGHT, 20, 0.5).to(plate, Plate::HEIGHT, 10, 0.5).loop();
    // Seven full rounds of 1 s and then half of the way up, hence 15.
    pass(7.25);
    EXPECT_NEAR(plate->height(), 15, 1e-6);
    glow.pause();
    pass(1);
    EXPECT_NEAR(plate->height(), 15, 1e-6);
    glow.go_on();
    pass(0.25);
    EXPECT_NEAR(plate->height(), 20, 1e-6);
    glow.stop();
    pass(1);
    EXPECT_NEAR(plate->height(), 20, 1e-6);

    // The one that moves is not always the one that owns the motion.
    tree.root().tween().to(plate, Plate::HEIGHT, 0, 1).call([&] { story += "done"; });
    plate->free_later();
    pass(1);
    EXPECT_EQ(told(), "done");
}

TEST(curve, begins_and_ends_where_it_should) {
    for (int i = 0; i <= static_cast<int>(Curve::back_in_out); ++i) {
        const Curve curve = static_cast<Curve>(i);
        EXPECT_EQ(curved(curve, 0), 0) << i;
        EXPECT_EQ(curved(curve, 1), 1) << i;
        EXPECT_NEAR(curved(curve, 0.001), 0, 0.01) << i;
        EXPECT_NEAR(curved(curve, 0.999), 1, 0.01) << i;
    }
    // 1 - 0.5³ = 0.875. The sine value is (1 - cos 45°) / 2, and back_out overshoots its goal
    // before it settles.
    EXPECT_NEAR(curved(Curve::cubic_out, 0.5), 0.875, 1e-9);
    EXPECT_NEAR(curved(Curve::sine_in_out, 0.25), 0.146447, 1e-6);
    EXPECT_NEAR(curved(Curve::back_out, 0.6), 1.1, 0.01);
}

}
