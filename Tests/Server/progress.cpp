// What makes a character grow: talents, the season, companions, and the work of professions on his things.
#include <gtest/gtest.h>

#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Tests/Server/command_cases.h"
#include "Tests/local_game.h"
#include "Tests/read_json.h"

TEST(commands, of_progress_and_handiwork) {
    // Lists of path and value, written into the profile before a case. The poor one has 999, one
    // short of the 1000 that the pass costs the other: 2000 before, 1000 after.
    constexpr const char *PETS = R"([[["level"],30],[["pets"],{"owned":["chap","barsik"],"active":"","revision":4}]])",
                         *PASS = R"([[["zps"],2000]])", *POOR = R"([[["zps"],999]])", *MASTER = R"([[["professions"],{
                             "assembler":{"level":50,"xp":0,"rank":3,"recipes":[],"talents":{}},
                             "technician":{"level":50,"xp":0,"rank":3,"recipes":[],"talents":{}}}]])";
    // Each row gives the kind of command, the action, its payload, what is set in the profile and
    // what things are given. Then comes the refusal expected, or an empty one followed by a path
    // in the profile and the JSON to be found there. A name behind an @ stands for the instance of
    // a thing given in the same row. Pairs of rows differ in one point only: choosing the pet with
    // revision 4 makes it 5, while 3 is refused because the pets have changed since.
    const CommandCase cases[] = {
        {"adventure", "talent_learn", R"({"talent_id":"brawler"})", "[]", "{}", "", R"(["talents","brawler"])", "1"},
        {"adventure", "talent_learn", R"({"talent_id":"marksman"})", "[]", "{}", "talent_unavailable"},
        {"adventure", "pass_buy", R"({"season":"lens_1"})", PASS, "{}", "", R"(["zps"])", "1000"},
        {"adventure", "pass_buy", R"({"season":"lens_1"})", POOR, "{}", "insufficient_zps"},
        {"adventure", "pass_buy", R"({"season":"lens_0"})", PASS, "{}", "pass_season_changed"},
        {"adventure", "pass_claim", R"({"season":"lens_1","track":"main","level":1})", "[]", "{}", "pass_locked"},
        {"adventure", "pet_select", R"({"pet_id":"chap","revision":4})", PETS, "{}", "", R"(["pets","revision"])", "5"},
        {"adventure", "pet_select", R"({"pet_id":"chap","revision":3})", PETS, "{}", "pet_changed"},
        {"adventure", "pet_select", R"({"pet_id":"mikhey","revision":4})", PETS, "{}", "pet_not_owned"},
        {"adventure", "pet_buy", R"({"pet_id":"zhuchka","revision":4,"npc_id":"kolya_ulybakha"})", PETS, "{}",
         "kennel_unavailable"},
        {"workshop", "socket_insert", R"({"instance_id":"@dozor_head","cell":"@cell_amber_1"})", MASTER,
         R"({"dozor_head":1,"cell_amber_1":1})", "", R"(["inventory","@dozor_head","cells"])", R"(["cell_amber_1"])"},
        {"workshop", "socket_insert", R"({"instance_id":"@dozor_head","cell":"@cell_amber_1"})", "[]",
         R"({"dozor_head":1,"cell_amber_1":1})", "profession_required"},
        {"workshop", "repair_kit", R"({"instance_id":"@dozor_head","kit":"@repair_kit_1"})", MASTER,
         R"({"dozor_head":1,"repair_kit_1":1})", "already_repaired"},
        {"workshop", "dismantle", R"({"instance_id":"@dozor_head","request":"0123456789abcdef"})", "[]",
         R"({"dozor_head":1})", "tools_required"},
    };
    try_commands(cases);
}

// The same request is sent twice, as by a player whose first answer got lost; the repeat must
// bring an answer but no second dismantling.
TEST(handiwork, takes_a_thing_apart_once_however_often_it_is_asked) {
    LocalGame game;
    const std::string token = game.play("Техник");
    // Two of each are given, so that a second dismantling would have something to take and would
    // show.
    const Value before = game.server->arrange(Value::record(
        {{"player", "Техник"}, {"give", Value::record({{"dozor_head", 2}, {"tool_kit", 2}})}}))["profile"];
    // Chosen once, before the loop: both requests must name the same instance, not whichever is
    // left.
    const Value head = rows::find(before["inventory"], "definition_id", "dozor_head")["instance_id"];
    // Keeps the second answer, so a refusal of the repeat would leave no profile here and fail the
    // checks below.
    Value answer;
    for (int i = 0; i < 2; i++)
        answer = game.command(token, "workshop", "dismantle",
                              Value::record({{"instance_id", head}, {"request", "0123456789abcdef"}}))
                     .body["profile"];
    // One dismantling on record, one head of two gone and one tool kit of two used up.
    EXPECT_EQ(answer["workshop"]["last_dismantle"]["id"], 1);
    EXPECT_EQ(rows::owned(answer["inventory"], "dozor_head"), 1);
    EXPECT_EQ(rows::owned(answer["inventory"], "tool_kit"), 1);
}

// One bag, three who ask: the dead man is refused, the next one gets it, and even she who dropped
// it comes too late.
TEST(paper_bags, are_for_the_first_who_asks) {
    LocalGame game;
    const std::string anna = game.play("Анна"), boris = game.play("Борис");
    const Value hers =
        game.server->arrange(Value::record({{"player", "Анна"}, {"give", Value::record({{"stew", 3}})}}))["profile"];
    // "slot_id" carries the amount here, so two of the three stews go into the bag.
    game.command(anna, "inventory", "discard",
                 Value::record({{"instance_id", rows::find(hers["inventory"], "definition_id", "stew")["instance_id"]},
                                {"slot_id", "2"}}));
    // Read by Boris, so the bag must be visible to others than its owner.
    const Value bag = game.ask("/v1/social?after=0", {}, boris).body["social"]["ground_bags"][0];
    EXPECT_EQ(bag["items"][0]["quantity"], 2);
    // Everybody asks for the same bag and the same thing in it, as first seen. A fresh request id
    // makes each attempt a new one, not a repeat.
    const auto take = [&](const std::string& token) {
        return game
            .ask("/v1/social/action",
                 Value::record({{"action", "bag_take"},
                                {"target", bag["id"]},
                                {"text", bag["items"][0]["instance_id"]},
                                {"request_id", random_hex(16)}}),
                 token)
            .body;
    };
    const std::string fallen = game.play("Павший");
    game.server->arrange(read_json(R"({"player": "Павший", "set": [[["health"], 0]]})"));
    // Asked while the bag is still full, so only his death can be the reason; the refusal must
    // leave both stews for Boris.
    EXPECT_EQ(take(fallen)["error"].text(), "player_dead");
    const Value his = take(boris)["profile"];
    EXPECT_EQ(rows::owned(his["inventory"], "stew"), 2);
    // Or else one could drop and find the same thing for ever.
    EXPECT_EQ(his["field_record"]["counters"]["items_received"].whole(), 0);
    EXPECT_EQ(take(anna)["error"].text(), "bag_gone");
}

// Everybody nearby is told of all that lies there: litter must not cut them off.
TEST(paper_bags, hold_stacks_and_no_more_than_a_place_can_bear) {
    LocalGame game;
    const std::string token = game.play("Неряха");
    game.server->arrange(read_json(R"({"player": "Неряха", "give": {"ammo_pistol": 60}})"));
    // Drops one piece. The inventory is read anew each time, because a stack that is used up takes
    // its instance id with it.
    const auto drop = [&](std::string_view kind) {
        const Value inventory = game.ask("/v1/me", {}, token).body["profile"]["inventory"];
        return game.command(token, "inventory", "discard",
                            Value::record({{"instance_id", rows::find(inventory, "definition_id", kind)["instance_id"]},
                                           {"slot_id", "1"}}));
    };
    // Sixty single rounds must end as one entry in one bag, not as sixty.
    for (int i = 0; i < 60; i++)
        drop("ammo_pistol");
    const auto bags = [&] { return game.ask("/v1/social?after=0", {}, token).body["social"]["ground_bags"]; };
    EXPECT_EQ(bags()[0]["items"].size(), 1);
    std::string refused;
    // Stops at the first refusal. The bound only keeps the loop finite: if nothing is refused by
    // then, `refused` is still empty and the check after it fails.
    for (int i = 0; i < 1200 && refused.empty(); i++) {
        // Twenty knives for every twenty drops, at 0, 20, 40 and so on, so that he doesn't run out
        // before the place is full.
        if (i % 20 == 0)
            game.server->arrange(read_json(R"({"player": "Неряха", "give": {"kitchen_knife": 20}})"));
        refused = drop("kitchen_knife").body["error"].text();
    }
    EXPECT_EQ(refused, "too_many_bags");
    // Measured with the place as full as it gets: this list goes out in the answer to everyone who
    // asks there.
    EXPECT_LT(json::write(bags()).size(), 300000);
}
