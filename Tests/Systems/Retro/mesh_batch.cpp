/*
 * Builds small meshes through RetroMeshBatch and checks the corners that come out: the side a face
 * looks to, the picture's place on it and the finish it gets. Faces are added to a batch one by
 * one and commit() gives the mesh, with one part for each finish in these cases. Most checks read
 * the corners themselves, three to a triangle.
 */
#include <gtest/gtest.h>

#include "Systems/Retro/Place/retro_mesh_batch.h"

namespace {

const Finish WOOD({.tint = {0.5f, 0.4f, 0.3f}}), SLATE({.tint = {0.3f, 0.3f, 0.3f}});

// Needs a mesh with at least one part; at() throws on an empty one.
const std::vector<Vertex3>& corners(const Mesh& mesh) {
    return mesh.parts().at(0).triangles;
}

}

TEST(retro_mesh_batch, every_face_looks_where_its_normal_does) {
    struct Case {
        const char* what;
        std::function<void(RetroMeshBatch&)> build;
        Point3 normal;
        size_t triangles = 2;
    };
    // Walls and panels look to the right of the way from their first point to the second: going
    // east they face south, going south they face west. Faces without any area, such as a wall of
    // no length or three points in a line, must add nothing.
    const Case cases[] = {
        {"a wall seen from the south",
         [](auto& b) {
             b.wall(WOOD, {0, 0}, {4, 0}, 0, 2, {1, 1});
         },
         {0, 0, 1}},
        {"a panel seen from the west",
         [](auto& b) {
             b.panel(WOOD, {0, 0}, {0, 4}, 0, 2);
         },
         {-1, 0, 0}},
        {"a free face",
         [](auto& b) {
             b.quad3(WOOD, {{{0, 2, 0}, {1, 2, 0}, {1, 0, 0}, {0, 0, 0}}}, {1, 1});
         },
         {0, 0, 1}},
        {"a gable",
         [](auto& b) {
             b.gable(WOOD, {0, 2, 0}, {4, 2, 0}, {2, 4, 0}, {1, 1});
         },
         {0, 0, 1},
         1},
        {"a floor",
         [](auto& b) {
             b.flat(WOOD, {0, 0, 2, 2}, 0, 1);
         },
         {0, 1, 0}},
        {"a ceiling",
         [](auto& b) {
             b.flat(WOOD, {0, 0, 2, 2}, 3, 1, false);
         },
         {0, -1, 0}},
        {"a yard",
         [](auto& b) {
             b.polygon(WOOD, {{0, 0}, {4, 0}, {4, 4}}, 0, 1);
         },
         {0, 1, 0},
         1},
        {"a wall without length",
         [](auto& b) {
             b.wall(WOOD, {1, 1}, {1, 1}, 0, 2, {1, 1});
         },
         {},
         0},
        {"a line instead of a yard",
         [](auto& b) {
             b.polygon(WOOD, {{0, 0}, {4, 0}, {8, 0}}, 0, 1);
         },
         {},
         0},
    };
    for (const Case& c : cases) {
        RetroMeshBatch batch;
        c.build(batch);
        const Mesh mesh = batch.commit();
        EXPECT_EQ(mesh.triangles(), c.triangles) << c.what;
        for (size_t i = 0; i < mesh.triangles() * 3; i += 3) {
            const Vertex3* t = &corners(mesh)[i];
            // Corners run clockwise as seen from the front, so the third edge crossed with the
            // second gives the front. Swapping the two would turn each expected normal round.
            const Point3 front = (t[2].place() - t[0].place()).cross(t[1].place() - t[0].place()).direction();
            EXPECT_LT(front.distance(c.normal), 1e-6) << c.what;
            EXPECT_LT(t[0].normal().distance(c.normal), 1e-6) << c.what;
        }
    }
}

TEST(retro_mesh_batch, a_box_looks_outward_and_tiles_from_its_foot) {
    RetroMeshBatch batch;
    // All sides get wood with pictures 2 m by 2 m, then the top is replaced, which makes the
    // second part.
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(WOOD, {2, 2});
    sides.top = {SLATE, {1, 1}};
    batch.box({10, 20, 4, 2}, 0, 3, sides);
    const Mesh box = batch.commit("shed");
    ASSERT_EQ(box.parts().size(), 2u);
    // Five sides of two triangles each.
    EXPECT_EQ(box.triangles(), 10u);
    for (const Mesh::Part& part : box.parts())
        for (const Vertex3& corner : part.triangles)
            EXPECT_GT((corner.place() - Point3{12, 1.5, 21}).dot(corner.normal()), 0);
    // The upper left corner of the southern wall: 3 m up, with pictures 2 m tall.
    EXPECT_EQ(corners(box)[0].spot(), (Point{0, -0.5}));
    // The lower right corner: 4 m make two pictures across, and the foot is at 1. The upper edge
    // follows as 1 - 3 / 2 = -0.5.
    EXPECT_EQ(corners(box)[2].spot(), (Point{2, 1}));
}

TEST(retro_mesh_batch, a_burned_house_loses_its_roof) {
    RetroMeshBatch batch;
    const Finish soot({.tint = {0.1f, 0.1f, 0.1f}});
    // An empty finish means that the face is left out; any other takes the place of the one asked
    // for.
    batch.charred = [&](const Finish& finish) { return finish == SLATE ? Finish() : soot; };
    batch.flat(SLATE, {0, 0, 4, 4}, 3, 1);
    batch.wall(WOOD, {0, 0}, {4, 0}, 0, 3, {1, 1});
    // The finish is swapped when a face is added, not at commit(): the first wall stays sooty and
    // this second one, the same in all else, stays wood.
    batch.charred = nullptr;
    batch.wall(WOOD, {0, 0}, {4, 0}, 0, 3, {1, 1});
    const Mesh mesh = batch.commit();
    ASSERT_EQ(mesh.parts().size(), 2u);
    EXPECT_EQ(mesh.parts()[0].finish, soot);
    EXPECT_EQ(mesh.parts()[1].finish, WOOD);
}
