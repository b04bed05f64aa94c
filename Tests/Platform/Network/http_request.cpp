/*
 * Runs an HttpRequest node and its connection against servers on loopback, and checks the result,
 * status and body that come back. The fixture adds the request to a scene tree and collects what
 * its done signal reports. The answers arrive while frames run, so a test starts a request, steps
 * the tree until an answer is there, and then looks at it. RawPeer stands in where the exact bytes
 * matter, Serving where an ordinary HttpServer will do. One test leaves the node out and polls an
 * HttpConnection directly.
 */
#include "Platform/Network/http_request.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "Platform/Core/clock.h"
#include "Platform/Files/encoding.h"
#include "Platform/Scene/tree.h"
#include "Tests/Platform/Network/peer.h"
#include "Tests/user_folder.h"

namespace {

using enum TransportResult;

class http_request : public testing::Test {
protected:
    http_request() {
        request = tree.root().add<HttpRequest>();
        request->done.connect(request, [this](const HttpAnswer& got) { answers.push_back(got); });
    }

    // Asks, and gives the answer.
    HttpAnswer ask(const std::string& address) {
        // Old answers go first, so that front() below can only be the answer to this address.
        answers.clear();
        EXPECT_EQ(request->start(address), HttpRequest::Started::yes) << address;
        // start must not report from within itself: done may fire only once a frame has run.
        EXPECT_TRUE(answers.empty());
        EXPECT_TRUE(soon([&] {
            tree.frame();
            return !answers.empty();
        })) << address;
        // After a wait in vain there is no front to take, so an empty answer goes back and the
        // caller's own checks fail.
        return answers.empty() ? HttpAnswer() : answers.front();
    }

    Tree tree;
    HttpRequest* request;
    std::vector<HttpAnswer> answers;
};

// The length counts the bytes as sent, not as unpacked. The coding goes into the head as it is, so
// one that contains a line break adds a further header; the "two codings" case below relies on
// that.
std::string packed(const std::string& bytes, const std::string& coding = "gzip") {
    return "HTTP/1.1 200 OK\r\nContent-Encoding: " + coding + "\r\nContent-Length: " + std::to_string(bytes.size()) +
           "\r\n\r\n" + bytes;
}

// Each chunk announces hexadecimal 64, which is 100 bytes, whatever size says. With size 100 the
// chunk is true; with 99 the carriage return is taken as the hundredth byte and the line end is
// then broken. The closing "0" chunk is left to the caller, so without it the body stays
// unfinished.
std::string chunks(int count, int size) {
    std::string all = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n";
    for (int i = 0; i < count; i++)
        all += "64\r\n" + std::string(static_cast<size_t>(size), 'c') + "\r\n";
    return all;
}

}

TEST_F(http_request, survives_whatever_a_server_says) {
    // With close set, the connection ends after the bytes are sent; otherwise it stays open and
    // the client has to find the end itself. Status is 0 where no valid head was completed, and a
    // failed case expects an empty body even if part of one had arrived.
    struct Case {
        const char* name;
        std::string said;
        bool close;
        TransportResult result;
        int status;
        std::string body;
    };
    const std::string ok_head = "HTTP/1.1 200 OK\r\n";
    // The limit of 1000 is tried from several sides. "one above" and "absurd length" send no body,
    // so the announced length alone has to be enough. "endless chunks" announces no total, and 11
    // times 100 bytes passes the limit on the way. "bomb" is small as sent and too large only when
    // unpacked. A body cut short is length_mismatch if a length was given, but connection_failed
    // if it came in chunks.
    const Case cases[] = {
        {"plain", ok_head + "Content-Length: 5\r\n\r\nhello", false, ok, 200, "hello"},
        {"chunked", chunks(2, 100) + "0\r\n\r\n", false, ok, 200, std::string(200, 'c')},
        {"until it closes", ok_head + "\r\nhello", true, ok, 200, "hello"},
        {"announced first", "HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 404 No\r\nContent-Length: 2\r\n\r\nno", false, ok,
         404, "no"},
        {"no body", "HTTP/1.1 204 Done\r\n\r\n", false, ok, 204, ""},
        {"more than announced", ok_head + "Content-Length: 2\r\n\r\nhello", false, ok, 200, "he"},
        {"less than announced", ok_head + "Content-Length: 9\r\n\r\nhello", true, length_mismatch, 200, ""},
        {"chunks cut short", chunks(2, 100), true, connection_failed, 200, ""},
        {"false chunk", chunks(1, 99) + "0\r\n\r\n", false, connection_failed, 200, ""},
        {"at the limit", ok_head + "Content-Length: 1000\r\n\r\n" + std::string(1000, 'x'), false, ok, 200,
         std::string(1000, 'x')},
        {"one above", ok_head + "Content-Length: 1001\r\n\r\n", false, too_large, 200, ""},
        {"absurd length", ok_head + "Content-Length: 18446744073709551615\r\n\r\n", false, too_large, 200, ""},
        {"endless chunks", chunks(11, 100), false, too_large, 200, ""},
        {"endless head", ok_head + "X: " + std::string(100'000, 'x'), false, connection_failed, 0, ""},
        {"redirect", "HTTP/1.1 302 Found\r\nLocation: /\r\nContent-Length: 0\r\n\r\n", false, redirected, 302, ""},
        {"gzip", packed(gzip("hello")), false, ok, 200, "hello"},
        {"plain coding", packed("hello", "Identity"), false, ok, 200, "hello"},
        {"bomb", packed(gzip(std::string(100'000, ' '))), false, too_large, 200, ""},
        {"damaged gzip", packed("not packed at all, this"), false, bad_encoding, 200, ""},
        {"other coding", packed("hello", "br"), false, bad_encoding, 200, ""},
        {"two codings", packed("hello", "identity\r\nContent-Encoding: gzip"), false, bad_encoding, 200, ""},
        {"another language", "220 mail ready\r\n\r\n", false, connection_failed, 0, ""},
        {"nothing", "", true, connection_failed, 0, ""},
        {"half a head", ok_head + "Content-Le", true, connection_failed, 0, ""},
        {"a stall", ok_head + "Content-Length: 5\r\n\r\nhel", false, timed_out, 200, ""},
    };
    request->body_limit = 1000;
    // Ends "a stall", where 3 of 5 bytes arrive and the connection stays open, well before soon
    // gives up.
    request->time_limit = 0.5;
    for (const Case& c : cases) {
        // A new peer for each case has its own connections, so nothing left over from one case can
        // reach the next.
        const RawPeer peer([&](const std::string&) { return RawPeer::Reply{c.said, c.close}; });
        const HttpAnswer answer = ask(peer.address());
        EXPECT_EQ(answer.result, c.result) << c.name;
        EXPECT_EQ(answer.status, c.status) << c.name;
        EXPECT_EQ(answer.body, c.body) << c.name;
    }
}

// A flood is taken piece by piece, and the game goes on in between.
TEST_F(http_request, lets_no_server_hold_a_frame_up) {
    std::string flood;
    // 400,000 heads of 25 bytes make 10 million bytes, all of them interim answers that must be
    // read and dropped before the real 204.
    for (int i = 0; i < 400'000; i++)
        flood += "HTTP/1.1 100 Continue\r\n\r\n";
    const RawPeer peer([&](const std::string&) { return RawPeer::Reply{flood + "HTTP/1.1 204 Done\r\n\r\n"}; });
    HttpConnection connection;
    connection.open(*Address::read(peer.address()));
    ASSERT_TRUE(soon([&] { return connection.poll() == HttpConnection::State::ready; }));
    connection.ask("GET", "/");
    // Gives the flood time to pile up, so that a poll finds plenty to read at once.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    int polls = 0;
    EXPECT_TRUE(soon([&] {
        polls++;
        return connection.poll() == HttpConnection::State::ready;
    }));
    // A poll that read on until the final answer would be ready at the first call. Several calls
    // show that each one takes a limited share and returns.
    EXPECT_GE(polls, 5);
}

// The peer counts connections, so an unchanged count means that the last one was used again, and
// one more means that a new one was opened.
TEST_F(http_request, keeps_its_connection_while_that_is_safe) {
    std::string said;
    const RawPeer peer([&](const std::string& request) {
        said = request;
        // "/last" announces one byte and sends three. The two left over would be read as the start
        // of the next answer if the connection were kept.
        const bool last = request.starts_with("GET /last");
        return RawPeer::Reply{"HTTP/1.1 200 OK\r\nContent-Length: 1\r\n\r\n" + std::string(last ? "123" : "1"),
                              request.starts_with("GET /bye")};
    });
    Clock::hold();
    ask(peer.address());
    EXPECT_EQ(said, "GET / HTTP/1.1\r\nHost: " + peer.address().substr(7) + "\r\nAccept-Encoding: gzip\r\n\r\n");
    ask(peer.address() + "/more?a=1");
    // 24 and the 26 further down lie on both sides of the idle time: after 24 the connection is
    // still used, after 26 a new one is opened.
    Clock::move(24);
    ask(peer.address() + "/last");
    EXPECT_EQ(peer.visits(), 1);
    // The last answer was followed by more than belonged to it.
    ask(peer.address());
    EXPECT_EQ(peer.visits(), 2);
    Clock::move(26);
    ask(peer.address());
    EXPECT_EQ(peer.visits(), 3);
    // The connection is still fresh here, so only this call can be why the next request makes a
    // fourth visit.
    request->drop_idle();
    ask(peer.address() + "/bye");
    EXPECT_EQ(peer.visits(), 4);
    // Closed by the server without a word.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_EQ(ask(peer.address()).result, ok);
    EXPECT_EQ(peer.visits(), 5);
}

// A server that goes away just when it is asked has answered nothing, whatever it said before.
TEST_F(http_request, takes_no_earlier_answer_for_a_new_one) {
    auto peer = std::make_unique<Serving>([](HttpCall, HttpReply reply) { reply.send(200, "earlier"); });
    EXPECT_EQ(ask(peer->address()).body, "earlier");
    // ask would run frames before the server could be stopped, so its steps are written out here.
    answers.clear();
    ASSERT_EQ(request->start(peer->address()), HttpRequest::Started::yes);
    // Stops the server and joins its thread before another frame runs. The connection kept from
    // the first request is then dead, and neither its 200 nor its body may turn up again.
    peer.reset();
    ASSERT_TRUE(soon([&] {
        tree.frame();
        return !answers.empty();
    }));
    EXPECT_EQ(answers[0].result, connection_failed);
    EXPECT_EQ(answers[0].status, 0);
}

TEST_F(http_request, posts_whole_and_notices_a_closed_connection) {
    // The server sends back the parts as it understood them: "POST", "/a", the query "b" without
    // its question mark, and "1" from a header looked up in other letter case. Together that is
    // "POST/ab1", then the body. Each answer closes the connection, so the second round needs a
    // new one.
    const Serving peer([](HttpCall call, HttpReply reply) {
        reply.send(200, call.method + call.path + call.query + header_value(call.headers, "x-one") + call.body,
                   {"Connection: close"});
    });
    for (int i = 0; i < 2; i++) {
        answers.clear();
        const std::string body(300'000, 'b');
        ASSERT_EQ(request->start(peer.address() + "/a?b", {"X-One: 1"}, "POST", body), HttpRequest::Started::yes);
        // A second start is turned down while the first is under way, and the checks below show
        // that the first goes on unharmed.
        EXPECT_EQ(request->start(peer.address()), HttpRequest::Started::busy);
        ASSERT_TRUE(soon([&] {
            tree.frame();
            return !answers.empty();
        }));
        EXPECT_EQ(answers.front().result, ok);
        EXPECT_EQ(answers.front().body, "POST/ab1" + body);
    }
}

TEST_F(http_request, downloads_into_a_file_or_leaves_none) {
    const UserFolder folder;
    const std::string pack(3'000'000, 'p');
    const Serving peer([&](HttpCall call, HttpReply reply) {
        reply.send(call.path == "/pack" ? 200 : 404, call.path == "/pack" ? pack : "no such pack");
    });
    request->file = "content/pack.zip";
    request->body_limit = 3'000'000;
    // The limit equals the size of the pack exactly, so this must still pass. The bytes go to the
    // file, and the answer's body stays empty.
    HttpAnswer answer = ask(peer.address() + "/pack");
    EXPECT_EQ(answer.result, ok);
    EXPECT_EQ(answer.body, "");
    EXPECT_EQ(request->received(), 3'000'000);
    EXPECT_EQ(user_files::read("content/pack.zip"), pack);

    // Without this the file from the first download would still be there, and the check below
    // could not tell who wrote it.
    user_files::remove("content/pack.zip");
    answer = ask(peer.address() + "/other");
    // The text of an error belongs in the answer, not in the file.
    EXPECT_EQ(answer.body, "no such pack");
    EXPECT_FALSE(user_files::exists("content/pack.zip"));

    // One byte less than the pack, so the download fails and must not leave a partial file behind.
    request->body_limit = 2'999'999;
    EXPECT_EQ(ask(peer.address() + "/pack").result, too_large);
    EXPECT_FALSE(user_files::exists("content/pack.zip"));
}

TEST_F(http_request, says_nothing_after_a_cancel) {
    const Serving peer([](HttpCall call, HttpReply reply) { reply.send(200, call.path); });
    request->start(peer.address() + "/old");
    // A few frames get the old request under way. Had it survived the cancel, its answer would
    // come first or as a second one, and both are checked.
    for (int i = 0; i < 5; i++)
        tree.frame();
    request->cancel();
    EXPECT_EQ(ask(peer.address() + "/new").body, "/new");
    EXPECT_EQ(answers.size(), 1u);
}

TEST_F(http_request, refuses_odd_addresses) {
    // Each address breaks one thing, such as the scheme, the host, the port range (0 and 65536 are
    // just outside), a fragment, a space or a user name. start must say so at once, without a
    // frame.
    for (const char* address : {"", "ftp://a/", "http://", "http://a_b/", "http://[::1]/", "http://a:0/",
                                "http://a:65536/", "http://a:/", "http://a/#b", "http://a/b c", "http://u@a/"})
        EXPECT_EQ(request->start(address), HttpRequest::Started::bad_address) << address;
    // The origin keeps the host's capitals and names the port, 443 for https, even where the
    // address leaves it out.
    EXPECT_EQ(Address::read("https://Game.example")->origin(), "https://Game.example:443");

    // A port where nobody listens, found by name.
    int port = 0;
    {
        const Serving gone([](HttpCall, HttpReply) {});
        // The server is destroyed at the end of this block, which frees the port whose number is
        // kept.
        port = gone.server.port();
    }
    EXPECT_EQ(ask("http://localhost:" + std::to_string(port)).result, connection_failed);
}
