// A character who walks, on good lines and bad ones: afterwards both sides agree to the last digit.
#include "Data/Models/geometry.h"
#include "Platform/Core/json.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/pad.h"
#include "Systems/Retro/View/retro_field.h"
#include "Tests/Systems/Field/played_field.h"
#include "Tests/read_json.h"

namespace {

class walking : public PlayedField {
protected:
    // The second number over the field is yellow, or red.
    bool seems_exhausted() {
        const Rect vitals = see("SurvivalHUD")->window_area();
        const Image seen = root().image();
        const double scale = seen.width() / root().size().x;
        int red = 0, yellow = 0;
        for (double y = vitals.y; y < vitals.bottom(); y++)
            for (double x = vitals.x + vitals.width * 0.32; x < vitals.x + vitals.width * 0.48; x++) {
                const Pixel pixel = seen.at(static_cast<int>(x * scale), static_cast<int>(y * scale));
                (pixel.r > pixel.g + 60 ? red : yellow) += pixel.r > 150;
            }
        return red >= yellow;
    }
};

class thumbs : public PlayedField {
protected:
    thumbs() : PlayedField(false) {}
};

}

TEST_F(walking, goes_where_the_keys_say_and_is_confirmed) {
    begin("Ходок");
    EXPECT_FALSE(seems_exhausted());
    const Point start = page->canvas->point;
    EXPECT_EQ(start, geometry::position(auth->profile()));
    page->retro->yaw = 0;
    hold('W');
    play_on(1);
    // In full health that does nothing, and doesn't stop him.
    tap("medicine");
    play_on(1);
    EXPECT_TRUE(page->canvas->walking);
    hold('W', false);
    hold('D');
    play_on(0.5);
    hold('D', false);
    ASSERT_TRUE(settled());
    const Point way = page->canvas->point - start;
    EXPECT_LT(way.y, -200);
    EXPECT_GT(way.x, 30);
    EXPECT_FALSE(page->canvas->walking);
}

TEST_F(thumbs, walk_on_after_a_tap_that_was_shorter_than_a_frame) {
    begin("Торопыга");
    const Point left{page->size().x * 0.15, page->size().y * 0.5};
    for (const Event::Kind kind : {Event::Kind::press, Event::Kind::release})
        WindowSurface::current()->hand_out({.kind = kind, .finger = 70, .place = left});
    play_on(0.2);
    EXPECT_FALSE(page->stick->held);
    const Point start = page->canvas->point;
    go({0, -1}, 1);
    EXPECT_GT(page->canvas->point.distance(start), 50);
}

TEST_F(walking, loses_and_doubles_no_step_on_a_bad_line) {
    begin("Упрямец");
    // No post stands there that he could slide along: the way that he sees himself go must be the way that is counted.
    game.server->arrange(read_json(R"({"player": "Упрямец", "set": [[["travel", "cordon", "point"], [1930, 2250]]]})"));
    ASSERT_TRUE(play_until([this] { return page->canvas->point == Point{1930, 2250}; }));
    // Lost on the way there, lost on the way back, sent twice, late, refused, answered by nobody.
    troubles(read_json(R"([
        {"on": "cordon_move", "do": "drop", "after": 2, "times": 2},
        {"on": "cordon_move", "do": "lose", "after": 3, "times": 2},
        {"on": "cordon_move", "do": "repeat", "after": 3, "times": 4},
        {"on": "cordon_move", "do": "delay", "seconds": 0.7, "after": 2, "times": 5},
        {"on": "cordon_move", "do": "refuse", "status": 429, "error": "slow_down", "after": 1, "times": 3},
        {"on": "cordon_sync", "do": "drop", "after": 1, "times": 2},
        {"on": "cordon_move", "do": "refuse", "status": 503, "after": 1, "times": 2}])"));
    Point expected = page->canvas->point;
    double walked = 0;
    page->retro->yaw = 0;
    for (int turn = 0; turn < 30; turn++) {
        const int key = "ADSW"[turn % 4];
        const Point way = key == 'A' ? Point{-1, 0} : key == 'D' ? Point{1, 0} : Point{0, key == 'W' ? -1.0 : 1.0};
        const double before = page->canvas->gait_distance;
        hold(key);
        play_on(1);
        hold(key, false);
        walked += page->canvas->gait_distance - before;
        expected += way * (page->canvas->gait_distance - before);
    }
    ASSERT_TRUE(settled());
    EXPECT_GT(walked, 1500);
    EXPECT_NEAR(page->canvas->point.distance(expected), 0, 1);
}

// One press, one shot: whatever the line does, none is fired twice, and both sides count the same cartridges.
TEST_F(walking, fires_each_shot_once_on_a_bad_line) {
    begin("Стрелок");
    arrange({}, Value::record({{"ammo_pistol", 60}}));
    tap("secondary_weapon");
    ASSERT_TRUE(play_until([&] { return page->canvas->weapon["family"].view() == "starter"; }));
    play_on(2.5);
    tap("reload");
    ASSERT_TRUE(play_until([&] { return page->canvas->weapon["rounds"].whole() == 6; }));
    const int64_t owned = page->canvas->weapon["ammo"].whole();
    tap("fire_mode");
    int pressed = 0;
    const auto shoot = [&](double held = 0.05) {
        const double seen = page->canvas->shot_age;
        fire(true);
        if (held > 0)
            play_on(held);
        fire(false);
        play_on(0.15);
        pressed += page->canvas->shot_age < std::min(seen, 0.3);
        play_on(0.5);
        if (page->canvas->weapon["rounds"].whole() == 0)
            tap("reload");
    };
    // Shorter than a command is under way, or even than a frame: still shot.
    for (const double held : {0.05, 0.0, 0.05, 0.0, 0.05})
        shoot(held);
    ASSERT_TRUE(settled());
    EXPECT_EQ(pressed, 5);
    EXPECT_EQ(field()["shot_id"].whole(), pressed);

    troubles(read_json(R"([
        {"on": "cordon_fire", "do": "repeat", "after": 1, "times": 6},
        {"on": "cordon_fire", "do": "refuse", "status": 429, "error": "slow_down", "after": 1, "times": 3},
        {"on": "cordon_fire", "do": "delay", "seconds": 0.4, "after": 1, "times": 4},
        {"on": "cordon_fire", "do": "lose", "after": 2, "times": 2},
        {"on": "cordon_fire", "do": "drop", "after": 2, "times": 2}])"));
    for (int i = 0; i < 40; i++)
        shoot();
    troubles(Value::list());
    play_on(3);
    ASSERT_TRUE(settled());
    const int64_t fired = field()["shot_id"].whole();
    EXPECT_LE(fired, pressed);
    EXPECT_GE(fired, pressed - 4);
    EXPECT_EQ(page->canvas->weapon["ammo"].whole(), owned - fired);
}

// What was pressed while the line was silent, or behind the loading card, isn't wanted any more.
TEST_F(walking, carries_out_no_key_that_comes_too_late) {
    begin("Торопыга");
    ASSERT_EQ(field()["weapon_slot"].text(), "secondary_weapon");
    troubles(read_json(R"([{"on": "cordon_move", "do": "delay", "seconds": 5, "times": 1}])"));
    hold('W');
    play_on(0.5);
    tap("melee");
    hold('W', false);
    play_on(6);
    ASSERT_TRUE(settled());
    EXPECT_EQ(field()["weapon_slot"].text(), "secondary_weapon");

    ASSERT_TRUE(walk_to({960, 1164}));
    tap("interact");
    ASSERT_TRUE(play_until([&] { return page->loading(); }));
    play_on(0.1);
    tap("interact");
    fire(true);
    fire(false);
    ASSERT_TRUE(play_until([&] { return !page->loading(); }));
    play_on(1);
    EXPECT_EQ(page->canvas->room, "shop");
    EXPECT_EQ(field()["shot_id"].whole(), 0);
    EXPECT_FALSE(page->find<Control>("FieldNote")->visible());
}

// Calling off the way home waits for the step that is under way, and isn't lost behind it.
TEST_F(walking, stays_when_he_thinks_better_of_going_home) {
    begin("Домосед");
    arrange({{Value::list({"shelter", "depart_at"}), page->canvas->world_time + 10}});
    troubles(read_json(R"([{"on": "cordon_move", "do": "delay", "seconds": 0.3}])"));
    in_real_time = true;
    hold('D');
    ASSERT_TRUE(play_until([&] { return auth->busy(); }));
    picture("homeward");
    EXPECT_TRUE(page->cancel_action());
    play_on(0.5);
    EXPECT_FALSE(auth->profile()["shelter"].has("depart_at"));
}

// A bicycle needs no fuel; and from its saddle one leaves, but draws no water.
TEST_F(walking, rides_a_bicycle_out_of_the_village) {
    begin("Почтальон");
    arrange({{Value::list({"level"}), 3}}, Value::record({{"vehicle_pchelka", 1}}));
    const auto stand = [this](const char* place) {
        arrange({{Value::list({"travel", "cordon", "point"}), read_json(place)}});
    };
    const auto offers = [this](std::string_view what) {
        return play_until([&] { return page->interact->enabled() && page->interact->text() == what; });
    };
    stand("[1728, 1220]");
    wear("vehicle_pchelka", "transport");
    ASSERT_TRUE(offers("Колодец на площади"));
    tap("ride");
    ASSERT_TRUE(play_until([&] { return field()["riding"].boolean(); }));
    play_on(0.2);
    EXPECT_FALSE(page->interact->enabled());
    stand("[230, 1376]");
    EXPECT_TRUE(offers("Дорога на Горелые Озерки"));
}
