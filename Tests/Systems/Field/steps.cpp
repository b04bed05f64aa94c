// What is sent of a way, and how it comes back.
#include <gtest/gtest.h>

#include "Data/Models/geometry.h"
#include "Platform/Core/json.h"
#include "Platform/Core/number.h"
#include "Systems/Field/field_steps.h"
#include "Systems/Field/heading_mix.h"

namespace {

FieldStep step(int direction, double seconds) {
    return {seconds, direction};
}

double seconds_of(const Value& window) {
    double sum = 0;
    for (const Value& one : window.items())
        sum += one[1].real();
    return sum;
}

}

TEST(field_steps, leave_in_windows_and_lose_nothing) {
    field_steps steps;
    for (int i = 0; i < 6; i++)
        steps.record(step(i % 8, 0.4));
    steps.record(step(5, 0.1));
    EXPECT_NEAR(steps.room(), 0, 1e-9);
    steps.record(step(6, 0.3));
    const Value first = steps.send();
    EXPECT_EQ(first.size(), 6u);
    EXPECT_NEAR(seconds_of(first), 2.5, 1e-9);
    EXPECT_EQ(steps.waiting().size(), 1u);

    // Many short turns fill it as well.
    steps.drop_all();
    for (int i = 0; i < 24; i++)
        steps.record(step(i % 2, 0.01));
    EXPECT_FALSE(steps.takes(step(0, 0.01)));
    EXPECT_TRUE(steps.takes(step(1, 0.01)));
}

// The old command may still arrive: the same window goes again, whatever was walked meanwhile.
TEST(field_steps, that_may_have_arrived_go_again_as_they_were) {
    field_steps steps;
    steps.record(step(2, 0.2));
    steps.record(step(3, 0.1));
    const Value sent = steps.send();
    steps.record(step(3, 0.3));
    steps.give_back(true);
    steps.record(step(3, 0.1));
    EXPECT_EQ(json::write(steps.send()), json::write(sent));
    steps.confirm();
    EXPECT_EQ(json::write(steps.send()), "[[3,0.4,false]]");
}

TEST(heading_mix, walks_every_way_straight_and_equally_fast) {
    for (double heading = -3; heading < 3; heading += 0.37) {
        const Point way = Point{1, 0}.turned(heading);
        heading_mix mix;
        Point at;
        for (int frame = 0; frame < 300; frame++) {
            mix.plan(way, 1, "yard", "razdolye", true);
            const double seconds = mix.rate() / 60;
            const int direction = mix.choose(seconds, false);
            at += geometry::direction(direction) * seconds;
            mix.walked(direction, seconds);
        }
        EXPECT_NEAR(at.length(), 5 * std::cos(PI / 8), 0.03) << heading;
        EXPECT_NEAR(wrapped(at.angle() - heading), 0, 0.02) << heading;
    }
}
