#include <gtest/gtest.h>

#include "Systems/Networking/social_service.h"
#include "Systems/Networking/social_snapshot.h"
#include "Tests/Systems/Networking/told_server.h"
#include "Tests/read_json.h"

namespace {

constexpr const char* EMPTY = R"({"social":{},"social_revision":"1"})";

class social_channel : public testing::Test {
protected:
    social_channel() : social(tree.root().add<social_service>()) {
        social->failed.connect(&tree.root(),
                               [this](const request_failure& failure) { failures.push_back(failure.reason()); });
        social->event_received.connect(&tree.root(),
                                       [this](const Value& event) { events.push_back(event["id"].whole()); });
        social->response.connect(&tree.root(), [this](const Value& value) { responses.push_back(value); });
        peer.answers = {ToldServer::say(EMPTY)};
        social->start(peer.address(), "token");
        settle();
        responses.clear();
        peer.heard.clear();
    }
    void settle() {
        EXPECT_TRUE(peer.until([this] { return !social->busy(); }));
    }
    // The names of the actions that the server has heard, and "refresh" for look-ups.
    std::vector<std::string> heard() const {
        std::vector<std::string> names;
        for (const HttpCall& call : peer.heard)
            names.push_back(call.method == "GET" ? "refresh" : read_json(call.body)["action"].text());
        return names;
    }

    ToldServer peer;
    Tree tree;
    social_service* social;
    std::vector<std::string> failures;
    std::vector<int64_t> events;
    std::vector<Value> responses;
};

using Names = std::vector<std::string>;

}

TEST_F(social_channel, sends_actions_in_their_order_and_no_more_than_it_can_hold) {
    social->refresh();
    for (int i = 0; i < 10; i++)
        social->act("trade_offer", "", std::to_string(i));
    EXPECT_EQ(failures, Names({"not_sent"}));
    social->act("trade_cancel");
    EXPECT_TRUE(peer.until([&] { return peer.heard.size() >= 2 && !social->busy(); }));
    const Names all = heard();
    EXPECT_EQ(Names(all.end() - 2, all.end()), Names({"trade_offer", "trade_cancel"}));
}

TEST_F(social_channel, looks_more_often_while_players_fight) {
    const auto asked = [this](double seconds) {
        peer.heard.clear();
        for (double gone = 0; gone < seconds; gone += 0.1) {
            peer.pass(0.1);
            settle();
        }
        return peer.heard.size();
    };
    const size_t calm = asked(12);
    social->hurry(12);
    EXPECT_GE(asked(12), 3 * calm);
    EXPECT_EQ(asked(12), calm);
    EXPECT_NEAR(static_cast<double>(calm), 10, 1);
}

TEST_F(social_channel, sends_a_lost_action_again_as_the_same) {
    peer.answers = {ToldServer::cut, ToldServer::say(R"({"error":"server_busy"})", 503), ToldServer::say(EMPTY)};
    social->act("message", "p2", "привет");
    settle();
    EXPECT_EQ(failures, Names({"transport"}));
    EXPECT_EQ(social->retry_command()["text"].text(), "привет");
    social->act("message", "p2", "привет");
    settle();
    social->act("group_leave");
    EXPECT_TRUE(peer.until([&] { return peer.heard.size() == 4 && !social->busy(); }));
    EXPECT_EQ(heard(), Names({"message", "message", "message", "group_leave"}));
    EXPECT_EQ(peer.heard[0].body, peer.heard[2].body);
    EXPECT_EQ(failures, Names({"transport"}));
    social->act("message", "p2", "привет");
    settle();
    EXPECT_NE(peer.heard[4].body, peer.heard[0].body) << "said twice on purpose";
}

TEST_F(social_channel, takes_a_second_press_for_the_first) {
    for (int press = 0; press < 3; press++)
        for (const char* action : {"send", "chat_send"})
            social->act(action, "p2", "привет");
    social->act("group_leave");
    EXPECT_TRUE(peer.until([&] { return peer.heard.size() >= 3 && !social->busy(); }));
    EXPECT_EQ(heard(), Names({"send", "chat_send", "group_leave"}));
}

TEST_F(social_channel, tells_each_event_once_and_asks_for_all_when_a_patch_does_not_fit) {
    const auto with_events = [](const char* ids) {
        return ToldServer::say(R"({"social_revision":"2","social":{"events":[)" + std::string(ids) + "]}}");
    };
    peer.answers = {with_events(R"({"id":3},{"id":5},{"id":4})"), with_events(R"({"id":5},{"id":6})"),
                    ToldServer::say(R"({"social_patch":{"base":"old","format":2,"changed":[],"removed":[]}})"),
                    ToldServer::say(EMPTY)};
    social->refresh();
    settle();
    social->refresh();
    settle();
    EXPECT_EQ(events, std::vector<int64_t>({3, 5, 6}));

    social->act("friend_add", "p2");
    EXPECT_TRUE(peer.until([&] { return peer.heard.size() == 4 && !social->busy(); }));
    EXPECT_EQ(heard(), Names({"refresh", "refresh", "friend_add", "refresh"}));
    EXPECT_EQ(header_value(peer.heard[2].headers, "X-Tverdyn-Social-Revision"), "2");
    EXPECT_EQ(header_value(peer.heard[3].headers, "X-Tverdyn-Social-Revision"), "full");
    ASSERT_EQ(responses.size(), 4u);
    EXPECT_EQ(responses[2]["action"].text(), "friend_add");
    EXPECT_EQ(responses[2]["social"]["events"].size(), 2u) << "the last snapshot";
}

TEST_F(social_channel, knows_a_refusal_from_a_lost_connection) {
    struct Case {
        std::function<void(const HttpReply&)> answer;
        const char* action;
        const char* code;
        bool polls;
        bool connected;
    };
    const Case cases[] = {
        {ToldServer::say(R"({"error":"bag_far"})", 400), "bag_take", "bag_far", true, true},
        {ToldServer::say(R"({"error":"personal_item"})", 400), "trade_offer", "personal_item", false, true},
        {ToldServer::say(R"({"error":"too_many_requests"})", 400), "", "too_many_requests", false, true},
        {ToldServer::say(R"({"error":"maintenance","message":"Чиним."})", 503), "message", "maintenance", false, false},
    };
    for (const Case& c : cases) {
        failures.clear();
        peer.heard.clear();
        peer.answers = {c.answer, ToldServer::say(EMPTY)};
        if (*c.action)
            social->act(c.action);
        else
            social->refresh();
        EXPECT_TRUE(peer.until([&] { return peer.heard.size() >= (c.polls ? 2 : 1) && !social->busy(); })) << c.code;
        EXPECT_EQ(failures, Names({c.code}));
        EXPECT_EQ(peer.heard.size(), c.polls ? 2u : 1u) << c.code;
        EXPECT_EQ(social->connected(), c.connected) << c.code;
    }
    EXPECT_EQ(social->maintenance_reason(), "Чиним.");
    EXPECT_TRUE(social->lost());

    // A field that still answers keeps the guard away.
    int heard_ms = 1000;
    social->field_heard = [&] { return heard_ms; };
    peer.answers = {ToldServer::say(EMPTY), ToldServer::cut};
    for (int i = 0; i < 3; i++) {
        peer.pass(3);
        settle();
        EXPECT_FALSE(social->lost()) << i;
    }
    heard_ms = 3000;
    EXPECT_TRUE(social->lost());
    peer.answers = {ToldServer::say("{}", 401)};
    social->reconnect();
    settle();
    EXPECT_EQ(social->token(), "");
}

TEST(social_snapshot, players_come_in_order_with_their_looks) {
    const Value received =
        read_json(R"({"players":{"a":{"id":"a","appearance":"1"},"b":{"id":"b","appearance":"9"},"c":{}},
        "player_order":["b","gone","a"],"appearances":{"1":{"hair":2}},"online":3})");
    EXPECT_EQ(social_snapshot::shown(received, 2),
              read_json(R"({"players":[{"id":"b"},{"id":"a","hair":2}],"online":3})"));
}
