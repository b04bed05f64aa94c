/*
 * Tests a WebSocket client for its limits, its endings, its pings and the server's count of
 * connections per address. Most tests talk to serve, an echo handler on a real HttpServer; RawPeer
 * plays servers that break off the protocol. The client moves only when polled, so each wait polls
 * it until the expected state is reached.
 */
#include "Platform/Network/web_socket.h"

#include <gtest/gtest.h>
#include <openssl/sha.h>

#include <chrono>
#include <thread>

#include "Platform/Core/clock.h"
#include "Platform/Files/encoding.h"
#include "Platform/Network/http_connection.h"
#include "Tests/Platform/Network/peer.h"

namespace {

using enum WebSocket::State;

// Echoes; "close", "big" and "sleep" are obeyed.
void serve(HttpCall call, HttpReply reply) {
    if (!call.socket || header_value(call.headers, "authorization") != "Bearer 1")
        return reply.send(401);
    const auto socket = reply.accept();
    // The handler belongs to the socket, so it holds a plain pointer; an owning one would keep the
    // socket alive through its own handler.
    socket->on_message = [socket = socket.get()](const SocketMessage& message) {
        if (message.content == "close")
            return socket->close();
        // Blocks the server's thread, so pings go unanswered as well. The message is echoed
        // afterwards.
        if (message.content == "sleep")
            std::this_thread::sleep_for(std::chrono::seconds(1));
        socket->send(message.content == "big" ? SocketMessage{std::string(2001, 'b')} : message);
    };
}

// What lets a client in who has asked for a socket.
std::string welcome(const std::string& request) {
    constexpr std::string_view KEY = "Sec-WebSocket-Key: ";
    // The key is 16 bytes in base64, hence 24 characters. The handshake wants the SHA-1 of the key
    // and this fixed text, in base64 again.
    const std::string key = request.substr(request.find(KEY) + KEY.size(), 24) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    std::string digest(SHA_DIGEST_LENGTH, '\0');
    SHA1(reinterpret_cast<const unsigned char*>(key.data()), key.size(),
         reinterpret_cast<unsigned char*>(digest.data()));
    return "HTTP/1.1 101 Yes\r\nUpgrade: websocket\r\nConnection: upgrade\r\nSec-WebSocket-Accept: " +
           to_base64(digest) + "\r\n\r\n";
}

bool reaches(WebSocket& socket, WebSocket::State state) {
    return soon([&] { return socket.poll() == state; });
}

}

TEST(web_socket, carries_text_and_bytes_within_its_limits) {
    const Serving peer(serve);
    WebSocket socket;
    const WebSocket::Limits limits{.incoming = 2000, .outgoing = 1000, .queued = 3};
    ASSERT_TRUE(socket.open(peer.address("ws") + "/v1/stream", {"Authorization: Bearer 1"}, limits));
    EXPECT_FALSE(socket.send({"too early"}));
    ASSERT_TRUE(reaches(socket, open));

    // The length is given because the text begins with a zero byte, which would otherwise end it.
    const std::string bytes("\0\xff", 2);
    EXPECT_FALSE(socket.send({std::string(1001, 'x')}));
    EXPECT_TRUE(socket.send({"да"}));
    EXPECT_TRUE(socket.send({bytes, false}));
    EXPECT_TRUE(socket.send({"big"}));
    // Three messages fill the queue, since no poll has run to send them. The oversized one was
    // refused and takes no place.
    EXPECT_FALSE(socket.send({"no room"}));

    std::vector<SocketMessage> got;
    // The answer to "big" has 2001 bytes, one more than may come in, so the socket closes. The two
    // echoes before it must still be handed out.
    EXPECT_TRUE(soon([&] {
        socket.poll();
        while (auto message = socket.receive())
            got.push_back(*message);
        return socket.state() == closed;
    }));
    ASSERT_EQ(got.size(), 2u);
    EXPECT_EQ(got[0].content, "да");
    EXPECT_TRUE(got[0].text);
    EXPECT_EQ(got[1].content, bytes);
    EXPECT_FALSE(got[1].text);
}

TEST(web_socket, ends_however_the_other_side_behaves) {
    const Serving peer(serve);
    const std::vector<std::string> pass{"Authorization: Bearer 1"};
    WebSocket socket;
    EXPECT_FALSE(socket.open("http://127.0.0.1/"));
    // The line break would turn one header into two.
    EXPECT_FALSE(socket.open(peer.address("ws"), {"A: b\r\nC: d"}));

    // Without the authorization the server answers 401. The same object is opened again after each
    // ending, so closed must leave it fit for use.
    ASSERT_TRUE(socket.open(peer.address("ws")));
    EXPECT_TRUE(reaches(socket, closed)) << "refused";

    ASSERT_TRUE(socket.open(peer.address("ws"), pass));
    ASSERT_TRUE(reaches(socket, open));
    socket.send({"close"});
    EXPECT_TRUE(reaches(socket, closed)) << "closed there";

    ASSERT_TRUE(socket.open(peer.address("ws"), pass));
    ASSERT_TRUE(reaches(socket, open));
    socket.close();
    // Closing from here takes two steps, as the other side has yet to answer.
    EXPECT_EQ(socket.state(), closing);
    EXPECT_TRUE(reaches(socket, closed)) << "closed here";

    // Right after the handshake comes a close frame with code 1000 (03 e8), but the connection
    // stays open. The client has to end it by itself.
    const RawPeer rude(
        [](const std::string& request) { return RawPeer::Reply{welcome(request) + "\x88\x02\x03\xe8"}; });
    // substr(4) drops "http" and keeps "://" and the rest.
    ASSERT_TRUE(socket.open("ws" + rude.address().substr(4)));
    const double start = Clock::now();
    EXPECT_TRUE(reaches(socket, closed)) << "said goodbye and stayed";
    EXPECT_LT(Clock::now() - start, 3);

    // Takes the connection but never completes the handshake, so the socket stays at connecting.
    // Closing it then goes straight to closed, with no goodbye to wait for.
    const RawPeer silent([](const std::string&) { return RawPeer::Reply{}; });
    ASSERT_TRUE(socket.open("ws" + silent.address().substr(4)));
    EXPECT_TRUE(soon([&] {
        socket.poll();
        return silent.visits() == 1;
    }));
    EXPECT_EQ(socket.state(), connecting);
    socket.close();
    EXPECT_EQ(socket.state(), closed);
}

TEST(web_socket, tells_a_quiet_server_from_a_dead_one) {
    const Serving peer(serve);
    WebSocket socket;
    WebSocket::Limits limits;
    limits.ping_every = 0.1;
    ASSERT_TRUE(socket.open(peer.address("ws"), {"Authorization: Bearer 1"}, limits));
    ASSERT_TRUE(reaches(socket, open));
    const double start = Clock::now();
    // Half a second without messages spans several pings. As they are answered, the socket must
    // stay open.
    EXPECT_TRUE(soon([&] { return socket.poll() != open || Clock::now() - start > 0.5; }));
    EXPECT_EQ(socket.state(), open);
    EXPECT_TRUE(socket.send({"sleep"}));
    EXPECT_TRUE(reaches(socket, closed));
    // The sleep begins at about 0.5 and lasts until 1.5, so an end before 1.2 can only come from
    // missing answers to pings.
    EXPECT_LT(Clock::now() - start, 1.2);
}

// One address has so many connections, of whatever kind, and gets the next when one has ended.
TEST(web_socket, counts_for_where_it_comes_from) {
    HttpServer::Limits limits;
    limits.from_one_address = 3;
    const Serving peer(serve, limits);
    const auto enters = [&](WebSocket& socket) {
        socket.open(peer.address("ws"), {"Authorization: Bearer 1"});
        // Waits for either outcome, so a refusal is known at once and doesn't use up the whole
        // wait.
        return soon([&] { return socket.poll() == open || socket.state() == closed; }) && socket.state() == open;
    };
    WebSocket sockets[3], next;
    for (WebSocket& socket : sockets)
        EXPECT_TRUE(enters(socket));
    EXPECT_FALSE(enters(next));
    sockets[1].close();
    EXPECT_TRUE(reaches(sockets[1], closed));
    // Tried repeatedly, because the server may notice the end of the old connection later than the
    // client does.
    EXPECT_TRUE(soon([&] { return enters(next); }));
}
