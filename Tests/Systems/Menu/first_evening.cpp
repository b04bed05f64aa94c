// A newcomer's first evening, from the program's start to the world and back, on a desktop and on a phone.
#include "Platform/Core/format.h"
#include "Systems/Menu/main.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/player.h"

namespace {

constexpr const char* NAME = "Волк_07";
constexpr const char* EMAIL = "volk@example.org";

class first_evening : public testing::TestWithParam<Player::Form> {};

// Somebody else, who has the only seat of the world. Gives his token.
std::string seat_somebody(LocalGame& game) {
    const Value request = game.enlist("Сторож").body["request"];
    const std::string code = game.code_for("Сторож@example.org");
    game.ask("/v1/auth/register/confirm", Value::record({{"request", request}, {"code", code}}));
    const std::string token = game.log_in("Сторож");
    game.ask("/v1/servers", Value::record({{"server_id", "oparino"}, {"queue", true}}), token);
    return token;
}

void register_account(Player& player) {
    player.press("Регистрация");
    player.type("Email", EMAIL);
    player.type("Username", NAME);
    player.type("Password", LocalGame::PASSWORD);
    player.type("PasswordRepeat", LocalGame::PASSWORD);
    player.press("ConsentCheck");
    player.press("AdultCheck");
    player.look_everywhere("registration");
    player.press("Зарегистрироваться");
    ASSERT_TRUE(player.until([&] { return player.sees("EmailCodeInput"); }));
    player.look_everywhere("code");
    player.type("EmailCodeInput", player.game.code_for(EMAIL));
    player.press("Подтвердить почту");
    ASSERT_TRUE(player.until([&] { return player.sees("Username"); }));
    player.look("registered");
}

void log_in(Player& player) {
    player.type("Username", NAME);
    player.type("Password", LocalGame::PASSWORD);
    player.press("RememberLogin");
    player.press("LoginButton");
}

void enter_world(Player& player) {
    player.press("ВОЙТИ В МИР");
    ASSERT_TRUE(player.until([&] { return player.sees("CharacterScreen"); }));
}

}

TEST_P(first_evening, leads_from_the_start_into_the_world_and_back) {
    game_settings settings;
    settings.testing = true;
    settings.capacity = 1;
    Player player(GetParam(), settings);
    player.wait(1);
    player.look("splash");
    player.wait(3);
    player.look_everywhere("loading");
    ASSERT_TRUE(player.until([&] { return player.sees("EnterGame"); }));
    player.look_everywhere("ready");
    player.press("ВОЙТИ В ИГРУ");

    player.look_everywhere("login");
    register_account(player);
    log_in(player);
    player.press("RulesAgreement");
    player.look_everywhere("rules");
    player.press("ПРИНЯТЬ И ПРОДОЛЖИТЬ");
    ASSERT_TRUE(player.until([&] { return player.sees("EnterServer"); }));
    player.wait(1);
    player.look_everywhere("worlds");

    const std::string other = seat_somebody(player.game);
    player.press("ВОЙТИ В МИР");
    ASSERT_TRUE(player.until([&] { return player.sees("ServerQueue"); }));
    player.look_everywhere("queue");
    player.game.ask("/v1/auth/logout", Value::record(), other);
    ASSERT_TRUE(player.until([&] { return player.sees("CharacterScreen"); }));

    const Value gifts = Value::record({{"player", NAME}, {"give", Value::record({{"stew", 3}, {"bread", 1}})},
                                       {"set", Value::list({Value::list({Value::list({"needs", "hunger"}), 40})})}});
    ASSERT_FALSE(player.game.server->arrange(gifts).has("error"));
    player.press("Банка тушёнки");
    player.look_everywhere("world");
    player.press("Использовать");
    ASSERT_TRUE(player.until([&] { return player.session().profile()["needs"]["hunger"].real() > 50; }));
    player.look("eaten");

    // The server's machine is switched off for a minute.
    player.game.server.reset();
    player.wait(40);
    player.look("lost");
    player.game.start_again();
    player.wait(20);
    player.look("found");

    // The program remembers him, until he leaves himself.
    player.start_again();
    player.press("ВОЙТИ В ИГРУ");
    enter_world(player);
    player.press("Выйти");
    ASSERT_TRUE(player.until([&] { return player.sees("LoginScreen"); }));
    player.look("left");
    EXPECT_TRUE(player.session().saved_session_token().empty());
    log_in(player);
    enter_world(player);
}

INSTANTIATE_TEST_SUITE_P(, first_evening, testing::Values(Player::DESKTOP, Player::PHONE),
                         [](const auto& form) { return form.param.name; });
