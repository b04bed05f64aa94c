#include "Systems/Field/lands_plate.h"

#include <gtest/gtest.h>

#include "Data/Models/gang_model.h"
#include "Data/Models/points.h"
#include "Platform/Interface/range.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/canvas.h"
#include "Systems/Networking/gang_service.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/read_json.h"

TEST(lands_plate, tells_whose_ground_it_is_and_how_the_fight_goes) {
    const Value& rules = gang_model::rules();
    const Value territory = rules["territories"][0];
    const std::string name = territory["name"].text();
    struct Case {
        const char* what;
        const char* row;
        std::string line;
        double bar;
    };
    const Case cases[] = {
        {"nobody said anything", "{}", "Ничья земля", 0},
        {"free, under attack", R"({"state": "attack", "attack": 35})", "Идёт захват!", 35},
        {"held", R"({"state": "held", "hold": 80, "attack": 0, "owner_view": {"name": "Яма", "color": 1}})",
         "Держит: Яма · Под контролем", 80},
        {"held, under attack", R"({"state": "contested", "hold": 0, "attack": 20, "owner_view": {"name": "Яма"}})",
         "Держит: Яма · Спорная: бой идёт", 20},
        {"a state that came later", R"({"state": "sold", "hold": 7, "owner_view": {"name": "Яма"}})", "Держит: Яма · ",
         7},
    };
    Tree tree;
    auto* service = tree.root().add<gang_service>();
    auto* state = tree.root().add<canvas>();
    auto* plate = tree.root().add<lands_plate>(*state);
    state->map_id = rules["hq"]["lands"].text();
    state->room = "yard";
    state->point = to_point(territory["point"]);
    for (const Case& c : cases) {
        Value row = read_json(c.row);
        row.set("id", territory["id"]);
        service->pretend(Value::record({{"territories", Value::list({row})}}));
        tree.frame();
        EXPECT_TRUE(plate->visible()) << c.what;
        EXPECT_EQ(read_texts(*plate), name + "\n" + c.line + "\n") << c.what;
        EXPECT_EQ(plate->find<Progress>("LandsBar")->value(), c.bar) << c.what;
    }
    state->point = to_point(rules["hq"]["green_zones"][0]["point"]);
    tree.frame();
    EXPECT_EQ(read_texts(*plate), "ЗЕЛЁНАЯ ЗОНА\nУрон не проходит\n");
    state->point = {};
    tree.frame();
    EXPECT_FALSE(plate->visible());
}
