#include <gtest/gtest.h>

#include <future>

#include "Data/Models/player_profile.h"
#include "Data/Models/rows.h"
#include "Data/Models/server_directory.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/user_files.h"
#include "Platform/Network/http_connection.h"
#include "Server/Frame/side_work.h"
#include "Server/Frame/store.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/Server/online_player.h"
#include "Tests/local_game.h"
#include "Tests/patience.h"

namespace {

Value account_action(std::string_view name, Value fields = Value::record()) {
    fields.set("action", name);
    if (!fields.has("request_id"))
        fields.set("request_id", random_hex(16));
    return fields;
}

}

TEST(accounts, way_from_registration_into_a_world) {
    LocalGame game(game_settings{});
    const LocalGame::Reply asked = game.enlist("Волк_07");
    ASSERT_EQ(asked.body["verification"].text(), "email");
    EXPECT_EQ(game.log_in("Волк_07"), "");

    Value confirmation = Value::record({{"request", asked.body["request"]}, {"code", "не код"}});
    EXPECT_EQ(game.ask("/v1/auth/register/confirm", confirmation).body["error"].text(), "code_wrong");
    confirmation.set("code", game.code_for("Волк_07@example.org"));
    // The second time because the first answer was lost.
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(game.ask("/v1/auth/register/confirm", confirmation).body["username"].text(), "Волк_07");
    confirmation.set("code", "не код");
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

TEST(accounts, say_what_is_wrong_with_a_registration) {
    LocalGame game;
    game.enlist("Занято");
    struct Case {
        const char* changed;
        const char* error;
    };
    const Case cases[] = {
        {R"({"email":"без собаки"})", "invalid_email"},
        {R"({"username":"аб"})", "invalid_username"},
        {R"({"username":"два слова"})", "invalid_username"},
        {R"({"username":"ЗАНЯТО"})", "username_taken"},
        {R"({"email":"занято@example.org"})", "email_taken"},
        {R"({"password":"1234567"})", "invalid_password"},
        {R"({"adult":false})", "consent_required"},
        {R"({"consent":"0"})", "consent_required"},
        {R"({"username":5})", "invalid_payload"},
        {"{}", ""},
    };
    for (const Case& c : cases) {
        Value body = Value::record({{"email", "new@example.org"},
                                    {"username", "Новенький"},
                                    {"password", "12345678"},
                                    {"consent", "1"},
                                    {"adult", true}});
        body.merge(*json::read(c.changed));
        EXPECT_EQ(game.ask("/v1/auth/register", body).body["error"].text(), c.error) << c.changed;
    }
}

TEST(accounts, forgotten_password_comes_back_by_mail_to_its_owner_only) {
    LocalGame game(game_settings{});
    const auto confirm = [&](std::string_view path, const Value& asked, std::string_view code,
                             std::string_view password = "новый пароль") {
        return game
            .ask(path, Value::record({{"request", asked["request"]}, {"code", code}, {"new_password", password}}))
            .body;
    };
    const Value enlisted = game.enlist("Склеротик").body;
    confirm("/v1/auth/register/confirm", enlisted, game.code_for("Склеротик@example.org"));
    Clock::move(1);
    const std::string token = game.log_in("Склеротик");

    const auto start = [&](const char* login) {
        return game.ask("/v1/auth/reset/start", Value::record({{"login", login}})).body;
    };
    // Strangers get the same answer, and no way on.
    const Value stranger = start("Никто");
    EXPECT_EQ(stranger["verification"].text(), "email");
    EXPECT_EQ(confirm("/v1/auth/reset/confirm", stranger, "000000")["error"].text(), "code_wrong");
    const Value asked = start(" склеротик@example.org ");
    EXPECT_EQ(start("Склеротик")["error"].text(), "code_cooldown");
    const std::string code = game.code_for("Склеротик@example.org");
    const std::string wrong = code == "111111" ? "222222" : "111111";
    for (int i = 0; i < 5; i++)
        EXPECT_EQ(confirm("/v1/auth/reset/confirm", asked, wrong)["error"].text(), "code_wrong");
    EXPECT_EQ(confirm("/v1/auth/reset/confirm", asked, code)["error"].text(), "code_attempts");

    Clock::move(61);
    const Value second = start("Склеротик");
    Clock::move(601);
    EXPECT_EQ(confirm("/v1/auth/reset/confirm", second, game.code_for("Склеротик@example.org"))["error"].text(),
              "code_expired");
    const Value third = start("Склеротик");
    EXPECT_EQ(confirm("/v1/auth/reset/confirm", third, game.code_for("Склеротик@example.org"))["reset"], true);
    // The answer may have been lost: the same once more is no mistake, another password is.
    EXPECT_EQ(confirm("/v1/auth/reset/confirm", third, game.code_for("Склеротик@example.org"))["reset"], true);
    EXPECT_EQ(confirm("/v1/auth/reset/confirm", third, game.code_for("Склеротик@example.org"), "другой пароль")["error"]
                  .text(),
              "code_invalid");
    EXPECT_EQ(game.ask("/v1/me?lobby=1", {}, token).status, 401);
    EXPECT_EQ(game.log_in("Склеротик"), "");
    const Value login = Value::record({{"username", "Склеротик"}, {"password", "новый пароль"}});
    const std::string owner = game.ask("/v1/auth/login", login).body["access_token"].text();

    // A stranger who plays with it closes the forgotten password for a day, and nothing else.
    Value guessed;
    for (int i = 0; i < 15; i++) {
        Clock::move(i % 5 == 0 ? 3601 : 0.01);
        guessed = i % 5 == 0 ? start("Склеротик") : guessed;
        EXPECT_EQ(confirm("/v1/auth/reset/confirm", guessed, "?")["error"].text(), "code_wrong") << i;
    }
    Clock::move(61);
    EXPECT_EQ(start("Склеротик")["error"].text(), "code_locked");
    const Value wish = account_action("request_code", Value::record({{"purpose", "change_password"}}));
    EXPECT_EQ(game.ask("/v1/account", wish, owner).body["error"].text(), "");
}

// Neither the disk nor anybody's letter-box is theirs to fill.
TEST(accounts, strangers_get_few_codes_and_no_letters) {
    LocalGame game(game_settings{});
    const auto start = [&](const std::string& login) {
        return game.ask("/v1/auth/reset/start", Value::record({{"login", login}})).body;
    };
    EXPECT_EQ(start(std::string(255, 'a'))["error"].text(), "invalid_payload");
    for (int round = 0; round < 3; round++) {
        const Value asked = start("some@example.org\nТема: Вы выиграли");
        for (int i = 0; i < 5; i++)
            game.ask("/v1/auth/reset/confirm",
                     Value::record({{"request", asked["request"]}, {"code", "?"}, {"new_password", "новый пароль"}}));
        Clock::move(61);
    }
    EXPECT_TRUE(user_files::list(game.folder + "/mail").empty());
    for (int i = 0; i < 30; i++)
        EXPECT_EQ(start("Никто-" + std::to_string(i))["error"].text(), "");
    EXPECT_EQ(start("Никто")["error"].text(), "too_many_attempts");
    Clock::move(61);
    EXPECT_EQ(start("Никто")["error"].text(), "");
}

// Who holds a login for a moment may neither guess the password nor go on once the account is blocked.
TEST(accounts, are_safe_from_a_borrowed_login) {
    LocalGame game;
    const std::string token = game.play("Растяпа");
    const auto change = [&](const char* password) {
        const Value fields = Value::record({{"password", password}, {"new_password", "12345678"}});
        return game.ask("/v1/account", account_action("change_password", fields), token).body["error"].text();
    };
    for (int i = 0; i < 10; i++)
        EXPECT_EQ(change("наугад"), "invalid_current_password") << i;
    EXPECT_EQ(change(LocalGame::PASSWORD), "too_many_attempts");
    Clock::move(61);
    EXPECT_EQ(change(LocalGame::PASSWORD), "");

    EXPECT_EQ(game.ask("/v1/me", {}, token).status, 200);
    store kept;
    ASSERT_TRUE(kept.open(game.folder + "/world.sqlite"));
    kept.change("UPDATE accounts SET blocked = 'Торговля чужими вещами.'");
    ASSERT_TRUE(kept.commit());
    const LocalGame::Reply blocked = game.ask("/v1/me", {}, token);
    EXPECT_EQ(blocked.status, 403);
    EXPECT_EQ(blocked.body["error"].text(), "player_blocked");
    EXPECT_EQ(blocked.body["message"].text(), "Торговля чужими вещами.");
}

// Who knows the old password tries it again and again while the owner changes it: none of his logins outlives that.
TEST(accounts, an_old_password_opens_nothing_any_more) {
    using enum HttpConnection::State;
    LocalGame game;
    const std::string owner = game.play("Хозяин");
    const std::string login = json::write(Value::record({{"username", "Хозяин"}, {"password", LocalGame::PASSWORD}}));
    struct Thief {
        HttpConnection line;
        std::string answer = {};
    };
    std::vector<Thief> thieves(12);
    std::vector<std::string> tokens;
    for (Thief& one : thieves)
        one.line.open(*Address::read(game.server->address()));
    const auto try_again = [&] {
        game.server->poll();
        for (Thief& one : thieves) {
            const bool is_ready = one.line.poll() == ready;
            one.answer += one.line.read();
            if (!is_ready)
                continue;
            const Value told = json::read(std::exchange(one.answer, "")).value_or(Value());
            if (told.has("access_token"))
                tokens.push_back(told["access_token"].text());
            one.line.ask("POST", "/v1/auth/login", {}, login);
        }
    };
    const Value wish = account_action(
        "change_password", Value::record({{"password", LocalGame::PASSWORD}, {"new_password", "новый пароль"}}));
    for (const Patience patience(10); tokens.size() < thieves.size() && !patience.over();)
        try_again();
    EXPECT_EQ(LocalGame::ask_at(game.server->address(), try_again, "/v1/account", wish, owner).status, 200);
    for (int round = 0; round < 200; round++) {
        try_again();
        Patience::rest(0.002);
    }
    EXPECT_GE(tokens.size(), thieves.size());
    for (const std::string& token : tokens)
        EXPECT_EQ(game.ask("/v1/account", {}, token).status, 401);
}

// However many passwords one caller sends, the next one's turn comes after the first of them.
TEST(accounts, callers_take_turns) {
    std::string done;
    std::promise<void> all_there;
    {
        side_work desk(1);
        desk.give("a", [opened = all_there.get_future().share()] { opened.wait(); });
        for (int i = 0; i < 3; i++)
            desk.give("a", [&done] { done += 'a'; });
        desk.give("b", [&done] { done += 'b'; });
        desk.give("c", [&done] { done += 'c'; });
        all_there.set_value();
        for (const Patience patience(10); !patience.over() && done.size() < 5;)
            Patience::rest(0.01);
    }
    EXPECT_EQ(done, "bcaaa");
}

// A minute has thirty codes for everybody at one address. The player asks last, and yet comes before them all: neither
// made-up tokens nor many logins bring somebody more turns.
TEST(accounts, nobody_pushes_himself_forward) {
    constexpr int MANY = 40;
    for (const bool has_logins : {false, true}) {
        LocalGame game;
        const std::string token = game.play("Хозяин");
        game.enlist("Наглец");
        store kept;
        ASSERT_TRUE(kept.open(game.folder + "/world.sqlite"));
        for (int i = 0; has_logins && i < MANY; i++)
            kept.change(
                "INSERT INTO sessions (token, account, created_at) SELECT ?, id, created_at FROM accounts "
                "WHERE username = 'Наглец'",
                {sha256(std::to_string(i))});
        ASSERT_TRUE(kept.commit());
        std::vector<HttpConnection> lines(MANY + 1);
        const auto serve = [&] {
            const auto is_ready = [](HttpConnection& line) {
                line.read();
                return line.poll() == HttpConnection::State::ready;
            };
            for (const Patience patience(10); !patience.over() && !std::ranges::all_of(lines, is_ready);)
                game.server->poll();
        };
        for (HttpConnection& line : lines)
            line.open(*Address::read(game.server->address()));
        serve();
        for (int i = 0; i <= MANY; i++) {
            lines[i].ask("POST", "/v1/auth/reset/start",
                         {"Authorization: Bearer " + (i < MANY ? std::to_string(i) : token)},
                         json::write(Value::record({{"login", "Никто " + std::to_string(i)}})));
            lines[i].poll();
        }
        serve();
        EXPECT_EQ(lines[MANY - 1].status(), 429) << has_logins;
        EXPECT_EQ(lines[MANY].status(), 200) << has_logins;
    }
}

// However an address is written, it is one mailbox.
TEST(accounts, mail_few_codes_and_say_when_there_were_too_many_wrong_ones) {
    LocalGame game(game_settings{});
    const auto enlist = [&](const char* email) {
        return game
            .ask("/v1/auth/register", Value::record({{"email", email},
                                                     {"username", "Новенький"},
                                                     {"password", "12345678"},
                                                     {"consent", "1"},
                                                     {"adult", true}}))
            .body;
    };
    Value asked = enlist("new@example.org");
    EXPECT_EQ(enlist("New@Example.org")["error"].text(), "code_cooldown");
    for (int i = 0; i < 15; i++) {
        if (i % 5 == 0 && i > 0) {
            Clock::move(61);
            asked = enlist(i == 5 ? "NEW@example.org" : "new@example.ORG");
        }
        Clock::move(0.01);
        const Value guess = Value::record({{"request", asked["request"]}, {"code", "?"}});
        EXPECT_EQ(game.ask("/v1/auth/register/confirm", guess).body["error"].text(), "code_wrong") << i;
    }
    Clock::move(61);
    EXPECT_EQ(enlist("new@example.org")["error"].text(), "code_locked");
    EXPECT_NE(game.latest_letter("new@example.ORG").find("24 часа"), std::string::npos);
    // A day later nobody can read them any more.
    game.server->arrange(Value::record({{"skip", 24 * 3600 + 1}}));
    EXPECT_EQ(game.latest_letter("new@example.ORG"), "");
}

TEST(accounts, page_changes_what_its_owner_may_change) {
    LocalGame game;
    const std::string token = game.play("Хозяин"), other = game.log_in("Хозяин");
    const auto act = [&](std::string_view action, const Value& fields) {
        return game.ask("/v1/account", account_action(action, fields), token);
    };
    // A wrong password is no reason to log the player out.
    const LocalGame::Reply refused =
        act("change_password", Value::record({{"password", "не тот"}, {"new_password", "12345678"}}));
    EXPECT_EQ(refused.status, 400);
    EXPECT_EQ(refused.body["error"].text(), "invalid_current_password");
    EXPECT_EQ(game.ask("/v1/account", {}, other).status, 200);
    const Value email = Value::record({{"password", LocalGame::PASSWORD}, {"email", "other@example.org"}});
    EXPECT_EQ(act("change_email", email).body["account"]["email"].text(), "other@example.org");
    EXPECT_EQ(game.ask("/v1/account", {}, other).status, 401);
    EXPECT_EQ(game.ask("/v1/account", {}, token).status, 200);

    EXPECT_EQ(act("pvp_mode", Value::record({{"enabled", true}})).body["account"]["pvp"]["enabled"], true);
    EXPECT_EQ(act("pvp_mode", Value::record({{"enabled", false}})).body["error"].text(), "pvp_locked");
    const auto rename = [&](const char* name) {
        return game.ask("/v1/profile/name", Value::record({{"display_name", name}}), token).body;
    };
    const OnlinePlayer neighbour(game, "Сосед");
    EXPECT_EQ(rename("Барин")["error"].text(), "rename_card_required");
    game.server->arrange(*json::read(R"({"player":"Хозяин","give":{"rename_card":1}})"));
    EXPECT_EQ(rename("сосед")["error"].text(), "name_taken");
    EXPECT_EQ(rename("Нет!")["error"].text(), "invalid_name_characters");
    EXPECT_EQ(rename(" Барин ")["profile"]["display_name"].text(), "Барин");

    EXPECT_EQ(act("swap_character", Value::record()).body["error"].text(), "no_second_character");
    const Value key =
        game.server->arrange(Value::record({{"player", "Барин"},
                                            {"give", Value::record({{"second_character_key", 1}})},
                                            {"set", Value::list({Value::list({Value::list({"zps"}), 70})})}}));
    const Value card = rows::find(key["profile"]["inventory"], "definition_id", "second_character_key");
    game.command(token, "inventory", "use", Value::record({{"instance_id", card["instance_id"]}}));
    // Nobody leaves his group by turning into somebody else.
    neighbour.act("invite_group", key["profile"]["id"]);
    const Value invitation = game.ask("/v1/social?after=0", {}, token).body["social"]["invites"][0]["id"];
    game.ask("/v1/social/action",
             Value::record({{"action", "accept_invite"}, {"target", invitation}, {"request_id", random_hex(16)}}),
             token);
    EXPECT_EQ(act("swap_character", Value::record()).body["error"].text(), "character_busy");
    neighbour.act("leave_group");
    Clock::move(1);
    EXPECT_EQ(act("swap_character", Value::record()).body["account"]["nickname"].text(), "Барин-2");
    EXPECT_EQ(game.ask("/v1/me", {}, token).body["profile"]["zps"].whole(), 70);
}

TEST(accounts, begin_anew_or_vanish_after_an_hour) {
    LocalGame game;
    const std::string token = game.play("Передумавший");
    const Value confirmation = Value::record({{"password", LocalGame::PASSWORD}, {"nickname", "Передумавший"}});
    const auto act = [&](std::string_view action) {
        return game.ask("/v1/account", account_action(action, confirmation), token).body["account"];
    };
    const auto level = [&] { return game.ask("/v1/me", {}, token).body["profile"]["level"].whole(); };
    game.server->arrange(*json::read(R"({"player":"Передумавший","set":[[["level"],9]]})"));

    EXPECT_GT(act("reset_character")["reset_at"].real(), 0);
    EXPECT_EQ(act("cancel_reset")["reset_at"].real(), 0);
    game.server->arrange(Value::record({{"skip", 3601}}));
    EXPECT_EQ(level(), 9);
    // He has grown up to a quest far away, and hears of it.
    const auto letters = [&] {
        game.server->arrange(*json::read(R"({"player": "Передумавший", "set": [[["level"], 3],
            [["campaign"], {"quests": {"winter_near": {"stage": 0, "done": true}}}]]})"));
        return game.ask("/v1/social?after=0", {}, token).body["social"]["mail_unread"].whole();
    };
    const int64_t first = letters();
    EXPECT_GT(first, 0);
    game.server->arrange(*json::read(R"({"player":"Передумавший","set":[[["zps"],90000]]})"));
    act("reset_character");
    // While no newcomer could live he waits.
    Value stats = game_data::parsed("character_stats.json");
    stats.set({"stats", 0, "base"}, 0);
    {
        const Definitions today = {{"character_stats.json", stats}};
        game.server->arrange(Value::record({{"skip", 3601}}));
        EXPECT_EQ(level(), 3);
    }
    game.server->arrange(Value::record({{"skip", 1}}));
    EXPECT_EQ(level(), 1);
    // What was paid for stays.
    EXPECT_EQ(game.ask("/v1/me", {}, token).body["profile"]["zps"].whole(), 90000);
    EXPECT_EQ(game.ask("/v1/me", {}, token).body["profile"]["character_generation"].whole(), 1);
    EXPECT_GT(letters(), first) << "He is called again";

    EXPECT_GT(act("delete_account")["delete_at"].real(), 0);
    game.server->arrange(Value::record({{"skip", 3601}}));
    EXPECT_EQ(game.ask("/v1/me", {}, token).status, 401);
    EXPECT_EQ(game.enlist("Передумавший").body["registered"], true);
}

TEST(accounts, repeated_commands_are_carried_out_once) {
    LocalGame game;
    const std::string token = game.play("Настойчивый");
    const Value redeem = account_action("redeem_promocode", Value::record({{"code", "первый-костёр"}}));
    double seen = 0;
    for (int i = 0; i < 3; i++) {
        const Value reply = game.ask("/v1/account", redeem, token).body;
        EXPECT_EQ(reply["promo"]["already"], false);
        EXPECT_EQ(reply["account"]["promos"].size(), 1u);
        // The world has gone on since.
        EXPECT_GE(reply["profile"]["travel"]["updated_at"].real(), seen);
        Clock::move(1);
        seen = game.ask("/v1/me", {}, token).body["profile"]["travel"]["updated_at"].real();
    }
    EXPECT_EQ(game.ask("/v1/me", {}, token).body["profile"]["rubles"].whole(), 500);
    EXPECT_EQ(
        game.ask("/v1/account", account_action("redeem_promocode", Value::record({{"code", "первый-костёр"}})), token)
            .body["promo"]["already"],
        true);
    const Value other = account_action("cancel_reset", Value::record({{"request_id", redeem["request_id"]}}));
    EXPECT_EQ(game.ask("/v1/account", other, token).body["error"].text(), "request_conflict");

    const Value letter =
        Value::record({{"action", "create"}, {"message", "Хочу лодку."}, {"request_id", random_hex(16)}});
    game.ask("/v1/support", letter, token);
    const Value support = game.ask("/v1/support", letter, token).body["support"];
    EXPECT_EQ(support["tickets"].size(), 1u);
    EXPECT_EQ(support["messages"][0]["body"].text(), "Хочу лодку.");
    EXPECT_EQ(support["selected"]["id"], support["tickets"][0]["id"]);
    const auto write_more = [&] {
        return game
            .ask("/v1/support",
                 Value::record({{"action", "chat"}, {"message", "И вёсла."}, {"request_id", random_hex(16)}}), token)
            .body["error"]
            .text();
    };
    for (int i = 1; i < 60; i++)
        EXPECT_EQ(write_more(), "");
    EXPECT_EQ(write_more(), "too_many_requests");

    // No hand gives three thousand commands in an hour. Those that were carried out are still answered.
    store kept;
    ASSERT_TRUE(kept.open(game.folder + "/world.sqlite"));
    kept.change(
        "INSERT INTO requests WITH RECURSIVE number (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM number WHERE n < 3000) "
        "SELECT account, printf('%032x', n), '', '{}', at FROM number, (SELECT account, max(at) AS at FROM requests)");
    ASSERT_TRUE(kept.commit());
    EXPECT_EQ(game.ask("/v1/account", account_action("cancel_reset"), token).body["error"].text(), "too_many_requests");
    EXPECT_EQ(game.ask("/v1/account", redeem, token).body["promo"]["already"], false);
}
