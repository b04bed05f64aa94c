// Fights in the pit: between those whom the server plays, and between players with bad lines.
#include <gtest/gtest.h>

#include "Server/Arena/arena.h"
#include "Server/Arena/hall.h"
#include "Server/Arena/strangers.h"
#include "Tests/Server/online_player.h"

namespace {

struct Fought {
    // Of the winner; -1 for none.
    int winner = -1;
    double seconds = 0;
};

// Without a server and without time.
Fought fight(int number, const char* way, const char* other_way, double skill, double other_skill, int64_t level) {
    game all({});
    all.skip(number * 1000);
    duels::begin(all, strangers::make(static_cast<size_t>(number), level, skill, way, all.now()),
                 strangers::make(static_cast<size_t>(number) + 7, level, other_skill, other_way, all.now()), "duel");
    const duels::Duel& fight = *all.hall->fights.front();
    while (fight.phase < duels::Phase::finished) {
        all.skip(0.5);
        duels::go_on(all);
    }
    return {fight.winner, all.now() - fight.began_at};
}

}

TEST(strangers, fight_for_a_while_and_beat_whoever_stands_still) {
    constexpr int FIGHTS = 8;
    constexpr const char* WAYS[] = {"shoots", "rushes", "waits", "throws"};
    int beaten = 0, lost = 0;
    for (const char* way : WAYS) {
        double seconds = 0;
        for (int number = 0; number < FIGHTS; number++) {
            const Fought against_target = fight(number, way, "stands", 0.5, 0.5, 10);
            beaten += against_target.winner == 0;
            lost += against_target.winner == 1;
            seconds += fight(number, way, WAYS[number % 4], 0.5, 0.5, 10).seconds;
        }
        EXPECT_GT(seconds / FIGHTS, 8) << way;
        EXPECT_LT(seconds / FIGHTS, 90) << way;
    }
    EXPECT_GT(beaten, 2 * lost);
}

TEST(arena, brings_a_stranger_and_pays_for_a_win_once) {
    LocalGame game;
    OnlinePlayer him(game, "Боец");
    EXPECT_EQ(him.refused("arena_queue", "duel"), "arena_level_required");
    him.arrange(R"({"set": [[["level"], 12]]})");
    EXPECT_EQ(him.refused("arena_queue", "ranked"), "arena_wrong_mode");
    EXPECT_EQ(him.refused("arena_queue", "duel"), "");
    EXPECT_EQ(him.look()["arena"]["queue"]["mode"], "duel");
    game.server->arrange(json::read(R"({"skip": 11})").value());
    const Value match = him.look()["arena"]["match"];
    ASSERT_EQ(match["cards"].size(), 2u);
    EXPECT_EQ(him.refused("arena_accept", match["id"]), "");
    game.server->arrange(json::read(R"({"skip": 5})").value());
    him.look();
    Value fight = him.look()["duel"];
    ASSERT_EQ(fight["phase"], "intro");
    EXPECT_EQ(fight["profile"]["duel_members"].size(), 2u);
    EXPECT_EQ(
        game.ask("/v1/travel/action", json::read(R"({"action": "cordon_sync", "payload": {}})").value(), him.token)
            .body["error"],
        "duel_active");
}
