/*
 * Puts an HttpServer under load, over its limits and through file requests, and watches it from
 * the client's side. Serving runs the server on its own thread, while the test thread polls
 * HttpConnection objects, which move on only when polled. An answer is complete when a connection
 * that was asked is ready again. The test for crowding uses plain Asio sockets as well, because it
 * needs clients that choose their own address or stay silent.
 */
#include "Platform/Network/http_server.h"

#include <gtest/gtest.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <deque>

#include "Platform/Core/format.h"
#include "Platform/Network/http_connection.h"
#include "Tests/Platform/Network/peer.h"
#include "Tests/user_folder.h"

using enum HttpConnection::State;

TEST(http_server, serves_two_hundred_at_once) {
    // Answers come late, so that all wait at the same time.
    HttpServer* server = nullptr;
    int waiting = 0, most_waiting = 0;
    Serving peer([&](HttpCall call, HttpReply reply) {
        most_waiting = std::max(most_waiting, ++waiting);
        // The reply is copied into the callback, so it can be answered long after the handler has
        // returned.
        server->after(0.3, [&waiting, call, reply] {
            waiting--;
            reply.send(200, call.path + call.body);
        });
    });
    // The handler reaches the server through this pointer, so it has to be set before the first
    // client asks.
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
            // Client 7 in its first round posts "/1" to "/7", and the server joins both to "/7/1".
            // With asked at 1, mine is "7/1", so an answer that belongs to another client or round
            // never matches.
            const std::string mine = std::to_string(i) + "/" + std::to_string(client.asked);
            const auto state = client.connection.poll();
            // An answer may arrive in pieces, so it is gathered over several passes and cleared
            // once it is whole.
            client.body += client.connection.read();
            if (client.asked > 0 && client.body == "/" + mine)
                client.served++, client.body.clear();
            // A connection is ready before its first request too, when served and asked are both
            // 0. Comparing them keeps a client from asking again before its answer has been
            // counted.
            if (state == ready && client.served == client.asked && client.asked < ROUNDS) {
                client.asked++;
                client.connection.ask("POST", "/" + std::to_string(i), {}, "/" + std::to_string(client.asked));
            }
            // A failed client counts as over, so one failure doesn't use up the whole wait; the
            // check of served below still reports it.
            over += client.served == ROUNDS || state == failed;
        }
        return over == CLIENTS;
    }));
    for (const Client& client : clients)
        EXPECT_EQ(client.served, ROUNDS);
    // More than 100 requests must have been open together. The full 200 isn't required, since
    // clients don't all ask at the same moment.
    EXPECT_GT(most_waiting, CLIENTS / 2);
}

TEST(http_server, cuts_what_it_will_not_answer) {
    HttpServer::Limits limits;
    limits.body = 1000;
    limits.idle = 0.2;
    const Serving peer(
        [](HttpCall call, HttpReply reply) {
            // Any other path lets the reply go without sending it, and the client must not be left
            // waiting for that.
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
    // 1000 bytes just fit the limit and 1001 do not, though the path is the same. Status 0 means
    // that no answer came.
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

// Three neighbours hold all the lines there are, or one who has an address for each line and says nothing.
TEST(http_server, has_room_for_whoever_comes_alone) {
    using Tcp = boost::asio::ip::tcp;
    constexpr int MOST = 60, LINES = 90;
    // In the first round three addresses hold 30 lines each, in the second 90 addresses hold one
    // each. Both times more lines come than the 60 that are allowed, so the guest only gets in if
    // the server makes room.
    for (const int addresses : {3, LINES}) {
        HttpServer::Limits limits;
        limits.connections = MOST;
        const Serving peer([](const HttpCall&, const HttpReply& reply) { reply.send(200); }, limits);
        const Tcp::endpoint server(boost::asio::ip::make_address("127.0.0.1"),
                                   static_cast<unsigned short>(peer.server.port()));
        // Never run, since the connects and writes below block and need no loop. It is declared
        // before the sockets because they must not outlive it.
        boost::asio::io_context context;
        std::deque<Tcp::socket> lines;
        for (int i = 0; i < LINES; i++) {
            const std::string from = "127.0.0." + std::to_string(2 + i % addresses);
            lines.emplace_back(context, Tcp::endpoint(boost::asio::ip::make_address(from), 0));
            lines.back().connect(server);
            // The neighbours send a complete request, so their lines have been of use; the other
            // crowd sends nothing.
            if (addresses < LINES)
                boost::asio::write(lines.back(), boost::asio::buffer(std::string("GET / HTTP/1.1\r\n\r\n")));
        }
        HttpConnection guest;
        guest.open(*Address::read(peer.address()));
        ASSERT_TRUE(soon([&] { return guest.poll() == ready; }));
        guest.ask("GET", "/", {}, "");
        EXPECT_TRUE(soon([&] { return guest.poll() != asking; }));
        EXPECT_EQ(guest.status(), 200) << addresses;
    }
}

TEST(http_server, sends_files_whole_or_from_where_they_are_wanted) {
    const UserFolder folder;
    std::string content;
    // Each number is its own offset, as in "0 2 4 6 8 10 13", so a piece from the wrong place
    // can't look right.
    while (content.size() < 1000000)
        content += std::to_string(content.size()) + " ";
    const auto size = static_cast<int64_t>(content.size());
    user_files::write("large", content);
    Serving peer([](HttpCall call, HttpReply reply) { reply.send_file(call.path.substr(1)); });
    // from and to are half open, while a Range header includes its last byte: "bytes=10-19" is 10
    // to 20 here.
    struct Case {
        std::string path, range;
        int status;
        int64_t from, to;
    };
    // An end beyond the file is cut to its size, but a start beyond it gives 416. A reversed range
    // and one that counts from the end are ignored, and the whole file comes with 200.
    const Case cases[] = {
        {"/large", "", 200, 0, size},
        {"/large", "bytes=700000-", 206, 700000, size},
        {"/large", "bytes=10-19", 206, 10, 20},
        {"/large", "bytes=10-99999999", 206, 10, size},
        {"/large", "bytes=99999999-", 416, 0, 0},
        {"/large", "bytes=20-10", 200, 0, size},
        {"/large", "bytes=-5", 200, 0, size},
        {"/none", "", 404, 0, 0},
    };
    // One connection for all: each answer must end where it says.
    HttpConnection connection;
    connection.open(*Address::read(peer.address()));
    for (const Case& c : cases) {
        SCOPED_TRACE(c.path + " " + c.range);
        ASSERT_TRUE(soon([&] { return connection.poll() == ready; }));
        std::vector<std::string> headers;
        if (!c.range.empty())
            headers.push_back("Range: " + c.range);
        ASSERT_TRUE(connection.ask("GET", c.path, headers));
        std::string body;
        // Reading after each poll also picks up what arrived with the last one, when the state is
        // already ready.
        ASSERT_TRUE(soon([&] {
            const auto state = connection.poll();
            body += connection.read();
            return state == ready || state == failed;
        }));
        EXPECT_EQ(connection.status(), c.status);
        // Compared within EXPECT_TRUE, so a mismatch doesn't print a megabyte of text.
        EXPECT_TRUE(body == content.substr(static_cast<size_t>(c.from), static_cast<size_t>(c.to - c.from)));
        if (c.status == 206) {
            EXPECT_EQ(header_value(connection.headers(), "Content-Range"),
                      worded("bytes %d-%d/%d", c.from, c.to - 1, size));
        }
    }
}
