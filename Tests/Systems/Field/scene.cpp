// What the field shows between two words of the server.
#include <gtest/gtest.h>

#include "Data/Models/points.h"
#include "Platform/Core/clock.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/ambient_camps.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/ordnance_view.h"
#include "Systems/Field/remote_motion.h"
#include "Systems/Field/visibility.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

class scene : public testing::Test {
protected:
    scene() : tree(make<WindowSurface>(Window::unseen({1280, 720}))) {
        Clock::hold();
        field = tree.root().add<::canvas>();
        field->fill_parent();
        field->point = {1664, 1472};
        pass(0.02);
    }

    void pass(double seconds) {
        for (double passed = 0; passed < seconds - 1e-9; passed += 0.02) {
            Clock::move(0.02);
            tree.frame();
        }
    }
    void show(const char* bodies) {
        field->population = read_json(bodies);
        field->prepare_enemy();
    }

    const UserFolder folder;
    Tree tree;
    ::canvas* field;
};

}

TEST_F(scene, enemies_walk_to_where_the_server_told_and_vanish_with_their_bodies) {
    show(R"([{"enemy_id": "wild_dog_101", "point": [1000, 1000], "health": 30, "mode": "patrol"},
             {"enemy_id": "nobody_knows_it", "point": [1, 1], "health": 30},
             {"enemy_id": "rat_swarm_102", "point": [900, 900], "health": 9, "dormant": true}])");
    ASSERT_EQ(field->enemy_rows.size(), 1u);
    const EnemyRow& dog = field->enemy_rows.begin()->second;
    EXPECT_TRUE(dog.visible);
    pass(0.2);
    show(R"([{"enemy_id": "wild_dog_101", "point": [1060, 1000], "health": 30, "mode": "chase"}])");
    EXPECT_EQ(dog.point, (Point{1000, 1000}));
    pass(0.1);
    EXPECT_NEAR(dog.point.x, 1030, 1);
    pass(0.12);
    EXPECT_EQ(dog.point, (Point{1060, 1000}));
    // Too far to be walked.
    show(R"([{"enemy_id": "wild_dog_101", "point": [1060, 1500], "health": 30, "mode": "chase"}])");
    EXPECT_EQ(dog.point, (Point{1060, 1500}));

    field->world_time = 1000;
    const char* dead = R"([{"enemy_id": "wild_dog_101", "point": [1060, 1500], "health": 0, "dead_at": 900}])";
    show(dead);
    EXPECT_EQ(field->enemy_rows.size(), 1u);
    EXPECT_FALSE(field->enemy_rows.begin()->second.visible);
    field->world_time = 1021;
    show(dead);
    EXPECT_TRUE(field->enemy_rows.empty());
}

TEST_F(scene, walls_and_darkness_hide_what_no_lamp_reaches) {
    visibility& eyes = *field->night_overlay;
    field->room = "underground_cellar";
    field->prepare_room();
    field->point = {300, 300};
    field->remote_players = {};
    pass(0.1);
    const Point there = field->point + Point{90, 0};
    EXPECT_FALSE(eyes.can_see(there));
    // Somebody lights it with his lamp, from the far end of the room.
    RemotePlayer friendly;
    friendly.model = RemotePlayer::new_model();
    friendly.point = {150, 320};
    friendly.vision = read_json(R"({"flashlight": {"range_m": 17, "cone_degrees": 50}})");
    field->remote_players = {friendly};
    pass(0.1);
    ASSERT_EQ(eyes.active_lights.size(), 1u);
    EXPECT_TRUE(eyes.can_see(there));
    EXPECT_FALSE(eyes.can_see({150, 350}));
    EXPECT_FALSE(eyes.can_see(field->point + Point{3000, 0}));
}

TEST_F(scene, grenades_go_off_once_whoever_tells_of_them) {
    field->world_time = 100;
    const Value thrown = read_json(R"([{"id": "a", "weapon_id": "rgd", "map_id": "razdolye", "room": "yard",
        "point": [1700, 1472], "radius": 100, "started": 97, "land_at": 99, "detonate_at": 100.5}])");
    field->projectiles = thrown;
    RemotePlayer thrower;
    thrower.projectiles = thrown;
    field->remote_players = {thrower};
    int blasts = 0;
    double strength = 0;
    field->damage_fx->scorched.connect(field, [&] { blasts++; });
    field->blast_near.connect(field, [&](double how) { strength = how; });
    pass(0.4);
    EXPECT_EQ(blasts, 0);
    pass(2);
    EXPECT_EQ(blasts, 1);
    EXPECT_NEAR(strength, 1 - 36.0 / 250, 0.01);
    EXPECT_GT(field->damage_fx->ordnance->explosions[0].radius, 0);
    // One that only its thrower tells of.
    field->remote_players[0].projectiles = read_json(R"([{"id": "b", "weapon_id": "rgd", "map_id": "razdolye",
        "room": "yard", "point": [1700, 1472], "radius": 100, "started": 99, "land_at": 101, "detonate_at": 103}])");
    pass(2);
    EXPECT_EQ(blasts, 2);
}

TEST_F(scene, shots_of_others_end_where_the_server_says_or_at_the_wall) {
    Point stopped;
    field->damage_fx->shot_stopped.connect(field, [&](Point, Point end, double, bool) { stopped = end; });
    const Value rifle = read_json(R"({"item_id": "sks", "family": "longgun", "range": 900})");
    field->damage_fx->remote_shot({1664, 1300}, 0, rifle, 1);
    field->damage_fx->remote_shot({1664, 1300}, 0, rifle, 2,
                                  read_json(R"({"id": 2, "origin": [1670, 1300], "end": [1800, 1300], "angle": 0})"));
    ASSERT_EQ(field->damage_fx->remote_shots.size(), 2u);
    EXPECT_LE(field->damage_fx->remote_shots[0].end.x, 1664 + 960);
    EXPECT_EQ(stopped, (Point{1800, 1300}));
    field->damage_fx->remote_shot({1664, 1300}, 0, read_json(R"({"family": "grenade"})"), 3);
    EXPECT_EQ(field->damage_fx->remote_shots.size(), 2u);
    pass(0.3);
    EXPECT_TRUE(field->damage_fx->remote_shots.empty());
}

TEST_F(scene, others_glide_and_never_go_back) {
    const auto told = [](int64_t seq, double at, double x) {
        return Value::record({{"seq", seq}, {"sample_at", at}, {"point", Value::list({x, 0})}});
    };
    remote_motion motion;
    ASSERT_TRUE(motion.receive(told(5, 10, 100)));
    EXPECT_EQ(motion.point().x, 100);
    Clock::move(1);
    ASSERT_TRUE(motion.receive(told(6, 11, 200)));
    EXPECT_NEAR(motion.advance(0.5).x, 150, 1e-6);
    EXPECT_FALSE(motion.receive(told(5, 12, 0)));
    EXPECT_FALSE(motion.receive(told(7, 10.5, 0)));
    EXPECT_NEAR(motion.advance(3).x, 200, 1e-6);
}
