#include <gtest/gtest.h>

#include "Data/Models/profile_patch.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Server/Social/wanderers.h"
#include "Tests/local_game.h"
#include "Tests/read_json.h"

TEST(social, friends_find_and_write_each_other) {
    LocalGame game;
    const std::string anna = game.play("Анна"), boris = game.play("Борис");
    const auto look = [&](const std::string& token) {
        return game.ask("/v1/social?after=0", {}, token).body["social"];
    };
    const auto act = [&](const std::string& token, std::string_view action, const Value& target,
                         std::string_view text = "") {
        return game
            .ask(
                "/v1/social/action",
                Value::record({{"action", action}, {"target", target}, {"text", text}, {"request_id", random_hex(16)}}),
                token)
            .body;
    };
    const Value found = act(anna, "search", "", "бор")["results"];
    ASSERT_EQ(found.size(), 1u);
    const Value his = found[0]["id"], hers = look(anna)["self"]["id"];
    EXPECT_EQ(act(anna, "send", his, "Привет!")["error"].text(), "friends_only");
    EXPECT_TRUE(act(anna, "friend_request", his).has("social"));
    EXPECT_EQ(act(anna, "friend_request", his)["error"].text(), "invite_pending");
    EXPECT_EQ(act(anna, "accept_friend", his)["error"].text(), "invite_expired");

    const Value invited = look(boris);
    EXPECT_EQ(invited["requests"][0]["incoming"], true);
    EXPECT_EQ(invited["events"][0]["kind"].text(), "friend_invite");
    EXPECT_EQ(invited["badge_count"].whole(), 1);
    act(boris, "accept_friend", hers);
    act(anna, "send", his, "Привет!");
    EXPECT_EQ(look(boris)["unread"].whole(), 1);
    EXPECT_EQ(act(boris, "read", hers)["thread"]["messages"][0]["text"].text(), "Привет!");
    EXPECT_EQ(look(boris)["unread"].whole(), 0);
    EXPECT_EQ(look(anna)["friends"][0]["online"], true);
    EXPECT_EQ(look(anna)["players"][0]["name"].text(), "Борис");

    EXPECT_FALSE(look(anna).has("chat"));
    act(boris, "chat_send", "", "Есть кто живой?");
    EXPECT_EQ(act(boris, "chat_send", "", "Ау!")["error"].text(), "chat_cooldown");
    EXPECT_EQ(game.ask("/v1/social?after=0&chat=1", {}, anna).body["social"]["chat"][0]["text"].text(),
              "Есть кто живой?");
}

TEST(social, everybody_is_alone_in_his_shelter) {
    LocalGame game;
    const std::string anna = game.play("Анна");
    game.play("Борис");
    for (const char* name : {"Анна", "Борис"}) {
        Value wish = read_json(R"({"set": [[["travel", "map_id"], "shelter"], [["travel", "cordon", "room"], "house"],
                                           [["travel", "cordon", "point"], [331, 392]]]})");
        wish.set("player", name);
        ASSERT_FALSE(game.server->arrange(wish).has("error"));
    }
    EXPECT_EQ(game.ask("/v1/social?after=0", {}, anna).body["social"]["players"].size(), 0u);
}

TEST(social, polls_are_answered_with_patches_that_fit) {
    LocalGame game;
    const std::string token = game.play("Слушатель");
    Value answer = game.ask("/v1/social?after=0", {}, token).body;
    Value held = answer["social"];
    for (const char* name : {"Прохожий", "Прохожая"}) {
        const std::string revision = answer["social_revision"].text();
        game.play(name);
        answer = game.ask("/v1/social?after=0", {}, token, {"X-Tverdyn-Social-Revision: " + revision}).body;
        held = profile_patch::apply(held, revision, answer["social_patch"]);
        ASSERT_FALSE(held.empty()) << json::write(answer);
    }
    EXPECT_EQ(held["players"].size(), 2u + wanderers::on("razdolye", 0).size());
    // One that the server doesn't know, as after a start, brings the whole.
    EXPECT_TRUE(game.ask("/v1/social?after=0", {}, token, {"X-Tverdyn-Social-Revision: 00-1"}).body.has("social"));

    EXPECT_FALSE(game.ask("/v1/gang?vault=0&after=0", {}, token).body["territories"].empty());
    const auto ask_gang = [&](std::string_view action) {
        const Value command =
            Value::record({{"action", action}, {"payload", Value::record()}, {"request_id", random_hex(16)}});
        return game.ask("/v1/gang/action", command, token).body;
    };
    EXPECT_TRUE(ask_gang("gang_decline").has("territories"));
    EXPECT_EQ(ask_gang("gang_motd")["error"].text(), "gang_not_member");
}
