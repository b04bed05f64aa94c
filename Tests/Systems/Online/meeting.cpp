// Two players meet over a line that loses, repeats and refuses, and a server that is killed twice; and a character is
// saved over such a line. Whoever plays here sees and presses what stands on his screen.
#include "Data/Models/rows.h"
#include "Platform/Device/keys.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Tests/Server/online_player.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/read_json.h"

namespace {

void open_app(Gamer& player, std::string_view app) {
    player.press("Duvivuv · приложения");
    player.press(app);
}

// Once the page has said that the server was away.
void look(Gamer& player, const char* name) {
    player.until([&] { return !player.sees("Refusal"); });
    player.look(name);
}

}

TEST(meeting, leaves_nothing_said_given_or_counted_twice) {
    Gamer anna(Gamer::DESKTOP, Gamer::open_world());
    anna.enter_world("Анна");
    const OnlinePlayer boris(anna.game, "Борислав");
    const std::string her = boris.act("search", "", "Анна")["results"][0]["id"].text();
    ASSERT_FALSE(her.empty());
    anna.until([&] { return !anna.device().field_loading(); });
    anna.press_key(keys::TAB);
    anna.game.server->arrange(read_json(R"({"faults": [
        {"on": "friend_request", "do": "lose", "times": 1},
        {"on": "search", "do": "refuse", "status": 503, "error": "server_busy", "times": 1},
        {"on": "send", "do": "repeat", "times": 1},
        {"on": "invite_group", "do": "lose", "times": 1},
        {"on": "mail_claim", "do": "lose", "times": 1}]})"));

    open_app(anna, "phone");
    anna.press("Phone_search");
    anna.type("SearchName", "борис");
    anna.press("Найти");
    anna.press("Found_" + boris.id);
    // Where she pressed twice now stands what takes it back.
    anna.press("Отозвать");
    anna.wait(0.5);
    ASSERT_TRUE(anna.until([&] { return !boris.look()["requests"].empty(); }));
    look(anna, "asked");
    EXPECT_EQ(boris.act("accept_friend", her)["social"]["friends"].size(), 1u);

    anna.press("Написать");
    EXPECT_TRUE(anna.until([&] { return anna.root().types_text(); })) << "else her letters press the game's keys";
    anna.type("MessageDraft", "Я у колодца.");
    anna.press("Отправить");
    const auto letters = [&] { return boris.act("read", her)["thread"]["messages"]; };
    ASSERT_TRUE(anna.until([&] { return !letters().empty(); }));
    anna.game.start_again();
    boris.act("send", her, "Иду.");
    ASSERT_TRUE(anna.until([&] { return anna.sees("Иду."); }));
    EXPECT_TRUE(anna.until([&] { return anna.root().types_text(); })) << "also when the server is back";
    EXPECT_EQ(letters().size(), 2u);
    look(anna, "wrote");

    // With him, and with somebody whom the server plays.
    const auto together = [&](size_t count) {
        return anna.until([&] { return boris.look()["group"]["members"].size() == count; });
    };
    anna.press("Contact_" + boris.id);
    anna.press("В ГРУППУ");
    ASSERT_TRUE(anna.until([&] { return !boris.look()["invites"].empty(); }));
    EXPECT_EQ(boris.look()["invites"].size(), 1u);
    boris.act("accept_invite", boris.look()["invites"][0]["id"]);
    ASSERT_TRUE(together(2));
    EXPECT_TRUE(anna.until([&] { return anna.sees("В ГРУППУ") && !anna.see("В ГРУППУ")->enabled(); }));
    std::string neighbour;
    for (const Value& person : anna.session().social->snapshot()["players"].items())
        if (person["id"] != boris.id)
            neighbour = person["id"].text();
    anna.press("ContactsNearby");
    anna.press("Contact_" + neighbour);
    anna.press("В ГРУППУ");
    ASSERT_TRUE(anna.until([&] { return anna.sees("Готово. Подтверждено сетью."); }));
    // He thinks about it for a while.
    anna.game.server->arrange(read_json(R"({"skip": 20})"));
    ASSERT_TRUE(together(3));
    look(anna, "together");

    // A purchase for which she has no room; then she has.
    const auto bag = [&](const char* wishes) {
        Value all = read_json(wishes);
        all.set("player", "Анна");
        return anna.game.server->arrange(all)["profile"]["inventory"];
    };
    bag(R"({"give": {"bread": 200}})");
    anna.game.command(anna.session().token(), "adventure", "black_market_buy",
                      Value::record({{"offer", "kit_road"}, {"revision", 0}, {"nonce", random_hex(16)}}));
    const int64_t before = rows::owned(bag(R"({"anew": true})"), "stew");
    open_app(anna, "mail");
    ASSERT_TRUE(anna.until([&] { return anna.sees("Letter_1"); }));
    anna.press("Letter_1");
    anna.press("MailClaim");
    anna.game.start_again();
    ASSERT_TRUE(anna.until([&] { return anna.sees("✓  Вложение получено"); }));
    look(anna, "parcel");
    EXPECT_EQ(rows::owned(bag("{}"), "stew"), before + 6);
    EXPECT_TRUE(anna.until([&] { return rows::owned(anna.session().profile()["inventory"], "stew") == before + 6; }));

    open_app(anna, "phone");
    anna.press("ПОКИНУТЬ ГРУППУ");
    anna.press("Удалить из друзей");
    EXPECT_TRUE(anna.until([&] {
        const Value left = boris.look();
        return left["friends"].empty() && left["group"]["leader"] == boris.id;
    }));
}

TEST(reset, can_be_taken_back_over_a_bad_line) {
    Gamer anna(Gamer::DESKTOP, Gamer::open_world());
    anna.enter_world("Анна");
    anna.until([&] { return !anna.device().field_loading(); });
    anna.press_key(keys::TAB);
    anna.game.server->arrange(read_json(R"({"faults": [
        {"on": "cancel_reset", "do": "refuse", "status": 409, "error": "try_later", "times": 1},
        {"on": "cancel_reset", "do": "drop", "times": 1}]})"));
    anna.game.ask("/v1/account",
                  Value::record({{"action", "reset_character"},
                                 {"nickname", "Анна"},
                                 {"password", LocalGame::PASSWORD},
                                 {"request_id", random_hex(16)}}),
                  anna.session().token());
    for (int time = 0; time < 3; time++) {
        ASSERT_TRUE(anna.until([&] { return anna.sees("ResetCancel") && anna.see("ResetCancel")->enabled(); })) << time;
        anna.press("ResetCancel");
    }
    EXPECT_TRUE(anna.until([&] { return !anna.sees("AccountBanner"); }));
}
