// Where somebody is in the world, and what he has seen of it.
#include <gtest/gtest.h>

#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/profile_patch.h"
#include "Data/Models/rows.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/json.h"
#include "Server/Travel/fog.h"
#include "Server/Travel/whereabouts.h"
#include "Tests/local_game.h"
#include "Tests/read_json.h"

TEST(travel, a_walked_road_is_seen_on_the_map) {
    constexpr const char *NAME = "Ходок", *ROAD = "zone_razdolye__topi";
    LocalGame game;
    const std::string token = game.play(NAME);
    const Point from = *world_roads::centre("razdolye"), to = *world_roads::centre("topi");
    Value profile;
    for (double x = 250; x < 7000; x += 450) {
        const Value field = Value::record({{"room", "yard"}, {"point", Value::list({x, 1100.0})}, {"seq", 0}});
        game.server->arrange(
            Value::record({{"player", NAME},
                           {"skip", 2},
                           // Whatever lives there doesn't stop him.
                           {"set", Value::list({Value::list({Value::list({"health"}), 100}),
                                                Value::list({Value::list({"travel", "map_id"}), ROAD}),
                                                Value::list({Value::list({"travel", "cordon"}), field})})}}));
        const Value step = read_json(R"({"seq": 1, "steps": [[6, 0.1, false]]})");
        profile = game.command(token, "travel", "cordon_move", step).body["profile"];
        const Point here = to_point(profile["travel"]["world_position"]);
        ASSERT_LT(world_geometry::segment_distance(here, from, to), 1e-6) << x;
    }
    const double grid = world_geometry::world()["fog_grid_size"].real();
    for (double share = 0.05; share < 0.95; share += 0.05) {
        const Point cell = (from + (to - from) * share) * grid;
        EXPECT_TRUE(profile["travel"]["explored"].contains(
            world_geometry::fog_cell(static_cast<int64_t>(cell.x), static_cast<int64_t>(cell.y))))
            << share;
    }
}

TEST(travel, friends_who_go_together_come_out_side_by_side) {
    LocalGame game;
    struct Case {
        const char *map, *kind, *command;
    };
    for (const Case& c : {Case{"razdolye", "door", "cordon_interact"}, Case{"oparino", "ferry", "cordon_ferry"}}) {
        const Value way = rows::find(geometry::objects("yard", c.map), "kind", c.kind);
        std::vector<Point> places;
        for (const char* name : {"Анна", "Борислав", "Веста", "Глеб", "Дина"}) {
            const std::string token = game.play(name);
            const Value field =
                Value::record({{"room", "yard"}, {"point", way["point"]}, {"seq", 0}, {"weapon_slot", "melee"}});
            game.server->arrange(Value::record(
                {{"player", name},
                 {"set",
                  Value::list({Value::list({Value::list({"rubles"}), 5000}), Value::list({Value::list({"level"}), 27}),
                               Value::list({Value::list({"location"}), c.map}),
                               Value::list({Value::list({"travel", "map_id"}), c.map}),
                               Value::list({Value::list({"travel", "cordon"}), field})})}}));
            const Value went = game.command(token, "travel", c.command, Value::record({{"object", way["id"]}})).body;
            ASSERT_EQ(went["error"].text(), "") << c.command;
            // Nobody draws a weapon by going through a door.
            EXPECT_EQ(went["profile"]["travel"]["cordon"]["weapon_slot"].text(), "melee") << c.command;
            const Point place = to_point(went["profile"]["travel"]["cordon"]["point"]);
            for (const Point other : places)
                EXPECT_GE(place.distance(other), 50) << c.command;
            places.push_back(place);
        }
    }
}

// All that he has seen is told anew whenever he sees more.
TEST(travel, nobody_pays_on_each_step_for_a_map_that_he_has_bought) {
    constexpr size_t MOST = 4000;
    constexpr double STEP = 40;
    LocalGame game;
    game.play("Картовод");
    Value profile = game.server->arrange(read_json(R"({"player": "Картовод", "set": [
        [["travel", "map_id"], "zone_razdolye__topi"], [["travel", "cordon"], {"room": "yard", "point": [250, 1100], "seq": 0}]]})"))
                        ["profile"];
    const Value& home = world_geometry::sector_at(world_roads::profile_point(profile))["id"];
    for (const Value& sector : world_geometry::sectors().items())
        if (sector["id"] != home)
            fog::clear_sector(profile, sector);
    ASSERT_EQ(profile["travel"]["map_id"].text(), "zone_razdolye__topi");
    size_t told = 0, steps = 0;
    for (double x = 250; x < 7000; x += STEP, steps++) {
        const Value before = profile;
        whereabouts::move(profile, {x, 1100});
        told += json::write(profile_patch::difference(before, profile, "revision")).size();
    }
    EXPECT_GT(json::write(profile["travel"]["explored"]).size(), 50000u);
    EXPECT_LT(told / steps, MOST) << "bytes";
}

TEST(travel, a_camp_beside_the_road_has_a_way_back) {
    constexpr const char* NAME = "Погорелец";
    LocalGame game;
    const std::string token = game.play(NAME);
    const Value before = game.server->arrange(read_json(R"({"player": "Погорелец", "give": {"camp_kit": 1}, "set": [
        [["travel", "map_id"], "zone_razdolye__topi"], [["travel", "cordon"], {"room": "yard", "point": [3000, 1100], "seq": 0}]]})"))
                             ["profile"];
    Value kit;
    for (const Value& item : before["inventory"].items())
        if (item["definition_id"].view() == "camp_kit")
            kit = item["instance_id"];
    const auto use = Value::record({{"instance_id", kit}, {"slot_id", ""}});
    const Value camped = game.command(token, "inventory", "use", use).body["profile"];
    const Value& camp = camped["workshop"]["camps"][0];
    EXPECT_EQ(camped["travel"]["cordon"]["room"].text(), "camp");
    EXPECT_EQ(camped["travel"]["position"], camp["position"]);
    game.server->arrange(
        read_json(R"({"player": "Погорелец", "set": [[["travel", "cordon", "point"], [1152, 1010]]]})"));
    const auto leave = read_json(R"({"object": "path"})");
    const Value back = game.command(token, "travel", "cordon_interact", leave).body["profile"];
    EXPECT_EQ(back["travel"]["map_id"].text(), "zone_razdolye__topi");
    EXPECT_EQ(back["travel"]["cordon"]["point"], before["travel"]["cordon"]["point"]);
    // The fire still waits there.
    const auto enter = Value::record({{"camp_id", camp["id"]}});
    const Value again = game.command(token, "travel", "camp_enter", enter).body["profile"];
    EXPECT_EQ(again["travel"]["cordon"]["camp_id"], camp["id"]);
}
