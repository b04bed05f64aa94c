#include "Data/Models/consumable_audio.h"

#include <gtest/gtest.h>

#include "Platform/Core/json.h"

TEST(consumable_audio, sounds_once_something_was_used) {
    const auto bag = [](const std::string& items) { return *json::read(R"({"inventory":[)" + items + "]}"); };
    struct Case {
        const char* before;
        const char* after;
        const char* sound;
    };
    const Case cases[] = {
        {R"({"instance_id":"i","definition_id":"stew","quantity":3})",
         R"({"instance_id":"i","definition_id":"stew","quantity":2})", "use_can"},
        {R"({"instance_id":"i","definition_id":"bread"})", "", "use_eat"},
        {R"({"instance_id":"i","definition_id":"canteen_clean","servings":5})",
         R"({"instance_id":"i","definition_id":"canteen_clean","servings":4})", "use_drink"},
        {R"({"instance_id":"i","definition_id":"bandage","quantity":2})",
         R"({"instance_id":"i","definition_id":"bandage"})", "use_bandage"},
        {R"({"instance_id":"i","definition_id":"bread"})", R"({"instance_id":"i","definition_id":"bread"})", ""},
        {R"({"instance_id":"i","definition_id":"crowbar"})", "", ""},
        {R"({"instance_id":"other","definition_id":"bread"})", "", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(consumable_audio::confirmed(bag(c.before), bag(c.after), "i"), c.sound) << c.before;
    EXPECT_EQ(consumable_audio::confirmed(bag(cases[1].before), bag(""), ""), "");
}
