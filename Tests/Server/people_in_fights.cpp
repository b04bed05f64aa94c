// Fights in which several people take part: those who hunt together, and those who are after each other.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "Data/Models/adventure_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/loot_rows.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/clock.h"
#include "Server/Field/rivals.h"
#include "Tests/Server/online_fighter.h"
#include "Tests/read_json.h"

namespace {

void join(const OnlinePlayer& leader, const OnlinePlayer& other) {
    leader.act("invite_group", other.id);
    other.act("accept_invite", other.look()["invites"][0]["id"]);
    ASSERT_EQ(other.look()["group"]["leader"].text(), leader.id);
}

// A road where neither beasts nor robbers come by.
constexpr const char* QUIET = "zone_topi__yurga";

// A few shots at whoever stands there.
void shoot(Fighter& one, const Fighter& at, int times) {
    one.ask("cordon_reload");
    Clock::move(5);
    for (int i = 0; i < 2 * times; i++) {
        one.look();
        Clock::move(0.3);
        one.ask("cordon_fire", Value::record({{"held", i % 2 == 0}, {"aim", (at.point() - one.point()).angle()}}));
    }
}

// One beat of a fight: to and fro, with the nearest in his sights.
void fight(Fighter& one, int beat) {
    Clock::move(Fighter::BEAT / 2);
    const Value body = one.encounter()["field"]["bodies"][one.prey()];
    const double aim = body.is_null() ? beat * 0.3 : (to_point(body["point"]) - one.point()).angle();
    if (one.profile["travel"]["cordon"]["weapon"]["rounds"].whole() == 0)
        one.ask("cordon_reload");
    one.move(beat / 10 % 2 ? 2 : 6, !body.is_null(), aim);
    ASSERT_EQ(player_profile::fault(one.profile, {}, {}), "");
}

// Those whom he has seen fall.
void note_fallen(const Fighter& one, std::set<std::string>& fallen) {
    for (const Entry& body : one.encounter()["field"]["bodies"].entries())
        if (body.value["health"].whole() <= 0)
            fallen.insert(body.key.text());
}

// One thing of a kind more, and in his hands.
void take_up(Fighter& one, const char* slot, const char* kind) {
    const Value item = Value::record({{"instance_id", kind}, {"definition_id", kind}, {"condition", 100.0}});
    one.sync();
    Value carried = one.profile["inventory"];
    carried.add(item);
    const Value changes = Value::list(
        {Value::list({Value::list({"inventory"}), carried}), Value::list({Value::list({"equipment", slot}), item})});
    one.arrange(json::write(Value::record({{"set", changes}})));
    EXPECT_EQ(one.ask("cordon_weapon", Value::record({{"slot", slot}})), "");
    Clock::move(3);
    one.sync();
}

// Takes all that lies there for him, and gives how many bodies had something; nobody finds anything a second time.
int search_bodies(LocalGame& game, Fighter& one) {
    int found = 0;
    one.sync();
    const Value bodies = one.profile["travel"]["cordon"]["population"];
    for (const Value& body : bodies.items()) {
        const Value corpse = Value::record({{"corpse_id", body["corpse_id"]}});
        if (body["corpse_id"].is_null())
            continue;
        const Value there = Value::list({Value::list({"travel", "cordon", "point"}), body["point"]});
        one.arrange(json::write(Value::record({{"set", Value::list({there})}})));
        EXPECT_EQ(one.ask("cordon_corpse", corpse), "");
        const Value loot = one.encounter()["loot"];
        Value keys = Value::list();
        for (const Value& row : loot.items())
            keys.add(loot_rows::key(row));
        const Value all = Value::record(
            {{"encounter_id", one.encounter()["id"]}, {"selected", keys}, {"quantities", Value::record()}});
        const Value after = game.command(one.token, "adventure", "finish", all).body["profile"];
        for (const Value& row : loot.items())
            EXPECT_EQ(rows::owned(after["inventory"], row["id"].view()),
                      rows::owned(one.profile["inventory"], row["id"].view()) + row["count"].whole());
        EXPECT_EQ(one.ask("cordon_corpse", corpse), "corpse_gone");
        found++;
    }
    return found;
}

}

TEST(people_in_fights, share_the_enemies_and_get_their_own_reward) {
    constexpr const char* TROUBLES[] = {"lose", "repeat", "drop"};
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {1100, 1500}), boris(game, "Борислав", {1150, 1500});
    join(anna, boris);
    const int64_t before = anna.profile["xp"].whole();
    const auto troubled = [&](const char* what) {
        const Value rule = Value::record({{"do", what}, {"times", 1}});
        game.server->arrange(Value::record({{"faults", Value::list({rule})}}));
    };
    std::set<std::string> hers, his;
    for (int beat = 0; beat < 900 && hers.size() < 4; beat++) {
        if (beat % 40 == 39)
            game.start_again();
        fight(anna, beat);
        note_fallen(anna, hers);
        if (beat % 4 == 0)
            troubled(TROUBLES[beat / 4 % 3]);
        fight(boris, beat);
        if (beat % 4 == 0)
            boris.sync();
        note_fallen(boris, his);
    }
    // The last shots of both may have hit, too.
    anna.sync();
    note_fallen(anna, hers);
    boris.sync();
    note_fallen(boris, his);
    EXPECT_GE(hers.size(), 4u);
    EXPECT_EQ(hers, his);
    EXPECT_GT(anna.profile["xp"].whole(), before);
    EXPECT_EQ(anna.profile["xp"], boris.profile["xp"]);
    for (int beat = 0; beat < 300 && !anna.encounter().is_null(); beat++)
        fight(anna, beat);
    // Now and then one of them has no luck with any.
    const int his_finds = search_bodies(game, boris), her_finds = search_bodies(game, anna);
    EXPECT_GT(his_finds + her_finds, 0);
    Clock::let_go();
}

// What somebody has killed alone lives for those to whom he comes then, and pays him nothing again.
TEST(people_in_fights, pay_nobody_twice) {
    Clock::hold();
    LocalGame game;
    Fighter boris(game, "Борислав", {3000, 1300}), anna(game, "Анна", {1100, 1500});
    // Gives what it has brought her.
    const auto kill = [&](size_t many, std::set<std::string>& fallen) {
        const int64_t before = anna.profile["xp"].whole();
        for (int beat = 0; beat < 900 && fallen.size() < many; beat++) {
            boris.sync();
            fight(anna, beat);
            note_fallen(anna, fallen);
        }
        EXPECT_GE(fallen.size(), many);
        return anna.profile["xp"].whole() - before;
    };
    std::set<std::string> alone, together;
    EXPECT_GT(kill(4, alone), 0);
    for (int beat = 0; beat < 300 && !anna.encounter().is_null(); beat++) {
        fight(anna, beat);
        note_fallen(anna, alone);
    }
    join(boris, anna);
    const int64_t his = boris.profile["xp"].whole(), hers = kill(2, together);
    // Somebody else may have come by.
    EXPECT_TRUE(hers == 0 || !std::ranges::includes(alone, together)) << hers;
    boris.sync();
    EXPECT_GT(boris.profile["xp"].whole(), his);
    Clock::let_go();
}

// Far above the place one fights with its strength, as long as others have something of it.
TEST(people_in_fights, leave_something_to_newcomers) {
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {1100, 1500}), boris(game, "Борислав", {1150, 1500});
    anna.arrange(R"({"set": [[["level"], 40]]})");
    const auto status = [&] {
        for (int beat = 0; beat < 20; beat++)
            for (Fighter* one : {&boris, &anna})
                fight(*one, beat);
        return anna.profile["pve_status"];
    };
    join(anna, boris);
    // The strongest there is a boar of level 4.
    EXPECT_EQ(status()["effective_level"].whole(), 9);
    const Value synced = anna.profile["combat_sync"];
    EXPECT_LT(synced["max_health"].whole(), anna.profile["stats"]["health"].whole());
    EXPECT_LE(synced["health"].whole(), synced["max_health"].whole());
    EXPECT_TRUE(boris.profile["pve_status"].is_null());
    boris.act("leave_group");
    EXPECT_TRUE(status().is_null());
    Clock::let_go();
}

// Whoever falls is carried off, and the others end it for him, too.
TEST(people_in_fights, bring_down_a_great_boss_one_by_one) {
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {1100, 900}, "kolos"), boris(game, "Борислав", {1400, 900}, "kolos");
    join(anna, boris);
    boris.arrange(R"({"set": [[["base_stats", "health"], 900], [["health"], 900]]})");
    anna.arrange(R"({"set": [[["base_stats", "health"], 9000], [["health"], 9000]]})");
    const auto boss = [](const Fighter& one) { return one.encounter()["field"]["bodies"]["kolos_773_101"]; };
    const int64_t hers = anna.profile["xp"].whole(), his = boris.profile["xp"].whole(),
                  alone = adventure_model::rules()["enemies"]["kolos_773"]["health"].whole();
    int beat = 0;
    // He stands there.
    while (beat++ < 900 && boris.encounter()["phase"].view() != "defeat") {
        fight(anna, beat);
        boris.move(0, true, 0, 0.01);
    }
    EXPECT_EQ(boss(anna)["max_health"].whole(), alone * 7 / 4);
    EXPECT_GT(boss(anna)["health"].whole(), 0);
    ASSERT_EQ(boris.encounter()["phase"].text(), "defeat");
    game.command(boris.token, "adventure", "recover");
    while (beat++ < 4000 && anna.profile["xp"].whole() == hers)
        fight(anna, beat);
    boris.sync();
    EXPECT_GT(anna.profile["xp"].whole(), hers);
    EXPECT_EQ(boris.profile["xp"].whole() - his, anna.profile["xp"].whole() - hers);
    Clock::let_go();
}

// Whoever was in the fight has his share of what the others end, and finds it while the body lies there.
TEST(people_in_fights, wait_with_the_share_of_whoever_is_missing) {
    constexpr Point RATS = {896, 2560};
    enum Trouble { fell, still_lies_there, lost_his_line, fell_long_ago, lost_it_for_long };
    struct Case {
        Trouble trouble;
        bool has_share;
    };
    const Case cases[] = {{fell, true},
                          {still_lies_there, true},
                          {lost_his_line, true},
                          {fell_long_ago, false},
                          {lost_it_for_long, false}};
    for (const auto& [trouble, has_share] : cases) {
        Clock::hold();
        LocalGame game;
        Fighter anna(game, "Анна", RATS + Point{0, 200}, "yurga"),
            boris(game, "Борислав", RATS + Point{300, 200}, "yurga");
        join(anna, boris);
        int beat = 0;
        for (; beat < 100 && (anna.encounter().is_null() || boris.encounter().is_null()); beat++)
            for (Fighter* one : {&anna, &boris})
                fight(*one, beat);
        const bool has_fallen = trouble == fell || trouble == still_lies_there || trouble == fell_long_ago;
        const auto get_up = [&] { game.command(boris.token, "adventure", "recover"); };
        if (has_fallen) {
            boris.arrange(R"({"set": [[["health"], 0]]})");
            boris.sync();
            if (trouble != still_lies_there)
                get_up();
        }
        if (trouble == fell_long_ago) {
            const Value path = Value::list({"adventure", "death_marker", "at"});
            const double at = boris.profile["adventure"]["death_marker"]["at"].real() - 60;
            boris.arrange(json::write(Value::record({{"set", Value::list({Value::list({path, at})})}})));
        }
        const int64_t hers = anna.profile["xp"].whole(), his = boris.profile["xp"].whole();
        for (; beat < 900 && anna.profile["xp"].whole() == hers; beat++)
            fight(anna, beat);
        EXPECT_GT(anna.profile["xp"].whole(), hers);
        Clock::move(trouble == lost_his_line ? 70 : trouble == lost_it_for_long ? 130 : 0);
        if (trouble == still_lies_there)
            get_up();
        if (has_fallen) {
            boris.sync();
            EXPECT_NE(boris.profile["travel"]["map_id"].text(), "yurga");
            EXPECT_EQ(!rows::find(boris.look()["events"], "kind", "group").is_null(), trouble == fell) << trouble;
            EXPECT_EQ(boris.profile["xp"].whole() > his, has_share) << trouble;
            boris.arrange(R"({"set": [[["location"], "yurga"], [["travel", "map_id"], "yurga"],
                                      [["travel", "cordon", "room"], "yard"], [["health"], 900]]})");
        }
        EXPECT_EQ(search_bodies(game, boris) > 0, has_share) << trouble;
        EXPECT_EQ(boris.profile["xp"].whole() > his, has_share) << trouble;
        Clock::let_go();
    }
}

TEST(people_in_fights, hurt_those_who_want_it_where_they_may) {
    constexpr const char
        *AT_HOME = R"({"set": [[["location"], "razdolye"], [["travel", "map_id"], "razdolye"]]})",
        *IN_THE_WOODS = R"({"set": [[["location"], "zone_topi__yurga"], [["travel", "map_id"], "zone_topi__yurga"]]})";
    Clock::hold();
    LocalGame game;
    // In a row, so that he who wants peace stands in the line of fire.
    Fighter anna(game, "Анна", {250, 800}, QUIET), vera(game, "Вера", {650, 800}, QUIET),
        boris(game, "Борислав", {450, 800}, QUIET);
    const auto health = [&](Fighter& one) {
        one.sync();
        return one.profile["health"].whole();
    };
    // So much the others lose by some shots of hers.
    const auto shots = [&](Fighter& at) {
        Value lost = Value::record();
        for (Fighter* one : {&anna, &vera, &boris})
            one->profile = one->arrange(R"({"set": [[["health"], 900]]})");
        shoot(anna, at, 6);
        for (Fighter* one : {&anna, &vera, &boris})
            lost.set(one->name, std::max<int64_t>(0, 900 - health(*one)));
        return lost;
    };
    EXPECT_EQ(shots(vera)["Вера"].whole(), 0);
    anna.arrange(Fighter::WANTS_IT);
    EXPECT_EQ(shots(vera)["Вера"].whole(), 0);
    vera.arrange(Fighter::WANTS_IT);
    const Value lost = shots(vera);
    EXPECT_GT(lost["Вера"].whole(), 0);
    EXPECT_EQ(lost["Борислав"].whole() + lost["Анна"].whole(), 0);
    EXPECT_EQ(vera.profile["pvp"]["hurt"]["name"].text(), "Анна");
    for (const Fighter* one : {&anna, &vera})
        EXPECT_GT(one->profile["pvp"]["combat_until"].real(), one->profile["travel"]["updated_at"].real() + 100);

    for (Fighter* one : {&anna, &vera})
        one->arrange(AT_HOME);
    EXPECT_EQ(shots(vera)["Вера"].whole(), 0);
    for (Fighter* one : {&anna, &vera})
        one->arrange(IN_THE_WOODS);
    join(anna, vera);
    EXPECT_EQ(shots(vera)["Вера"].whole(), 0);
    Clock::let_go();
}

// Neither a friend's challenge nor what he has looked for before takes him away from them.
TEST(people_in_fights, keep_whoever_is_being_robbed) {
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {250, 800}, QUIET), vera(game, "Вера", {550, 800}, QUIET),
        boris(game, "Борислав", {550, 900}, QUIET);
    for (const Fighter* one : {&anna, &vera})
        one->arrange(Fighter::WANTS_IT);
    vera.arrange(R"({"set": [[["level"], 15]]})");
    EXPECT_EQ(boris.refused("duel_request", vera.id), "");
    EXPECT_EQ(vera.refused("arena_queue", "duel"), "");
    EXPECT_EQ(vera.refused("finder_queue", "kolos_773"), "");
    shoot(anna, vera, 3);
    vera.sync();
    ASSERT_LT(vera.profile["health"].whole(), 900);
    EXPECT_EQ(vera.refused("duel_accept", vera.look()["duel_invites"][0]["id"]), "player_in_fight");
    for (int second = 0; second < 40; second++) {
        Clock::move(1);
        const Value seen = vera.look();
        EXPECT_FALSE(seen["arena"].has("match") || seen["finder"].has("match")) << second;
    }
    vera.act("arena_leave");
    vera.act("finder_leave");
    EXPECT_EQ(vera.refused("arena_queue", "duel"), "arena_refused_here");
    EXPECT_EQ(vera.refused("finder_queue", "kolos_773"), "finder_refused_here");
    Clock::let_go();
}

// Whom his player has changed for another one can't be seen, shot or asked.
TEST(people_in_fights, spare_whoever_was_put_away) {
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {3000, 700}, "topi"), vera(game, "Вера", {3200, 700}, "topi");
    for (const Fighter* one : {&anna, &vera})
        one->arrange(Fighter::WANTS_IT);
    const auto is_seen = [&] { return !rows::find(anna.look()["players"], "id", vera.id).is_null(); };
    const auto change = [&] {
        const Value wish = Value::record({{"action", "swap_character"}, {"request_id", random_hex(16)}});
        Clock::move(1);
        return game.ask("/v1/account", wish, vera.token).body["error"].text();
    };
    const Value bag = vera.arrange(R"({"give": {"second_character_key": 1}})")["inventory"];
    const Value key =
        Value::record({{"instance_id", rows::find(bag, "definition_id", "second_character_key")["instance_id"]}});
    EXPECT_EQ(game.command(vera.token, "inventory", "use", key).body["error"].text(), "");
    EXPECT_TRUE(is_seen());
    EXPECT_EQ(vera.refused("invite_group", anna.id), "");
    const int64_t before = vera.arrange("{}")["health"].whole();
    EXPECT_EQ(change(), "");
    EXPECT_FALSE(is_seen());
    EXPECT_EQ(anna.refused("trade_request", vera.id), "player_offline");
    EXPECT_EQ(anna.refused("accept_invite", anna.look()["invites"][0]["id"]), "invite_expired");
    shoot(anna, vera, 6);
    Clock::move(4);
    game.server->arrange(Value::record({}));
    EXPECT_GE(vera.arrange("{}")["health"].whole(), before);
    EXPECT_EQ(change(), "");
    EXPECT_TRUE(is_seen());

    // Nobody changes in the middle of a duel, or when he has just been found for one.
    vera.arrange(R"({"set": [[["level"], 12]], "duel": {}})");
    EXPECT_EQ(change(), "character_busy");
    vera.act("duel_surrender", vera.look()["duel"]["id"]);
    // Whoever gives up at once waits for the next one.
    for (int second = 0; second < 70; second++) {
        Clock::move(1);
        vera.look();
    }
    EXPECT_EQ(vera.refused("arena_queue", "duel"), "");
    for (int second = 0; second < 12; second++) {
        Clock::move(1);
        vera.look();
    }
    EXPECT_TRUE(vera.look()["arena"].has("match"));
    EXPECT_EQ(change(), "character_busy");
    Clock::let_go();
}

// What lay on the dead is with the killer or with him, and never with both.
TEST(people_in_fights, leave_a_cross_for_a_minute) {
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {250, 800}, QUIET), vera(game, "Вера", {350, 800}, QUIET);
    for (const Fighter* one : {&anna, &vera})
        one->arrange(Fighter::WANTS_IT);
    vera.arrange(R"({"give": {"bread": 3, "vehicle_pchelka": 1}, "set": [[["rubles"], 777]]})");
    const auto owned = [](const Fighter& one, const char* what) { return rows::owned(one.profile["inventory"], what); };
    vera.sync();
    const int64_t bread = owned(vera, "bread");
    shoot(anna, vera, 3);
    vera.sync();
    vera.arrange(R"({"set": [[["health"], 20]]})");
    // She leaves the game in the middle of it, or for another world, and that doesn't save her.
    const auto enter = [&](const char* world) {
        game.ask("/v1/servers", Value::record({{"server_id", world}, {"queue", true}}), vera.token);
    };
    game.ask("/v1/presence", Value::record({{"mode", "closed"}}), vera.token);
    enter("north");
    shoot(anna, vera, 3);
    game.start_again();
    Clock::move(4);
    game.server->arrange(Value::record({}));
    anna.sync();
    const Value cross = anna.profile["pvp"]["loot"][0];
    ASSERT_EQ(cross["name"].text(), "Вера");
    const auto lies = [&](const char* what) { return rows::find(cross["items"], "definition_id", what); };
    EXPECT_EQ(rows::owned(cross["items"], "bread"), bread);
    EXPECT_TRUE(lies("vehicle_pchelka").is_null());
    const auto take = [&](const Value& items) {
        return anna.ask("pvp_loot", Value::record({{"corpse_id", cross["id"]}, {"items", items}}));
    };
    const int64_t had = owned(anna, "bread");
    const Value loaf = Value::list({lies("bread")["instance_id"]});
    for (int time = 0; time < 2; time++) {
        EXPECT_EQ(take(loaf), "");
        EXPECT_EQ(owned(anna, "bread"), had + bread);
        game.start_again();
    }

    // It is nobody else's, and nobody leaves such a fight by a switch.
    Fighter boris(game, "Борислав", {350, 800}, QUIET);
    EXPECT_EQ(boris.ask("pvp_loot", Value::record({{"corpse_id", cross["id"]}, {"items", loaf}})), "corpse_gone");
    const auto switches_off = [&] {
        const Value wish = Value::record({{"action", "pvp_mode"}, {"enabled", false}, {"request_id", random_hex(16)}});
        return game.ask("/v1/account", wish, anna.token).body["error"].text();
    };
    EXPECT_EQ(switches_off(), "pvp_locked");

    // She comes back, and gets up with what is left, in the clothes that she wore.
    enter("oparino");
    const auto wake = [&] { return game.command(vera.token, "adventure", "recover").body; };
    EXPECT_EQ(wake()["error"].text(), "pvp_respawn_wait");
    Clock::move(60);
    vera.profile = wake()["profile"];
    EXPECT_EQ(owned(vera, "bread"), 0);
    EXPECT_EQ(owned(vera, "vehicle_pchelka"), 1);
    EXPECT_EQ(vera.profile["rubles"].whole(), 777);
    EXPECT_EQ(vera.profile["equipment"]["primary_weapon"]["definition_id"].text(), "sks");
    EXPECT_EQ(take(Value::list({lies("sks")["instance_id"]})), "corpse_gone");
    anna.sync();
    EXPECT_TRUE(anna.profile["pvp"]["loot"].empty());
    Clock::move(60);
    EXPECT_EQ(switches_off(), "");
    Clock::let_go();
}

TEST(people_in_fights, nobody_is_asked_in_the_gangs_lands) {
    constexpr Point ROAD = {11500, 14900}, CAMP = {2600, 21300};
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", ROAD, "predator_lands"), vera(game, "Вера", ROAD + Point{200, 0}, "predator_lands");
    const auto lost = [&] {
        vera.profile = vera.arrange(R"({"set": [[["health"], 900]]})");
        anna.ask("cordon_reload");
        Clock::move(5);
        for (int i = 0; i < 12; i++) {
            anna.look();
            Clock::move(0.3);
            anna.ask("cordon_fire", Value::record({{"held", i % 2 == 0}, {"aim", 0.0}}));
        }
        vera.ask("cordon_sync", Value::record({{"running", false}}));
        return 900 - vera.profile["health"].whole();
    };
    EXPECT_GT(lost(), 0);
    anna.arrange(R"({"gang": "den"})");
    vera.arrange(R"({"gang": "corkscrew"})");
    EXPECT_GT(lost(), 0);
    EXPECT_EQ(anna.ask("gang_hq_enter"), "gang_under_fire");
    vera.arrange(R"({"gang": "den"})");
    EXPECT_LE(lost(), 0);
    vera.arrange(R"({"gang": ""})");
    for (Fighter* one : {&anna, &vera}) {
        const Point point = CAMP + Point{one == &vera ? 200.0 : 0.0, 0};
        game.server->arrange(Value::record(
            {{"player", one->name},
             {"set", Value::list({Value::list({Value::list({"travel", "cordon", "point"}), to_value(point)})})}}));
    }
    EXPECT_LE(lost(), 0);
    Clock::let_go();
}

TEST(people_in_fights, guards_of_a_flag_let_their_own_gang_be) {
    Clock::hold();
    LocalGame game;
    const auto is_hunted = [&](const char* name, const char* gang) {
        Fighter one(game, name, to_point(gang_model::territory("checkpoint")["point"]), "predator_lands");
        one.arrange(R"({"gang": ")" + std::string(gang) + R"("})");
        for (int i = 0; i < 80 && one.encounter().is_null(); i++) {
            Clock::move(0.5);
            // Nobody can say that he wasn't heard.
            one.move(i / 4 % 2 ? 2 : 6, i % 2 == 0, i * 0.4);
        }
        return !one.encounter().is_null();
    };
    EXPECT_FALSE(is_hunted("Анна", "corkscrew"));
    EXPECT_TRUE(is_hunted("Вера", "den"));
    Clock::let_go();
}

// A fight can tell of fewer than live in the lands.
TEST(people_in_fights, guards_of_each_flag_are_seen_when_they_fight) {
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {2600, 21300}, "predator_lands");
    const auto stand = [&](Point point) {
        const Value there = Value::list({Value::list({"travel", "cordon", "point"}), to_value(point)});
        anna.arrange(
            json::write(Value::record({{"set", Value::list({there, Value::list({Value::list({"health"}), 900})})}})));
    };
    for (const Value& territory : gang_model::rules()["territories"].items()) {
        anna.sync();
        const Point flag = to_point(territory["point"]);
        std::set<std::string> guards;
        Point one;
        for (const Value& body : anna.profile["travel"]["cordon"]["population"].items())
            if (to_point(body["point"]).distance(flag) < 900) {
                guards.insert(body["enemy_id"].text());
                one = to_point(body["point"]);
            }
        const std::string name = territory["name"].text();
        EXPECT_FALSE(guards.empty()) << name;
        stand(flag);
        anna.ask("cordon_reload");
        Clock::move(5);
        // She shoots at one of them until they know of her.
        for (int i = 0; i < 80 && anna.encounter().is_null(); i++) {
            Clock::move(0.5);
            anna.move(i / 4 % 2 ? 2 : 6, i % 2 == 0, (one - anna.point()).angle());
        }
        for (const std::string& guard : guards)
            EXPECT_TRUE(anna.encounter()["field"]["bodies"].has(guard)) << name << ": " << guard;
        // They go home.
        stand({2600, 21300});
        Clock::move(300);
    }
    Clock::let_go();
}

// What a blow, a blast and a few shots do, and what those do that nobody could carry out.
TEST(people_in_fights, are_kept_from_harm_by_what_they_wear) {
    const Value attacker = starter_profile::make("a", "Стрелок", 1000),
                rifle = Value::record({{"definition_id", "mosin"}, {"condition", 100.0}});
    const auto lost = [&](const char* stats) {
        return rivals::hit(attacker, rifle, Value::record({{"stats", read_json(stats)}}), {0.5, 1, 1}).damage;
    };
    const int64_t bare = lost("{}");
    EXPECT_GT(bare, 0);
    EXPECT_LT(lost(R"({"armor": 60})"), 0.75 * static_cast<double>(bare));
    EXPECT_LT(lost(R"({"physical_resistance": 50})"), 0.75 * static_cast<double>(bare));
}

TEST(people_in_fights, hurt_by_what_is_in_the_hands_and_by_nothing_else) {
    Clock::hold();
    LocalGame game;
    Fighter anna(game, "Анна", {11500, 14900}, "predator_lands"), vera(game, "Вера", {11540, 14900}, "predator_lands");
    for (const Fighter* one : {&anna, &vera})
        one->arrange(Fighter::WANTS_IT);
    const auto lost = [&] {
        const int64_t before = vera.profile["health"].whole();
        vera.sync();
        // She mends a little meanwhile.
        return std::max<int64_t>(0, before - vera.profile["health"].whole());
    };
    const auto fire = [&](int times, double apart) {
        for (int i = 0; i < 2 * times; i++) {
            Clock::move(apart / 2);
            anna.ask("cordon_fire", Value::record({{"held", i % 2 == 0}, {"aim", 0.0}}));
        }
    };
    vera.sync();
    // Far quicker than the rifle.
    fire(30, 0.04);
    EXPECT_GT(lost(), 0);
    EXPECT_LE(anna.profile["travel"]["cordon"]["shot_id"].whole(), 4);
    // Nothing is thrown that isn't held.
    EXPECT_EQ(anna.ask("cordon_throw", Value::record({{"seq", 1}, {"angle", 0.0}, {"power", 0.2}})),
              "item_not_equipped");

    take_up(anna, "melee", "crowbar");
    fire(3, 1);
    EXPECT_GT(lost(), 0);
    vera.arrange(R"({"set": [[["travel", "cordon", "point"], [11800, 14900]]]})");
    fire(3, 1);
    EXPECT_EQ(lost(), 0);

    take_up(anna, "grenade", "rgd");
    const auto throws = [&](int seq) {
        return anna.ask("cordon_throw", Value::record({{"seq", seq}, {"angle", 0.0}, {"power", 0.5}}));
    };
    EXPECT_EQ(throws(1), "");
    const Value grenade = anna.profile["travel"]["cordon"]["projectiles"][0];
    vera.arrange(json::write(Value::record(
        {{"set", Value::list({Value::list({Value::list({"travel", "cordon", "point"}), grenade["point"]})})}})));
    // It goes off while a command is refused: then it hasn't gone off yet.
    Clock::move(grenade["detonate_at"].real() - anna.profile["travel"]["updated_at"].real() + 0.2);
    EXPECT_EQ(anna.ask("cordon_weapon", Value::record({{"slot", "pocket"}})), "invalid_payload");
    EXPECT_EQ(lost(), 0);
    const int64_t marks = anna.profile["pvp"]["hit"]["seq"].whole();
    anna.sync();
    EXPECT_EQ(anna.profile["pvp"]["hit"]["seq"].whole(), marks + 1);
    const int64_t once = lost();
    EXPECT_GT(once, 0);
    anna.sync();
    EXPECT_EQ(lost(), 0);
    Clock::let_go();
}
