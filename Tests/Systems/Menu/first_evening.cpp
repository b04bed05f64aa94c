// A newcomer's first evening, from the program's start to the world and back, on a desktop and on a phone.
#include "Data/Models/game_data.h"
#include "Platform/Core/json.h"
#include "Platform/Device/keys.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/main.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/Systems/eyes.h"

namespace {

constexpr const char* NAME = "Волк_07";
constexpr const char* EMAIL = "volk@example.org";

// Has nothing of its own. The parameter says whether the evening is spent on a desktop or on a
// phone, and the list at the end of the file supplies both.
class first_evening : public testing::TestWithParam<Gamer::Form> {};

// Somebody else, who has the only seat of the world. Gives his token.
std::string seat_somebody(LocalGame& game) {
    const Value request = game.enlist("Сторож").body["request"];
    const std::string code = game.code_for("Сторож@example.org");
    game.ask("/v1/auth/register/confirm", Value::record({{"request", request}, {"code", code}}));
    const std::string token = game.log_in("Сторож");
    // Takes the seat as long as it is free, so it has to run before the player asks for the same
    // world. Logging out with the returned token frees it again.
    game.ask("/v1/servers", Value::record({{"server_id", "oparino"}, {"queue", true}}), token);
    return token;
}

void register_account(Gamer& player) {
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
    // A phone's keyboard is up meanwhile.
    const bool phone = player.form.name == Gamer::PHONE.name;
    // On a phone the keyboard takes half the height, so a window of 1080 keeps 540. A desktop gets
    // 0 and goes through the same steps.
    player.resize(player.form.window, phone ? player.form.window.y / 2 : 0);
    player.type("EmailCodeInput", player.game.code_for(EMAIL));
    player.press("Подтвердить почту");
    ASSERT_TRUE(player.until([&] { return player.sees("Username"); }));
    player.wait(0.5);
    // LoginError carries good news as well. What counts is the area that can be seen, not that the
    // label exists, because on a phone the keyboard is still up at this point.
    EXPECT_FALSE(eyes::seen_area(*player.see("LoginError")).empty()) << "He is told that he has an account";
    player.look("registered");
    player.resize(player.form.window);
}

// RememberLogin matters later: after the restart the first evening goes from the start screen into
// the world without typing a password.
void log_in(Gamer& player) {
    player.type("Username", NAME);
    player.type("Password", LocalGame::PASSWORD);
    player.press("RememberLogin");
    player.press("LoginButton");
}

// Ends when the character's screen is there. The field may still be loading then, which is why
// open_page waits once more.
void enter_world(Gamer& player) {
    player.press("ВОЙТИ В МИР");
    ASSERT_TRUE(player.until([&] { return player.sees("CharacterScreen"); }));
}

// Out of the field: by keys on a desktop, by the buttons in its corner on a phone.
void open_page(Gamer& player, const char* button, int key) {
    player.until([&] { return !player.device().field_loading(); });
    if (player.form.name == Gamer::PHONE.name)
        player.press(button);
    else
        player.press_key(key);
}

}

TEST_P(first_evening, leads_from_the_start_into_the_world_and_back) {
    game_settings settings;
    settings.testing = true;
    // With one seat, a single other player is enough to fill the world and bring up the queue.
    settings.capacity = 1;
    Gamer player(GetParam(), settings);
    player.wait(1);
    player.look("splash");
    player.wait(3);
    player.look("loading");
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

    // Called once the player sees the worlds and before he presses, so that he finds the seat
    // taken.
    const std::string other = seat_somebody(player.game);
    player.press("ВОЙТИ В МИР");
    ASSERT_TRUE(player.until([&] { return player.sees("ServerQueue"); }));
    player.look_everywhere("queue");
    player.game.ask("/v1/auth/logout", Value::record(), other);
    // The freed seat has to bring him in from the queue without another press.
    ASSERT_TRUE(player.until([&] { return player.sees("CharacterScreen"); }));

    // Each entry of set is a path with its value, so needs.hunger becomes 40 here. The stew then
    // has something to do: the profile has to rise above 50 after it is eaten.
    const Value gifts = Value::record({{"player", NAME},
                                       {"give", Value::record({{"stew", 3}, {"bread", 1}})},
                                       {"set", Value::list({Value::list({Value::list({"needs", "hunger"}), 40})})}});
    ASSERT_FALSE(player.game.server->arrange(gifts).has("error"));
    player.until([&] { return !player.device().field_loading(); });
    player.look_everywhere("world");
    open_page(player, "Персонаж", keys::TAB);
    player.press("Банка тушёнки");
    player.look_everywhere("bag");
    player.press("ПРИМЕНИТЬ");
    ASSERT_TRUE(player.until([&] { return player.session().profile()["needs"]["hunger"].real() > 50; }));
    player.press("CloseItemInspector");
    player.look_everywhere("character");
    player.press("Duvivuv · приложения");
    player.look_everywhere("apps");
    player.press("statistics");
    player.look("statistics");

    // The server's machine is switched off for a while.
    constexpr const char* LOST = "НЕТ СВЯЗИ С СЕРВЕРОМ";
    // The server goes while the player's program keeps running. The warning has to come up by
    // itself and, once the server is back, go by itself.
    player.game.server.reset();
    ASSERT_TRUE(player.until([&] { return player.sees(LOST); }));
    // Half a minute without an answer must not make the program give up, for it still has to find
    // the server afterwards.
    player.wait(30);
    player.look("lost");
    player.game.start_again();
    ASSERT_TRUE(player.until([&] { return !player.sees(LOST); }));
    player.look("found");

    // The program remembers him, until he leaves himself.
    player.start_again();
    player.press("ВОЙТИ В ИГРУ");
    enter_world(player);
    open_page(player, "Персонаж", keys::TAB);
    player.press("Duvivuv · приложения");
    player.press("settings");
    player.press("ГРАФИКА");
    player.look_everywhere("settings");
    player.press("АККАУНТ");
    player.press("Выйти из аккаунта");
    ASSERT_TRUE(player.until([&] { return player.sees("LoginScreen"); }));
    player.look("left");
    // The saved token has to go with him, or the next start would let him in again without a
    // password.
    EXPECT_TRUE(player.session().saved_session_token().empty());
    // The rules were accepted earlier and do not come up again, so the login leads straight to the
    // worlds.
    log_in(player);
    enter_world(player);
}

TEST(shell, stands_between_the_play_screen_and_the_session) {
    game_settings settings;
    // Without codes, enlist alone makes an account that can log in; no confirmation follows it.
    settings.codes = false;
    Gamer player(Gamer::DESKTOP, settings);
    player.game.enlist(NAME);
    player.press("ВОЙТИ В ИГРУ");
    log_in(player);
    player.press("RulesAgreement");
    player.press("ПРИНЯТЬ И ПРОДОЛЖИТЬ");
    enter_world(player);
    auto* shell = player.tree.root().child<class main>("Main");
    // Held weakly because the shell replaces this screen further down, and the test then asks
    // whether the old one is gone.
    const Weak<landscape_screen> character = dynamic_cast<landscape_screen*>(shell->screen);

    // A page that asks while another request runs is answered at once; the field also learns that its step never left.
    struct Case {
        const char* action;
        const char* failure;
    };
    // The move leaves "not_sent" behind for the field to read, entering the camp leaves nothing,
    // and both show the same message to the player.
    const Case cases[] = {{"cordon_move", "not_sent"}, {"camp_enter", ""}};
    for (const Case& c : cases) {
        player.until([&] { return !player.session().busy(); });
        // The failure is static and outlasts a case. Without clearing it, the "not_sent" of the
        // first would still be there in the second.
        auth_service::last_world_failure.clear();
        // Keeps the session busy, so that the page's request in the next line meets one that is
        // already running.
        player.session().inventory_action("use", "nothing");
        character->travel_requested.emit(c.action, Value::record(), 7);
        EXPECT_TRUE(player.sees("Дождитесь завершения текущего действия.")) << c.action;
        EXPECT_EQ(auth_service::last_world_failure, c.failure) << c.action;
    }

    // Wraps one key and its value in the list of changes that arrange takes. An empty Value takes
    // the entry away again, as the notice shows.
    const auto set = [&](const char* key, const Value& value) {
        const Value changes = Value::list({Value::list({Value::list({key}), value})});
        EXPECT_FALSE(player.game.server->arrange(Value::record({{"player", NAME}, {"set", changes}})).has("error"))
            << key;
    };
    set("server_notice", Value::record({{"text", "Чайник занят до утра."}}));
    EXPECT_TRUE(player.until([&] { return player.sees("Чайник занят до утра."); }));
    player.look("notice");
    set("server_notice", Value());
    EXPECT_TRUE(player.until([&] { return !player.sees("Чайник занят до утра."); }));

    // The bar begins as a child of the character's screen, and the signal has to move it to the
    // shell's own bar. A null request then dismisses it.
    auto* bar = character->add<Control>();
    character->footer_requested.emit(bar);
    EXPECT_EQ(bar->parent()->name(), "PinnedMerchantBar");
    character->footer_requested.emit(nullptr);
    // Asked at once, with no wait in between, while the pointer can still be used.
    EXPECT_TRUE(bar->closing());

    // The account's other character gets a play screen of its own.
    set("character_generation", 1);
    // The old screen has to be freed first; otherwise the wait for CharacterScreen could be
    // satisfied by the one that is on its way out.
    EXPECT_TRUE(player.until([&] { return !character; }));
    EXPECT_TRUE(player.until([&] { return player.sees("CharacterScreen"); }));

    // The signal comes twice, and the first one stays: the second must not put its text on the
    // screen.
    for (const char* message : {"", "Ещё раз"})
        player.session().client_outdated.emit(message);
    EXPECT_TRUE(player.sees("Вышла новая версия игры. Обновите клиент, чтобы войти."));
    EXPECT_FALSE(player.sees("Ещё раз"));
    player.look("outdated");
}

TEST(shell, does_not_begin_with_damaged_definitions) {
    // Has to happen before the Gamer is made, because the definitions are judged at the program's
    // start.
    game_data::replace("items.json", Value::record());
    Gamer player(Gamer::DESKTOP, {});
    EXPECT_TRUE(player.until([&] { return player.sees("ЗАКРЫТЬ"); }));
    player.look("damaged");
    EXPECT_FALSE(player.sees("Main"));
    // The replaced definitions would stay for the tests that follow. The checks above are EXPECT
    // and not ASSERT, so a failure still gets here.
    game_data::restore();
}

TEST(shell, wants_only_packs_that_this_client_can_use) {
    const int64_t version = game_data::version(), client = game_data::client();
    struct Case {
        Value version;
        Value client;
        bool wanted;
    };
    // A pack is wanted when its version is above ours and its client is ours. With version 12 and
    // client 3, a pack of 13 for 3 is taken, also when 13 comes as a floating number; 12 for 3, 13
    // for 4, "13" as text and a pack without a client are not.
    const Case cases[] = {{version + 1, client, true},
                          {static_cast<double>(version + 1), client, true},
                          {version, client, false},
                          {version + 1, client + 1, false},
                          {std::to_string(version + 1), client, false},
                          {version + 1, Value(), false}};
    for (const Case& c : cases)
        EXPECT_EQ(main::needs_content(Value::record({{"content_version", c.version}, {"content_client", c.client}})),
                  c.wanted)
            << json::write(c.version);
}

// The form's name becomes part of the test's name, so it has to consist of letters, digits or
// underscores and differ between the two.
INSTANTIATE_TEST_SUITE_P(, first_evening, testing::Values(Gamer::DESKTOP, Gamer::PHONE),
                         [](const auto& form) { return std::string(form.param.name); });
