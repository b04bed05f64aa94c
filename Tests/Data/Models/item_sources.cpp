// Where quests send somebody for a thing.
#include "Data/Models/item_sources.h"

#include <gtest/gtest.h>

#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/profession_model.h"

TEST(item_sources, tell_how_each_thing_is_had) {
    struct Case {
        const char* item;
        const char* goal;
    };
    const Case cases[] = {
        {"rod_willow", "в приложении «Ремесло»"},
        {"empty_bottle", "в приложении «Ремесло»"},
        {"sugar_lumps", "у торговцев"},
        {"shard_amber_1", "в аномалиях"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(item_sources::goal(c.item), c.goal) << c.item;
    // Whatever somebody asks for.
    std::vector<Value> wishes;
    for (const Value& recipe : game_data::parsed("crafting.json")["recipes"].items())
        wishes.push_back(recipe["ingredients"]);
    for (const Value& recipe : profession_model::data()["recipes"].items()) {
        wishes.push_back(recipe["ingredients"]);
        for (const Value& variant : recipe["variants"].items())
            wishes.push_back(variant["ingredients"]);
    }
    for (const Value& quest : campaign_model::data()["quests"].items())
        for (const Value& stage : quest["stages"].items())
            wishes.push_back(stage["items"]);
    for (const Value& wish : wishes)
        for (const Entry& item : wish.entries())
            EXPECT_NE(item_sources::goal(item.name()), "") << item.name();
}
