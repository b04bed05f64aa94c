/*
 * Puts a model on a rectangle of floor and checks where its corners end up, for each way it can be
 * told to look. The placed mesh is compared corner by corner with the unplaced one, so put() must
 * keep their number and order. A name without a model must leave the batch as it was.
 */
#include <gtest/gtest.h>

#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_gang_kit.h"

TEST(retro_gang_kit, fits_a_model_to_its_floor_and_turns_its_front) {
    const Rect ground{10, 20, 4, 2};
    const Point middle = ground.center();
    struct Case {
        const char* what;
        std::optional<Point> toward;
        // Where the model's right and its front end up.
        Point right, front;
    };
    // The middle is (12, 21). The larger distance picks the side: 9 east beats 8 north. A tie, 5
    // and 5, looks south as if nothing were given. Right and front swap the lengths 4 and 2 when
    // the model turns, so it still fills the floor.
    const Case cases[] = {
        {"nowhere", {}, {4, 0}, {0, 2}},
        {"east", middle + Point{9, -8}, {0, -2}, {4, 0}},
        {"west", middle + Point{-9, 0}, {0, 2}, {-4, 0}},
        {"north", middle + Point{3, -8}, {-4, 0}, {0, -2}},
        {"a diagonal", middle + Point{5, 5}, {4, 0}, {0, 2}},
    };
    const Mesh desk = RetroAssets::model("lab_desk");
    ASSERT_FALSE(desk.empty());
    const Finish skin({.tint = {0.5f, 0.4f, 0.3f}});
    for (const Case& c : cases) {
        RetroMeshBatch batch;
        ASSERT_TRUE(retro_gang_kit::put(batch, "lab_desk", ground,
                                        {.toward = c.toward, .stretch = 2, .bottom = 3, .skin = skin}));
        const Mesh placed = batch.commit();
        ASSERT_EQ(placed.triangles(), desk.triangles());
        EXPECT_EQ(placed.parts()[0].finish, skin);
        for (size_t i = 0; i < 30; i++) {
            const Point3 own = desk.parts()[0].triangles[i].place(), at = placed.parts()[0].triangles[i].place();
            // Height is stretched apart from the floor: a corner at 0.5 ends up at 3 + 2 * 0.5 =
            // 4.
            const Point3 expected = raised(middle + c.right * own.x + c.front * own.z, 3 + 2 * own.y);
            EXPECT_LT(at.distance(expected), 1e-4) << c.what << ", corner " << i;
        }
    }
    RetroMeshBatch batch;
    EXPECT_FALSE(retro_gang_kit::put(batch, "hq_samovar", ground));
    EXPECT_TRUE(batch.commit().empty());
}
