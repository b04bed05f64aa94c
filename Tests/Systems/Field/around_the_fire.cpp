// Somebody is found at his own fire, fights there, and takes what the beasts carried, while the meat goes on roasting.
#include "Data/Models/workshop_model.h"
#include "Platform/Core/json.h"
#include "Systems/Field/canvas.h"
#include "Tests/Systems/Field/played_field.h"

namespace {

class around_the_fire : public PlayedField {};

}

TEST_F(around_the_fire, one_fights_and_is_rewarded) {
    begin("Дозорный");
    // Well clad: whatever comes that night, he lives to search it.
    arrange({{Value::list({"level"}), 60},
             {Value::list({"base_stats", "armor"}), 295},
             {Value::list({"travel", "map_id"}), "world"},
             {Value::list({"travel", "position"}), *json::read("[0.3,0.4]")},
             {Value::list({"travel", "world_position"}), *json::read("[0.3,0.4]")},
             {Value::list({"travel", "cordon"}),
              *json::read(R"({"room":"camp","point":[1152,760],"seq":0,"camp_id":"camp_1"})")},
             {Value::list({"workshop", "camps"}),
              *json::read(R"([{"id":"camp_1","position":[0.3,0.4],"phase":"burning","burn_end":1e11,
                 "next_cook":1e10,"raw":1,"laid":{"raw":[{"definition_id":"raw_pork","instance_id":"a"}]}}])")}},
            Value::record({{"assault_rifle", 1}, {"ammo_rifle", 500}}));
    wear("assault_rifle", "primary_weapon");
    // One beast in five carries nothing: then he waits for the next.
    for (int visits = 1; phase() != "loot"; visits++) {
        ASSERT_LT(visits, 12);
        arrange({{Value::list({"workshop", "camps", 0, "attack_at"}), visits}});
        ASSERT_TRUE(play_until([&] { return phase() == "warning"; }));
        // He stays, and lets them come.
        ASSERT_TRUE(play_until([&] { return phase() == "field" && page->canvas->room == "camp" && !page->loading(); }));
        tap("primary_weapon");
        play_on(1);
        picture("fire_fight");
        ASSERT_TRUE(fight());
        search_the_fallen();
    }
    picture("fire_loot");
    press(page->canvas->encounter["loot"].empty() ? "ЗАКРЫТЬ" : "ЗАБРАТЬ ВСЁ");
    ASSERT_TRUE(play_until([&] { return phase().empty(); }));
    EXPECT_EQ(workshop_model::camp(page->profile, "camp_1")["raw"], 1);
    EXPECT_EQ(page->canvas->room, "camp");
}
