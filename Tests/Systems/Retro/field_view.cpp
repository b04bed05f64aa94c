// The field through one's own eyes: from place to place, what shots leave, what is aimed at, what cards say.

#include "Data/Models/points.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/Figures/pvp_fx.h"
#include "Systems/Retro/Hands/retro_aim.h"
#include "Systems/Retro/Hands/retro_weapon_art.h"
#include "Systems/Retro/Hands/retro_weapon_poses.h"
#include "Systems/Retro/View/retro_air.h"
#include "Systems/Retro/View/retro_barks.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Retro/View/retro_marks.h"
#include "Systems/Retro/View/retro_status.h"
#include "Systems/Retro/Windows/loading_card.h"
#include "Systems/Retro/Windows/loading_pieces.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"
#include "Tests/Systems/Retro/built_place.h"
#include "Tests/patience.h"

namespace {

class FieldView : public testing::Test {
protected:
    FieldView() {
        Clock::hold();
        screen->fill_parent();
        state = screen->add<::canvas>();
        state->point = {1664, 1472};
        state->weapon = read_json(R"({"item_id": "sks", "family": "automatic"})");
        auto made = make<RetroField>();
        made->canvas = state;
        view = screen->add(std::move(made));
        arrive();
    }

    void pass(double seconds) {
        for (; seconds > 0; seconds -= 1.0 / 30) {
            Clock::move(1.0 / 30);
            tree.frame();
        }
    }
    // Pictures are read beside the frames, and that takes real time.
    void arrive() {
        pass(0.05);
        for (const Patience patience(60); view->loading() && !patience.over(); Patience::rest(0.002))
            pass(0.03);
    }
    void go(std::string map, std::string room) {
        state->map_id = std::move(map);
        state->room = std::move(room);
        state->prepare_room();
        state->prepare_enemy();
    }

    Tree tree{make<WindowSurface>(Window::unseen({480, 270}))};
    Control* screen = tree.root().add<Control>();
    ::canvas* state = nullptr;
    RetroField* view = nullptr;
};

}

TEST_F(FieldView, goes_through_doors_and_rests_where_nothing_can_be_seen) {
    ASSERT_TRUE(view->active());
    const Value dog = read_json(
        R"([{"enemy_id": "wild_dog_101", "health": 20, "max_health": 20, "point": [1700, 1400], "mode": "chase"}])");
    for (int round = 0; round < 2; round++) {
        state->population = dog;
        go("razdolye", "shop");
        EXPECT_TRUE(view->loading());
        arrive();
        EXPECT_TRUE(view->active());
        go("razdolye", "yard");
        // Another change comes while it still builds.
        pass(0.1);
        go("razdolye", "hospital");
        arrive();
        EXPECT_TRUE(view->active());
        EXPECT_NE(view->enemy_actor("wild_dog_101"), nullptr);
    }
    go("razdolye", "nowhere");
    arrive();
    EXPECT_FALSE(view->active());
    EXPECT_FALSE(view->loading());
    // Whoever logs out doesn't wait for it.
    go("razdolye", "shop");
    pass(0.06);
    screen->free_later();
    pass(0.5);
    EXPECT_TRUE(tree.root().children().empty());
}

TEST_F(FieldView, shots_end_where_one_looks) {
    view->pitch = 0;
    pass(0.1);
    const Point far = state->point + view->forward2d() * 600;
    EXPECT_NEAR(view->aim_point(far).y, RetroField::EYE, 0.1);
    // Looking down, the ground is nearer than the target.
    view->pitch = -0.6;
    pass(0.1);
    const Point3 ground = view->aim_point(far);
    EXPECT_DOUBLE_EQ(ground.y, 0.02);
    EXPECT_NEAR(ground.ground().distance(state->point * 0.03125), RetroField::EYE / std::tan(0.6), 0.2);
}

TEST_F(FieldView, looks_with_fingers_on_the_right_and_walks_with_those_on_the_left) {
    std::vector<int> moving;
    view->move_touch.connect(view, [&](int finger, Point) { moving.push_back(finger); });
    auto* window = WindowSurface::current();
    const Size size = view->size();
    const auto hand = [&](Event::Kind kind, int finger, double x, Point way = {}) {
        window->hand_out({.kind = kind, .finger = finger, .place = {x * size.x, size.y / 2}, .way = way});
    };
    const double before = view->yaw;
    hand(Event::Kind::press, 1, 0.41);
    hand(Event::Kind::press, 2, 0.3);
    hand(Event::Kind::press, 3, 0.43);
    hand(Event::Kind::move, 3, 0.5, {50, 0});
    pass(0.05);
    EXPECT_EQ(moving, (std::vector{1, 2}));
    EXPECT_NEAR(view->yaw, before - 50 * 0.0042, 0.02);
    hand(Event::Kind::release, 1, 0.41);
    ASSERT_TRUE(view->waiting_move_finger());
    EXPECT_EQ(view->waiting_move_finger()->finger, 2);
}

TEST(marks, stay_where_something_was_hit) {
    BuiltPlace place(R"({"size": [3200, 2400], "bounds": [160, 160, 2880, 2080], "spawn": [1600, 1300]})");
    place->solids.add_box({50, 36, 1, 8}, 0, 2, "brick");
    place->solids.add_box({46, 36, 0.5, 8}, 0, 2, "hull");
    auto* marks = place.place->add<retro_marks>(*place.place);
    place.tree.frame();
    // From the left, in field units: the brick wall begins at 1600.
    struct Case {
        const char* what;
        Point end;
        double height, reach;
        bool leaves;
    };
    const Case cases[] = {{"into a wall, through what only blocks the way", {1600, 1280}, 1.1, 900, true},
                          {"its whole range", {1500, 1280}, 1.1, 500, false},
                          {"its whole range, into the ground", {1500, 1280}, 0.2, 500, true},
                          {"over the wall", {1600, 1280}, 5, 900, true},
                          {"into the air", {1300, 1280}, 1.1, 900, false}};
    for (const Case& c : cases)
        EXPECT_EQ(marks->shot({1000, 1280}, c.end, c.height, c.reach), c.leaves) << c.what;
    EXPECT_TRUE(marks->enemy_shot({1000, 1280}, {1700, 1280}));
    EXPECT_FALSE(marks->enemy_shot({1000, 1280}, {1605, 1280})) << "it hit what it aimed at";
    EXPECT_TRUE(marks->swing({49, 1.6, 40}, {1, 0, 0}, "slash"));
    EXPECT_FALSE(marks->swing({47.5, 1.6, 40}, {1, 0, 0}, "slash")) << "too far away";
    EXPECT_FALSE(marks->swing({49, 1.6, 40}, {1, 0, 0}, "punch"));
    for (int i = 0; i < 60; i++)
        marks->shot({1000, 1280}, {1600, 1280}, 1, 900);
    EXPECT_EQ(marks->holes(), 48u);
}

TEST(weapon_art, finds_muzzle_wrist_and_stock) {
    Image gun(100, 50);
    const Pixel steel = {90, 90, 90, 255};
    gun.fill({20, 2, 30, 6}, steel);
    gun.fill({40, 8, 60, 20}, steel);
    gun.fill({50, 28, 20, 22}, steel);
    const auto shape = retro_weapon_art::measure(gun, retro_weapon_art::Kind::firearm);
    EXPECT_EQ(shape.muzzle, Point(0.2, 0.04));
    EXPECT_DOUBLE_EQ(shape.bore.x, 0.2);
    EXPECT_DOUBLE_EQ(shape.bore.y, 4.5 / 50);
    EXPECT_DOUBLE_EQ(shape.cut_from, 0.5);
    EXPECT_DOUBLE_EQ(shape.cut_to, 0.7);
    EXPECT_DOUBLE_EQ(shape.stock, 0.16);
    // A blow begins and ends at rest, and a slash comes from either side.
    for (const double share : {-1.0, 0.0, 1.0})
        EXPECT_NEAR(retro_weapon_poses::swing("slash", share, 1).angle, 0, 1e-9);
    EXPECT_DOUBLE_EQ(retro_weapon_poses::swing("slash", 0.45, -1).offset.x, 0.3);
    EXPECT_DOUBLE_EQ(retro_weapon_poses::swing("stab", 0.38, -1).offset.x, -0.16);
    EXPECT_FALSE(retro_weapon_poses::thrown(0.3).seen);
}

TEST(retro_aim, narrows_the_view_by_what_the_scope_magnifies) {
    EXPECT_DOUBLE_EQ(retro_aim::aimed_fov(72, ""), 58);
    EXPECT_NEAR(retro_aim::aimed_fov(72, "mildot"), 13.81, 0.01);
    EXPECT_NEAR(retro_air::actor_light(0.1, 0.5), 0.5, 1e-9);
    EXPECT_NEAR(retro_air::actor_light(0.9, 1), 0.9, 1e-9);
}

TEST(gear_sets, show_the_one_that_is_worn_most) {
    EXPECT_FALSE(pvp_fx::worn(read_json(R"({"head": {"definition_id": "pvp_10_b_head"}, "legs": "work_trousers"})")));
    const auto mixed = pvp_fx::worn(read_json(R"({"head": "pvp_25_b_head", "face": "pvp_25_b_face",
        "legs": "pvp_10_b_legs", "feet": {"definition_id": "pvp_10_b_feet"}})"));
    ASSERT_TRUE(mixed);
    EXPECT_EQ(mixed->accent.hex(), "6fa8c9");
    EXPECT_FALSE(mixed->full);
}

TEST(barks, come_from_people_only) {
    for (const char* enemy : {"marauders", "marauders_2_104", "gang_boss_101"})
        EXPECT_TRUE(retro_barks::human(enemy)) << enemy;
    for (const char* enemy : {"wild_dog_101", "marauderscout"})
        EXPECT_FALSE(retro_barks::human(enemy)) << enemy;
}

TEST(names_over_heads, move_up_or_give_way) {
    const Rect near{100, 80, 60, 20}, above{150, 60, 60, 20};
    const std::vector<Rect> taken = {near, above};
    struct Case {
        Rect wanted;
        std::optional<double> bottom;
    };
    const Case cases[] = {{{200, 85, 60, 20}, 105},
                          {{60, 85, 60, 20}, 80},
                          // Over the first there is another one.
                          {{120, 85, 60, 20}, 60},
                          {{120, 110, 60, 20}, 130},
                          {{120, 99, 60, 20}, {}}};
    for (const Case& c : cases)
        EXPECT_EQ(retro_status::free_above(c.wanted, taken, 50), c.bottom) << c.wanted.x << " " << c.wanted.y;
    // 60.1 - 20.7 + 20.7 is a little more than 60.1: once the game stood still there.
    const std::vector<Rect> uneven = {{0, 60.1, 60, 20}};
    EXPECT_EQ(retro_status::free_above({0, 65, 60, 20.7}, uneven, 50), 60.1);
}

TEST(loading_cards, first_tell_where_work_is) {
    RetroLoadingScreen screen;
    // The field opens its card as it appears, and again as it learns where the player is.
    for (int i = 0; i < 2; i++)
        screen.open(LoadingCard::place("razdolye", "yard"));
    EXPECT_NE(screen.tip().find("с работой"), std::string::npos) << screen.tip();
}

TEST(loading_cards, say_where_one_goes) {
    struct Case {
        const char *map, *room, *title, *told, *sign;
    };
    const Case cases[] = {{"razdolye", "yard", "Раздолье", "безопасно", "sign_place"},
                          {"razdolye", "shop", "Магазин «У Бекена»", "Раздолье", "sign_room"},
                          {"zone_razdolye__topi", "yard", "Раздолье — ", "Дорога", "sign_road"}};
    for (const Case& c : cases) {
        const LoadingCard card = LoadingCard::place(c.map, c.room);
        EXPECT_TRUE(card.title.starts_with(c.title)) << card.title;
        EXPECT_NE(card.subtitle.find(c.told), std::string::npos) << card.subtitle;
        EXPECT_EQ(card.sign, c.sign);
        EXPECT_TRUE(loading_pieces::piece(card.sign)) << card.sign;
    }
    for (const char* piece : {"console", "bar_frame", "bar_cells", "nav_bezel", "sign_duel"})
        EXPECT_TRUE(loading_pieces::piece(piece)) << piece;
    EXPECT_EQ(LoadingCard::world({}, "Дуэль", "Дуэль").sign, "sign_duel");
    // Whole pixels, and at most a fifth of the width beside the screen.
    EXPECT_EQ(RetroLoadingScreen::scale_for({1280, 720}), 2);
    EXPECT_EQ(RetroLoadingScreen::scale_for({2400, 1080}), 3);
    EXPECT_EQ(RetroLoadingScreen::scale_for({1000, 1600}), 1);
    EXPECT_EQ(RetroLoadingScreen::whole_cover({800, 360}, {1280, 720}, 1), Rect(-160, 0, 1600, 720));
}
