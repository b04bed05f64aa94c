#include "Systems/Networking/realtime_channel.h"

#include <gtest/gtest.h>

#include "Platform/Files/encoding.h"
#include "Tests/Systems/Networking/told_server.h"

namespace {

using enum TransportResult;

class field_stream : public testing::Test {
protected:
    field_stream() : channel(tree.root().add<realtime_channel>()) {
        channel->completed.connect(&tree.root(), [this](const server_reply& reply) { replies.push_back(reply); });
        peer.answers = {[this](const HttpReply& reply) {
            sockets.push_back(reply.accept());
            sockets.back()->on_message = [this](const SocketMessage& message) {
                requests.push_back(*json::read(message.content));
                if (!next.content.empty())
                    sockets.back()->send(next);
            };
        }};
    }

    bool open() {
        channel->connect_to_server(peer.address(), "token");
        return peer.until([this] { return channel->request("snapshot", {}, ""); });
    }

    ToldServer peer;
    Tree tree;
    realtime_channel* channel;
    std::vector<std::shared_ptr<ServerSocket>> sockets;
    std::vector<Value> requests;
    std::vector<server_reply> replies;
    SocketMessage next;
};

}

TEST_F(field_stream, takes_only_the_answer_that_it_waits_for) {
    constexpr const char* GOOD = R"({"id":%,"status":409,"body":{"error":"busy"}})";
    struct Case {
        std::string frame;
        bool text;
        TransportResult result;
        int status;
    };
    const Case cases[] = {
        {GOOD, true, ok, 409},
        {R"({"id":%.0,"status":200,"body":{}})", true, ok, 200},
        {GOOD, false, bad_encoding, 0},
        {"gzip", false, ok, 200},
        {"bomb", false, too_large, 0},
        {std::string(524801, ' '), true, too_large, 0},
        {R"({"id":%.5,"status":200,"body":{}})", true, connection_failed, 0},
        {R"({"id":0,"status":200,"body":{}})", true, connection_failed, 0},
        {R"({"id":%,"status":99,"body":{}})", true, connection_failed, 0},
        {R"({"id":%,"status":200,"body":[]})", true, connection_failed, 0},
        {"{", true, connection_failed, 0},
    };
    int id = 0;
    for (const Case& c : cases) {
        const std::string number = std::to_string(++id);
        next = {c.frame, c.text};
        if (c.frame == "gzip")
            next.content = gzip(R"({"id":)" + number + R"(,"status":200,"body":{}})");
        else if (c.frame == "bomb")
            next.content = gzip(std::string(600000, ' '));
        else if (const size_t place = c.frame.find('%'); place != c.frame.npos)
            next.content.replace(place, 1, number);
        channel->reset_backoff();
        ASSERT_TRUE(open()) << c.frame.substr(0, 60);
        EXPECT_FALSE(channel->request("snapshot", {}, "")) << "one at a time";
        ASSERT_TRUE(peer.until([&] { return !replies.empty(); })) << c.frame.substr(0, 60);
        EXPECT_EQ(replies[0].result, c.result) << c.frame.substr(0, 60);
        EXPECT_EQ(replies[0].status, c.status) << c.frame.substr(0, 60);
        replies.clear();
    }
}

TEST_F(field_stream, goes_on_where_a_slow_request_left_it) {
    channel->timeout = 8;
    channel->soft_timeout = 3;
    ASSERT_TRUE(open());
    ASSERT_TRUE(peer.until([&] { return requests.size() == 1; }));
    peer.pass(3.1);
    ASSERT_TRUE(peer.until([&] { return !replies.empty(); }));
    EXPECT_EQ(replies[0].result, timed_out);
    EXPECT_TRUE(channel->request("cordon_move", Value::record({{"seq", 1}}), "r1"));
    ASSERT_TRUE(peer.until([&] { return requests.size() == 2; }));
    EXPECT_EQ(requests[1]["revision"].text(), "r1");

    // No other socket opens: the request is given up in the end.
    peer.answers = {[](const HttpReply&) {}};
    peer.pass(4);
    peer.pass(4.1);
    ASSERT_EQ(replies.size(), 2u);
    EXPECT_EQ(replies[1].result, timed_out);
    channel->stop();
}

TEST_F(field_stream, tries_less_and_less_often_while_nobody_lets_it_in) {
    peer.answers = {ToldServer::say("{}", 503)};
    for (const double delay : {1, 2, 4, 8, 16, 30, 30}) {
        const size_t before = peer.heard.size();
        channel->connect_to_server(peer.address(), "token");
        ASSERT_TRUE(peer.until([&] { return peer.heard.size() > before && !channel->connecting(); })) << delay;
        peer.pass(delay - 0.1);
        channel->connect_to_server(peer.address(), "token");
        EXPECT_FALSE(channel->connecting()) << delay;
        peer.pass(0.2);
    }
    channel->connect_to_server(peer.address(), "another token");
    EXPECT_TRUE(channel->connecting());
}
