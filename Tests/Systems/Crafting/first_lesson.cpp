// From the first lesson to a sharpened rifle, with what the world sells and nothing else.
#include "Data/Models/rows.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Landscape/openers.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/standing.h"

namespace {

constexpr const char* NAME = "Волк_07";

// In the weapons master's shooting range, with a rifle and some money.
void come_to_teacher(Gamer& player) {
    Value set = standing_before("sviridov");
    set.add(Value::list({Value::list({"rubles"}), 3000}));
    set.add(Value::list({Value::list({"level"}), 12}));
    const Value give = Value::record({{"mosin", 1}, {"gun_parts", 5}, {"metal_plate", 10}});
    const Value made = player.game.server->arrange(Value::record({{"player", NAME}, {"set", set}, {"give", give}}));
    ASSERT_FALSE(made.has("error")) << made["error"].text();
    ASSERT_TRUE(player.until([&] { return player.session().profile()["rubles"] == 3000; }));
    ASSERT_TRUE(player.until([&] { return !player.device().field_loading(); }));
}

void talk(Gamer& player) {
    player.device().doors().open_npc("sviridov");
    ASSERT_TRUE(player.until([&] { return player.sees("Service_teach"); }));
}

}

TEST(first_lesson, ends_with_a_sharpened_rifle) {
    Gamer player(Gamer::DESKTOP, Gamer::open_world());
    player.enter_world(NAME);
    come_to_teacher(player);
    talk(player);
    player.look("teacher");
    player.press("Service_teach");
    player.look("lessons");
    player.press("Offer_weaponsmith");
    const auto profile = [&] { return player.session().profile(); };
    ASSERT_TRUE(player.until([&] { return profile()["professions"].has("weaponsmith"); }));
    player.look("learnt");
    player.press("ЗАКРЫТЬ");

    // The bench tells what is missing, and who sells it.
    talk(player);
    player.look("teacher_again");
    player.press("Service_bench_weaponsmith");
    player.look_everywhere("profession");
    player.press("СТАНОК");
    player.press("ЗАТОЧКА");
    player.press("Винтовка Мосина");
    player.look("tool_missing");
    talk(player);
    player.press("Service_trade");
    player.press("TradeRow_tool_weaponsmith_rasp_1");
    player.press("TradeAction");
    ASSERT_TRUE(player.until([&] { return rows::owned(profile()["inventory"], "tool_weaponsmith_rasp_1") == 1; }));

    player.device().craft_tab = "weaponsmith";
    player.device().select_tab("craft");
    player.press("СТАНОК");
    player.press("ЗАТОЧКА");
    const auto rifle = [&] { return rows::find(profile()["inventory"], "definition_id", "mosin"); };
    for (int tries = 0; tries < 5 && rifle()["upgrade"].whole() == 0; tries++) {
        player.press("Винтовка Мосина");
        player.press("ЗАТОЧИТЬ");
        player.wait(1);
        player.look("at_work");
        player.wait(0.9);
        player.look("revealed");
        player.wait(3);
        player.look_everywhere("worked");
    }
    EXPECT_EQ(rifle()["upgrade"], 1);
    EXPECT_GT(profile()["professions"]["weaponsmith"]["xp"].whole(), 0);

    player.press("Tab_camp");
    EXPECT_TRUE(player.sees("Стерильный бинт")) << "anybody can make that";
    player.look_everywhere("by_hand");
}
