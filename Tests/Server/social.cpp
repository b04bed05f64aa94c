#include <gtest/gtest.h>

#include "Data/Models/points.h"
#include "Data/Models/profile_patch.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Tests/Server/online_player.h"
#include "Tests/read_json.h"

TEST(social, friends_find_and_write_each_other) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    const Value found = anna.act("search", "", "борисл")["results"];
    ASSERT_EQ(found.size(), 1u);
    const Value his = found[0]["id"];
    // They begin beside each other, not one in the other.
    const auto place = [](const OnlinePlayer& who) { return to_point(who.arrange("{}")["travel"]["cordon"]["point"]); };
    EXPECT_GT(place(anna).distance(place(boris)), 50);
    EXPECT_LT(place(anna).distance(place(boris)), 300);
    EXPECT_EQ(anna.refused("send", his, "Привет!"), "friends_only");
    EXPECT_TRUE(anna.act("friend_request", his).has("social"));
    EXPECT_EQ(anna.look()["events"][0]["text"].text(), "Приглашение отправлено. Ответит Борислав.");
    EXPECT_EQ(anna.refused("friend_request", his), "invite_pending");
    EXPECT_EQ(anna.refused("accept_friend", his), "invite_expired");
    // Taken back and asked again: one notice.
    anna.act("remove_friend", his);
    EXPECT_EQ(anna.refused("friend_request", his), "");
    EXPECT_EQ(boris.look()["events"].size(), 1u);

    const Value invited = boris.look();
    EXPECT_EQ(invited["requests"][0]["incoming"], true);
    EXPECT_EQ(invited["events"][0]["kind"].text(), "friend_invite");
    EXPECT_EQ(invited["badge_count"].whole(), 1);
    // To ask her as well is to accept.
    EXPECT_EQ(boris.refused("friend_request", anna.id), "");
    EXPECT_EQ(boris.look()["events"][1]["text"].text(), "Анна теперь у вас в друзьях.");
    EXPECT_EQ(boris.refused("accept_friend", anna.id), "already_friends");
    anna.act("send", his, "Привет!");
    EXPECT_EQ(boris.look()["unread"].whole(), 1);
    EXPECT_EQ(boris.act("read", anna.id)["thread"]["messages"][0]["text"].text(), "Привет!");
    EXPECT_EQ(boris.look()["unread"].whole(), 0);
    EXPECT_EQ(anna.look()["friends"][0]["online"], true);
    EXPECT_FALSE(rows::find(anna.look()["players"], "name", "Борислав").is_null());

    for (int i = 1; i < 300; i++)
        anna.act("send", his, "Ау!");
    EXPECT_EQ(anna.refused("send", his, "Ау!"), "too_many_requests");
    game.server->arrange(read_json(R"({"skip": 3601})"));
    game.ask("/v1/me", {}, boris.token);
    boris.act("read", anna.id);

    // Old letters stay, whoever ends the friendship, and the last one can still be read.
    anna.act("send", his, "Пока!");
    anna.act("remove_friend", his);
    EXPECT_EQ(boris.act("read", anna.id)["thread"]["messages"][49]["text"].text(), "Пока!");
    EXPECT_EQ(boris.look()["unread"].whole(), 0);
    EXPECT_EQ(boris.refused("send", anna.id, "Как так?"), "friends_only");

    EXPECT_FALSE(anna.look().has("chat"));
    // Nothing of this can be seen.
    EXPECT_EQ(boris.refused("chat_send", "", "\u200b \u2800\ufe0f"), "invalid_message");
    boris.act("chat_send", "", "Есть кто живой?");
    EXPECT_EQ(boris.refused("chat_send", "", "Ау!"), "chat_cooldown");
    EXPECT_EQ(anna.look("&chat=1")["chat"][0]["text"].text(), "Есть кто живой?");
}

// Whoever asks learns what came of it, and a no holds for a while.
TEST(social, nobody_is_asked_again_and_again) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    const auto told = [](const OnlinePlayer& who, const char* kind) {
        return rows::find(who.look()["events"], "kind", kind)["text"].text();
    };
    struct Case {
        const char *asks, *declines, *where, *answer;
    };
    constexpr Case CASES[] = {
        {"invite_group", "decline_invite", "invites", "Борислав не идёт в вашу группу."},
        {"duel_request", "duel_decline", "duel_invites", "Борислав отказывается от дуэли."},
        {"trade_request", "trade_decline", "trade_invites", "Борислав отказывается от обмена."},
    };
    for (const Case& one : CASES) {
        EXPECT_EQ(anna.refused(one.asks, boris.id), "") << one.asks;
        const Value id = boris.look()[one.where][0]["id"];
        EXPECT_EQ(boris.refused(one.declines, id), "");
        EXPECT_EQ(boris.look()[one.where].size(), 0u);
        const Value events = anna.look()["events"];
        EXPECT_EQ(events[events.size() - 1]["text"].text(), one.answer);
        EXPECT_EQ(anna.refused(one.asks, boris.id), "player_busy") << "she has her answer";
        EXPECT_EQ(boris.refused(one.declines, id), "");
        EXPECT_EQ(anna.look()["events"].size(), events.size()) << "declined once";
    }
    EXPECT_EQ(boris.refused("invite_group", anna.id), "") << "he may ask her";
    game.server->arrange(Value::record({{"skip", 121}}));
    EXPECT_EQ(told(boris, "declined"), "Анна не отвечает на приглашение в группу.");

    EXPECT_EQ(anna.refused("friend_request", boris.id), "");
    boris.act("remove_friend", anna.id);
    EXPECT_EQ(anna.refused("friend_request", boris.id), "invite_pending");
    EXPECT_EQ(boris.refused("friend_request", anna.id), "");
    anna.act("accept_friend", boris.id);
    EXPECT_EQ(anna.look()["friends"].size(), 1u);
}

TEST(social, a_group_has_a_leader_and_room_for_five) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав"), vera(game, "Веста");
    const auto invitation = [](const OnlinePlayer& who) { return who.look()["invites"][0]["id"]; };
    const auto names = [](const OnlinePlayer& who) {
        std::string all;
        for (const Value& member : who.look()["group"]["members"].items())
            all += member["name"].text() + " ";
        return all;
    };
    EXPECT_EQ(anna.refused("invite_group", anna.id), "player_not_found");
    EXPECT_EQ(anna.refused("invite_group", "nobody"), "player_not_found");
    EXPECT_EQ(anna.refused("invite_group", boris.id), "");
    EXPECT_EQ(anna.refused("invite_group", boris.id), "too_many_invites");
    EXPECT_EQ(boris.look()["badge_count"].whole(), 1);
    EXPECT_EQ(boris.refused("invite_group", anna.id), "");
    // Nobody answers for another, nor twice.
    const Value his = invitation(boris);
    EXPECT_EQ(vera.refused("accept_invite", his), "invite_expired");
    EXPECT_EQ(boris.refused("accept_invite", his), "");
    EXPECT_EQ(boris.refused("accept_invite", his), "already_in_group");
    EXPECT_EQ(names(boris), "Анна Борислав ");
    EXPECT_EQ(anna.look()["invites"].size(), 0u) << "he had asked the same of her";
    EXPECT_EQ(boris.refused("invite_group", vera.id), "leader_only");
    EXPECT_EQ(vera.refused("invite_group", boris.id), "already_in_group");

    anna.act("invite_group", vera.id);
    game.server->arrange(Value::record({{"skip", 121}}));
    EXPECT_EQ(vera.look()["invites"].size(), 0u);
    // Whoever is silent for so long has gone.
    EXPECT_EQ(anna.refused("invite_group", vera.id), "player_offline");
    for (const OnlinePlayer* one : {&anna, &boris, &vera})
        game.ask("/v1/me", {}, one->token);
    anna.act("invite_group", vera.id);
    vera.act("accept_invite", invitation(vera));
    game.start_again();
    EXPECT_EQ(names(vera), "Анна Борислав Веста ");
    EXPECT_EQ(boris.refused("kick_group", vera.id), "leader_only");
    // While she is away the next one leads. Whom he has asked may still come when she is back.
    const OnlinePlayer gleb(game, "Глеб");
    game.ask("/v1/presence", Value::record({{"mode", "closed"}}), anna.token);
    EXPECT_EQ(vera.look()["group"]["leader"].text(), boris.id);
    EXPECT_EQ(vera.refused("invite_group", gleb.id), "leader_only");
    EXPECT_EQ(boris.refused("invite_group", gleb.id), "");
    game.ask("/v1/me", {}, anna.token);
    EXPECT_EQ(vera.look()["group"]["leader"].text(), anna.id);
    EXPECT_EQ(gleb.refused("accept_invite", invitation(gleb)), "");
    EXPECT_EQ(boris.refused("kick_group", gleb.id), "leader_only");
    gleb.act("leave_group");
    anna.act("leave_group");
    EXPECT_EQ(vera.look()["group"]["leader"].text(), boris.id);
    EXPECT_EQ(boris.refused("kick_group", vera.id), "");
    EXPECT_EQ(names(vera) + names(boris), "");
}

// What doesn't fit into the backpack comes by mail, and nothing of it is lost or given twice.
TEST(social, a_parcel_comes_once) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    const auto count = [&](std::string_view item) { return rows::owned(anna.arrange("{}")["inventory"], item); };
    const auto letters = [](const OnlinePlayer& who, const char* offset = R"({"offset": 0})") {
        return who.act("mail_list", "", offset)["mail"]["letters"];
    };
    ASSERT_FALSE(anna.arrange(R"({"give": {"bread": 200}})").is_null());
    const int64_t stew = count("stew");
    const Value purchase = Value::record({{"offer", "kit_road"}, {"revision", 0}, {"nonce", random_hex(16)}});
    for (int time = 0; time < 2; time++)
        EXPECT_EQ(game.command(anna.token, "adventure", "black_market_buy", purchase)
                      .body["profile"]["black_market"]["last"]["delivery"]
                      .text(),
                  "mail");
    EXPECT_EQ(anna.look()["mail_unread"].whole(), 1);
    EXPECT_EQ(letters(boris).size(), 0u);
    ASSERT_EQ(letters(anna).size(), 1u);
    const Value id = letters(anna)[0]["id"];

    for (const char* offset : {"", "[]", "{}", R"({"offset": -1})", R"({"offset": 0.5})", R"({"offset": "0"})"})
        EXPECT_EQ(anna.refused("mail_list", "", offset), "invalid_payload") << offset;
    EXPECT_EQ(anna.act("mail_list", "", R"({"offset": 1e300})")["mail"]["letters"], Value::list());
    EXPECT_EQ(boris.refused("mail_claim", id), "mail_missing");
    EXPECT_EQ(boris.refused("mail_delete", id), "mail_missing");
    EXPECT_EQ(anna.refused("mail_claim", id), "mail_inventory_full");
    EXPECT_EQ(anna.refused("mail_delete_all"), "mail_inventory_full");
    EXPECT_EQ(count("stew"), stew);

    anna.arrange(R"({"anew": true})");
    const int64_t fresh = count("stew");
    const std::string request = random_hex(16);
    // The answer is lost, the server killed, and the same is asked for again.
    game.server->arrange(read_json(R"({"faults": [{"on": "mail_claim", "do": "lose", "times": 1}]})"));
    EXPECT_TRUE(anna.act("mail_claim", id, "", request).is_null());
    game.start_again();
    EXPECT_EQ(anna.act("mail_claim", id, "", request)["inventory_changed"], true);
    EXPECT_EQ(anna.act("mail_claim", id)["inventory_changed"], false);
    EXPECT_EQ(letters(anna)[0]["claimed"], true);
    const Value deleted = anna.act("mail_delete_all");
    EXPECT_EQ(deleted["mail_deleted"].whole(), 1);
    EXPECT_EQ(deleted["attachments_claimed"].whole(), 0);
    EXPECT_EQ(count("stew"), fresh + 6);
}

TEST(social, nobody_acts_while_an_administrator_edits_him) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна");
    anna.arrange(R"({"admin_edit": true})");
    EXPECT_EQ(anna.look()["account"]["admin_edit"], true);
    EXPECT_EQ(anna.refused("chat_send", "", "Что со мной?"), "admin_edit");
    EXPECT_EQ(game.command(anna.token, "travel", "cordon_sync").body["error"].text(), "admin_edit");
    anna.arrange(R"({"admin_edit": false})");
    EXPECT_EQ(anna.refused("chat_send", "", "Отпустило."), "");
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
    // Nobody else comes or goes meanwhile.
    LocalGame game;
    const std::string token = game.play("Слушатель");
    Value answer = game.ask("/v1/social?after=0", {}, token).body;
    Value held = answer["social"];
    const size_t others = held["players"].size();
    for (const char* name : {"Прохожий", "Прохожая"}) {
        const std::string revision = answer["social_revision"].text();
        game.play(name);
        answer = game.ask("/v1/social?after=0", {}, token, {"X-Tverdyn-Social-Revision: " + revision}).body;
        held = profile_patch::apply(held, revision, answer["social_patch"]);
        ASSERT_FALSE(held.empty()) << json::write(answer);
    }
    EXPECT_EQ(held["players"].size(), 2u + others);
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
