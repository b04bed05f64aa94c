// Those who go together: to a great boss, and wherever their leader goes.
#include <gtest/gtest.h>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Server/Field/ways.h"
#include "Tests/Server/online_fighter.h"
#include "Tests/read_json.h"

namespace {

// In a place of the field, with nothing going on.
void stand(const OnlinePlayer& who, const char* map, const char* room, int x, int y) {
    // The map is written twice, as the travel map and as the location, and both have to agree. The
    // level of 33 is set each time as well, so that no one is turned away for it.
    who.arrange(worded(R"({"set": [[["travel", "map_id"], "%s"], [["travel", "cordon", "room"], "%s"], [["level"], 33],
        [["travel", "cordon", "point"], [%d, %d]], [["location"], "%s"]]})",
                       map, room, x, y, map));
}

std::string room(const OnlinePlayer& who) {
    // An arrangement with nothing in it only returns the profile, so the room is read without the
    // player sending a command.
    return who.arrange("{}")["travel"]["cordon"]["room"].text();
}

}

TEST(companions, are_asked_before_they_meet_a_great_boss) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав"), vera(game, "Веста");
    anna.lead(boris);
    anna.lead(vera);
    // An empty answer means that the gate accepted the command, which isn't the same as having
    // gone through: with a group it may only have put the question to the others.
    const auto use_gate = [&](const OnlinePlayer& who, const char* action = "cordon_interact") {
        return game.command(who.token, "travel", action, Value::record({{"object", "door_core"}})).body["error"].text();
    };
    // Each part of the test moves people about, so all three are put back in front of the gate
    // before the next one.
    const auto at_gate = [&] {
        for (const OnlinePlayer* who : {&anna, &boris, &vera})
            stand(*who, "uley", "core_lobby", 1070, 170);
    };
    at_gate();
    stand(vera, "uley", "yard", 2688, 1292);
    // Now she is on another map than the others. Boris is refused for not being the leader, and
    // Anna because one of hers is missing.
    vera.arrange(R"({"set": [[["travel", "map_id"], "razdolye"], [["location"], "razdolye"]]})");
    EXPECT_EQ(use_gate(boris), "boss_ready_required");
    EXPECT_EQ(use_gate(anna), "boss_ready_location");
    at_gate();
    // The fight lasts until 100 seconds past the server's present time, or is over at once with 0.
    const auto is_shot_at = [&](const OnlinePlayer& who, bool now) {
        const auto until = now ? static_cast<int64_t>(who.look()["server_time"].real()) + 100 : 0;
        who.arrange(worded(R"({"set": [[["pvp"], {"enabled": false, "combat_until": %d}]]})", until));
    };
    // It is Anna who uses the gate both times. Fire on one of the others makes that one busy,
    // while fire on herself gives a reason of its own.
    for (const auto& [who, refused] : {std::pair(&boris, "player_busy"), std::pair(&anna, "gang_under_fire")}) {
        is_shot_at(*who, true);
        EXPECT_EQ(use_gate(anna), refused);
        is_shot_at(*who, false);
    }
    // The first use asks the group and leaves the door shut, so she is still in the lobby
    // afterwards, and a second use finds the question open.
    ASSERT_EQ(use_gate(anna), "");
    EXPECT_EQ(use_gate(anna), "boss_ready_pending");
    EXPECT_EQ(room(anna), "core_lobby");
    const Value asked = vera.look()["boss_ready"];
    EXPECT_EQ(asked["members"].size(), 3u);
    EXPECT_EQ(asked["name"].text(), "Врата ядра");
    EXPECT_EQ(asked["leader"].text(), anna.id);

    // A refusal, silence or an attack ends it.
    EXPECT_EQ(vera.refused("boss_ready_decline", "other"), "stale_command");
    vera.act("boss_ready_decline", asked["id"]);
    EXPECT_TRUE(anna.look()["boss_ready"].empty());
    // Nobody answers this one, and after 61 seconds it must be gone.
    use_gate(anna);
    game.server->arrange(Value::record({{"skip", 61}}));
    EXPECT_TRUE(anna.look()["boss_ready"].empty());
    for (const OnlinePlayer* who : {&anna, &boris, &vera})
        game.ask("/v1/me", {}, who->token);
    at_gate();
    use_gate(anna);
    // The guard of the lobby sees them. Whoever is elsewhere hears of it.
    stand(boris, "uley", "room_94", 313, 357);
    // Time goes on in half seconds, and all three ask for their profile after each, so that the
    // guard has players to notice. The limit of 120 seconds only keeps the loop from running on
    // without end.
    double passed = 0;
    for (; passed < 120 && !anna.look()["boss_ready"].empty(); passed += 0.5) {
        game.server->arrange(Value::record({{"skip", 0.5}}));
        for (const OnlinePlayer* who : {&anna, &boris, &vera})
            game.ask("/v1/me", {}, who->token);
    }
    EXPECT_LT(passed, 120);
    // The short time alone wouldn't tell an attack from silence, which also ends the question. The
    // event does, and Boris gets it although he is in another room.
    EXPECT_FALSE(rows::find(boris.look()["events"], "kind", "group_attack").is_null());
    // All leave the lobby before the next part, so that they are out of the guard's way.
    for (const OnlinePlayer* who : {&anna, &boris, &vera}) {
        stand(*who, "uley", "room_94", 313, 357);
        game.ask("/v1/me", {}, who->token);
    }

    // While the leader is away the next one calls them, and leads them in also when she is back.
    at_gate();
    // Closing the game makes Anna count as away. Vera still may not call, since Boris comes before
    // her.
    game.ask("/v1/presence", Value::record({{"mode", "closed"}}), anna.token);
    EXPECT_EQ(use_gate(vera), "boss_ready_required");
    ASSERT_EQ(use_gate(boris), "");
    // This request brings Anna back. The question stays with Boris, and she can't open one of her
    // own beside it.
    game.ask("/v1/me", {}, anna.token);
    EXPECT_EQ(vera.look()["boss_ready"]["leader"].text(), boris.id);
    EXPECT_EQ(use_gate(anna), "boss_ready_pending");
    vera.act("boss_ready_decline", vera.look()["boss_ready"]["id"]);

    at_gate();
    ASSERT_EQ(use_gate(anna), "");
    const Value id = anna.look()["boss_ready"]["id"];
    // The server starts again between the question and the answers, so the question must have been
    // kept, under the same id.
    game.start_again();
    boris.act("boss_ready_accept", id);
    // Entering takes both the consent of all and the leader. Here Anna is the leader but Vera
    // hasn't agreed yet; two lines on all have agreed, but Vera isn't the leader.
    EXPECT_EQ(anna.refused("boss_ready_enter", id), "boss_ready_required");
    vera.act("boss_ready_accept", id);
    EXPECT_EQ(vera.refused("boss_ready_enter", id), "boss_ready_required");
    // The same request is sent twice, as after a lost reply. The question is used up by the first,
    // so the second succeeds only if the server knows the request again.
    const std::string request = random_hex(16);
    for (int time = 0; time < 2; time++)
        EXPECT_TRUE(anna.act("boss_ready_enter", id, "", request)["joined_battle"].boolean());
    for (const OnlinePlayer* who : {&anna, &boris, &vera})
        EXPECT_EQ(room(*who), "core_hall") << who->name;
    EXPECT_EQ(boris.look()["events"][boris.look()["events"].size() - 1]["kind"].text(), "boss_ready_entered");

    // It has grown with each who came.
    const auto boss = [&](const OnlinePlayer& who) {
        // Asking for the profile is more than reading here: it also makes the one who asks count
        // among those in the hall.
        const Value profile = game.ask("/v1/me", {}, who.token).body["profile"];
        return profile["travel"]["cordon"]["population"][0]["max_health"].real();
    };
    boss(boris);
    boss(vera);
    // Anna is asked last on purpose. Boris and Vera have each asked before her, so the health she
    // sees is that for all three.
    const double for_three = boss(anna);

    // Who was left behind goes in to them, and alone one enters as before.
    stand(vera, "uley", "core_lobby", 1070, 170);
    // The others are inside already, so the gate lets her through at once without a new question.
    EXPECT_EQ(use_gate(vera), "");
    EXPECT_EQ(room(vera), "core_hall");
    vera.act("leave_group");
    for (const OnlinePlayer* who : {&anna, &boris})
        stand(*who, "uley", "core_lobby", 1070, 170);
    stand(vera, "uley", "core_lobby", 1070, 170);
    EXPECT_EQ(use_gate(vera), "");
    EXPECT_EQ(room(vera), "core_hall");
    // Three people face 2.5 times the health that one does: a boss with 1000 for Vera alone would
    // have had 2500. The others were moved out to the lobby before this, so that she is counted
    // alone.
    EXPECT_EQ(for_three, boss(vera) * 2.5);
}

// He is a character like all others, though nobody sends anything for him.
TEST(companions, follow_through_doors_and_along_roads_and_fight) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна");
    const std::string his = anna.act("search", "", "Сеня")["results"][0]["id"].text();
    anna.act("invite_group", his);
    // Looks him up afresh on each call, as Anna's group shows him, and gives null when he isn't in
    // it.
    const auto him = [&] { return rows::find(anna.look()["group"]["members"], "id", his); };
    // Goes in quarters of a second, with a sync from Anna after each, so wait(9) makes 36 small
    // steps and not one leap. It returns nothing because a failed ASSERT leaves the function by a
    // plain return; that ends this helper only, not the test.
    const auto wait = [&](double seconds) {
        for (double gone = 0; gone < seconds; gone += 0.25) {
            Clock::move(0.25);
            const Value body = game.command(anna.token, "travel", "cordon_sync", {}).body;
            ASSERT_TRUE(body.has("profile_patch") || body.has("profile")) << body["error"].text();
        }
    };
    // He needs some time to accept the invitation and to arrive.
    wait(20);
    ASSERT_FALSE(him().is_null());
    struct Place {
        const char *map, *room;
        int x, y;
    };
    // Into a shelter, out again and then on to another map, so each step needs a different way of
    // following.
    for (const Place& place : {Place{"burned_ozerki", "yard", 2350, 1250},
                               {"burned_ozerki", "underground_shelter", 367, 330},
                               {"burned_ozerki", "yard", 2350, 1250},
                               {"zone_burned_ozerki__razdolye", "yard", 700, 1200}}) {
        stand(anna, place.map, place.room, place.x, place.y);
        wait(9);
        EXPECT_EQ(him()["map_id"].text(), place.map);
        EXPECT_EQ(him()["field"]["room"].text(), place.room);
        // He needn't stand where she does; within 450 of her point is near enough.
        EXPECT_LT(to_point(him()["field"]["point"]).distance({1.0 * place.x, 1.0 * place.y}), 450)
            << place.map << "/" << place.room;
    }
    // Among dogs: whoever lies there afterwards, he has fired, and is sound.
    const int64_t before = him()["field"]["shot_id"].whole();
    stand(anna, "burned_ozerki", "yard", 760, 1260);
    for (int i = 0; i < 40; i++) {
        wait(0.5);
        ASSERT_FALSE(game.server->arrange(read_json(R"({"player": "Сеня Компас"})"))["profile"].is_null());
    }
    EXPECT_GT(him()["field"]["shot_id"].whole(), before);
    // Without her he has a life of his own.
    anna.act("leave_group");
    // One long leap without her syncing, after which he must no longer be among those she sees.
    Clock::move(200);
    game.ask("/v1/me", {}, anna.token);
    EXPECT_TRUE(rows::find(anna.look()["players"], "id", his).is_null());
}

// Some people in the woods shoot at whoever wants it, and leave all others alone.
TEST(companions, on_four_feet_stay_where_their_master_sees_them) {
    LocalGame game;
    Fighter anna(game, "Анна", {1664, 1472}, "razdolye");
    anna.arrange(R"({"set": [[["level"], 25], [["pets"], {"owned": ["chap"], "active": "chap", "revision": 1}]]})");
    // The two aims are 1.6 apart and each allows less than 0.8 to either side, so no single
    // direction satisfies both. An animal that stayed where it was would fail one of them.
    for (const double aim : {0.0, 1.6}) {
        for (int beat = 0; beat < 40; beat++) {
            Clock::move(Fighter::BEAT);
            anna.move(0, false, aim, 0.01);
        }
        const Point way = to_point(anna.profile["travel"]["cordon"]["pet"]["point"]) - anna.point();
        EXPECT_GT(way.length(), 100) << aim;
        EXPECT_LT(std::abs(wrapped(way.angle() - aim)), 0.8) << aim;
    }
}

TEST(companions, are_not_all_there_are_in_the_woods) {
    LocalGame game;
    Fighter anna(game, "Анна", {2350, 1250});
    const auto robber = [&] { return rows::find(anna.look()["players"], "name", "Борис Не Тот"); };
    // He isn't there at all times. Up to four waits of 2400 seconds give him the chance to turn
    // up.
    for (int tries = 0; tries < 4 && robber().is_null(); tries++)
        game.server->arrange(Value::record({{"skip", 2400}}));
    ASSERT_TRUE(robber()["pvp"].boolean());
    // Returns how much health she has lost meanwhile; it would be negative if she had gained some.
    const auto stay = [&](double seconds) {
        const int64_t before = anna.profile["health"].whole();
        for (double gone = 0; gone < seconds; gone += 0.25) {
            Clock::move(0.25);
            anna.ask("cordon_sync", Value::record({{"running", false}}));
        }
        return before - anna.profile["health"].whole();
    };
    // Where he is by now, he sees her on one side at least.
    const auto come = [&] {
        const Point there = to_point(robber()["field"]["point"]);
        const geometry::Walls& walls = geometry::walls("yard", "burned_ozerki");
        // Tries up to 16 spots at 200 from him, 0.39 radians apart, which goes nearly once round.
        // The first that is clear of walls and in his sight is taken. If none is, she ends up on
        // his own point.
        Point beside = there;
        for (int i = 0; i < 16 && beside == there; i++)
            if (const Point spot = there + Point{200, 0}.turned(i * 0.39);
                geometry::clear(spot, walls) && ways::sees(there, spot, walls))
                beside = spot;
        anna.arrange(worded(R"({"set": [[["travel", "cordon", "point"], [%d, %d]], [["health"], 900]]})",
                            static_cast<int>(beside.x), static_cast<int>(beside.y)));
        stay(1);
    };
    come();
    stay(10);
    EXPECT_EQ(anna.profile["pvp"]["hurt"], Value());
    // Nor does he shoot at her out of the pit, where she couldn't answer.
    const Value his = robber()["field"]["point"];
    // Vera takes him away into a duel, and Anna is then put on the spot where he stood. Only now
    // is she open to attack, so if she stays unhurt it is because of the duel.
    const Fighter vera(game, "Веста", to_point(his));
    EXPECT_EQ(vera.refused("duel_request", robber()["id"]), "");
    for (int second = 0; second < 20 && vera.look()["duel"].is_null(); second++)
        stay(1);
    anna.arrange(worded(R"({"set": [[["travel", "cordon", "point"], %s]]})", json::write(his)));
    anna.arrange(Fighter::WANTS_IT);
    stay(10);
    EXPECT_EQ(anna.profile["pvp"]["hurt"], Value());
    EXPECT_EQ(vera.refused("duel_surrender", vera.look()["duel"]["id"]), "");
    stay(5);
    // He may have moved since the duel, so she has to be brought into his sight again before he is
    // expected to shoot.
    come();
    EXPECT_GT(stay(15), 0);
    EXPECT_EQ(anna.profile["pvp"]["hurt"]["name"].text(), "Борис Не Тот");
    EXPECT_FALSE(rows::find(anna.look()["events"], "kind", "pvp_attack").is_null());
    ASSERT_FALSE(game.server->arrange(read_json(R"({"player": "Борис Не Тот"})"))["profile"].is_null());

    // She finds him, he falls, and she may search him.
    const auto cross = [&] { return anna.profile["pvp"]["loot"]; };
    anna.ask("cordon_reload");
    // Ends as soon as there is something to search, and gives up after 600 beats.
    for (int i = 0; i < 600 && cross().empty(); i++) {
        Clock::move(Fighter::BEAT);
        if (i % 3 == 0)
            anna.look();
        // One hit is enough for him, and none for her.
        if (i % 20 == 0) {
            game.server->arrange(read_json(R"({"player": "Борис Не Тот", "set": [[["health"], 5]]})"));
            anna.arrange(R"({"set": [[["health"], 900]]})");
        }
        const Point his = to_point(robber()["field"]["point"]);
        if (anna.profile["travel"]["cordon"]["weapon"]["rounds"].whole() == 0)
            anna.ask("cordon_reload");
        // After him, wherever he hides.
        const Point way = ways::next(anna.point(), his, "yard", "burned_ozerki") - anna.point();
        const bool sees =
            his.distance(anna.point()) < 250 && ways::sees(anna.point(), his, geometry::walls("yard", "burned_ozerki"));
        // While she sees him close by she steps to one side and the other, changing every ten
        // beats: 6 for beats 0 to 9, 2 for 10 to 19. Otherwise she follows the way. She fires
        // towards him all the time.
        anna.move(sees ? i / 10 % 2 ? 2 : 6 : geometry::facing(way), true, (his - anna.point()).angle());
    }
    EXPECT_FALSE(cross()[0]["items"].empty());
}
