// Somebody who plays alone buys gear for his tokens, and is taken to a great boss with four companions and back.
#include "Data/Models/arena_model.h"
#include "Platform/Device/keys.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/read_json.h"

namespace {

void open_app(Gamer& player, std::string_view app) {
    player.until([&] { return !player.device().field_loading(); });
    if (player.device().field_active())
        player.press_key(keys::TAB);
    player.press("Duvivuv · приложения");
    player.press(app);
}

}

TEST(arena, leads_whoever_is_alone_to_a_great_boss_and_back) {
    Gamer anna(Gamer::DESKTOP, Gamer::open_world());
    anna.enter_world("Анна");
    const auto profile = [&] { return anna.session().profile(); };
    // Hardy enough to look around beside the boss.
    anna.arrange({{Value::list({"level"}), 18},
                  {Value::list({"tokens"}), 62},
                  {Value::list({"base_stats", "health"}), 3000},
                  {Value::list({"health"}), 3000}});
    open_app(anna, "arena");
    anna.press("ЛАВКА");
    anna.press("ArenaBuy_pvp_10_b_head");
    anna.look("purchase");
    anna.press("КУПИТЬ");
    EXPECT_TRUE(anna.until([&] { return arena_model::owns(profile(), "pvp_10_b_head"); }));
    EXPECT_TRUE(anna.until([&] { return anna.sees("У ВАС"); }));
    anna.look("bought");
    EXPECT_EQ(profile()["tokens"], 42);

    // Whoever presses twice looks for a fight all the same.
    anna.press("ВЫХОД НА БОЙ");
    anna.press("ArenaSearch");
    ASSERT_TRUE(anna.until([&] { return anna.sees("ОТМЕНИТЬ ПОИСК"); }));
    anna.press("ArenaSearch");
    anna.wait(1);
    EXPECT_TRUE(anna.sees("ОТМЕНИТЬ ПОИСК"));
    anna.press("ArenaSearch");
    EXPECT_TRUE(anna.until([&] { return anna.sees("НАЙТИ БОЙ"); }));

    open_app(anna, "finder");
    const std::string home = profile()["travel"]["map_id"].text();
    anna.press("FinderSeek_kolos_773");
    anna.device().select_tab("map");
    ASSERT_TRUE(anna.until([&] { return anna.sees("ArenaChipText"); }));
    anna.look("search");
    // Whatever she looks at when they go, there she sees the boss.
    anna.device().select_tab("finder");
    ASSERT_TRUE(anna.until([&] { return anna.sees("ArenaAccept"); }));
    anna.wait(1);
    anna.look("gathered");
    anna.press("ArenaAccept");
    ASSERT_TRUE(anna.until([&] { return profile()["travel"]["map_id"] == Value("kolos"); }));
    EXPECT_TRUE(anna.until([&] { return anna.device().field_active() && !anna.device().field_loading(); }));
    const auto group = [&] { return anna.session().social->snapshot()["group"]["members"].size(); };
    EXPECT_TRUE(anna.until([&] { return group() == 5; }));
    anna.wait(4);
    anna.look("there");

    open_app(anna, "finder");
    anna.look("way_back");
    anna.press("FinderReturn");
    EXPECT_TRUE(anna.until([&] { return profile()["travel"]["map_id"] == Value(home); }));
    EXPECT_TRUE(anna.until([&] { return group() == 0; }));
    anna.look("back");
}
