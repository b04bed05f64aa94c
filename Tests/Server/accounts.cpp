#include <gtest/gtest.h>

#include "Data/Models/player_profile.h"
#include "Data/Models/server_directory.h"
#include "Tests/local_game.h"

TEST(accounts, way_from_registration_into_a_world) {
    LocalGame game(game_settings{});
    const LocalGame::Reply asked = game.enlist("Волк_07");
    ASSERT_EQ(asked.body["verification"].text(), "email");
    EXPECT_EQ(game.log_in("Волк_07"), "");

    Value confirmation = Value::record({{"request", asked.body["request"]}, {"code", "не код"}});
    EXPECT_EQ(game.ask("/v1/auth/register/confirm", confirmation).body["error"].text(), "code_wrong");
    confirmation.set("code", game.code_for("Волк_07@example.org"));
    EXPECT_EQ(game.ask("/v1/auth/register/confirm", confirmation).body["username"].text(), "Волк_07");
    EXPECT_EQ(game.ask("/v1/auth/register/confirm", confirmation).body["error"].text(), "code_invalid");

    const std::string token = game.log_in("волк_07");
    ASSERT_NE(token, "");
    EXPECT_TRUE(player_profile::is_valid(game.ask("/v1/me?lobby=1", {}, token).body["profile"]));
    EXPECT_TRUE(server_directory::valid(game.ask("/v1/servers", {}, token).body));
    const Value entrance = Value::record({{"server_id", "oparino"}, {"queue", true}});
    EXPECT_EQ(game.ask("/v1/servers", entrance, token).body["profile"]["display_name"].text(), "Волк_07");

    EXPECT_EQ(game.ask("/v1/me?poll=1", {}, token).status, 200);
    game.ask("/v1/auth/logout", Value::record(), token);
    EXPECT_EQ(game.ask("/v1/me?poll=1", {}, token).status, 401);
}
