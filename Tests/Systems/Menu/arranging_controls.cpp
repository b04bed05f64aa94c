// Somebody arranges the field's buttons to his liking, and finds them there the next day.
#include "Platform/Interface/range.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Tests/Systems/Menu/gamer.h"

namespace {

constexpr const char* NAME = "Левша";

// The bar can be there while the field is still loading, so the loading is waited for separately.
void reach_the_field(Gamer& player) {
    ASSERT_TRUE(player.until([&] { return player.sees("CharacterScreen") && player.sees("QuickBar"); }));
    ASSERT_TRUE(player.until([&] { return !player.device().field_loading(); }));
    player.wait(0.5);
}

}

TEST(arranging_controls, moves_and_enlarges_them_for_good) {
    Gamer player(Gamer::PHONE, Gamer::open_world());
    player.enter_world(NAME);
    reach_the_field(player);
    // Looks the control up by name at each call, so no pointer is kept across a change of tab or
    // the restart.
    const auto area = [&](const char* control) { return player.see(control)->window_area(); };
    const Rect before = area("FirePad");
    player.look("by_default");

    player.device().select_tab("settings");
    player.press("Расположение элементов на экране");
    player.wait(0.3);
    const auto touch = [&](Event::Kind kind, Point place) {
        player.root().window().post({.kind = kind, .finger = 0, .place = place});
        player.wait(0.1);
    };
    // The fire pad goes up and to the left by a tenth of the stage, and grows as far as it can.
    const Rect stage = area("ControlPreview"), pad = area("fire");
    // He takes the pad 9 beside its center. The move counts from the same spot, so the finger
    // travels a tenth of the stage and no more.
    touch(Event::Kind::press, pad.center() + Point{9, 9});
    touch(Event::Kind::move, pad.center() + Point{9, 9} - stage.size() / 10);
    touch(Event::Kind::release, pad.center() + Point{9, 9} - stage.size() / 10);
    const Rect slider = area("scale");
    touch(Event::Kind::press, slider.center());
    touch(Event::Kind::move, {slider.right() - 2, slider.center().y});
    touch(Event::Kind::release, {slider.right() - 2, slider.center().y});
    player.press("Сохранить");
    player.wait(0.3);

    player.device().select_tab("map");
    reach_the_field(player);
    const Rect after = area("FirePad");
    // The slider's far end means 1.65 times the width: a pad of 100 would become 165, give or take
    // 1.
    EXPECT_NEAR(after.width, 1.65 * before.width, 1);
    EXPECT_LT(after.center().x, before.center().x - 60);
    player.look("played");

    player.start_again();
    player.press("ВОЙТИ В ИГРУ");
    player.type("Username", NAME);
    player.type("Password", LocalGame::PASSWORD);
    player.press("LoginButton");
    player.press("ВОЙТИ В МИР");
    reach_the_field(player);
    // After the restart and a new login the rectangle has to be the saved one, so the arrangement
    // cannot have lived in the running program alone.
    EXPECT_EQ(area("FirePad"), after);
}
