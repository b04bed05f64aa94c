// Fires in the wild, wells, the character's own house.
#include <gtest/gtest.h>

#include <map>

#include "Data/Models/rows.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/json.h"
#include "Server/Frame/passing_time.h"
#include "Tests/Server/command_cases.h"
#include "Tests/craftsman.h"
#include "Tests/local_game.h"

namespace {

constexpr const char* AT_THE_FIRE = R"([
    [["travel","map_id"],"world"],[["travel","position"],[0.3,0.4]],
    [["travel","cordon"],{"room":"camp","point":[1152,740],"seq":0,"camp_id":"camp_1"}],
    [["workshop","camps"],[{"id":"camp_1","position":[0.3,0.4],"phase":"unlit","expires_at":1e11}]]])";
constexpr const char* CAMP = R"({"camp_id":"camp_1"})";

// Whatever he has, in the bag or waiting for room there.
std::map<std::string, int64_t> belongings(const Value& profile) {
    std::map<std::string, int64_t> all;
    for (const Value& item : profile["inventory"].items())
        all[item["definition_id"].text()] += item["quantity"].whole(1);
    for (const Value& row : profile["workshop"]["pending"].items())
        all[row["id"].text()] += row["count"].whole();
    return all;
}

}

TEST(commands, of_fires_and_wells) {
    const std::string away =
        std::string(AT_THE_FIRE).replace(std::string(AT_THE_FIRE).find("1152,740"), 8, "1152,1200");
    constexpr const char* AT_THE_BOG = R"([[["travel","map_id"],"topi"],
        [["travel","cordon"],{"room":"yard","point":[1130,1580],"seq":0}]])";
    const CommandCase cases[] = {
        {"workshop", "fuel", CAMP, AT_THE_FIRE, R"({"branches":1})", "", R"(["inventory","@branches"])", "null"},
        {"workshop", "fuel", CAMP, away.c_str(), R"({"branches":1})", "camp_too_far"},
        {"workshop", "fuel", CAMP, "[]", R"({"branches":1})", "camp_missing"},
        {"workshop", "fuel", CAMP, AT_THE_FIRE, "{}", "materials_missing"},
        {"workshop", "ignite", R"({"camp_id":"camp_1","method":"matches"})", AT_THE_FIRE, "{}", "fuel_missing"},
        {"workshop", "water", R"({"camp_id":"camp_1","item_id":"dirty_water"})", AT_THE_FIRE, R"({"dirty_water":1})",
         "cookware_missing"},
        {"workshop", "stew", R"({"camp_id":"camp_1","item_id":"raw_pork"})", AT_THE_FIRE, R"({"raw_pork":1})",
         "cookware_missing"},
        {"workshop", "pot", R"({"camp_id":"camp_1","item_id":"bread"})", AT_THE_FIRE, "{}", "materials_missing"},
        {"workshop", "well_start", R"({"region_id":"bog_well","container_id":"empty_bottle"})", AT_THE_BOG,
         R"({"empty_bottle":1})", "", R"(["workshop","well_job","region_id"])", R"("bog_well")"},
        {"workshop", "well_start", R"({"region_id":"bog_well","container_id":"empty_bottle"})", AT_THE_BOG, "{}",
         "container_missing"},
        {"workshop", "well_start", R"({"region_id":"bog_well","container_id":"empty_bottle"})", "[]",
         R"({"empty_bottle":1})", "well_unavailable"},
        {"workshop", "shelter_upgrade", R"({"level":2})", "[]", "{}", "shelter_workbench_required"},
        {"travel", "shelter_depart", "{}", "[]", "{}", "shelter_locked"},
        {"travel", "shelter_leave", "{}", "[]", "{}", "shelter_not_here"},
    };
    try_commands(cases);
}

// Nobody looks for a whole night, or somebody looks all the time: the same fires, food, water and products.
TEST(fires, burn_alike_in_one_leap_and_in_a_thousand_steps) {
    constexpr double NIGHT = 8 * 3600;
    const auto things = [](const char* id, int count) {
        Value all = Value::list();
        for (int i = 0; i < count; i++)
            all.add(Value::record({{"definition_id", id}, {"instance_id", std::string(id) + std::to_string(i)}}));
        return all;
    };
    Value profile = craftsman::make("cook", 1);
    craftsman::give(profile, "cloth", 2);
    craftsman::give(profile, "empty_bottle", 2);
    profile = craftsman::carry_out(profile, "craft_start", Value::record({{"recipe", "bandage"}}));
    ASSERT_TRUE(profile.is_record());
    const double now = craftsman::NOW;
    // One goes out before all is done, the other burns on; a third was never lit.
    Value camps = Value::list();
    for (const double burns : {95.0, 1200.0, 0.0})
        camps.add(Value::record({{"id", "camp_" + std::to_string(camps.size())},
                                 {"phase", burns > 0 ? "burning" : "unlit"},
                                 {"burn_end", now + burns},
                                 {"expires_at", now + 300},
                                 {"next_cook", now + 10},
                                 {"next_boil", now + 12},
                                 {"next_stew", now + 15},
                                 {"laid", Value::record({{"raw", things("raw_pork", 12)},
                                                         {"water", things("dirty_water", 9)},
                                                         {"fuel", things("branches", 2)},
                                                         {"cookware", things("saucepan", 1)}})}}));
    profile.set({"workshop", "camps"}, camps);
    profile.set({"workshop", "well_job"},
                Value::record({{"id", "well_1"},
                               {"map_id", "topi"},
                               {"region_id", "bog_well"},
                               {"end", now + 8},
                               {"container_id", "empty_bottle"},
                               {"instance_id",
                                rows::find(profile["inventory"], "definition_id", "empty_bottle")["instance_id"]}}));
    Value leaping = profile, stepping = profile, midway = profile;
    pass_time(leaping, now + NIGHT);
    for (int i = 1; i <= 1000; i++)
        pass_time(stepping, now + NIGHT * i / 1000);
    pass_time(midway, now + 100);

    EXPECT_EQ(belongings(leaping), belongings(stepping));
    EXPECT_EQ(leaping["workshop"]["camps"], stepping["workshop"]["camps"]);
    EXPECT_EQ(leaping["field_record"]["counters"], stepping["field_record"]["counters"]);
    std::map<std::string, int64_t> all = belongings(leaping);
    // The first fire roasted for 95 seconds, and what was left came back raw.
    EXPECT_EQ(all["cooked_pork"], 9 + 12);
    EXPECT_EQ(all["raw_pork"], 3 + 12);
    EXPECT_EQ(all["clean_water"], 7 + 9);
    EXPECT_EQ(all["dirty_water"], 2 + 9 + 1);
    EXPECT_EQ(all["saucepan"], 3);
    EXPECT_EQ(all["bandage"], 1);
    EXPECT_EQ(midway["workshop"]["camps"][0]["phase"], "unlit");
    EXPECT_EQ(midway["workshop"]["camps"][0]["raw"], 3);
}

// Nobody cares for it, and he who sits there is back where he pitched it.
TEST(fires, leave_nobody_behind) {
    Value profile = craftsman::make("cook", 1);
    profile.set(
        "travel",
        Value::record({{"map_id", "world"},
                       {"updated_at", craftsman::NOW},
                       {"position", Value::list({0.3, 0.4})},
                       {"world_position", Value::list({0.3, 0.4})},
                       {"cordon", *json::read(R"({"room":"camp","point":[1152,740],"seq":0,"camp_id":"camp_1"})")},
                       {"way_back", *json::read(R"({"map_id":"oparino","point":[1068,1400]})")}}));
    profile.set(
        {"workshop", "camps"},
        Value::list({Value::record({{"id", "camp_1"}, {"phase", "unlit"}, {"expires_at", craftsman::NOW + 5}})}));
    pass_time(profile, craftsman::NOW + 6);
    EXPECT_TRUE(profile["workshop"]["camps"].empty());
    EXPECT_EQ(profile["travel"]["map_id"], "oparino");
}

namespace {

// Somebody alone at a fire that burns for twenty minutes.
struct camper {
    camper(LocalGame& its_game, const char* name) : game(its_game), token(game.play(name)) {
        game.server->arrange(Value::record({{"player", name},
                                            {"set", *json::read(AT_THE_FIRE)},
                                            {"give", Value::record({{"branches", 20}, {"matches", 2}})}}));
        for (int i = 0; i < 20; i++)
            ask("workshop", "fuel", *json::read(CAMP));
        ask("workshop", "ignite", Value::record({{"camp_id", "camp_1"}, {"method", "matches"}}));
        for (int i = 0; i < 2; i++) {
            pass(1.6);
            ask("workshop", "ignite_hold", *json::read(CAMP));
        }
        EXPECT_EQ(ask("workshop", "ignite_finish", *json::read(CAMP))["profile"]["workshop"]["camps"][0]["phase"],
                  "burning");
    }
    void pass(double seconds) { game.server->arrange(Value::record({{"skip", seconds}})); }
    Value ask(const char* stage, const char* action, const Value& payload) {
        return game.command(token, stage, action, payload).body;
    }
    Value encounter() { return game.ask("/v1/me", {}, token).body["profile"]["adventure"]["encounter"]; }
    // The warning, or nothing when nobody came in ten minutes.
    Value wait() {
        for (int i = 0; i < 60 && encounter().is_null(); i++)
            pass(10);
        return encounter();
    }

    LocalGame& game;
    const std::string token;
};

}

// Once a fire: first eyes in the dark, then a choice, then a fight around the fire.
TEST(fires, bring_somebody_out_of_the_dark) {
    LocalGame game;
    camper first(game, "Странник");
    const Value warning = first.wait();
    ASSERT_EQ(warning["phase"], "warning");
    EXPECT_GT(warning["deadline"].real(), warning["updated_at"].real() + 20);
    EXPECT_EQ(first.ask("workshop", "fuel", *json::read(CAMP))["error"], "encounter_active");
    EXPECT_EQ(first.ask("adventure", "attack", Value::record({{"encounter_id", "other"}}))["error"], "stale_command");
    // He decides nothing: they come by themselves.
    first.pass(31);
    const Value fight = first.encounter();
    ASSERT_EQ(fight["phase"], "field");
    EXPECT_FALSE(fight["field"]["bodies"].empty());

    camper second(game, "Бродяга");
    const Value id = Value::record({{"encounter_id", second.wait()["id"]}});
    const Value after = second.ask("adventure", "flee", id)["profile"]["adventure"]["encounter"];
    if (after.is_null()) {
        second.pass(200);
        EXPECT_TRUE(second.encounter().is_null());
    } else {
        EXPECT_EQ(after["warning_flee_used"], true);
        EXPECT_EQ(second.ask("adventure", "flee", id)["error"], "flee_cooldown");
        EXPECT_EQ(second.ask("adventure", "attack", id)["profile"]["adventure"]["encounter"]["phase"], "field");
    }
}

// Both places for benches are taken, one by a trade that he has given up.
TEST(shelter, has_room_for_a_new_trade) {
    Value profile = craftsman::make("weaponsmith", 30);
    profile.set({"shelter", "placed", "bench_b"}, "shelter_bench_cook");
    craftsman::give(profile, "shelter_bench_fisher");
    const Value wanted = Value::record({{"slot", "bench_a"}, {"instance_id", profile["inventory"][0]["instance_id"]}});
    EXPECT_EQ(craftsman::carry_out(profile, "shelter_place", wanted), "shelter_place_taken");
    Value other = wanted;
    other.set("slot", "bench_b");
    profile = craftsman::carry_out(profile, "shelter_place", other);
    ASSERT_TRUE(profile.is_record()) << profile.text();
    profile.set({"shelter", "job", "end"}, craftsman::NOW);
    profile = craftsman::carry_out(profile, "shelter_place_finish", other);
    EXPECT_EQ(shelter_model::placed(profile, "bench_b"), "shelter_bench_fisher");
    EXPECT_EQ(rows::owned(profile["inventory"], "shelter_bench_cook"), 1);
}

TEST(shelter, grows_and_mends_twice_an_hour) {
    Value profile = craftsman::make("weaponsmith", 30, 1);
    profile.set({"shelter", "placed", "workbench"}, "shelter_workbench");
    profile.set({"shelter", "placed", "repair"}, "shelter_repair");
    profile.set("rubles", 24000);
    for (const auto& [item, count] :
         {std::pair{"bricks", 20}, {"boards", 22}, {"nails", 20}, {"metal_plate", 12}, {"gun_parts", 8}})
        craftsman::give(profile, item, count);
    const Value bigger = Value::record({{"level", 2}}),
                better = Value::record({{"profession", "weaponsmith"}, {"level", 2}});
    profile = craftsman::carry_out(profile, "shelter_upgrade", bigger);
    ASSERT_TRUE(profile.is_record()) << profile.text();
    EXPECT_EQ(shelter_model::level(profile), 2);
    // Asked again, since the answer was lost: it costs nothing more.
    EXPECT_EQ(craftsman::carry_out(profile, "shelter_upgrade", bigger)["rubles"], 9000);
    profile = craftsman::carry_out(profile, "shelter_bench_upgrade", better);
    ASSERT_TRUE(profile.is_record()) << profile.text();
    EXPECT_EQ(shelter_model::bench_level(profile, "weaponsmith"), 2);
    EXPECT_EQ(profile["rubles"], 0);
    EXPECT_TRUE(profile["inventory"].empty());

    craftsman::give(profile, "crowbar", 3);
    for (int i = 0; i < 3; i++) {
        profile.set({"inventory", i, "condition"}, 41.5);
        const Value asked =
            Value::record({{"instance_id", profile["inventory"][i]["instance_id"]}, {"condition", 41.5}});
        const Value mended = craftsman::carry_out(profile, "shelter_repair", asked);
        if (i == 2) {
            EXPECT_EQ(mended, "shelter_repair_limit");
            break;
        }
        ASSERT_TRUE(mended.is_record()) << mended.text();
        EXPECT_EQ(mended["inventory"][i]["condition"], 100);
        profile = mended;
    }
}

// From the road home, a bed built from what lies in the dresser, a painting on the wall, and back to the same spot.
TEST(shelter, is_reached_furnished_and_left) {
    LocalGame game;
    const std::string token = game.play("Лесник");
    const auto ask = [&](const char* stage, const char* action, const char* payload = "{}") {
        return game.command(token, stage, action, *json::read(payload)).body;
    };
    const std::string quest = shelter_model::rules()["unlock_quest"].text();
    Value profile = game.server->arrange(Value::record(
        {{"player", "Лесник"},
         {"set", Value::list({Value::list({Value::list({"campaign", "quests", quest}),
                                           *json::read(R"({"stage":0,"accepted_at":1,"done":true})")}),
                              Value::list({Value::list({"rubles"}), 20000})})},
         {"give",
          *json::read(
              R"({"shelter_workbench":1,"cloth":4,"metal_plate":2,"boards":8,"nails":8,"painting_field":1})")}}))
                        ["profile"];
    ASSERT_FALSE(profile.is_null());
    const Value stood = profile["travel"]["cordon"]["point"];
    EXPECT_EQ(ask("travel", "shelter_enter")["error"], "shelter_not_here");
    EXPECT_TRUE(ask("travel", "shelter_depart")["profile"]["shelter"].has("depart_at"));
    EXPECT_EQ(ask("travel", "shelter_enter")["error"], "shelter_countdown");
    game.server->arrange(Value::record({{"skip", 10.0}}));
    profile = ask("travel", "shelter_enter")["profile"];
    ASSERT_TRUE(shelter_model::inside(profile));
    // Its answer was lost, and the client asks again.
    EXPECT_TRUE(ask("travel", "shelter_enter")["error"].is_null());

    const auto place = [&](const char* slot, const char* piece) {
        const Value item = rows::find(profile["inventory"], "definition_id", piece);
        const Value where = Value::record({{"slot", slot}, {"instance_id", item["instance_id"]}});
        EXPECT_TRUE(game.command(token, "workshop", "shelter_place", where).body["error"].is_null()) << piece;
        EXPECT_EQ(game.command(token, "workshop", "shelter_place_finish", where).body["error"], "shelter_place_early");
        game.server->arrange(Value::record({{"skip", 2.0}}));
        profile = game.command(token, "workshop", "shelter_place_finish", where).body["profile"];
        EXPECT_EQ(shelter_model::placed(profile, slot), piece);
    };
    EXPECT_EQ(ask("workshop", "shelter_craft", R"({"piece":"shelter_dresser_1"})")["error"],
              "shelter_workbench_required");
    place("workbench", "shelter_workbench");
    profile = ask("workshop", "shelter_craft", R"({"piece":"shelter_dresser_1"})")["profile"];
    EXPECT_EQ(profile["rubles"], 19000);
    EXPECT_EQ(ask("workshop", "shelter_craft", R"({"piece":"shelter_dresser_1"})")["error"], "shelter_piece_owned");
    place("dresser", "shelter_dresser_1");

    // Cloth from the dresser counts.
    game.server->arrange(*json::read(R"({"player":"Лесник","set":[[["shelter","stash"],
        [{"definition_id":"cloth","instance_id":"kept","quantity":4},{"definition_id":"cloth","instance_id":"last","quantity":1}]]]})"));
    profile = ask("workshop", "shelter_craft", R"({"piece":"shelter_bed_1"})")["profile"];
    EXPECT_EQ(rows::owned(profile["inventory"], "cloth"), 0);
    EXPECT_EQ(profile["shelter"]["stash"][0]["quantity"], 3);
    EXPECT_EQ(profile["shelter"]["stash"].size(), 1u);
    place("bed", "shelter_bed_1");

    const Value picture = Value::record(
        {{"instance_id", rows::find(profile["inventory"], "definition_id", "painting_field")["instance_id"]}});
    profile = game.command(token, "workshop", "shelter_painting", picture).body["profile"];
    EXPECT_EQ(profile["shelter"]["painting"]["definition_id"], "painting_field");
    profile = ask("workshop", "shelter_painting", R"({"instance_id":""})")["profile"];
    EXPECT_EQ(rows::owned(profile["inventory"], "painting_field"), 1);

    profile = ask("travel", "shelter_leave")["profile"];
    EXPECT_EQ(profile["travel"]["map_id"], "razdolye");
    EXPECT_EQ(profile["travel"]["cordon"]["point"], stood);
}
