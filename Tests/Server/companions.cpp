// Those who go together: to a great boss, and wherever their leader goes.
#include <gtest/gtest.h>

#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Tests/Server/online_player.h"
#include "Tests/read_json.h"

namespace {

void join(const OnlinePlayer& leader, const OnlinePlayer& who) {
    leader.act("invite_group", who.id);
    who.act("accept_invite", who.look()["invites"][0]["id"]);
}

// In a place of the field, with nothing going on.
void stand(const OnlinePlayer& who, const char* map, const char* room, int x, int y) {
    who.arrange(format(R"({"set": [[["travel", "map_id"], "%s"], [["travel", "cordon", "room"], "%s"], [["level"], 33],
        [["travel", "cordon", "point"], [%d, %d]], [["location"], "%s"]]})",
                       map, room, x, y, map));
}

std::string room(const OnlinePlayer& who) {
    return who.arrange("{}")["travel"]["cordon"]["room"].text();
}

}

TEST(companions, are_asked_before_they_meet_a_great_boss) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав"), vera(game, "Веста");
    join(anna, boris);
    join(anna, vera);
    const auto use_gate = [&](const OnlinePlayer& who, const char* action = "cordon_interact") {
        return game.command(who.token, "travel", action, Value::record({{"object", "door_core"}})).body["error"].text();
    };
    const auto at_gate = [&] {
        for (const OnlinePlayer* who : {&anna, &boris, &vera})
            stand(*who, "uley", "core_lobby", 1070, 170);
    };
    at_gate();
    stand(vera, "uley", "yard", 2688, 1292);
    vera.arrange(R"({"set": [[["travel", "map_id"], "razdolye"], [["location"], "razdolye"]]})");
    EXPECT_EQ(use_gate(boris), "boss_ready_required");
    EXPECT_EQ(use_gate(anna), "boss_ready_location");
    at_gate();
    ASSERT_EQ(use_gate(anna), "");
    EXPECT_EQ(use_gate(anna), "boss_ready_pending");
    EXPECT_EQ(room(anna), "core_lobby");
    const Value asked = vera.look()["boss_ready"];
    EXPECT_EQ(asked["members"].size(), 3u);
    EXPECT_EQ(asked["name"].text(), "Врата ядра");
    EXPECT_EQ(asked["leader"].text(), anna.id);

    // A refusal, silence or an attack ends it.
    EXPECT_EQ(vera.refused("boss_ready_decline", "other"), "stale_command");
    vera.act("boss_ready_decline", asked["id"]);
    EXPECT_TRUE(anna.look()["boss_ready"].empty());
    use_gate(anna);
    game.server->arrange(Value::record({{"skip", 61}}));
    EXPECT_TRUE(anna.look()["boss_ready"].empty());
    for (const OnlinePlayer* who : {&anna, &boris, &vera})
        game.ask("/v1/me", {}, who->token);
    at_gate();
    use_gate(anna);
    // The guard of the lobby sees them.
    double passed = 0;
    for (; passed < 40 && !anna.look()["boss_ready"].empty(); passed += 0.5) {
        game.server->arrange(Value::record({{"skip", 0.5}}));
        for (const OnlinePlayer* who : {&anna, &boris, &vera})
            game.ask("/v1/me", {}, who->token);
    }
    EXPECT_LT(passed, 40);
    for (const OnlinePlayer* who : {&anna, &boris, &vera}) {
        stand(*who, "uley", "room_94", 313, 357);
        game.ask("/v1/me", {}, who->token);
    }

    at_gate();
    ASSERT_EQ(use_gate(anna), "");
    const Value id = anna.look()["boss_ready"]["id"];
    game.start_again();
    boris.act("boss_ready_accept", id);
    EXPECT_EQ(anna.refused("boss_ready_enter", id), "boss_ready_required");
    vera.act("boss_ready_accept", id);
    EXPECT_EQ(vera.refused("boss_ready_enter", id), "boss_ready_required");
    const std::string request = random_hex(16);
    for (int time = 0; time < 2; time++)
        EXPECT_TRUE(anna.act("boss_ready_enter", id, "", request)["joined_battle"].boolean());
    for (const OnlinePlayer* who : {&anna, &boris, &vera})
        EXPECT_EQ(room(*who), "core_hall") << who->name;
    EXPECT_EQ(boris.look()["events"][boris.look()["events"].size() - 1]["kind"].text(), "boss_ready_entered");

    // Who was left behind goes in to them, and alone one enters as before.
    stand(vera, "uley", "core_lobby", 1070, 170);
    EXPECT_EQ(use_gate(vera), "");
    EXPECT_EQ(room(vera), "core_hall");
    vera.act("leave_group");
    for (const OnlinePlayer* who : {&anna, &boris})
        stand(*who, "uley", "core_lobby", 1070, 170);
    stand(vera, "uley", "core_lobby", 1070, 170);
    EXPECT_EQ(use_gate(vera), "");
    EXPECT_EQ(room(vera), "core_hall");
}
