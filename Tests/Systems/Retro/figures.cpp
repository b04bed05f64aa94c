// Figures of the 3D places and whoever walks among them in the preview.
#include "Platform/Core/clock.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/space_view.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Preview/retro_fighter.h"
#include "Systems/Retro/Preview/retro_player.h"
#include "Tests/read_json.h"

namespace {

// Cells 10 pixels wide and 20 tall; the views from the side were drawn looking right.
RetroSheet sheet(int rows) {
    // Columns 1 to 3 look to a side, so one drawing serves both: column 2 is shown plain to the
    // right and mirrored to the left. The face in column 0 and the back in column 4 need no
    // mirror.
    Value form = read_json(R"({"facing": [0, 1, 1, 1, 0]})");
    for (int row = 0; row < rows; row++) {
        Value cells = Value::list();
        for (int column = 0; column < 5; column++)
            cells.add(Value::list({column * 10, row * 20, 10, 20}));
        form.add("frames", cells);
    }
    return {Picture(Image(50, rows * 20, {255, 255, 255, 255})), form};
}

// One figure in a world without a visible window, the camera 10 m to its south. The clock is held,
// so pass() is what moves time here. The tree holds the view and the view's world holds the actor;
// the three pointers are borrowed and must not outlive the tree.
class retro_actor : public testing::Test {
protected:
    retro_actor() : tree(make<WindowSurface>(Window::unseen({320, 180}))) {
        Clock::hold();
        view = WindowSurface::current()->add<SpaceView>();
        view->set_still(true);
        view->set_camera(view->world().add<Camera>(Point3{0, 1.6, 10}));
        auto made = make<RetroActor>();
        made->puppet = true;
        // The walk has three rows and the action two. The action sheet comes as a function that
        // draws it when called. Both use the same grid, so cell() reads either.
        made->set_look({.key = "person", .walk = sheet(3), .action = [] { return sheet(2); }});
        actor = view->world().add(std::move(made));
        // The actor makes its own sprite, so it is looked up among the children. Of several the
        // last would count.
        for (Node* child : actor->children())
            if (auto* sprite = dynamic_cast<Sprite*>(child))
                body = sprite;
    }

    // Time goes in sixtieths, rounded to whole frames: 0.02 s is 1.2 frames and so one, 0.5 s is
    // thirty.
    void pass(double seconds) {
        for (int frame = 0; frame < std::lround(seconds * 60); frame++) {
            Clock::move(1.0 / 60);
            tree.frame();
        }
    }
    // Column and row of the shown cell: a picture cut at pixel (20, 20) is (2, 1).
    Point cell() const { return {body->picture.area().x / 10, body->picture.area().y / 20}; }

    Tree tree;
    SpaceView* view;
    RetroActor* actor;
    Sprite* body = nullptr;
};

}

TEST_F(retro_actor, is_seen_from_eight_sides) {
    struct Case {
        const char* what;
        Point facing;
        double view;
        bool mirrored;
    };
    // The camera stands in the south and sees the east on its right.
    const Case cases[] = {
        {"its face", {0, 1}, 0, false},
        {"nearly its face", Point{0, 1}.turned(0.38), 0, false},
        {"half turned", Point{0, 1}.turned(0.41), 1, true},
        {"looking right", {1, 0}, 2, false},
        {"looking left", {-1, 0}, 2, true},
        {"its back", {0, -1}, 4, false},
        {"leaving to the right", {1, -1}, 3, false},
    };
    // Eight views share the circle, 45 degrees each, so the face ends at pi / 8 = 0.393 to either
    // side. The turns by 0.38 and 0.41 lie just within and just beyond that border.
    for (const Case& c : cases) {
        actor->drive({.heading = c.facing});
        pass(0.02);
        EXPECT_EQ(cell(), (Point{c.view, 0})) << c.what;
        EXPECT_EQ(body->mirrored, c.mirrored) << c.what;
    }
}

TEST_F(retro_actor, shows_only_the_upper_part_of_a_rider) {
    actor->hide_below = 0.5;
    actor->visual_lift = 0.3;
    pass(0.02);
    EXPECT_EQ(body->picture.size(), (Size{10, 10}));
    // The sprite's place is its middle, so half the picture's height above it is the upper edge.
    // The head must stay at full height plus the lift, though 10 of the 20 pixel rows are gone.
    EXPECT_NEAR(body->place.y + body->picture.size().y * body->pixel / 2, actor->height + 0.3, 1e-9);
}

TEST_F(retro_actor, falls_and_stands_up_again) {
    // It has to be seen alive first: a figure that is dead from the start shows no fall, as the
    // next test checks.
    pass(0.2);
    actor->drive({.dead = true});
    pass(0.02);
    EXPECT_EQ(cell(), (Point{4, 0}));
    pass(0.5);
    EXPECT_EQ(cell(), (Point{2, 1}));
    // The state is read without a frame in between, so drive() itself must change it.
    actor->drive({});
    EXPECT_EQ(actor->state, RetroActor::State::IDLE);
    // A wound is seen for a while, whatever comes next.
    actor->drive({.pained = true});
    actor->drive({.attacking = true});
    EXPECT_EQ(actor->state, RetroActor::State::HURT);
    // Eighteen frames outlast the wound. The attack refused above is not relied on; it is driven
    // anew.
    pass(0.3);
    actor->drive({.attacking = true});
    EXPECT_EQ(actor->state, RetroActor::State::ATTACK);
}

TEST_F(retro_actor, lies_there_when_it_comes_dead) {
    // No frame goes by before this, so the first picture is already the cell on which the fall
    // above ends.
    actor->drive({.dead = true});
    pass(0.02);
    EXPECT_EQ(cell(), (Point{2, 1}));
}

TEST_F(retro_actor, glows_in_the_colours_of_its_set) {
    const RetroActor::SetGlow glow{.accent = {1, 0, 0}, .drawn = {0, 0, 1}, .full = true};
    // A frame goes by before the children are looked up by name, so changes put off until then
    // count too. A child that is gone comes back as null.
    const auto lights = [this] {
        pass(0.02);
        return std::pair(actor->child<Sprite>("PvpGlow"), actor->child("PvpAura"));
    };
    actor->set_pvp(glow);
    const auto first = lights();
    EXPECT_TRUE(first.first && first.second);
    EXPECT_EQ(first.first->picture, body->picture);
    // The pointers are compared, so the same glow set twice must keep the nodes it has.
    actor->set_pvp(glow);
    EXPECT_EQ(lights(), first);
    actor->set_pvp({});
    EXPECT_EQ(lights(), (std::pair<Sprite*, Node*>()));
}

TEST_F(retro_actor, an_alarm_runs_through_the_pack) {
    std::vector<RetroFighter*> pack;
    for (const double x : {0.0, 10.0, 20.0, 40.0}) {
        pack.push_back(view->world().add<RetroFighter>());
        pack.back()->place = {x, 0, 0};
    }
    pack[0]->hurt(10, {0, 0, 5});
    pass(0.1);
    EXPECT_EQ(pack[0]->state, RetroActor::State::HURT);
    EXPECT_EQ(pack[1]->state, RetroActor::State::CHASE);
    EXPECT_EQ(pack[2]->state, RetroActor::State::CHASE);
    EXPECT_EQ(pack[3]->state, RetroActor::State::IDLE);
}

TEST(retro_player, bears_what_armour_does_not) {
    Tree tree;
    auto* player = tree.root().add<RetroPlayer>();
    // Reviving first gives each case 100 health. Of 9 damage, 50 armour take 5 and the body 4; 2
    // armour can stop no more than 2, and 7 go through.
    const auto hurt = [&](int64_t armour, int64_t amount) {
        player->revive();
        player->armor = armour;
        player->take_damage(amount);
        return Point{static_cast<double>(player->health), static_cast<double>(player->armor)};
    };
    EXPECT_EQ(hurt(50, 9), (Point{96, 45}));
    EXPECT_EQ(hurt(0, 9), (Point{91, 0}));
    EXPECT_EQ(hurt(2, 9), (Point{93, 0}));
    player->revive();
    player->armor = 0;
    player->feel_blast({2, 0, 0});
    player->feel_blast({4, 0, 0});
    EXPECT_EQ(player->health, 85);
    int deaths = 0;
    player->died.connect(player, [&] { deaths++; });
    // Either blow is more than he has left. Health stops at 0, the second blow reports no second
    // death, and a medkit doesn't wake the dead.
    player->take_damage(200);
    player->take_damage(200);
    EXPECT_EQ(deaths, 1);
    player->use_medkit();
    EXPECT_EQ(player->health, 0);
}

TEST(retro_player, empties_its_magazine_and_reloads_what_is_left) {
    Clock::hold();
    {
        Tree tree;
        auto* player = tree.root().add<RetroPlayer>();
        const auto pass = [&](double seconds) {
            for (int frame = 0; frame < std::lround(seconds * 60); frame++) {
                Clock::move(1.0 / 60);
                tree.frame();
            }
        };
        player->mag = 2;
        player->reserve = 12;
        // The trigger stays down for 18 frames: both rounds go, and the empty magazine starts its
        // reload without another key.
        player->keys.fire = true;
        pass(0.3);
        EXPECT_EQ(player->mag, 0);
        EXPECT_GT(player->reloading, 0);
        // Let go before the reload ends, or the new rounds would be fired before they are counted.
        player->keys.fire = false;
        pass(2.1);
        EXPECT_EQ(player->mag, 12);
        EXPECT_EQ(player->reserve, 0);
    }
}
