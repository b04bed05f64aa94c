// A player sees to his account, over a line that loses answers and brings requests twice.
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Device/keys.h"
#include "Platform/Files/user_files.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/shown_list.h"
#include "Server/Frame/store.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/Account/support_view.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/read_json.h"

namespace {

constexpr const char* NAME = "Перебежчик";
constexpr const char* NEW_PASSWORD = "новый пароль";

// Of every command the first answer is lost, and each one arrives twice.
constexpr const char* BAD_LINE = R"([
    {"on": "request_code", "do": "lose", "times": 1}, {"on": "change_email", "do": "lose", "times": 1},
    {"on": "change_password", "do": "lose", "times": 1}, {"on": "redeem_promocode", "do": "lose", "times": 1},
    {"on": "reset_character", "do": "lose", "times": 1}, {"on": "delete_account", "do": "lose", "times": 1},
    {"on": "chat", "do": "lose", "times": 1}, {"on": "/v1/account", "do": "repeat"},
    {"on": "/v1/support", "do": "repeat"}])";

class Owner : public Gamer {
public:
    explicit Owner(const Form& form) : Gamer(form, world()) {
        const Value asked = game.enlist(NAME).body;
        game.ask("/v1/auth/register/confirm",
                 Value::record({{"request", asked["request"]}, {"code", game.code_for(address())}}));
    }

    static std::string address() { return std::string(NAME) + "@example.org"; }
    static game_settings world() {
        game_settings its;
        its.testing = true;
        return its;
    }

    void open_account() {
        ASSERT_TRUE(until([&] { return sees("Field") && !device().field_loading(); }));
        if (form.name == PHONE.name)
            press("Персонаж");
        else
            press_key(keys::TAB);
        press("Duvivuv · приложения");
        press("profile");
        ASSERT_TRUE(until([&] { return !account().empty(); }));
    }
    Value account() {
        auto* page = dynamic_cast<profile_view*>(device().page());
        return page ? page->account() : Value();
    }
    // Until the answer has come: the first one never does.
    void insist(const char* button, const std::function<bool()>& done) {
        for (int i = 0; i < 3 && !done(); i++) {
            press(button);
            ASSERT_TRUE(until([&] { return !device().page()->busy(); })) << button;
        }
        EXPECT_TRUE(done()) << button;
    }
    size_t letters(const std::string& to) const {
        size_t count = 0;
        for (const std::string& file : user_files::list(game.folder + "/mail"))
            count += user_files::read(game.folder + "/mail/" + file)->find("Кому: " + to) == 0;
        return count;
    }
    void skip(double seconds) { game.server->arrange(Value::record({{"skip", seconds}})); }
};

}

TEST(account, is_seen_to_over_a_bad_line) {
    Owner player(Gamer::DESKTOP);
    player.enter_world(NAME);
    const std::string elsewhere = player.game.log_in(NAME);
    player.open_account();
    player.look("account");
    player.troubles(read_json(BAD_LINE));

    // His new address.
    const std::string address = "new@example.org";
    player.type("NewEmail", address);
    player.type("EmailPassword", LocalGame::PASSWORD);
    player.insist("Сохранить почту", [&] { return player.sees("Digits_change_email"); });
    EXPECT_EQ(player.letters(address), 1u);
    player.look("code");
    player.type("Digits_change_email", player.game.code_for(address));
    player.insist("Подтвердить новую почту", [&] { return player.account()["email"].text() == address; });
    EXPECT_EQ(player.game.ask("/v1/account", {}, elsewhere).status, 401);

    // His new password. The code came too late; he gets another one.
    player.type("CurrentPassword", LocalGame::PASSWORD);
    player.type("NewPassword", NEW_PASSWORD);
    player.type("NewPasswordRepeat", NEW_PASSWORD);
    player.insist("Сохранить пароль", [&] { return player.sees("Digits_change_password"); });
    player.skip(601);
    player.type("Digits_change_password", player.game.code_for(address));
    player.insist("Подтвердить смену пароля", [&] { return !player.sees("Digits_change_password"); });
    player.insist("Сохранить пароль", [&] { return player.sees("Digits_change_password"); });
    player.type("Digits_change_password", player.game.code_for(address));
    player.insist("Подтвердить смену пароля", [&] { return player.sees("Пароль изменён."); });
    EXPECT_EQ(player.game.log_in(NAME), "");

    // A present.
    player.press("Section_promo");
    player.type("PromoCode", "первый-костёр");
    const int64_t rubles = player.session().profile()["rubles"].whole();
    player.insist("Активировать", [&] { return !player.account()["promos"].empty(); });
    EXPECT_EQ(player.session().profile()["rubles"].whole(), rubles + 500);
    player.look("promo");

    // A letter to the support, and its answer.
    player.press("Section_support");
    player.type("SupportMessage", "Где мой рюкзак?");
    player.press("Отправить");
    // Writing on, he presses no key of the game.
    player.press_key('M');
    player.press("Повторить");
    ASSERT_TRUE(player.until([&] { return player.sees("Чат с поддержкой") && player.sees("Где мой рюкзак?"); }));
    player.look("support");
    EXPECT_EQ(player.see("Где мой рюкзак?")->above<ShownList>()->children().size(), 2u);

    // A long talk. He asks for its beginning, looks elsewhere before it comes, and gets it when he is back.
    {
        store kept;
        ASSERT_TRUE(kept.open(player.game.folder + "/world.sqlite"));
        for (int i = 0; i < 60; i++)
            kept.change("INSERT INTO ticket_messages (ticket, sender, at, body) VALUES (1, 'player', 1, 'Ау!')");
        ASSERT_TRUE(kept.commit());
    }
    constexpr const char* OLDER = "Предыдущие сообщения";
    player.troubles(read_json(R"([{"on": "/v1/support", "do": "delay", "seconds": 1}])"));
    for (int i = 0; i < 2; i++) {
        player.press("Section_promo");
        player.press("Section_support");
        player.press(OLDER);
    }
    EXPECT_TRUE(player.until([&] { return !player.sees(OLDER); }));

    // Another character: he goes on without his password, which nothing has remembered.
    player.arrange({}, Value::record({{"second_character_key", 1}}));
    const Value key = rows::find(player.session().profile()["inventory"], "definition_id", "second_character_key");
    player.session().inventory_action("use", key["instance_id"].view());
    ASSERT_TRUE(player.until([&] { return !player.session().busy(); }));
    player.press("Section_account");
    ASSERT_TRUE(player.until([&] { return player.account()["second_character"].is_record(); }));
    player.press("Сменить персонажа");
    player.press("ВОЙТИ В ИГРУ");
    player.press("ВОЙТИ В МИР");
    ASSERT_TRUE(player.until([&] { return player.sees("CharacterScreen"); }));
    EXPECT_NE(player.session().profile()["display_name"].text(), NAME);
    EXPECT_TRUE(player.session().saved_session_token().empty());
}

TEST(account, begins_anew_and_ends_without_a_trace) {
    Owner player(Gamer::PHONE);
    player.enter_world(NAME);
    player.arrange({{Value::list({"level"}), 9}});
    player.session().social->act("chat_send", "", "Всем привет");
    player.open_account();
    player.look("account");
    player.troubles(read_json(BAD_LINE));

    // Whoever looks for danger isn't let out of it at once.
    const auto fights = [&] { return player.account()["pvp"]["enabled"].boolean(); };
    player.press("PvpToggle");
    player.press("Включить PVP");
    ASSERT_TRUE(player.until(fights));
    player.press("PvpToggle");
    player.wait(1);
    EXPECT_TRUE(fights());
    player.look("pvp");

    const auto type_password = [&](const char* field) { player.type(field, LocalGame::PASSWORD); };
    player.press("Сбросить прогресс");
    player.type("ResetNickname", NAME);
    type_password("ResetPassword");
    player.press("Подтвердить сброс");
    // No answer comes, but he sees soon that it was heard.
    ASSERT_TRUE(player.until([&] { return player.sees("Отменить сброс"); }));
    player.look("reset");
    player.skip(3601);
    ASSERT_TRUE(player.until([&] { return player.session().profile()["level"].whole() == 1; }));

    player.open_account();
    player.press("Удалить аккаунт");
    type_password("DeletePassword");
    player.insist("Получить код", [&] { return player.sees("Digits_delete_account"); });
    player.type("Digits_delete_account", player.game.code_for(Owner::address()));
    player.press("Подтвердить удаление");
    ASSERT_TRUE(player.until([&] { return player.sees("Отменить удаление"); }));
    player.look("deletion");
    player.skip(3590);
    ASSERT_TRUE(player.until([&] { return player.sees("LoginScreen"); }));
    player.look("deleted");
    EXPECT_TRUE(static_cast<Label*>(player.see("LoginError"))->text().starts_with("Аккаунт удалён."));
    EXPECT_EQ(player.letters(""), 0u);

    player.game.server.reset();
    store kept;
    ASSERT_TRUE(kept.open(player.game.folder + "/world.sqlite"));
    constexpr Statement TABLES[] = {"SELECT * FROM accounts",   "SELECT * FROM characters", "SELECT * FROM sections",
                                    "SELECT * FROM chat",       "SELECT * FROM events",     "SELECT * FROM codes",
                                    "SELECT * FROM attempts",   "SELECT * FROM requests",   "SELECT * FROM messages",
                                    "SELECT * FROM letters",    "SELECT * FROM tickets",    "SELECT * FROM invitations",
                                    "SELECT * FROM intentions", "SELECT * FROM bags"};
    for (const Statement table : TABLES)
        EXPECT_EQ(text::lower(json::write(kept.rows(table))).find(text::lower(NAME)), std::string::npos)
            << table.text();
}

// Whatever a server says, the page shows what it can.
TEST(account, bears_records_of_any_shape) {
    Tree tree(make<WindowSurface>(Window::unseen({1600, 900})));
    auto* page = tree.root().add<profile_view>();
    tree.frame();
    constexpr const char* RECORDS[] = {
        R"({"nickname": 5})",
        R"({"email": ["%s"], "server_time": "now", "pvp": 7, "promos": {"code": 1}, "second_character": "Ян"})",
        R"({"codes_required": 1, "email_verified": "yes", "pvp": {"enabled": true, "off_at": 1e300},
            "promos": [null, [], {"code": "%d%s"}], "second_character": {}, "reset_at": -1e300, "delete_at": 1e300})",
    };
    auto* support = page->find<support_view>("SupportView");
    for (const char* record : RECORDS) {
        page->show_account(read_json(record));
        page->show_section("promo");
        tree.frame();
        page->show_section("support");
        tree.frame();
        support->receive(read_json(record));
        tree.frame();
    }
    constexpr const char* ANSWERS[] = {
        R"({"tickets": [1, null, {"id": "a"}, {"id": 3}, {"id": 3}], "messages": 4, "older": "x"})",
        R"({"tickets": [{"id": 4, "kind": "chat", "status": "open"}], "selected": [], "messages": [7, {"id": -1}]})",
        R"({"selected": {"id": 4}, "messages": [7, {"id": 1, "body": 5, "at": 1e300}, {"id": 1}], "older": -5})",
    };
    for (const char* answer : ANSWERS) {
        support->receive(read_json(answer));
        tree.frame();
    }
    EXPECT_EQ(page->seconds_until(1e300), 1000000);
}
