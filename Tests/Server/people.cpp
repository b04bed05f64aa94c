// People whom the server plays, and what players ask of each other.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "Data/Models/player_profile.h"
#include "Data/Models/rows.h"
#include "Platform/Files/user_files.h"
#include "Server/Social/bots.h"
#include "Tests/Server/online_player.h"

namespace {

void wait(LocalGame& game, const OnlinePlayer& who, int seconds) {
    for (int gone = 0; gone < seconds; gone += 10) {
        game.server->arrange(Value::record({{"skip", 10}}));
        game.ask("/v1/me", {}, who.token);
        who.look();
    }
}

// What one has written to the player, in order.
std::vector<std::string> letters(const OnlinePlayer& who, const Value& from) {
    std::vector<std::string> all;
    const Value thread = who.act("read", from)["thread"];
    for (const Value& message : thread["messages"].items())
        if (message["sender"] == from)
            all.push_back(message["text"].text());
    return all;
}

}

TEST(people, everybody_is_a_sound_character_wherever_he_is) {
    game_settings settings;
    settings.data = user_files::place("people");
    user_files::make_folder(settings.data);
    game all(settings);
    ASSERT_TRUE(all.kept.open(settings.data + "/world.sqlite"));
    bots::settle(all, "oparino");
    std::map<std::string, std::set<std::string>> seen;
    for (int hour = 0; hour < 24; hour++) {
        for (const char* map :
             {"razdolye", "oparino", "burned_ozerki", "yurga", "kemerovo", "avrorsk", "energograd_garages",
              "zone_oparino__yurga", "zone_yurga__kemerovo", "zone_avrorsk__uley"})
            for (character* who : bots::on(all, "oparino", map)) {
                EXPECT_EQ(player_profile::fault(who->profile), "") << who->id << " on " << map;
                EXPECT_EQ(who->profile["travel"]["map_id"].text(), map);
                seen[who->id].insert(map);
            }
        all.skip(3600);
    }
    EXPECT_EQ(seen.size(), 26u);
    user_files::remove_tree(settings.data);
}

// From the first meeting to a group, with a server that is killed while they make up their minds.
TEST(people, somebody_befriends_a_newcomer_and_stays_in_touch) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна");
    // At the fire, where somebody always sits.
    anna.arrange(R"({"set": [[["travel", "cordon", "point"], [1408, 1600]]]})");
    wait(game, anna, 90);
    const Value asking = anna.look()["requests"];
    ASSERT_EQ(asking.size(), 1u);
    const Value friendly = asking[0]["id"];
    EXPECT_TRUE(bots::is_one(friendly.view()));
    anna.act("accept_friend", friendly);
    game.start_again();
    wait(game, anna, 40);
    EXPECT_EQ(letters(anna, friendly).size(), 1u);

    const Value person = bots::person(friendly.view());
    anna.act("send", friendly, "Ты бот?");
    EXPECT_EQ(letters(anna, friendly).size(), 1u) << "Nobody answers at once.";
    game.start_again();
    wait(game, anna, 20);
    EXPECT_EQ(letters(anna, friendly).back(), person["says"]["human"][0].text());

    anna.act("invite_group", friendly);
    wait(game, anna, 20);
    EXPECT_EQ(anna.look()["group"]["members"].size(), 2u);

    // Later he writes by himself, one part of his story after the other, until he sees that nobody answers.
    wait(game, anna, 3600);
    const Value story = person["says"]["tells"];
    std::vector<std::string> all = letters(anna, friendly);
    ASSERT_EQ(all.size(), 4u);
    EXPECT_EQ(all[2], story[0].text());
    EXPECT_EQ(all[3], story[1].text());
    anna.act("send", friendly, "Ну и дела");
    wait(game, anna, 800);
    all = letters(anna, friendly);
    EXPECT_EQ(std::ranges::count(all, story[2].text()), 1);
}

TEST(people, the_chat_is_never_empty) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна");
    const auto chat = [&] { return anna.look("&chat=1")["chat"]; };
    chat();
    for (int i = 0; i < 5; i++) {
        game.server->arrange(Value::record({{"skip", 4}}));
        chat();
    }
    EXPECT_GT(chat().size(), 0u);
    // Whoever is called by his name answers.
    anna.act("chat_send", "", "Лёва, бот ли ты?");
    game.server->arrange(Value::record({{"skip", 20}}));
    const Value lines = chat();
    const auto lyova = rows::find(lines, "text", bots::person("bot_oparino_dyadya_lyova")["says"]["human"][0]);
    EXPECT_EQ(lyova["name"].text(), "Дядя Лёва");
}
