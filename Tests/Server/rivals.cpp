// Fights of people with each other, and what becomes of whoever loses.
#include <gtest/gtest.h>

#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/clock.h"
#include "Server/Field/rivals.h"
#include "Tests/Server/online_fighter.h"
#include "Tests/read_json.h"

namespace {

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

}

TEST(rivals, hurt_those_who_want_it_where_they_may) {
    constexpr const char
        *AT_HOME = R"({"set": [[["location"], "razdolye"], [["travel", "map_id"], "razdolye"]]})",
        *IN_THE_WOODS = R"({"set": [[["location"], "zone_topi__yurga"], [["travel", "map_id"], "zone_topi__yurga"]]})";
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
    anna.lead(vera);
    EXPECT_EQ(shots(vera)["Вера"].whole(), 0);
}

// Neither a friend's challenge nor what he has looked for before takes him away from them.
TEST(rivals, keep_whoever_is_being_robbed) {
    LocalGame game;
    Fighter anna(game, "Анна", {250, 800}, QUIET), vera(game, "Вера", {550, 800}, QUIET),
        boris(game, "Борислав", {550, 900}, QUIET);
    for (const Fighter* one : {&anna, &vera})
        one->arrange(Fighter::WANTS_IT);
    vera.arrange(R"({"set": [[["level"], 15], [["campaign", "quests", "foresters_house"],
        {"stage": 9, "accepted_at": 1, "done": true}]]})");
    EXPECT_EQ(boris.refused("duel_request", vera.id), "");
    EXPECT_EQ(vera.refused("arena_queue", "duel"), "");
    EXPECT_EQ(vera.refused("finder_queue", "kolos_773"), "");
    EXPECT_EQ(vera.ask("shelter_depart"), "");
    shoot(anna, vera, 3);
    vera.sync();
    ASSERT_LT(vera.profile["health"].whole(), 900);
    vera.sync();
    EXPECT_FALSE(vera.profile["shelter"].has("depart_at"));
    EXPECT_EQ(vera.ask("shelter_enter"), "shelter_in_pvp");
    EXPECT_EQ(vera.refused("duel_accept", vera.look()["duel_invites"][0]["id"]), "player_in_fight");
    for (int second = 0; second < 40; second++) {
        Clock::move(1);
        const Value seen = vera.look();
        EXPECT_FALSE(seen["arena"].has("match") || seen["finder"].has("match")) << second;
    }
    vera.act("arena_leave");
    vera.act("finder_leave");
    EXPECT_EQ(vera.refused("arena_queue", "duel"), "arena_refused_here");
    EXPECT_FALSE(rows::find(vera.look()["events"], "kind", "declined").is_null()) << "she learns how long";
    EXPECT_EQ(vera.refused("finder_queue", "kolos_773"), "finder_refused_here");
}

// Whom his player has changed for another one can't be seen, shot or asked.
TEST(rivals, spare_whoever_was_put_away) {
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
}

// What lay on the dead is with the killer or with him, and never with both.
TEST(rivals, leave_a_cross_for_a_minute) {
    LocalGame game;
    Fighter anna(game, "Анна", {250, 800}, QUIET), vera(game, "Вера", {350, 800}, QUIET);
    for (const Fighter* one : {&anna, &vera})
        one->arrange(Fighter::WANTS_IT);
    vera.arrange(R"({"give": {"bread": 3, "vehicle_pchelka": 1}, "set": [[["rubles"], 777], [["zps"], 60]]})");
    const Value purchase = Value::record({{"offer", "kit_road"}, {"revision", 0}, {"nonce", random_hex(16)}});
    EXPECT_EQ(game.command(vera.token, "adventure", "black_market_buy", purchase).status, 200);
    const auto owned = [](const Fighter& one, const char* what) { return rows::owned(one.profile["inventory"], what); };
    vera.sync();
    const int64_t bread = owned(vera, "bread");
    EXPECT_EQ(vera.ask("cordon_weapon", Value::record({{"slot", "secondary_weapon"}})), "");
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
    EXPECT_TRUE(lies("stew").is_null());
    const auto take = [&](const Value& items) {
        return anna.ask("pvp_loot", Value::record({{"corpse_id", cross["id"]}, {"items", items}}));
    };
    const int64_t had = owned(anna, "bread");
    const Value loaf = Value::list({lies("bread")["instance_id"]});
    EXPECT_EQ(take(Value::list({lies("starter_pistol")["instance_id"]})), "");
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
    EXPECT_EQ(owned(vera, "stew"), 6);
    EXPECT_EQ(vera.profile["rubles"].whole(), 777);
    EXPECT_EQ(vera.profile["equipment"]["primary_weapon"]["definition_id"].text(), "sks");
    EXPECT_EQ(vera.profile["travel"]["cordon"]["weapon"]["item_id"].text(), "sks") << "her pistol is gone";
    EXPECT_EQ(take(Value::list({lies("sks")["instance_id"]})), "corpse_gone");
    anna.sync();
    EXPECT_TRUE(anna.profile["pvp"]["loot"].empty());
    Clock::move(60);
    EXPECT_EQ(switches_off(), "");
}

TEST(rivals, nobody_is_asked_in_the_gangs_lands) {
    constexpr Point ROAD = {11500, 14900}, CAMP = {3950, 21000};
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
}

TEST(rivals, are_kept_from_harm_by_what_they_wear) {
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

// What a blow, a blast and a few shots do, and what those do that nobody could carry out.
TEST(rivals, hurt_by_what_is_in_the_hands_and_by_nothing_else) {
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
}
