/*
 * These tests check the rooms of built places from three sides: light, furniture and the people
 * who stand there. For light, a plain box room is put together from quads, lit by one window and
 * one lamp, and the baked corner colours are read back near chosen points. For furniture, labels
 * and definition words go through the functions that choose a kind and build a mesh, and the
 * finished mesh is measured. For people, real maps are built and the stand of each npc is compared
 * with its counter.
 */
#include <set>

#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_settlement.h"
#include "Systems/Retro/Rooms/retro_furniture.h"
#include "Systems/Retro/Rooms/retro_room_rays.h"
#include "Tests/Systems/Retro/built_place.h"
#include "Tools/Definitions/known_ids.h"

namespace {

using namespace retro_room_rays;

// Corners go round the face in the order that makes (c2 - c0) x (c1 - c0) point to the lit side.
// For the floor that is (8, 0, 6) x (8, 0, 0) = (0, 48, 0), so it looks up; the reverse order
// would turn it down, and Floor::at would find no corners. The quad is cut along the diagonal from
// corner 0 to corner 2.
void add_face(Triangles& to, const std::array<Point3, 4>& corners) {
    const Point3 normal = (corners[2] - corners[0]).cross(corners[1] - corners[0]).direction();
    for (const size_t i : {0u, 1u, 2u, 0u, 2u, 3u})
        to.push_back(Vertex3(corners[i], normal, {}));
}

// What lies on a floor of 8 x 6 m: the mean of each kind of light in the corners near a point.
struct Floor {
    Lit lit;

    // Only upward corners (ny above 0.9) within 0.7 m of the spot count, so walls and ceiling
    // don't mix in. With no such corner the answer is -1, which no real light can give.
    double at(Point spot, int kind) const {
        double sum = 0, count = 0;
        for (const Vertex3& corner : lit.parts[0])
            if (corner.ny > 0.9 && corner.place().ground().distance(spot) < 0.7) {
                // Each kind of light has its own byte of the colour, kind 0 in the lowest. The
                // byte holds a square root, so it is squared before it is scaled by MOST: a byte
                // of 128 gives about 0.25 of MOST, not half.
                const double root = (corner.colour >> 8 * kind & 255) / 255.0;
                sum += root * root * MOST;
                count++;
            }
        return count > 0 ? sum / count : -1;
    }
};

// With a window in the west wall, a lamp in the middle, and a wardrobe where it is asked for.
Floor floor_with(bool wardrobe) {
    constexpr double W = 8, H = 3, D = 6;
    Triangles room;
    add_face(room, {{{0, 0, 0}, {W, 0, 0}, {W, 0, D}, {0, 0, D}}});
    add_face(room, {{{0, H, D}, {W, H, D}, {W, H, 0}, {0, H, 0}}});
    add_face(room, {{{0, H, 0}, {W, H, 0}, {W, 0, 0}, {0, 0, 0}}});
    add_face(room, {{{W, H, D}, {0, H, D}, {0, 0, D}, {W, 0, D}}});
    add_face(room, {{{0, H, D}, {0, H, 0}, {0, 0, 0}, {0, 0, D}}});
    add_face(room, {{{W, H, 0}, {W, H, D}, {W, 0, D}, {W, 0, 0}}});
    // The wardrobe is just two upright faces, 2.4 m high, at x = 1.6 and x = 2, between the window
    // and the near point of the test. The straight line from the window's middle at 1.6 m to the
    // floor at x = 2.8 passes x = 1.6 at a height of about 0.69 m, so it is cut off.
    if (wardrobe) {
        add_face(room, {{{2, 2.4, 1.5}, {2, 2.4, 4.5}, {2, 0, 4.5}, {2, 0, 1.5}}});
        add_face(room, {{{1.6, 2.4, 4.5}, {1.6, 2.4, 1.5}, {1.6, 0, 1.5}, {1.6, 0, 4.5}}});
    }
    const Sources sources{
        .windows = {{.middle = {0, 1.6, 3}, .along = {0, 0, -1}, .into = {1, 0, 0}, .half = 0.6, .tall = 0.55}},
        .lamps = {{{4, 2.4, 3}, 1, true}}};
    // The whole room goes in as a single part, which is why Floor::at reads parts[0] alone.
    return {light({room}, sources)};
}

}

TEST(retro_rooms, light_fades_and_throws_shadows) {
    // These are the byte numbers that Floor::at takes as its kind.
    constexpr int WINDOWS = 0, LAMPS = 1;
    const Floor open = floor_with(false), covered = floor_with(true);
    const Point near{2.8, 3}, far{7, 3};
    EXPECT_GT(open.at(near, WINDOWS), 2 * open.at(far, WINDOWS));
    // This also shows that corners were found at the far point: a -1 there would let the
    // comparison above pass by itself.
    EXPECT_GT(open.at(far, WINDOWS), 0);
    EXPECT_LT(covered.at(near, WINDOWS), open.at(near, WINDOWS) / 2);
    // The lamp hangs right above (4, 3), while (0.5, 0.5) is about 4.3 m away from it along the
    // floor.
    EXPECT_GT(open.at({4, 3}, LAMPS), 2 * open.at({0.5, 0.5}, LAMPS));
    EXPECT_GT(open.lit.air.at(near).windows, open.lit.air.at(far).windows);
}

TEST(retro_rooms, names_tell_the_furniture) {
    struct Label {
        const char *label, *style;
        int variation;
        const char* kind;
    };
    // A label decides where there is one; with an empty label, style and variation choose, and a
    // variation of -1 must still give a kind.
    for (const auto& [label, style, variation, kind] : {Label{"шкаф и стол", "office", 0, "cabinet"},
                                                        {"барабан", "home", 0, "machine"},
                                                        {"oven", "shop", 0, "oven"},
                                                        {"", "office", 3, "table"},
                                                        {"", "clinic", 1, "cabinet"},
                                                        {"", "barracks", -1, "cabinet"}})
        EXPECT_EQ(retro_furniture::kind(label, style, variation), kind) << label;
}

// What the check of the definitions lets pass, somebody must build; else a room gets a crate, and nobody knows why.
TEST(retro_rooms, every_word_of_the_definitions_is_built) {
    // These words are allowed to give another kind than themselves; any other furniture word must
    // come back from kind() unchanged.
    const std::set<std::string> of_the_room = {"wall", "partition", "rubble", "truck", "plane", "stools", "dining",
                                               // Of a gang's hall.
                                               "stand", "cards", "jukebox"};
    for (const std::string& word : known_ids::all("furniture"))
        EXPECT_TRUE(of_the_room.contains(word) || retro_furniture::kind(word, "home", 0) == word) << word;
    for (const std::string& word : known_ids::all("counter_things")) {
        // A fresh batch for each word, so that an empty mesh points at the very word that built
        // nothing.
        RetroMeshBatch batch;
        retro_furniture::set_out(batch, word, {}, 1);
        EXPECT_FALSE(batch.commit().empty()) << word;
    }
    for (const std::string& word : known_ids::all("piece_builder"))
        EXPECT_TRUE(RetroSettlement::builds(word)) << word;
}

TEST(retro_rooms, as_many_pieces_stand_as_fit) {
    struct Case {
        const char* kind;
        Size room;
        const char *style, *front;
        int count;
        double height;
    };
    // The count follows from the ground and the kind: 3.23 m takes three crates in a row, while a
    // barracks bed on 1.2 x 2.1 m stands alone.
    for (const Case& c : {Case{"bed", {4, 2.5}, "home", "", 2, 1.12},
                          {"bed", {1.2, 2.1}, "barracks", "", 1, 1.94},
                          {"crate", {3.23, 0.7}, "home", "", 3, 0.9},
                          {"cabinet", {0.7, 3}, "office", "east", 2, 2.19},
                          {"shelves", {2.2, 0.76}, "shop", "", 1, 2.22},
                          {"stove", {1.5, 1}, "home", "", 1, 2.55}}) {
        RetroMeshBatch batch;
        const Rect ground{{1, 1}, c.room};
        const retro_furniture::Piece piece = retro_furniture::build(batch, ground, c.kind, c.style, 2.6, c.front);
        EXPECT_EQ(piece.count, c.count) << c.kind;
        EXPECT_DOUBLE_EQ(piece.height, c.height) << c.kind;
        // The mesh is measured as well as the returned numbers: seen from above, it may stick out
        // of its ground by no more than 0.05.
        const Box3 box = batch.commit().box();
        EXPECT_TRUE(ground.grown(0.05).holds(Rect(box.least.ground(), box.most.ground() - box.least.ground())))
            << c.kind;
    }
}

TEST(retro_rooms, keepers_stand_behind_their_counters) {
    struct Case {
        const char *map, *room;
        Point facing;
    };
    for (const auto& [map, room, facing] :
         {Case{"razdolye", "shop", {0, 1}}, {"razdolye", "archive", {1, 0}}, {"yurga", "fuel_station", {-1, 0}}}) {
        const BuiltPlace place(geometry::scenes(), map, room);
        for (const Value& object : place->room["objects"].items()) {
            if (object["kind"].view() != "npc")
                continue;
            // Each npc of the room is held to the same facing, and its place must lie within the
            // "cover" of its own object.
            const RetroPopulation::Stand stand = place->population->stand_of(object);
            EXPECT_TRUE(place->rect(object["cover"]).holds(stand.place.ground())) << room;
            EXPECT_EQ(stand.facing, facing) << room;
        }
    }
}
