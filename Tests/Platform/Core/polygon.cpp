#include "Platform/Core/polygon.h"
#include "Platform/Core/number.h"

#include <gtest/gtest.h>

namespace {

const Polygon SQUARE = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};
// A thick C, open to the right.
const Polygon CRAB = {{0, 0}, {10, 0}, {10, 3}, {3, 3}, {3, 7}, {10, 7}, {10, 10}, {0, 10}};

Polygon reversed(Polygon shape) {
    std::reverse(shape.begin(), shape.end());
    return shape;
}

double total(const std::vector<Polygon>& shapes) {
    double sum = 0;
    for (const Polygon& shape : shapes)
        sum += std::abs(polygon::area(shape));
    return sum;
}

}

TEST(polygon, triangles_fill_the_whole_shape) {
    const Polygon with_extra_points = {{0, 0}, {5, 0}, {10, 0}, {10, 0}, {10, 10}, {4, 10}, {0, 10}};
    Polygon star;
    for (int i = 0; i < 40; i++)
        star.push_back(Point{i % 2 ? 3.0 : 10.0, 0}.turned(i * 0.05 * PI));
    for (const Polygon& shape : {SQUARE, CRAB, reversed(CRAB), with_extra_points, star}) {
        double sum = 0;
        for (const auto& [a, b, c] : polygon::triangles(shape)) {
            const double part = polygon::area({shape[a], shape[b], shape[c]});
            EXPECT_GT(part, 0);
            sum += part;
            const Point middle = (shape[a] + shape[b] + shape[c]) / 3;
            EXPECT_TRUE(polygon::holds(shape, middle));
        }
        EXPECT_NEAR(sum, std::abs(polygon::area(shape)), 1e-9);
    }
    EXPECT_TRUE(polygon::triangles({{0, 0}, {1, 1}, {2, 2}}).empty());
    EXPECT_TRUE(polygon::triangles({{0, 0}, {1, 1}}).empty());
    EXPECT_TRUE(polygon::triangles({}).empty());
}

TEST(polygon, shrinks_until_it_falls_apart_and_vanishes) {
    ASSERT_EQ(polygon::offset(reversed(SQUARE), -2).size(), 1u);
    EXPECT_NEAR(total(polygon::offset(reversed(SQUARE), -2)), 36, 1e-4);
    EXPECT_EQ(polygon::offset(SQUARE, -5.1).size(), 0u);
    const Polygon dumbbell = {{0, 0},   {10, 0},  {10, 4}, {20, 4}, {20, 0},  {30, 0},
                              {30, 10}, {20, 10}, {20, 6}, {10, 6}, {10, 10}, {0, 10}};
    EXPECT_EQ(polygon::offset(dumbbell, -2).size(), 2u);
    EXPECT_TRUE(polygon::offset({{0, 0}, {1, NAN}, {1, 1}}, -1).empty());
}

TEST(polygon, tells_outlines_from_holes) {
    const Polygon inner = {{4, 4}, {6, 4}, {6, 6}, {4, 6}};
    const Polygon belt = {{-1, 4}, {11, 4}, {11, 6}, {-1, 6}};
    const auto holed = polygon::difference(SQUARE, inner);
    EXPECT_EQ(holed.outlines.size(), 1u);
    EXPECT_EQ(holed.holes.size(), 1u);
    const auto parted = polygon::difference(SQUARE, reversed(belt));
    EXPECT_EQ(parted.outlines.size(), 2u);
    EXPECT_NEAR(total(parted.outlines), 80, 1e-4);
    const auto prongs = polygon::intersection(CRAB, {{5, -1}, {11, -1}, {11, 11}, {5, 11}});
    EXPECT_EQ(prongs.outlines.size(), 2u);
    EXPECT_NEAR(total(prongs.outlines), 30, 1e-4);
    EXPECT_TRUE(polygon::difference(SQUARE, SQUARE).outlines.empty());
}
