// What the arena sells, and who comes along to a great boss.
#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "Data/Models/arena_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Tests/Server/online_player.h"

TEST(arena_shop, sells_what_one_may_have) {
    LocalGame game;
    OnlinePlayer him(game, "Боец");
    struct Case {
        int level;
        int tokens;
        const char* target;
        const char* refused;
    };
    const Case cases[] = {
        {9, 99, "pvp_10_b_head", "arena_gear_level"},
        {10, 19, "pvp_10_b_head", "arena_no_tokens"},
        {10, 20, "pvp_10_b_head", ""},
        {10, 20, "pvp_10_b_head", "arena_gear_owned"},
        {100, 99, "pvp_legend_b_head", "arena_gear_rank"},
        {1, 4, "supply_medkits", ""},
        {1, 99, "bandage", "not_available"},
        {1, 99, "pvp_10_b_tail", "not_available"},
    };
    for (const Case& one : cases) {
        him.arrange(worded(R"({"set": [[["level"], %d], [["tokens"], %d]]})", one.level, one.tokens));
        EXPECT_EQ(him.refused("arena_buy", one.target), one.refused) << one.target;
    }
    const Value profile = him.arrange("{}");
    EXPECT_TRUE(arena_model::owns(profile, "pvp_10_b_head"));
    // What doesn't fit comes by mail.
    him.arrange(R"({"set": [[["level"], 10], [["tokens"], 99]], "give": {"shelter_stove_3": 1}})");
    const int64_t letters = him.look()["mail_unread"].whole();
    EXPECT_EQ(him.refused("arena_buy", "pvp_10_b_armor"), "");
    EXPECT_EQ(him.look()["arena"]["tokens"], 71);
    EXPECT_EQ(him.look()["mail_unread"], letters + 1);
}

TEST(finder, brings_strangers_to_a_boss_and_the_player_back) {
    LocalGame game;
    OnlinePlayer him(game, "Одиночка");
    EXPECT_EQ(him.refused("finder_queue", "kolos_773"), "finder_level");
    him.arrange(R"({"set": [[["level"], 18]]})");
    EXPECT_EQ(him.act("finder_board")["finder_board"]["rows"][1]["fits"], true);
    ASSERT_EQ(him.refused("finder_queue", "kolos_773"), "");
    const auto wait = [&](const char* seconds) {
        game.server->arrange(json::read(worded(R"({"skip": %s})", seconds)).value());
        return him.look();
    };
    EXPECT_EQ(him.look()["finder"]["queue"]["waiting"], 1);
    EXPECT_GT(wait("6")["finder"]["queue"]["waiting"].whole(), 1);
    Value match = wait("16")["finder"]["match"];
    ASSERT_EQ(match["cards"].size(), 5u);
    // Who says no waits for nobody, and may look again.
    EXPECT_EQ(him.refused("arena_decline", match["id"]), "");
    EXPECT_TRUE(him.look()["finder"].empty());
    ASSERT_EQ(him.refused("finder_queue", "kolos_773"), "");
    // Nobody is asked in the middle of something.
    him.arrange(R"({"set": [[["travel", "cordon", "riding"], true]]})");
    EXPECT_FALSE(wait("20")["finder"].has("match"));
    him.arrange(R"({"set": [[["travel", "cordon", "riding"], false]]})");
    ASSERT_TRUE(wait("1")["finder"].has("match"));
    const Value late = wait("21");
    EXPECT_TRUE(late["finder"].empty());
    EXPECT_FALSE(rows::find(late["events"], "kind", "declined").is_null()) << "he learns why nothing comes of it";
    ASSERT_EQ(him.refused("finder_queue", "kolos_773"), "");
    match = wait("20")["finder"]["match"];
    EXPECT_EQ(him.refused("arena_accept", match["id"]), "");
    const Value there = wait("8");
    EXPECT_EQ(there["group"]["members"].size(), 5u);
    EXPECT_EQ(there["finder"]["back"]["place"], "Раздолье");
    EXPECT_EQ(him.arrange("{}")["travel"]["map_id"], "kolos");
    EXPECT_EQ(him.refused("finder_return"), "");
    EXPECT_EQ(him.arrange("{}")["travel"]["map_id"], "razdolye");
    EXPECT_TRUE(him.look()["group"].empty());
    EXPECT_EQ(him.refused("finder_return"), "finder_no_way_back");
}

TEST(finder, brings_players_together_and_asks_again_when_one_refuses) {
    LocalGame game;
    OnlinePlayer him(game, "Одиночка"), her(game, "Другая");
    const auto wait = [&](int seconds) {
        game.server->arrange(Value::record({{"skip", seconds}}));
        her.look();
        return him.look()["finder"];
    };
    for (const OnlinePlayer* one : {&him, &her}) {
        one->arrange(R"({"set": [[["level"], 18]]})");
        ASSERT_EQ(one->refused("finder_queue", "kolos_773"), "");
    }
    EXPECT_EQ(him.look()["finder"]["queue"]["waiting"], 2);
    const Value first = wait(16)["match"];
    EXPECT_EQ(her.look()["finder"]["match"]["id"], first["id"]);
    EXPECT_EQ(her.refused("arena_decline", first["id"]), "");
    EXPECT_TRUE(him.look()["finder"].has("queue"));
    const Value second = wait(10)["match"];
    EXPECT_EQ(second["cards"].size(), 5u);
    EXPECT_NE(second["id"], first["id"]);
}

// Whoever was called together with him looks on.
TEST(arena, waits_for_nobody_whose_account_has_ended) {
    Clock::hold();
    struct Case {
        const char* search;
        const char* target;
        const char* part;
        // Seconds before that.
        double begun;
    };
    for (const Case& one : {Case{"arena_queue", "duel", "arena", 8}, Case{"finder_queue", "kolos_773", "finder", 19}}) {
        LocalGame game;
        const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
        const Value farewell = Value::record(
            {{"action", "delete_account"}, {"password", LocalGame::PASSWORD}, {"request_id", random_hex(16)}});
        EXPECT_EQ(game.ask("/v1/account", farewell, boris.token).status, 200);
        const double end = Clock::now() + 3600;
        const auto pass = [&](double seconds) {
            Clock::move(seconds);
            game.server->arrange({});
            boris.look();
            return anna.look()[one.part];
        };
        pass(3600 - one.begun);
        for (const OnlinePlayer* player : {&anna, &boris}) {
            player->arrange(R"({"set": [[["level"], 18]]})");
            ASSERT_EQ(player->refused(one.search, one.target), "") << one.search;
        }
        Value match;
        while (match.is_null() && Clock::now() < end - 2)
            match = pass(1)["match"];
        ASSERT_FALSE(match.is_null()) << one.search;
        EXPECT_EQ(boris.refused("arena_accept", match["id"]), "");
        // A moment before it both are still there.
        pass(end - 0.1 - Clock::now());
        EXPECT_TRUE(pass(0.2).has("queue")) << one.search;
        EXPECT_EQ(game.ask("/v1/me", {}, boris.token).status, 401);
        EXPECT_EQ(anna.refused("arena_accept", match["id"]), "stale_command");
    }
}

TEST(finder, gathers_five_and_waits_for_nobody_who_is_busy) {
    LocalGame game;
    std::vector<std::unique_ptr<OnlinePlayer>> all;
    for (const char* name : {"Занятой", "Второй", "Третий", "Четвёртый", "Пятый", "Шестой", "Седьмой"}) {
        all.push_back(std::make_unique<OnlinePlayer>(game, name));
        all.back()->arrange(R"({"set": [[["level"], 18]]})");
        ASSERT_EQ(all.back()->refused("finder_queue", "kolos_773"), "");
        // He drives off before the others come.
        all.front()->arrange(R"({"set": [[["travel", "cordon", "riding"], true]]})");
    }
    size_t asked = 0;
    for (int i = 0; i < 12 && asked < 5; i++) {
        game.server->arrange(Value::record({{"skip", 1}}));
        asked = 0;
        for (const auto& one : all) {
            const Value finder = one->look()["finder"];
            asked += finder.has("match");
            EXPECT_LE(finder["queue"]["waiting"].whole(), 5) << one->name;
            for (const Value& card : finder["match"]["cards"].items())
                EXPECT_GE(card["level"].whole(), 15) << card["name"].text();
        }
    }
    EXPECT_GE(asked, 5u);
    EXPECT_TRUE(all.front()->look()["finder"].has("queue"));
}
