/*
 * Tries out rays, sliding figures, moved and removed bodies and a bouncing ball, mostly in one
 * small yard. Bodies stand upright: a plan on the ground, whose second number is the world's z,
 * and two heights, over a floor at height 0. The expected places follow from the measures in Yard.
 */
#include "Platform/Space/solids.h"

#include <gtest/gtest.h>

namespace {

// A house from (0, 0) to (4, 2), a hollow one around (10, 0), a barrel, and a figure.
struct Yard : Solids {
    Id house = add_box({0, 0, 4, 2}, 0, 3, "wood");
    // Open toward the west: the gap between z -1 and 1 runs from x 8 to the inner wall at 11.
    Id hollow = add_prism({{8, -2}, {12, -2}, {12, 2}, {8, 2}, {8, 1}, {11, 1}, {11, -1}, {8, -1}}, 0, 3, "brick");
    Id barrel = add_cylinder({2, 6}, 0.5, 0, 1, "metal");
    // In a layer of its own, so rays that ask only for WORLD pass it.
    Id figure = add_cylinder({2, -4}, 0.5, 0, 1.8, "", FIGURES);
};

}

TEST(solids, rays_meet_what_lies_nearest) {
    const Yard yard;
    struct Case {
        const char* what;
        Point3 from, to;
        unsigned layers;
        Solids::Id body;
        Point3 place, normal;
    };
    // A ray that starts inside a body doesn't meet that body: the one from (2, 1, 0.5) leaves the
    // house and goes through the gap of the hollow to x 11. Cylinders are met at their radius, the
    // barrel at z 6 + 0.5.
    const Case cases[] = {
        {"a wall", {-5, 1, 1}, {20, 1, 1}, Solids::WORLD, yard.house, {0, 1, 1}, {-1, 0, 0}},
        {"a roof", {1, 5, 1}, {1, -1, 1}, Solids::WORLD, yard.house, {1, 3, 1}, {0, 1, 0}},
        {"from inside, what lies beyond",
         {2, 1, 0.5},
         {20, 1, 0.5},
         Solids::WORLD,
         yard.hollow,
         {11, 1, 0.5},
         {-1, 0, 0}},
        {"over the walls", {-5, 4, 1}, {20, 4, 1}, Solids::WORLD, Solids::NONE, {}, {}},
        {"a barrel", {2, 0.5, 10}, {2, 0.5, 0}, Solids::WORLD, yard.barrel, {2, 0.5, 6.5}, {0, 0, 1}},
        {"the floor", {-3, 2, -3}, {-3, -2, -3}, Solids::WORLD, Solids::FLOOR, {-3, 0, -3}, {0, 1, 0}},
        {"past a figure", {2, 1, -9}, {2, 1, 5}, Solids::WORLD, yard.house, {2, 1, 0}, {0, 0, -1}},
        {"a figure", {2, 1, -9}, {2, 1, 5}, Solids::WORLD | Solids::FIGURES, yard.figure, {2, 1, -4.5}, {0, 0, -1}},
        {"nothing so near", {-5, 1, 1}, {-0.01, 1, 1}, Solids::WORLD, Solids::NONE, {}, {}},
        {"from far away", {-300, 1, 1}, {300, 1, 1}, Solids::WORLD, yard.house, {0, 1, 1}, {-1, 0, 0}},
    };
    for (const Case& c : cases) {
        const auto hit = yard.ray(c.from, c.to, c.layers);
        ASSERT_EQ(hit ? hit->body : Solids::NONE, c.body) << c.what;
        if (!hit)
            continue;
        EXPECT_NEAR(hit->place.distance(c.place), 0, 1e-9) << c.what;
        EXPECT_NEAR(hit->normal.distance(c.normal), 0, 1e-9) << c.what;
        // The floor comes through here too, so body() has to answer for FLOOR.
        EXPECT_EQ(hit->tag, yard.body(c.body).tag) << c.what;
        EXPECT_EQ(hit->top, yard.body(c.body).to) << c.what;
    }
    // Going on a little behind the wall that was met passes the whole house.
    EXPECT_EQ(yard.ray({0.01, 1, 1.5}, {9, 1, 1.5})->body, yard.hollow);
}

TEST(solids, figures_slide_along_walls) {
    const Yard yard;
    struct Case {
        const char* what;
        Point from, way, end;
    };
    // A figure keeps 0.32 from walls: it stops at z -0.32 before the house, at x 11 - 0.32 = 10.68
    // in the hollow and at z 1 - 0.32 = 0.68 in its corner. Along a wall the free part of the way
    // is kept whole, so x still goes from 1 to 2.
    const Case cases[] = {
        {"free", {-3, -3}, {1, 0.5}, {-2, -2.5}},
        {"along the wall", {1, -1}, {1, 2}, {2, -0.32}},
        {"straight at it", {1, -1}, {0, 2}, {1, -0.32}},
        {"however fast", {1, -1}, {0, 50}, {1, -0.32}},
        {"into a hollow, up to its end", {7, 0}, {9, 0}, {10.68, 0}},
        {"into its corner", {9, 0}, {9, 9}, {10.68, 0.68}},
        {"out of what it stands in", {2, 0.1}, {}, {2, -0.32}},
    };
    for (const Case& c : cases)
        EXPECT_NEAR(yard.slide(c.from, c.way, {}).distance(c.end), 0, 1e-3) << c.what;
    // What hangs above its head, or is so low that it steps over it, isn't in its way.
    Solids low;
    low.add_box({0, 0, 4, 4}, 2, 3);
    low.add_box({0, 0, 4, 4}, 0, 0.05);
    EXPECT_EQ(low.slide({-1, 1}, {2, 0}, {}), Point(1, 1));
}

TEST(solids, bodies_come_and_go) {
    Yard yard;
    yard.move(yard.figure, {2, -8});
    EXPECT_NEAR(yard.ray({2, 1, -9}, {2, 1, 5}, Solids::FIGURES)->place.z, -8.5, 1e-9);
    // The body named last is left out of the search, so a figure doesn't block its own sight.
    EXPECT_TRUE(yard.sees({2, 1, -9}, {2, 1, 5}, Solids::FIGURES, yard.figure));
    yard.remove(yard.house);
    yard.remove(yard.figure);
    EXPECT_EQ(yard.ray({2, 0.5, -9}, {2, 0.5, 9}, Solids::WORLD | Solids::FIGURES)->body, yard.barrel);
    // The ids of the others stay good after a removal, and all() leaves out the floor.
    EXPECT_EQ(yard.all(), (std::vector<Solids::Id>{yard.hollow, yard.barrel}));
}

TEST(solids, a_ball_bounces_back_and_comes_to_rest_on_the_floor) {
    const Yard yard;
    // At 12 a second it goes 0.2 in a step. Even if it rose all the way, it would reach the wall
    // at a height of 2.25, below the top of 3.
    Solids::Ball ball{{2, 1.5, -3}, {0, 3, 12}};
    bool met = false;
    for (int i = 0; i < 60 * 6; i++) {
        met |= yard.roll(ball, 1.0 / 60);
        ASSERT_LT(ball.place.z, -0.06) << "in the wall";
        ASSERT_GT(ball.place.y, 0.06) << "in the floor";
    }
    EXPECT_TRUE(met);
    EXPECT_NEAR(ball.place.y, 0.07, 0.01);
    EXPECT_LT(ball.speed.length(), 0.2);
    EXPECT_LT(ball.place.z, -0.3);
}
