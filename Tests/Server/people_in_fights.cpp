// Fights in which several people take part side by side. Those who are after each other: rivals.cpp.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "Data/Models/adventure_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/loot_rows.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Tests/Server/online_fighter.h"

namespace {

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

// Takes all that lies there for him, and gives how many bodies had something; nobody finds anything a second time.
int search_bodies(LocalGame& game, Fighter& one) {
    const double seconds = area_progress::search_seconds(one.profile);
    int found = 0;
    one.sync();
    const Value bodies = one.profile["travel"]["cordon"]["population"];
    for (const Value& body : bodies.items()) {
        const Value corpse = Value::record({{"corpse_id", body["corpse_id"]}});
        // What disappears while he searches it can't be opened again.
        if (body["corpse_id"].is_null() || body["corpse_until"].real() < Clock::epoch() + seconds)
            continue;
        const Value there = Value::list({Value::list({"travel", "cordon", "point"}), body["point"]});
        one.arrange(json::write(Value::record({{"set", Value::list({there})}})));
        const auto take = [&](const Value& keys) {
            const Value taken = Value::record(
                {{"encounter_id", one.encounter()["id"]}, {"selected", keys}, {"quantities", Value::record()}});
            return game.command(one.token, "adventure", "finish", taken).body["profile"];
        };
        // As long as a locker takes; and what he leaves there is at hand when he comes back.
        EXPECT_EQ(one.ask("cordon_corpse", corpse), "");
        Clock::move(seconds - 1);
        one.sync();
        EXPECT_EQ(one.encounter()["phase"].text(), "search");
        Clock::move(1);
        one.sync();
        EXPECT_EQ(one.encounter()["phase"].text(), "loot");
        take(Value::list());
        EXPECT_EQ(one.ask("cordon_corpse", corpse), "");
        EXPECT_EQ(one.encounter()["phase"].text(), "loot");
        const Value loot = one.encounter()["loot"];
        Value keys = Value::list();
        for (const Value& row : loot.items())
            keys.add(loot_rows::key(row));
        const Value after = take(keys);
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
    LocalGame game;
    Fighter anna(game, "Анна", {760, 1260}), boris(game, "Борислав", {810, 1260});
    anna.lead(boris);
    const int64_t before = anna.profile["xp"].whole();
    const auto troubled = [&](const char* what) {
        const Value rule = Value::record({{"do", what}, {"times", 1}});
        game.server->arrange(Value::record({{"faults", Value::list({rule})}}));
    };
    std::set<std::string> hers, his;
    for (int beat = 0; beat < 900 && hers.size() < 3; beat++) {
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
    // The last shots of both may have hit, too; and for one of them the fight may be over.
    for (auto& [one, fallen] : {std::pair<Fighter&, std::set<std::string>&>(anna, hers), {boris, his}}) {
        one.sync();
        note_fallen(one, fallen);
        for (const Value& body : one.profile["travel"]["cordon"]["population"].items())
            if (body["health"].whole() <= 0)
                fallen.insert(body["enemy_id"].text());
    }
    // A wounded dog may run away.
    EXPECT_GE(hers.size(), 2u);
    EXPECT_EQ(hers, his);
    EXPECT_GT(anna.profile["xp"].whole(), before);
    EXPECT_EQ(anna.profile["xp"], boris.profile["xp"]);
    for (int beat = 0; beat < 300 && !anna.encounter().is_null(); beat++)
        fight(anna, beat);
    // Now and then one of them has no luck with any.
    const int his_finds = search_bodies(game, boris), her_finds = search_bodies(game, anna);
    EXPECT_GT(his_finds + her_finds, 0);
}

// What somebody has killed alone lives for those to whom he comes then, and pays him nothing again, also when he is
// carried off before it falls.
TEST(people_in_fights, pay_nobody_twice) {
    for (const bool falls : {false, true}) {
        LocalGame game;
        Fighter boris(game, "Борислав", {3000, 1300}), anna(game, "Анна", {760, 1260});
        // Gives what it has brought her.
        const auto kill = [&](Fighter& one, size_t many, std::set<std::string>& fallen) {
            const int64_t before = anna.profile["xp"].whole();
            for (int beat = 0; beat < 900 && fallen.size() < many; beat++) {
                (&one == &anna ? boris : anna).sync();
                fight(one, beat);
                note_fallen(one, fallen);
            }
            EXPECT_GE(fallen.size(), many);
            anna.sync();
            return anna.profile["xp"].whole() - before;
        };
        std::set<std::string> alone, together;
        EXPECT_GT(kill(anna, 2, alone), 0);
        for (int beat = 0; beat < 300 && !anna.encounter().is_null(); beat++) {
            fight(anna, beat);
            note_fallen(anna, alone);
        }
        boris.lead(anna);
        const int64_t his = boris.profile["xp"].whole();
        if (falls) {
            boris.arrange(R"({"set": [[["travel", "cordon", "point"], [810, 1260]]]})");
            for (int beat = 0; beat < 100 && anna.encounter().is_null(); beat++)
                fight(anna, beat);
            anna.arrange(R"({"set": [[["health"], 0]]})");
            anna.sync();
            game.command(anna.token, "adventure", "recover");
        }
        const int64_t hers = kill(falls ? boris : anna, 2, together);
        // Somebody else may have come by.
        EXPECT_TRUE(hers == 0 || !std::ranges::includes(alone, together)) << hers;
        boris.sync();
        EXPECT_GT(boris.profile["xp"].whole(), his);
    }
}

// Two pairs that were one group: what one of them has killed pays it nothing again among the others.
TEST(people_in_fights, pay_no_pair_twice) {
    LocalGame game;
    Fighter anna(game, "Анна", {760, 1260}), boris(game, "Борислав", {810, 1260}), vera(game, "Веста", {3000, 1300}),
        gleb(game, "Глеб", {3050, 1300});
    for (Fighter* one : {&boris, &vera, &gleb})
        anna.lead(*one);
    for (Fighter* one : {&anna, &boris, &vera, &gleb})
        one->sync();
    // Gives what it has brought her.
    const auto kill = [&](std::set<std::string>& fallen) {
        const int64_t before = anna.profile["xp"].whole();
        for (int beat = 0; beat < 900 && (fallen.size() < 2 || !anna.encounter().is_null()); beat++) {
            fight(anna, beat);
            note_fallen(anna, fallen);
            // The others say more.
            for (Fighter* one : {&boris, &vera, &gleb, &vera, &gleb})
                one->sync();
        }
        EXPECT_GE(fallen.size(), 2u);
        return anna.profile["xp"].whole() - before;
    };
    anna.act("leave_group");
    boris.act("leave_group");
    anna.lead(boris);
    std::set<std::string> before, after;
    EXPECT_GT(kill(before), 0);
    anna.act("leave_group");
    vera.lead(anna);
    const int64_t again = kill(after);
    // Somebody else may have come by.
    EXPECT_TRUE(again == 0 || !std::ranges::includes(before, after)) << again;
}

// Whoever comes to others who have killed it earlier waits as long as ever.
TEST(people_in_fights, bring_nobody_back_early) {
    field_run run;
    run.enter("topi", "yard", 1000);
    const std::string boss = "izbushka_1376_107";
    run.paid.set(boss, 4000);
    run.back.set(boss, 2000);
    run.enter("topi", "sawmill", 1500);
    run.enter("topi", "yard", 2500);
    EXPECT_EQ(run.find(boss), nullptr);
    run.enter("topi", "sawmill", 2600);
    run.enter("topi", "yard", 4500);
    EXPECT_NE(run.find(boss), nullptr);
}

// Where somebody has killed all, nothing rises beside him when a friend comes in.
TEST(people_in_fights, stay_away_when_somebody_comes_to_a_cleared_room) {
    constexpr const char* SHELTER =
        R"({"set": [[["travel", "cordon", "room"], "underground_shelter"], [["travel", "cordon", "point"], [367, 336]]]})";
    LocalGame game;
    Fighter boris(game, "Борислав", {760, 1260}), anna(game, "Анна", {3000, 1300});
    boris.arrange(SHELTER);
    boris.lead(anna);
    const auto population = [](Fighter& one) {
        one.sync();
        return std::max(one.profile["travel"]["cordon"]["population"].size(), one.encounter()["targets"].size());
    };
    std::set<std::string> fallen;
    const size_t many = population(boris);
    for (int beat = 0; beat < 900 && fallen.size() < many; beat++) {
        fight(boris, beat);
        note_fallen(boris, fallen);
    }
    ASSERT_GT(many, 0u);
    for (int i = 0; i < 13; i++) {
        Clock::move(10);
        boris.sync();
    }
    ASSERT_EQ(population(boris), 0u);
    anna.arrange(SHELTER);
    EXPECT_EQ(population(anna), 0u);
    EXPECT_EQ(population(boris), 0u);
}

TEST(people_in_fights, keep_the_bodies_of_whoever_comes_to_others) {
    constexpr Point DOGS = {760, 1260};
    LocalGame game;
    Fighter boris(game, "Борислав", {3000, 1300}), anna(game, "Анна", DOGS);
    const auto bodies = [&] {
        anna.sync();
        std::set<std::string> found;
        for (const Value& body : anna.profile["travel"]["cordon"]["population"].items())
            if (!body["corpse_id"].is_null())
                found.insert(body["corpse_id"].text());
        return found;
    };
    for (int beat = 0; beat < 900 && bodies().empty(); beat++) {
        boris.sync();
        fight(anna, beat);
    }
    const std::set<std::string> alone = bodies();
    ASSERT_FALSE(alone.empty());
    boris.lead(anna);
    EXPECT_EQ(bodies(), alone);
    // Into a house and out again.
    for (const char* room : {"school", "yard"}) {
        anna.arrange(R"({"set": [[["travel", "cordon", "room"], ")" + std::string(room) + R"("]]})");
        anna.sync();
    }
    EXPECT_EQ(bodies(), alone);
    EXPECT_GT(search_bodies(game, anna), 0);
}

// Of a room that others have left the row of whoever was there first is kept, unless he has been silent for long.
TEST(people_in_fights, leave_one_word_of_each_room) {
    field_run run;
    const auto hear = [&](const char* room, int since, int step) {
        run.hear(Value::record({{"kind", "room"}, {"map", "topi"}, {"room", room}, {"since", since}, {"step", step}}));
        return std::pair(run.news.size(), run.news[run.news.size() - 1]["since"].whole());
    };
    EXPECT_EQ(hear("yard", 30, 1000), std::pair(size_t{1}, int64_t{30}));
    EXPECT_EQ(hear("yard", 20, 1000), std::pair(size_t{1}, int64_t{20}));
    EXPECT_EQ(hear("yard", 40, 1001), std::pair(size_t{1}, int64_t{20}));
    EXPECT_EQ(hear("sawmill", 50, 1001), std::pair(size_t{2}, int64_t{50}));
    EXPECT_EQ(hear("yard", 60, 3000), std::pair(size_t{2}, int64_t{60}));
    EXPECT_EQ(hear("yard", 10, 1000), std::pair(size_t{2}, int64_t{60}));
}

// Far above the place one fights with its strength, as long as others have something of it.
TEST(people_in_fights, leave_something_to_newcomers) {
    LocalGame game;
    Fighter anna(game, "Анна", {760, 1260}), boris(game, "Борислав", {810, 1260});
    anna.arrange(R"({"set": [[["level"], 40]]})");
    const auto status = [&] {
        for (int beat = 0; beat < 20; beat++)
            for (Fighter* one : {&boris, &anna})
                fight(*one, beat);
        return anna.profile["pve_status"];
    };
    anna.lead(boris);
    // The strongest there is a boar of level 4.
    EXPECT_EQ(status()["effective_level"].whole(), 9);
    const Value synced = anna.profile["combat_sync"];
    EXPECT_LT(synced["max_health"].whole(), anna.profile["stats"]["health"].whole());
    EXPECT_LE(synced["health"].whole(), synced["max_health"].whole());
    EXPECT_TRUE(boris.profile["pve_status"].is_null());
    boris.act("leave_group");
    EXPECT_TRUE(status().is_null());
}

// Whoever falls is carried off, and the others end it for him, too.
TEST(people_in_fights, bring_down_a_great_boss_one_by_one) {
    LocalGame game;
    Fighter anna(game, "Анна", {1100, 900}, "kolos"), boris(game, "Борислав", {1400, 900}, "kolos");
    anna.lead(boris);
    boris.arrange(R"({"set": [[["base_stats", "health"], 400], [["health"], 400]]})");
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
}

// Whoever waits where he has killed it keeps it from no friend, whatever else lives there: neither from one who stays
// where he has seen its body, nor from one who goes and comes back. Alone he isn't troubled by it.
TEST(people_in_fights, find_a_great_boss_that_only_the_others_have_killed) {
    constexpr const char *HEALTHY = R"({"set": [[["base_stats", "health"], 9000], [["health"], 9000]]})",
                         *THERE = R"({"set": [[["location"], "topi"], [["travel", "map_id"], "topi"],
                             [["travel", "cordon", "point"], [960, 1560]]]})",
                         *AWAY = R"({"set": [[["location"], "razdolye"], [["travel", "map_id"], "razdolye"]]})";
    for (const bool stays : {true, false}) {
        LocalGame game;
        Fighter anna(game, "Анна", {560, 1560}, "topi"), boris(game, "Борислав", {3000, 1300});
        const auto lives = [](Fighter& one) {
            one.sync();
            Value all = one.profile["travel"]["cordon"]["population"];
            for (const Entry& body : one.encounter()["field"]["bodies"].entries())
                all.add(body.value);
            return std::ranges::any_of(all.items(), [](const Value& body) {
                return body["enemy_id"].view() == "izbushka_1376_107" && body["health"].whole() > 0;
            });
        };
        ASSERT_TRUE(lives(anna));
        for (int beat = 0; beat < 2000 && lives(anna); beat++) {
            if (beat % 100 == 0)
                anna.arrange(HEALTHY);
            fight(anna, beat);
        }
        // Whoever has said nothing for long is asked nothing.
        boris.sync();
        anna.lead(boris);
        boris.arrange(THERE);
        EXPECT_FALSE(lives(boris));
        if (!stays)
            boris.arrange(AWAY);
        for (int i = 0; i < 13; i++) {
            Clock::move(10);
            for (Fighter* one : {&anna, &boris}) {
                one->arrange(HEALTHY);
                one->sync();
            }
        }
        EXPECT_EQ(lives(anna), stays);
        if (!stays)
            boris.arrange(THERE);
        EXPECT_TRUE(lives(boris));
        EXPECT_TRUE(lives(anna));
    }
}

TEST(people_in_fights, wake_up_beside_each_other) {
    constexpr Point RATS = {896, 2760};
    LocalGame game;
    Fighter anna(game, "Анна", RATS, "yurga"), boris(game, "Борислав", RATS + Point{300, 0}, "yurga");
    anna.lead(boris);
    for (int beat = 0; beat < 100 && (anna.encounter().is_null() || boris.encounter().is_null()); beat++)
        for (Fighter* one : {&anna, &boris})
            fight(*one, beat);
    for (Fighter* one : {&anna, &boris}) {
        one->arrange(R"({"set": [[["health"], 0]]})");
        one->sync();
        game.command(one->token, "adventure", "recover");
        one->sync();
    }
    EXPECT_EQ(anna.profile["travel"]["cordon"]["room"], boris.profile["travel"]["cordon"]["room"]);
    EXPECT_GT(anna.point().distance(boris.point()), 50);
    EXPECT_LT(anna.point().distance(boris.point()), 200);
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
        anna.lead(boris);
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
            const double at = boris.profile["adventure"]["death_marker"]["at"].real() - 180;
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

TEST(people_in_fights, guards_of_a_flag_let_their_own_gang_be) {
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
}

TEST(people_in_fights, all_of_a_gang_meet_the_same_guards) {
    LocalGame game;
    const Point flag = to_point(gang_model::territory("checkpoint")["point"]);
    Fighter anna(game, "Анна", flag, "predator_lands"), boris(game, "Борислав", {2600, 21300}, "predator_lands"),
        vera(game, "Веста", {2600, 21300}, "predator_lands");
    for (const Fighter* one : {&anna, &boris})
        one->arrange(R"({"gang": "den", "set": [[["level"], 100]]})");
    vera.arrange(R"({"gang": "quiet_hour"})");
    std::set<std::string> fallen;
    for (int beat = 0; beat < 3000 && fallen.empty(); beat++) {
        if (beat % 50 == 0)
            anna.arrange(R"({"give": {"ammo_rifle": 30}, "set": [[["health"], 900]]})");
        // By night they don't see her from their posts.
        if (anna.encounter().is_null())
            anna.move(0, true, beat);
        fight(anna, beat);
        note_fallen(anna, fallen);
    }
    ASSERT_FALSE(fallen.empty());
    const auto sees = [&](Fighter& one) {
        one.arrange(json::write(Value::record(
            {{"set", Value::list({Value::list({Value::list({"travel", "cordon", "point"}), to_value(flag)})})}})));
        one.sync();
        const Value& body = rows::find(one.profile["travel"]["cordon"]["population"], "enemy_id", *fallen.begin());
        return body["health"].whole() > 0;
    };
    EXPECT_FALSE(sees(boris));
    EXPECT_TRUE(sees(vera)) << "strangers have their own";
}

// A fight can tell of fewer than live in the lands.
TEST(people_in_fights, guards_of_each_flag_are_seen_when_they_fight) {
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
}
