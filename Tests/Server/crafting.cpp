// Work that takes its time, and lessons.
#include <gtest/gtest.h>

#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Server/Frame/passing_time.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/Server/command_cases.h"
#include "Tests/craftsman.h"
#include "Tests/standing.h"

TEST(commands, of_crafts_and_lessons) {
    // Puts the given rows after those that place the character before the teacher, so a case
    // states only what is special about it. The result is text, as the table wants it.
    const auto at_teacher = [](const char* npc, const char* more) {
        Value set = standing_before(npc);
        for (const Value& row : json::read(more)->items())
            set.add(row);
        return json::write(set);
    };
    // The states come in pairs that differ by one step. 1500 rubles are enough for the lessons and
    // 1499 are not; level 30 is enough for the next rank and 29 is not. The one with two
    // professions has plenty of money, so that only the limit can stop him. These strings have to
    // live until the cases have run, for the table keeps pointers to their text.
    const std::string newcomer = at_teacher("sviridov", R"([[["rubles"],1500],[["level"],10]])"),
                      poor = at_teacher("sviridov", R"([[["rubles"],1499],[["level"],10]])"),
                      full = at_teacher("sviridov", R"([[["rubles"],9999],[["professions"],{
                          "cook":{"level":1,"xp":0,"rank":0,"recipes":[],"talents":{}},
                          "fisher":{"level":1,"xp":0,"rank":0,"recipes":[],"talents":{}}}]])"),
                      grown = at_teacher("sviridov", R"([[["rubles"],20000],[["level"],30],[["professions"],{
                          "weaponsmith":{"level":25,"xp":0,"rank":0,"recipes":["smith_knife"],"talents":{}}}]])"),
                      apprentice = at_teacher("sviridov", R"([[["rubles"],20000],[["level"],29],[["professions"],{
                          "weaponsmith":{"level":25,"xp":0,"rank":0,"recipes":["smith_knife"],"talents":{}}}]])");
    constexpr const char* SMITH = R"({"profession":"weaponsmith","npc":"sviridov"})";
    // A bandage takes two pieces of cloth, and with one it is refused. Finishing a job that
    // doesn't exist is accepted and leaves no job, whereas cancelling it is refused. The next rank
    // costs 12000, which leaves 8000 of 20000. A newly learned recipe is put after those already
    // known. The first lesson brings both a recipe and a workbench, so it is tried twice, once for
    // each.
    const CommandCase cases[] = {
        {"workshop", "craft_start", R"({"recipe":"bandage"})", "[]", R"({"cloth":2})", "",
         R"(["workshop","job","phase"])", R"("working")"},
        {"workshop", "craft_start", R"({"recipe":"bandage"})", "[]", R"({"cloth":1})", "materials_missing"},
        {"workshop", "craft_start", R"({"recipe":"tool_kit"})", "[]", "{}", "recipe_unknown"},
        {"workshop", "craft_start", R"({"recipe":"plank_vest"})", "[]", R"({"boards":3,"cloth":2,"nails":4})",
         "level_required"},
        {"workshop", "craft_start", R"({"recipe":"cut_ruby_1"})", "[]", R"({"shard_ruby_1":1})", "profession_required"},
        {"workshop", "craft_start", R"({"recipe":"smith_knife"})", grown.c_str(), "{}", "bench_required"},
        {"workshop", "craft_finish", R"({"job_id":"craft_1"})", "[]", "{}", "", R"(["workshop","job"])", "null"},
        {"workshop", "craft_cancel", R"({"job_id":"craft_1"})", "[]", "{}", "craft_cancelled"},

        {"workshop", "profession_learn", SMITH, newcomer.c_str(), "{}", "",
         R"(["professions","weaponsmith","recipes"])", R"(["smith_knife"])"},
        {"workshop", "profession_learn", SMITH, newcomer.c_str(), "{}", "",
         R"(["inventory","@shelter_bench_weaponsmith","definition_id"])", R"("shelter_bench_weaponsmith")"},
        {"workshop", "profession_learn", SMITH, poor.c_str(), "{}", "not_enough_money"},
        {"workshop", "profession_learn", SMITH, full.c_str(), "{}", "profession_limit"},
        {"workshop", "profession_learn", SMITH, "[]", "{}", "teacher_too_far"},
        {"workshop", "profession_learn", R"({"profession":"cook","npc":"sviridov"})", newcomer.c_str(), "{}",
         "teacher_unavailable"},
        {"workshop", "profession_rank", SMITH, grown.c_str(), "{}", "", R"(["rubles"])", "8000"},
        {"workshop", "profession_rank", SMITH, apprentice.c_str(), "{}", "rank_level_required"},
        {"workshop", "recipe_learn", R"({"recipe":"smith_obrez","npc":"sviridov"})", grown.c_str(), "{}", "",
         R"(["professions","weaponsmith","recipes"])", R"(["smith_knife","smith_obrez"])"},
        {"workshop", "recipe_learn", R"({"recipe":"smith_knife","npc":"sviridov"})", grown.c_str(), "{}",
         "recipe_known"},
        {"workshop", "profession_talent", R"({"profession":"weaponsmith","talent":"weaponsmith_upgrade_success"})",
         grown.c_str(), "{}", "", R"(["professions","weaponsmith","talents"])", R"({"weaponsmith_upgrade_success":1})"},
        {"workshop", "profession_talent", R"({"profession":"weaponsmith","talent":"flight"})", grown.c_str(), "{}",
         "talent_unknown"},
        // With that talent a dish fills more.
        {"inventory", "use", R"({"instance_id":"@baked_potato"})", R"([[["needs","hunger"],80.0],[["professions"],{
             "cook":{"level":25,"xp":0,"rank":0,"recipes":[],"talents":{"cook_meal_power":5}}}]])",
         R"({"baked_potato":1})", "", R"(["needs","hunger"])", "100.0"},
        {"workshop", "profession_abandon", R"({"profession":"weaponsmith"})", grown.c_str(), "{}", "",
         R"(["professions"])", "{}"},
    };
    try_commands(cases);
}

// The rifle that somebody sharpened stays in his hands, and what he gets back is what he gave.
TEST(crafts, take_the_plainest_pieces_and_give_them_back) {
    Value profile = craftsman::make("weaponsmith", 30);
    // The rifles must be given before anything else, because the next two lines reach them by
    // their places 0 and 1. One gets an upgrade and the other is worn, so they can be told apart
    // and the worn one is the plainer.
    craftsman::give(profile, "mosin", 2);
    profile.set({"inventory", 0, "upgrade"}, 3);
    profile.set({"inventory", 1, "condition"}, 41.5);
    craftsman::give(profile, "repair_kit_1", 3);
    craftsman::give(profile, "gun_parts", 2);
    craftsman::give(profile, "spring_steel");
    profile.set({"workshop", "learned"}, Value::list({"repair_kit_2"}));
    // Kept from before the work starts, to compare the amounts with after the cancelling.
    const Value before = profile["inventory"];

    Value working = craftsman::carry_out(profile, "craft_start", Value::record({{"recipe", "repair_kit_2"}}));
    // What comes back is either the changed profile or the reason for a refusal as text, so the
    // kind is checked first and the reason printed if it fails.
    ASSERT_TRUE(working.is_record()) << working.text();
    // The pieces are taken when the work starts and not when it ends: one kit of three is gone
    // already.
    EXPECT_EQ(rows::owned(working["inventory"], "repair_kit_1"), 2);
    const Value job = Value::record({{"job_id", working["workshop"]["job"]["id"]}});
    // One job at a time, even if the other recipe's materials are missing too. No time has passed
    // since the start, so finishing is refused as well.
    EXPECT_EQ(craftsman::carry_out(working, "craft_start", Value::record({{"recipe", "bandage"}})), "craft_busy");
    EXPECT_EQ(craftsman::carry_out(working, "craft_finish", job), "craft_incomplete");
    // Cancelling must bring each amount back to what it was, and the two rifles, which this recipe
    // doesn't use, must still be there.
    const Value again = craftsman::carry_out(working, "craft_cancel", job)["inventory"];
    for (const char* id : {"repair_kit_1", "gun_parts", "spring_steel", "mosin"})
        EXPECT_EQ(rows::owned(again, id), rows::owned(before, id)) << id;

    // Starts again from the profile as it was before the job, so nothing of the cancelled work
    // comes in.
    Value bench = profile;
    craftsman::give(bench, "metal_plate", 6);
    craftsman::give(bench, "gun_parts", 5);
    craftsman::give(bench, "insulating_tape", 3);
    for (const char* tool : {"tool_weaponsmith_rasp_2", "tool_weaponsmith_gauge_2"})
        craftsman::give(bench, tool);
    // Holds the bench by reference and searches it on each call, since every attempt below
    // replaces the whole profile. Each attempt also has a request id of its own, fourteen zeros
    // and two digits from 10 to 99, so that it counts as a new try; only after 90 attempts do the
    // ids come round again.
    const auto tool = [&bench](const char* id) {
        return rows::find(bench["inventory"], "definition_id", id)["instance_id"];
    };
    // It may fail.
    for (int i = 0; i < 100 && rows::owned(bench["inventory"], "mosin_silent") == 0; i++)
        bench = craftsman::carry_out(bench, "bench_make",
                                     Value::record({{"request", "00000000000000" + std::to_string(10 + i % 90)},
                                                    {"recipe", "smith_silent"},
                                                    {"tool_weaponsmith_rasp", tool("tool_weaponsmith_rasp_2")},
                                                    {"tool_weaponsmith_gauge", tool("tool_weaponsmith_gauge_2")}}));
    ASSERT_EQ(rows::owned(bench["inventory"], "mosin_silent"), 1);
    // The upgraded rifle is still there, so the worn one went into the work.
    EXPECT_EQ(rows::find(bench["inventory"], "definition_id", "mosin")["upgrade"], 3);
    // Merchants ask who made it.
    EXPECT_EQ(rows::find(bench["inventory"], "definition_id", "mosin_silent")["crafted"], true);
}

// Whether the player looks on or is away: the same things, the same experience, and he hears that it is done.
TEST(crafts, end_alike_in_one_leap_and_in_a_thousand_steps) {
    Value profile = craftsman::make("cook", 1);
    craftsman::give(profile, "cloth", 2);
    // Both copies come from one start of the work, so they share the same job and the same
    // beginning and differ only in how time passes.
    Value leaping = craftsman::carry_out(profile, "craft_start", Value::record({{"recipe", "bandage"}})),
          stepping = leaping;
    // The second argument is the moment up to which time passes, not a length, so each round adds
    // one second.
    for (int i = 1; i <= 1000; i++)
        pass_time(stepping, craftsman::NOW + i);
    pass_time(leaping, craftsman::NOW + 1000);
    EXPECT_EQ(leaping["workshop"]["job"]["phase"], "ready");
    // The leap notices the finished work only at its end, second 1000, and leaves it standing as
    // ready for three seconds more. In small steps those three seconds ran out long ago, which is
    // why the job there is already gone. The things made are the same in both.
    EXPECT_EQ(leaping["workshop"]["job"]["ready_until"], craftsman::NOW + 1003);
    EXPECT_TRUE(stepping["workshop"]["job"].is_null());
    for (const Value& one : {leaping, stepping}) {
        EXPECT_EQ(rows::owned(one["inventory"], "bandage"), 1);
        EXPECT_EQ(rows::owned(one["inventory"], "cloth"), 0);
        // One crafted thing is counted in each, so neither the leap nor the many steps may
        // complete the job twice.
        EXPECT_EQ(one["field_record"]["counters"]["crafted"], 1);
    }
    EXPECT_EQ(leaping["xp"], stepping["xp"]);
    // Without this, two profiles that had both gained nothing would pass as equal.
    EXPECT_GT(leaping["xp"].whole(), 0);

    // Nothing comes of a recipe that has left the game meanwhile: he has his cloth again.
    Value nothing = game_data::parsed("crafting.json");
    // The same definitions, only with an empty list of recipes. The work is started under the
    // usual ones and finds these when its time is up.
    nothing.set("recipes", Value::list());
    Value left = craftsman::carry_out(profile, "craft_start", Value::record({{"recipe", "bandage"}}));
    const Definitions later = {{"crafting.json", nothing}};
    // Long enough for the bandage to be done, as the leap above shows. Since its recipe is unknown
    // by then, both pieces of cloth must come back and the job must be cleared, or he could start
    // no other.
    pass_time(left, craftsman::NOW + 1000);
    EXPECT_EQ(rows::owned(left["inventory"], "cloth"), 2);
    EXPECT_TRUE(left["workshop"]["job"].is_null());
}
