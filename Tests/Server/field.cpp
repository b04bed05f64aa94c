/*
 * Plays against a running server and checks walking, shooting, searching and the WebSocket stream
 * by what the answers say. Walking goes through numbered batches built by one shared helper, and
 * the number must grow by one with each batch that is to count. Tests that depend on elapsed time
 * push the clock forward themselves instead of waiting. Where the server lives inside the test, it
 * only gets on while it is polled, so the stream tests poll server and sockets in turn on one
 * thread; the last test starts a separate process and polls only its sockets.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <thread>
#include <utility>

#include "Data/Models/geometry.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/profile_patch.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Files/encoding.h"
#include "Platform/Network/web_socket.h"
#include "Tests/game_process.h"
#include "Tests/local_game.h"
#include "Tests/patience.h"
#include "Tests/read_json.h"

namespace {

// Each walked step is a list of direction, seconds and whether he runs. The other fields are fixed
// values that suit every caller; a test that needs another one, such as "fire", sets it on the
// result.
Value steps(int64_t seq, std::initializer_list<Value> walked) {
    return Value::record({{"seq", seq},
                          {"steps", Value::list(walked)},
                          {"fire", false},
                          {"facing", 2},
                          {"aim", 0.5},
                          {"running", true},
                          {"view", "3d"}});
}

}

TEST(field, ends_steps_where_the_client_ended_them) {
    LocalGame game;
    const std::string token = game.play("Скороход");
    const Value start = game.ask("/v1/me", {}, token).body["profile"];
    const Value moves =
        steps(1, {Value::list({2, 0.4, false}), Value::list({3, 0.25, true}), Value::list({4, 1.5, true})});

    // As the client foresees it.
    const double pace = start["travel"]["cordon"]["speed_multiplier"].real();
    // Replays the batch from the point the server reported, each step starting where the one
    // before ended. Only running steps get the multiplier: the first of the three goes at plain
    // pace, the other two at pace times run_multiplier.
    Point point = geometry::position(start);
    for (const Value& step : moves["steps"].items())
        point = geometry::move(point, "yard", static_cast<int>(step[0].whole()), step[1].real(), "razdolye",
                               pace * (step[2].boolean() ? geometry::run_multiplier("yard", "razdolye") : 1), {}, true);

    const Value after = game.command(token, "travel", "cordon_move", moves).body["profile"];
    // Compared as written JSON, so both sides must agree to the last digit that is written, not
    // just roughly.
    EXPECT_EQ(json::write(after["travel"]["cordon"]["point"]), json::write(to_value(point)));
    EXPECT_EQ(after["travel"]["cordon"]["seq"].whole(), 1);
    EXPECT_LT(after["stamina"].whole(), start["stamina"].whole());

    // A repeat of steps that were counted, and steps after some that never came, change nothing.
    for (const int64_t seq : {1, 3}) {
        // After batch 1 only 2 would be next, so 1 is a repeat and 3 leaves a gap. Both are still
        // answered with 200 and carry the unchanged number and point.
        const LocalGame::Reply again =
            game.command(token, "travel", "cordon_move", steps(seq, {Value::list({0, 1.0, false})}));
        EXPECT_EQ(again.status, 200);
        EXPECT_EQ(again.body["profile"]["travel"]["cordon"]["seq"].whole(), 1);
        EXPECT_EQ(json::write(again.body["profile"]["travel"]["cordon"]["point"]), json::write(to_value(point)));
    }
    // Nobody outruns time.
    LocalGame::Reply hurried;
    // Up to six batches of 2.5 seconds each claim 15 seconds of walking in the moment the loop
    // takes. It stops at the first 429, so that the last answer holds the error checked below.
    for (int64_t seq = 2; seq < 8 && hurried.status != 429; seq++)
        hurried = game.command(token, "travel", "cordon_move", steps(seq, {Value::list({0, 2.5, false})}));
    EXPECT_EQ(hurried.body["error"].text(), "slow_down");
}

// A trigger that was held when the line went dead doesn't empty the magazine once it is back.
TEST(field, lets_go_of_the_trigger_with_a_lost_line) {
    LocalGame game;
    const std::string token = game.play("Глухарь");
    int64_t seq = 0, shots = 0;
    // Sends one short step with the trigger held and returns how many shots were added since the
    // last call. shot_id is a running total: exchange stores the new one in shots and hands back
    // the old. The number must rise each time, as a repeated batch would change nothing.
    const auto fired_after = [&](double seconds) {
        Clock::move(seconds);
        Value payload = steps(++seq, {Value::list({0, 0.05, false})});
        payload.set("fire", true);
        const Value profile = game.command(token, "travel", "cordon_move", payload).body["profile"];
        const int64_t before = std::exchange(shots, profile["travel"]["cordon"]["shot_id"].whole());
        return shots - before;
    };
    // A second between two batches still counts as holding the trigger and gives several shots.
    // After five seconds of silence the hold is over, so the batch brings one shot and not five
    // seconds' worth.
    EXPECT_EQ(fired_after(0.1), 1);
    EXPECT_GT(fired_after(1), 1);
    EXPECT_EQ(fired_after(5), 1);

    // Held on while he reloads, it fires from then on, one by one.
    game.command(token, "travel", "cordon_reload");
    int64_t fired = 0;
    // Fifty beats of 0.1 seconds cover five seconds. Beats without a shot are allowed, so the test
    // needn't know how long reloading takes; the sum shows that firing did resume.
    for (int beat = 0; beat < 50; beat++) {
        const int64_t now = fired_after(0.1);
        EXPECT_LE(now, 1);
        fired += now;
    }
    EXPECT_GT(fired, 3);
}

TEST(field, refuses_steps_that_make_no_sense) {
    LocalGame game;
    const std::string token = game.play("Шатун");
    const Value none = Value::list();
    // In order: no steps, a direction beyond the last one, negative time, too much time in one
    // batch, a step without its running flag, a number sent as text, and text in place of the
    // steps. In the fourth each step is short enough, but 2.0 and 0.6 add up to 2.6 seconds; a
    // single 2.5 isn't refused this way in the first test.
    const Value cases[] = {
        steps(1, {}),
        steps(1, {Value::list({8, 0.1, false})}),
        steps(1, {Value::list({1, -0.1, false})}),
        steps(1, {Value::list({1, 2.0, false}), Value::list({1, 0.6, false})}),
        steps(1, {Value::list({1, 0.1})}),
        Value::record({{"seq", "1"}, {"steps", Value::list({Value::list({1, 0.1, false})})}}),
        Value::record({{"seq", 1}, {"steps", "все"}}),
    };
    for (const Value& payload : cases)
        EXPECT_EQ(game.command(token, "travel", "cordon_move", payload).body["error"].text(), "invalid_payload")
            << json::write(payload);
}

TEST(field, searches_take_a_moment_and_leave_what_is_not_taken) {
    LocalGame game;
    const std::string token = game.play("Хворост");
    // Puts the player down directly, without walking. Each entry of "set" is a pair of a path into
    // the profile and its new value.
    const auto stand = [&](double x, double y) {
        const Value place = Value::list({Value::list({"travel", "cordon", "point"}), Value::list({x, y})});
        game.server->arrange(Value::record({{"player", "Хворост"}, {"set", Value::list({place})}}));
    };
    const auto act = [&](std::string_view action, const Value& payload) {
        return game.command(token, "adventure", action, payload).body;
    };
    const Value heap = Value::record({{"region_id", "back_wood_east"}, {"object_id", "heap_east"}});
    // He is still where the game began. The same heap can be searched below, once stand has
    // brought him to it.
    EXPECT_EQ(act("search", heap)["error"].text(), "search_unavailable");

    Clock::hold();
    // Where a pack lives.
    stand(2528, 590);
    const Value locker = act("search", Value::record({{"region_id", "old_garages"}, {"object_id", "locker_red"}}));
    const Value& begun = locker["profile"]["adventure"]["encounter"];
    EXPECT_EQ(begun["phase"].text(), "search") << locker["error"].text();
    // Ends this encounter, so that the heap search below begins without another one open.
    act("search_cancel", Value::record({{"encounter_id", begun["id"]}}));

    // Starts a search at the heap and lets its time run out. No message completes it: after 11
    // seconds the profile, asked for anew, has moved on by itself. exchange keeps the earlier
    // profile in before, so that fault can judge the step from one to the other.
    const auto search = [&] {
        stand(2100, 2400);
        Value profile = act("search", heap)["profile"];
        EXPECT_EQ(profile["adventure"]["encounter"]["phase"].text(), "search");
        Clock::move(11);
        const Value before = std::exchange(profile, game.ask("/v1/me", {}, token).body["profile"]);
        EXPECT_EQ(player_profile::fault(profile, before), "");
        return profile["adventure"]["encounter"];
    };
    const auto finish = [&](const Value& encounter, int64_t taken) {
        return act("finish", Value::record({{"encounter_id", encounter["id"]},
                                            {"selected", Value::list({"branches"})},
                                            {"quantities", Value::record({{"branches", taken}})}}));
    };
    // The heap holds four branches. The first round takes 3 and leaves 1; the second finds that 1
    // and takes it, which leaves nothing for a third search.
    for (const int64_t left : {4, 1}) {
        const Value found = search();
        EXPECT_EQ(found["phase"].text(), "search_loot");
        EXPECT_EQ(json::write(found["loot"]), worded(R"([{"id":"branches","count":%d}])", left));
        finish(found, left == 4 ? 3 : 1);
    }
    // Calls act itself, because the search helper expects the search to begin. After 1000 seconds
    // the heap is back at its full four.
    stand(2100, 2400);
    EXPECT_EQ(act("search", heap)["error"].text(), "site_depleted");
    Clock::move(1000);
    EXPECT_EQ(search()["loot"][0]["count"].whole(), 4);
}

// Whoever comes back stands where he left, and sees it seconds later. Then nothing protects him any more.
TEST(field, newcomers_are_left_alone_behind_the_loading_card) {
    LocalGame game;
    const std::string token = game.play("Соня");
    const Value among_rats = read_json(R"({"player": "Соня", "set": [[["travel", "cordon", "point"], [2688, 592]]]})");
    ASSERT_FALSE(game.server->arrange(among_rats).is_null());
    Clock::hold();
    // His client says how he stands, as it does by itself.
    const auto health_after = [&](int seconds) {
        // Time goes on one second at a time with a sync after each, like a client that stays
        // connected. The health returned is that of the last answer, so seconds must be at least
        // 1.
        Value profile;
        for (int i = 0; i < seconds; i++) {
            Clock::move(1);
            profile = game.command(token, "travel", "cordon_sync", read_json(R"({"aim": 0.5})")).body["profile"];
        }
        return profile["health"].whole();
    };
    game.ask("/v1/me", {}, token);
    // These 40 seconds without a sync must not use up his protection: he is still unhurt after the
    // next 12. Within the 20 after those the rats must have reached him.
    Clock::move(40);
    EXPECT_EQ(health_after(12), 100);
    EXPECT_LT(health_after(20), 100);
}

// Packed, as they go to other machines.
TEST(field, stream_answers_with_patches_that_fit) {
    game_settings settings;
    settings.codes = false;
    settings.packs = true;
    LocalGame game(settings);
    const std::string token = game.play("Радист");
    WebSocket socket;
    ASSERT_TRUE(socket.open("ws" + game.server->address().substr(4) + "/v1/stream",
                            {"Authorization: Bearer " + token, "X-Tverdyn-Stream-Encoding: gzip"}));
    int64_t id = 0;
    int packed = 0;
    // Sends one frame and waits for its answer. The first call also finishes connecting, since
    // open only starts it. If the socket closes, the wait ends and an empty message takes the
    // reply's place, which fails the status check instead of hanging.
    const auto ask = [&](std::string_view action, const Value& payload, std::string_view revision) {
        std::optional<SocketMessage> reply;
        const Value frame =
            Value::record({{"id", ++id}, {"action", action}, {"payload", payload}, {"revision", revision}});
        while (socket.poll() == WebSocket::State::connecting)
            game.server->poll();
        EXPECT_TRUE(socket.send({json::write(frame)}));
        while (!reply && socket.poll() == WebSocket::State::open) {
            game.server->poll();
            reply = socket.receive();
        }
        const SocketMessage message = reply.value_or(SocketMessage());
        // A message that isn't text is a gzipped one, so this counts the packed answers.
        packed += !message.text;
        const Value read =
            json::read(message.text ? message.content : gunzip(message.content, 1 << 20).bytes).value_or(Value());
        EXPECT_EQ(read["id"].whole(), id);
        EXPECT_EQ(read["status"].whole(), 200);
        return read["body"];
    };
    // The snapshot brings the whole profile and its revision. Later requests name the revision
    // held here, and their answers bring only a patch against it.
    Value answer = ask("snapshot", Value::record(), "");
    Value held = answer["profile"];
    std::string revision = answer["profile_revision"].text();
    for (int64_t seq = 1; seq <= 5; seq++) {
        answer = ask("cordon_move", steps(seq, {Value::list({seq, 0.2, false})}), revision);
        // apply notes in changed what the patch touched, and is_valid checks the new profile
        // against the old with its help. held and revision then move on together; a patch applied
        // to any other profile than the one it was made for would give a wrong result.
        Value changed = Value::record();
        const Value next = profile_patch::apply(held, revision, answer["profile_patch"], &changed);
        ASSERT_TRUE(player_profile::is_valid(next, held, changed)) << json::write(answer);
        held = next;
        revision = answer["profile_revision"].text();
    }
    EXPECT_GT(packed, 0);
    // Five patches in a row must lead to the same point as the whole profile from a plain request.
    EXPECT_EQ(json::write(held["travel"]["cordon"]["point"]),
              json::write(game.ask("/v1/me", {}, token).body["profile"]["travel"]["cordon"]["point"]));
}

// Whoever comes back over a bad line gets in, and what he has left behind takes no room.
TEST(field, the_oldest_of_many_streams_ends) {
    LocalGame game;
    const std::string token = game.play("Радист");
    std::array<WebSocket, 5> sockets;
    // Polls all the sockets, not just the one being opened, so that an earlier one notices when
    // the server ends it.
    const auto pass = [&] {
        game.server->poll();
        for (WebSocket& socket : sockets)
            socket.poll();
    };
    // Opened strictly one after another, which makes sockets[0] the oldest. Of the five, it alone
    // has to go.
    for (WebSocket& socket : sockets) {
        ASSERT_TRUE(
            socket.open("ws" + game.server->address().substr(4) + "/v1/stream", {"Authorization: Bearer " + token}));
        while (socket.state() == WebSocket::State::connecting)
            pass();
    }
    for (const Patience patience(10); sockets[0].state() != WebSocket::State::closed; pass())
        ASSERT_FALSE(patience.over());
    for (size_t i = 1; i < sockets.size(); i++)
        EXPECT_EQ(sockets[i].state(), WebSocket::State::open);
}

// Long and short answers, which then are written and packed beside the server's loop.
TEST(field, streams_keep_their_order_while_many_ask) {
    // Used only for its folder. It is declared before the process and so destroyed after it, which
    // keeps the folder there while the process runs.
    const LocalGame owner_of_the_folder;
    const GameProcess game({"--data=" + owner_of_the_folder.folder + "/apart", "--without-codes", "--packed"});
    // The callback is empty because the server runs in its own process and needs no polling from
    // here.
    const auto ask = [&](std::string_view path, const Value& body, std::string_view token = {}) {
        return LocalGame::ask_at(
                   game.address, [] {}, path, body, token)
            .body;
    };
    // asked is the next id to send and heard the next id expected back, so the difference is what
    // is still under way.
    struct Line {
        WebSocket socket;
        int64_t asked = 0;
        int64_t heard = 0;
    };
    std::array<Line, 3> lines;
    for (Line& line : lines) {
        const std::string name = "Радист-" + std::to_string(&line - lines.data());
        ask("/v1/auth/register", Value::record({{"email", std::to_string(&line - lines.data()) + "@example.org"},
                                                {"username", name},
                                                {"password", "12345678"},
                                                {"consent", "1"},
                                                {"adult", true}}));
        const Value login = ask("/v1/auth/login", Value::record({{"username", name}, {"password", "12345678"}}));
        const std::string token = login["access_token"].text();
        ask("/v1/servers", Value::record({{"server_id", "oparino"}}), token);
        ASSERT_TRUE(line.socket.open("ws" + game.address.substr(4) + "/v1/stream",
                                     {"Authorization: Bearer " + token, "X-Tverdyn-Stream-Encoding: gzip"}));
        while (line.socket.poll() == WebSocket::State::connecting)
            std::this_thread::yield();
    }
    constexpr int64_t ALL = 200, AHEAD = 6;
    while (std::ranges::any_of(lines, [](const Line& line) { return line.heard < ALL; })) {
        for (Line& line : lines) {
            ASSERT_EQ(line.socket.poll(), WebSocket::State::open);
            // Keeps up to six requests under way on each line. With heard at 0 it sends ids 0 to
            // 5; two answers later, 6 and 7. Even ids ask for a long snapshot, odd ones get a
            // short answer without a profile, so a short answer that overtook a long one would
            // show up as a wrong id.
            for (; line.asked < std::min(ALL, line.heard + AHEAD); line.asked++)
                line.socket.send({json::write(Value::record(
                    {{"id", line.asked}, {"action", line.asked % 2 ? "nonsense" : "snapshot"}, {"revision", ""}}))});
            while (const auto reply = line.socket.receive()) {
                const std::string text = reply->text ? reply->content : gunzip(reply->content, 1 << 20).bytes;
                const Value read = json::read(text).value_or(Value());
                // The -1 keeps an answer without an id from passing as id 0, the first one
                // expected.
                ASSERT_EQ(read["id"].whole(-1), line.heard);
                EXPECT_EQ(read["body"].has("profile"), line.heard % 2 == 0);
                line.heard++;
            }
        }
    }
}
