#include "Platform/Network/http_server.h"

#include <gtest/gtest.h>

#include <deque>

#include "Platform/Network/http_connection.h"
#include "Tests/Platform/Network/peer.h"

using enum HttpConnection::State;

TEST(http_server, serves_two_hundred_at_once) {
    // Answers come late, so that all wait at the same time.
    HttpServer* server = nullptr;
    int waiting = 0, most_waiting = 0;
    Serving peer([&](HttpCall call, HttpReply reply) {
        most_waiting = std::max(most_waiting, ++waiting);
        server->after(0.3, [&waiting, call, reply] {
            waiting--;
            reply.send(200, call.path + call.body);
        });
    });
    server = &peer.server;

    constexpr int CLIENTS = 200, ROUNDS = 3;
    struct Client {
        HttpConnection connection;
        std::string body;
        int asked = 0;
        int served = 0;
    };
    std::deque<Client> clients(CLIENTS);
    for (Client& client : clients)
        client.connection.open(*Address::read(peer.address()));
    EXPECT_TRUE(soon([&] {
        int over = 0;
        for (size_t i = 0; i < clients.size(); i++) {
            Client& client = clients[i];
            const std::string mine = std::to_string(i) + "/" + std::to_string(client.asked);
            const auto state = client.connection.poll();
            client.body += client.connection.read();
            if (client.asked > 0 && client.body == "/" + mine)
                client.served++, client.body.clear();
            if (state == ready && client.served == client.asked && client.asked < ROUNDS) {
                client.asked++;
                client.connection.ask("POST", "/" + std::to_string(i), {}, "/" + std::to_string(client.asked));
            }
            over += client.served == ROUNDS || state == failed;
        }
        return over == CLIENTS;
    }));
    for (const Client& client : clients)
        EXPECT_EQ(client.served, ROUNDS);
    EXPECT_GT(most_waiting, CLIENTS / 2);
}

TEST(http_server, cuts_what_it_will_not_answer) {
    HttpServer::Limits limits;
    limits.body = 1000;
    limits.idle = 0.2;
    const Serving peer(
        [](HttpCall call, HttpReply reply) {
            if (call.path == "/answer")
                reply.send(200);
        },
        limits);
    struct Case {
        const char* path;
        size_t body;
        int status;
        HttpConnection::State state;
    };
    const Case cases[] = {
        {"/answer", 1000, 200, ready},
        {"/answer", 1001, 0, closed},
        {"/forget", 0, 0, closed},
    };
    for (const Case& c : cases) {
        HttpConnection connection;
        connection.open(*Address::read(peer.address()));
        ASSERT_TRUE(soon([&] { return connection.poll() == ready; }));
        EXPECT_TRUE(connection.ask("POST", c.path, {}, std::string(c.body, 'x')));
        EXPECT_TRUE(soon([&] { return connection.poll() == ready || connection.state() == failed; })) << c.path;
        EXPECT_EQ(connection.status(), c.status) << c.path << c.body;
        // Idle for too long.
        EXPECT_TRUE(c.status == 0 || soon([&] { return connection.poll() == closed; }));
    }
}
