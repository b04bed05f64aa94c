// Fights in the pit: between those whom the server plays, and between players with bad lines.
#include <gtest/gtest.h>

#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Server/Arena/arena.h"
#include "Server/Arena/hall.h"
#include "Server/Arena/strangers.h"
#include "Server/Field/ways.h"
#include "Tests/Server/online_fighter.h"

namespace {

struct Fought {
    // Of the winner; -1 for none.
    int winner = -1;
    double seconds = 0;
};

// Without a server and without time. A number always brings the same fight.
Fought fight(int number, const char* way, const char* other_way, double skill) {
    constexpr int64_t LEVEL = 10;
    constexpr double SOME_DAY = 3e9;
    game all({});
    all.go_on_from(SOME_DAY + number * 1000);
    duels::begin(all, strangers::make(static_cast<size_t>(number), LEVEL, skill, way, all.now()),
                 strangers::make(static_cast<size_t>(number) + 7, LEVEL, skill, other_way, all.now()), "duel");
    const duels::Duel& fight = *all.hall->fights.front();
    while (fight.phase < duels::Phase::finished) {
        all.skip(0.5);
        duels::go_on(all);
    }
    return {fight.winner, all.now() - fight.began_at};
}

}

TEST(strangers, fight_for_a_while_and_beat_whoever_stands_still) {
    constexpr int FIGHTS = 24;
    constexpr const char* WAYS[] = {"shoots", "rushes", "waits", "throws"};
    Clock::hold();
    for (const double skill : {0.0, 1.0}) {
        int beaten = 0, lasted = 0;
        for (int number = 0; number < FIGHTS; number++) {
            const char *way = WAYS[number % 4], *other_way = WAYS[number / 4 % 4];
            beaten += fight(number, way, "stands", skill).winner == 0;
            const double seconds = fight(number, way, other_way, skill).seconds;
            lasted += seconds >= 20 && seconds <= 90;
        }
        EXPECT_GE(beaten, FIGHTS * 0.7) << skill;
        EXPECT_GE(lasted, FIGHTS * 0.7) << skill;
    }
}

// One of two players in the pit. His line may be slow: he sees everything late.
class Duellist {
public:
    Duellist(LocalGame& game, std::string_view name, Point point, size_t late)
        : player(game, name, point), _late(late) {
        player.arrange(R"({"set": [[["level"], 12], [["base_stats", "health"], 100], [["health"], 100]]})");
    }

    void look() { _hear(player.look()["duel"]); }
    // The answer to every sixth command is lost, and he sends it again.
    void send(std::string_view action, const Value& payload) {
        const std::string text = json::write(Value::record({{"action", action}, {"payload", payload}})),
                          request = random_hex(16);
        if (++_sent % 6 == 0)
            player.act("duel_input", duel["id"], text, request);
        const Value answer = player.act("duel_input", duel["id"], text, request);
        EXPECT_EQ(answer["error"].text(), "");
        _hear(answer["social"]["duel"]);
    }
    void move(Point to, bool fires, double aim) {
        const Point way = ways::next(here(), to, "duel", "world") - here();
        send("cordon_move", Fighter::step(field(), geometry::facing(way), fires, aim));
    }
    const Value& field() const { return duel["profile"]["travel"]["cordon"]; }
    Point here() const { return to_point(field()["point"]); }
    // Where his client shows the other one.
    Point other() const { return _shown.front(); }
    int64_t health(const std::string& whose) const { return duel["health"][whose].whole(); }

    Fighter player;
    Value duel;

private:
    void _hear(const Value& told) {
        duel = told;
        for (const Value& one : told["profile"]["duel_members"].items())
            if (one["id"].view() != player.id)
                _shown.push_back(to_point(one["field"]["point"]));
        while (_shown.size() > _late + 1)
            _shown.pop_front();
    }

    const size_t _late;
    std::deque<Point> _shown;
    int _sent = 0;
};

class Match {
public:
    Match() {
        for (Duellist* one : {&anna, &boris})
            EXPECT_EQ(one->player.refused("arena_queue", "duel"), "");
        Clock::move(1);
        anna.look();
        const Value match = boris.player.look()["arena"]["match"];
        for (Duellist* one : {&anna, &boris})
            EXPECT_EQ(one->player.refused("arena_accept", match["id"]), "");
        Clock::move(3.1);
        for (Duellist* one : {&anna, &boris})
            one->look();
    }
    // She runs to and fro, and he keeps his eyes on her.
    void beat() {
        _beat++;
        Clock::move(Fighter::BEAT / 2);
        anna.move({1040, _beat / 8 % 2 ? 700.0 : 840.0}, false, 0);
        Clock::move(Fighter::BEAT / 2);
        const Point way = boris.other() - boris.here();
        const bool sees = boris.here().distance({1260, 768}) < 30;
        if (boris.field()["weapon"]["rounds"].whole() == 0)
            boris.send("cordon_reload", Value::record());
        else if (sees)
            boris.send("cordon_fire", Value::record({{"held", true}, {"aim", way.angle()}}));
        else
            boris.move({1260, 768}, false, way.angle());
    }

    LocalGame game;
    Duellist anna{game, "Анна", {1100, 1500}, 0}, boris{game, "Борислав", {1150, 1500}, 1};

private:
    int _beat = 0;
};

// What a fight must leave as it was.
std::string belongings(const Value& profile) {
    Value kept = Value::record();
    for (const char* key : {"inventory", "equipment", "level", "rubles"})
        kept.set(key, profile[key]);
    kept.set("point", profile["travel"]["cordon"]["point"]);
    return json::write(kept);
}

TEST(duels, are_the_same_fight_for_both_and_change_nothing_but_tokens) {
    Clock::hold();
    Match match;
    Duellist &anna = match.anna, &boris = match.boris;
    const std::string hers = belongings(anna.player.arrange("{}")), his = belongings(boris.player.arrange("{}"));
    for (int beat = 0; beat < 900 && boris.duel["phase"].view() != "finished"; beat++)
        match.beat();
    anna.look();
    EXPECT_EQ(boris.duel["winner"], boris.player.id);
    EXPECT_EQ(anna.duel["effects"], boris.duel["effects"]);
    EXPECT_EQ(anna.duel["health"], boris.duel["health"]);
    const int64_t shots = boris.field()["shot_id"].whole();
    EXPECT_GT(2 * static_cast<int64_t>(boris.duel["effects"].size()), shots);
    Clock::move(5);
    EXPECT_FALSE(boris.player.look().has("duel"));
    const Value after = boris.player.arrange("{}");
    EXPECT_EQ(belongings(after), his);
    const Value fallen = anna.player.arrange("{}");
    EXPECT_EQ(belongings(fallen), hers);
    EXPECT_GT(fallen["health"].whole(), 90);
    const Value result = boris.player.look()["arena"]["result"];
    EXPECT_GT(result["tokens"].whole(), 0);
    EXPECT_EQ(after["tokens"], result["tokens"]);
    EXPECT_EQ(anna.player.look()["arena"]["losses"], 1);
}

TEST(duels, are_lost_by_whoever_leaves) {
    Clock::hold();
    Match match;
    for (int beat = 0; beat < 10; beat++)
        match.beat();
    // He pulls the plug before the first shot.
    Duellist& anna = match.anna;
    for (int beat = 0; beat < 80 && anna.duel["phase"].view() != "finished"; beat++) {
        Clock::move(0.5);
        anna.move({1040, 700}, false, 0);
    }
    EXPECT_EQ(anna.duel["winner"], anna.player.id);
}

TEST(duels, refuse_what_no_client_would_send_and_go_on) {
    Clock::hold();
    Match match;
    Duellist& anna = match.anna;
    match.beat();
    struct Case {
        const char* text;
        const char* refused;
    };
    const Case cases[] = {
        {"nothing", "invalid_payload"},
        {R"({"action": "cordon_medicine", "payload": {}})", "invalid_payload"},
        {R"({"action": "pvp_loot", "payload": {"items": []}})", "invalid_payload"},
        {R"({"action": "cordon_move", "payload": {"seq": 2, "steps": [[0, 99, false]]}})", "invalid_payload"},
        {R"({"action": "cordon_weapon", "payload": {"slot": "grenade"}})", "item_not_equipped"},
    };
    for (const Case& one : cases)
        EXPECT_EQ(anna.player.refused("duel_input", anna.duel["id"], one.text), one.refused) << one.text;
    EXPECT_EQ(anna.player.refused("duel_input", "another", cases[1].text), "duel_missing");
    // Steps faster than time.
    std::string refused;
    for (int i = 0; i < 9 && refused.empty(); i++)
        refused = anna.player.refused(
            "duel_input", anna.duel["id"],
            worded(R"({"action": "cordon_move", "payload": {"seq": %d, "steps": [[0, 2, false]], "fire": false}})",
                   anna.field()["seq"].whole() + 1 + i));
    EXPECT_EQ(refused, "slow_down");
    anna.look();
    const int64_t before = anna.field()["seq"].whole();
    Clock::move(3);
    match.beat();
    EXPECT_GT(anna.field()["seq"].whole(), before);
}

TEST(duels, have_never_been_when_the_server_ends) {
    Clock::hold();
    Match match;
    const std::string before = belongings(match.boris.player.arrange("{}"));
    for (int beat = 0; beat < 80; beat++)
        match.beat();
    match.game.start_again();
    EXPECT_FALSE(match.boris.player.look().has("duel"));
    EXPECT_FALSE(rows::find(match.boris.player.look()["events"], "kind", "duel_result").is_null()) << "he is told";
    EXPECT_EQ(belongings(match.boris.player.arrange("{}")), before);
    EXPECT_EQ(match.boris.player.ask("cordon_sync"), "");
}

TEST(duels, are_won_when_the_other_ends_his_account) {
    LocalGame game;
    const OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    const Value farewell = Value::record(
        {{"action", "delete_account"}, {"password", LocalGame::PASSWORD}, {"request_id", random_hex(16)}});
    EXPECT_EQ(game.ask("/v1/account", farewell, boris.token).status, 200);
    Clock::move(3590);
    for (const OnlinePlayer* one : {&anna, &boris})
        game.ask("/v1/me", {}, one->token);
    EXPECT_EQ(anna.refused("duel_request", boris.id), "");
    EXPECT_EQ(boris.refused("duel_accept", boris.look()["duel_invites"][0]["id"]), "");
    Value result;
    for (int second = 0; second < 60 && result.is_null(); second++) {
        Clock::move(1);
        game.server->arrange(Value::record({}));
        result = rows::find(anna.look()["events"], "kind", "duel_result");
    }
    EXPECT_EQ(result["text"].text(), "Победа над бойцом Борислав.");
}

TEST(duels, wait_for_whoever_has_lost_his_line) {
    LocalGame game;
    const OnlinePlayer him(game, "Боец");
    him.arrange(R"({"set": [[["level"], 12]], "duel": {"way": "rushes", "skill": 1}})");
    Value fight = him.look()["duel"];
    const auto go_on = [&](double seconds) {
        Clock::move(seconds);
        fight = him.look()["duel"];
        return fight["health"][him.id].whole();
    };
    // The other one has found him.
    const int64_t whole = go_on(0.1);
    for (int beat = 0; beat < 900 && go_on(0.1) == whole;)
        beat++;
    const int64_t hurt = go_on(0.1);
    ASSERT_GT(hurt, 0);
    ASSERT_LT(hurt, whole);
    EXPECT_EQ(go_on(10), hurt);
    EXPECT_LT(go_on(0.1) + go_on(1) + go_on(1), 3 * hurt) << "whoever is back is fought again";
}

TEST(arena, brings_a_stranger_to_whoever_finds_nobody) {
    LocalGame game;
    OnlinePlayer him(game, "Боец");
    EXPECT_EQ(him.refused("arena_queue", "duel"), "arena_level_required");
    him.arrange(R"({"set": [[["level"], 12]]})");
    EXPECT_EQ(him.refused("arena_queue", "ranked"), "arena_wrong_mode");
    EXPECT_EQ(him.refused("arena_queue", "duel"), "");
    EXPECT_EQ(him.look()["arena"]["queue"]["mode"], "duel");
    game.server->arrange(json::read(R"({"skip": 11})").value());
    const Value match = him.look()["arena"]["match"];
    ASSERT_EQ(match["cards"].size(), 2u);
    EXPECT_EQ(him.refused("arena_accept", match["id"]), "");
    game.server->arrange(json::read(R"({"skip": 5})").value());
    him.look();
    Value fight = him.look()["duel"];
    ASSERT_EQ(fight["phase"], "intro");
    EXPECT_EQ(fight["profile"]["duel_members"].size(), 2u);
    EXPECT_EQ(
        game.ask("/v1/travel/action", json::read(R"({"action": "cordon_sync", "payload": {}})").value(), him.token)
            .body["error"],
        "duel_active");
}

TEST(arena, raises_whoever_beats_a_better_one) {
    LocalGame game;
    OnlinePlayer anna(game, "Анна"), boris(game, "Борислав");
    for (OnlinePlayer* one : {&anna, &boris})
        one->arrange(R"({"set": [[["level"], 100]]})");
    const auto fight = [&](OnlinePlayer& loser) {
        for (OnlinePlayer* one : {&anna, &boris})
            EXPECT_EQ(one->refused("arena_queue", "ranked"), "");
        Clock::move(1);
        anna.look();
        const Value match = boris.look()["arena"]["match"];
        for (OnlinePlayer* one : {&anna, &boris})
            EXPECT_EQ(one->refused("arena_accept", match["id"]), "");
        for (int second = 0; second < 30; second++) {
            Clock::move(1);
            anna.look();
            boris.look();
        }
        EXPECT_EQ(loser.refused("duel_surrender", loser.look()["duel"]["id"]), "");
        Clock::move(5);
        return Value::list({anna.look()["arena"]["rating"], boris.look()["arena"]["rating"]});
    };
    EXPECT_EQ(fight(boris), Value::list({1023, 977}));
    EXPECT_EQ(fight(anna), Value::list({998, 1002}));
}

TEST(duels, are_accepted_by_the_people_of_the_yards) {
    LocalGame game;
    const OnlinePlayer him(game, "Боец");
    Value neighbour;
    // Somebody without a gun.
    for (const Value& one : him.look()["players"].items())
        if (one["field"]["room"] == "yard" && !one["equipment"]["primary_weapon"].is_record() &&
            !one["equipment"]["secondary_weapon"].is_record())
            neighbour = one;
    ASSERT_FALSE(neighbour.is_null());
    // Beside him, wherever he strolls.
    const auto walk_along = [&] {
        const Value there = rows::find(him.look()["players"], "id", neighbour["id"])["field"]["point"];
        if (there.is_list())
            him.arrange(json::write(Value::record(
                {{"set", Value::list({Value::list({Value::list({"travel", "cordon", "point"}), there})})}})));
    };
    walk_along();
    EXPECT_EQ(him.refused("duel_request", neighbour["id"]), "");
    Value fight;
    for (int second = 0; second < 30 && fight.is_null(); second++) {
        Clock::move(1);
        walk_along();
        fight = him.look()["duel"];
    }
    EXPECT_EQ(fight["players"], Value::list({him.id, neighbour["id"]}));
    const Value& worn = fight["actors"][neighbour["id"].view()]["equipment"];
    EXPECT_TRUE(worn["primary_weapon"].is_record() || worn["secondary_weapon"].is_record()) << "an easy prey";
    EXPECT_EQ(him.refused("duel_surrender", fight["id"]), "");
    EXPECT_EQ(him.look()["duel"]["winner"], neighbour["id"]);
    // Once more, as soon as he is found again.
    const auto ask_again = [&] { return him.refused("duel_request", neighbour["id"]); };
    std::string refused = ask_again();
    for (int second = 0; second < 20 && !refused.empty(); second++) {
        Clock::move(1);
        walk_along();
        refused = ask_again();
    }
    EXPECT_EQ(refused, "");
    for (int half = 0; half < 60 && him.look()["duel"]["phase"] != "intro"; half++) {
        Clock::move(0.5);
        walk_along();
    }
    const Value again = him.look()["duel"];
    EXPECT_EQ(again["phase"], "intro");
    EXPECT_NE(again["id"], fight["id"]);
}
