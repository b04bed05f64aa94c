// Driving through the field.
#include "Data/Models/vehicle_motion.h"

#include "Platform/Core/number.h"
#include "Platform/Core/random.h"
#include "Tests/Data/Models/definitions.h"

using namespace vehicle_motion;

namespace {

// Checks how a vehicle moves. Most tests put a point, a state and an intent through drive(), which
// calls advance() with a fixed room and top speed; the braking test asks velocity() directly.
// Results can be fed back in as the next start, which is how long drives are chained. Speeds and
// distances are in metres, points in field units, and a wall from x = 5000 to 5100 cuts the room
// in two.
constexpr Handling CAR = {4, 8, 1.5, 0.35, 32, 5, 0};
constexpr double TOP = 12;
// Field units in a metre.
constexpr double METER = 32;

class driving : public testing::Test {
protected:
    Driven drive(Point point, const Drive& state, const Intent& intent, const Handling& rules = CAR,
                 double most = INFINITY) {
        return advance(point, state, intent, rules, TOP, "yard", "m", {}, most);
    }

private:
    Definitions _definitions{{"local_scenes.json", R"({"movement": {"radius": 12}, "maps": {"m": {"rooms": {
        "yard": {"bounds": [0, 0, 8000, 8000], "solids": [[5000, 0, 100, 8000]]}}}}})"_json}};
};

}

TEST_F(driving, a_second_in_the_open_leads_to_the_same_place_in_one_step_or_sixty) {
    // The cases put bends of the speed curve inside the second: from 11.5 at full throttle the top
    // of 12 comes after 0.5 / 4 = 0.125 s, and from 5 in reverse the car stands after 5 / 9.5 s.
    // One long step has to account for them to agree with sixty short ones.
    const Intent intents[] = {{1, 1, 0, 0}, {1, 1, 0, 0.5}, {1, -1, 0, -1}, {1, 0, 0, 1}, {1, 0, 0.7, 0.3}};
    for (const double speed : {0.0, 5.0, 11.5, -3.0})
        for (const Intent& intent : intents) {
            const Drive state = {speed, 0.4, 0};
            const Driven once = drive({2000, 2000}, state, intent);
            Driven often{{2000, 2000}, state, 0};
            for (int i = 0; i < 60; i++)
                often = drive(often.point, often.state, {1.0 / 60, intent.throttle, intent.brake, intent.steering});
            EXPECT_LT(once.point.distance(often.point), 0.001) << speed << " " << intent.throttle;
            EXPECT_NEAR(once.state.speed, often.state.speed, 1e-9);
            EXPECT_NEAR(wrapped(once.state.heading - often.state.heading), 0, 1e-9);
        }
}

TEST_F(driving, the_same_steps_against_walls_end_in_the_same_place_to_the_last_digit) {
    const auto tour = [this] {
        // Seeded anew in each tour, so both draw the same steps.
        Random random(3);
        Driven at{{4900, 4000}, {}, 0};
        for (int i = 0; i < 2000; i++)
            at = drive(at.point, at.state, {random.real(0, 0.2), random.real(-1, 1), 0, random.real(-1, 1)});
        return at;
    };
    const Driven first = tour(), second = tour();
    EXPECT_EQ(first.point, second.point);
    EXPECT_EQ(first.state.heading, second.state.heading);
}

TEST_F(driving, brakes_before_it_turns_round) {
    // Rolling back at 2 m/s: 2 / (8 + 1.5) s to stop, the rest of the second forward.
    const Velocity turned = velocity(-2, 1, 0, 1, CAR, TOP);
    ASSERT_EQ(turned.distances.size(), 2u);
    EXPECT_LT(turned.distances[0], 0);
    EXPECT_NEAR(turned.speed, 4 * (1 - 2 / 9.5), 1e-9);
    EXPECT_DOUBLE_EQ(velocity(-100, -1, 0, 1, CAR, TOP).speed, -TOP * 0.35);
    // Coasting stops it after 3 / 1.5 = 2 s and 3 * 2 / 2 = 3 m; the other 8 s must not roll it
    // backwards.
    EXPECT_DOUBLE_EQ(velocity(3, 0, 0, 10, CAR, TOP).speed, 0);
    EXPECT_DOUBLE_EQ(velocity(3, 0, 0, 10, CAR, TOP).distances[0], 3);
    // The brake wins over the throttle: 0.1 s at 8 + 1.5 takes off 0.95.
    EXPECT_DOUBLE_EQ(velocity(3, 1, 1, 0.1, CAR, TOP).speed, 3 - 0.95);
}

TEST_F(driving, stops_at_walls_and_without_fuel) {
    const Driven crashed = drive({4900, 1000}, {10, 0, 0}, {2, 1, 0, 0});
    EXPECT_EQ(crashed.state.speed, 0);
    // The wall's face at 5000 less the radius of 12.
    EXPECT_LE(crashed.point.x, 4988);
    EXPECT_GT(crashed.point.x, 4988 - 5);
    const Driven dry = drive({1000, 1000}, {10, 0, 0}, {2, 1, 0, 0}, CAR, 3);
    EXPECT_EQ(dry.state.speed, 0);
    EXPECT_NEAR(dry.distance, 3, 1e-9);
    EXPECT_NEAR(dry.point.x, 1000 + 3 * METER, 1e-6);
}

TEST_F(driving, turns_on_its_circle) {
    // Half a circle of 5 m at full steering ends 10 m aside, heading back.
    const Driven half = drive({3000, 3000}, {TOP, 0.001, 0}, {5 * PI / TOP, 1, 0, 1});
    EXPECT_NEAR(half.point.y, 3000 + 10 * METER, 0.1);
    // Starting at 0.001 instead of 0 keeps the end off the seam: 0.001 + PI wraps clearly to 0.001
    // - PI.
    EXPECT_NEAR(half.state.heading, 0.001 - PI, 1e-6);
    EXPECT_DOUBLE_EQ(half.state.steering, 32);
    Handling sidecar = CAR;
    sidecar.sidecar_pull_deg = 2;
    EXPECT_GT(drive({1000, 1000}, {5, 0, 0}, {1, 1, 0, 0}, sidecar).point.y, 1001);
    EXPECT_DOUBLE_EQ(drive({1000, 1000}, {5, 0, 0}, {1, 1, 0, 0}).point.y, 1000);
}
