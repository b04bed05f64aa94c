// A death in the field, with the device in one's hands: it shows what happened, and afterwards the field again.
#include "Platform/Device/keys.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/read_json.h"

TEST(death, ends_in_the_hospital) {
    Gamer player(Gamer::DESKTOP, Gamer::open_world());
    player.enter_world("Смертный");
    ASSERT_TRUE(player.until([&] { return player.sees("Field") && !player.device().field_loading(); }));

    // He looks into his bag, and comes back to where he was.
    player.press_key(keys::TAB);
    ASSERT_TRUE(player.until([&] { return !player.sees("Field"); }));
    player.press_key(keys::ESCAPE);
    ASSERT_TRUE(player.until([&] { return player.sees("Field"); }));
    const auto field = [&] { return static_cast<view*>(player.see("Field")); };
    const Point before = field()->canvas->point;
    player.root().window().post({.kind = Event::Kind::key_down, .key = 'W'});
    player.wait(1);
    player.root().window().post({.kind = Event::Kind::key_up, .key = 'W'});
    EXPECT_GT(field()->canvas->point.distance(before), 60);

    // Wounded, between dogs.
    ASSERT_FALSE(player.game.server
                     ->arrange(read_json(R"({"player": "Смертный", "set": [[["health"], 1],
                                             [["travel", "cordon", "point"], [1152, 2400]]]})"))
                     .has("error"));
    ASSERT_TRUE(player.until([&] { return player.sees("ВОЗРОДИТЬСЯ"); }));
    player.look("death");
    player.press("ВОЗРОДИТЬСЯ");
    ASSERT_TRUE(player.until([&] { return player.sees("Field") && field()->canvas->room == "hospital"; }));
    // There he reads who did it.
    const auto told = [&] { return read_texts(player.root()).find("Виновник: Дикая собака") != std::string::npos; };
    EXPECT_TRUE(player.until([&] { return !player.device().field_loading() && told(); }));
    player.look("hospital");
}
