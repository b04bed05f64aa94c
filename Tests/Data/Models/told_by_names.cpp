/*
 * Checks how a building's kind and a room's style are guessed from what little their records say.
 * Both tests walk a table of inputs and expected answers, and print the input when a row fails.
 */
#include "Data/Models/told_by_names.h"

#include <gtest/gtest.h>

#include "Tests/read_json.h"

namespace {

TEST(names, tell_what_a_building_is) {
    struct Case {
        const char* title;
        int floors;
        bool rural;
        const char* kind;
    };
    // A telling word in the title outweighs the floors, whatever its letter case. Without one, a
    // second floor or a place outside the countryside makes a townhouse.
    const Case cases[] = {
        {"Магазин «У Бекена»", 1, true, "village_shop"},
        {"МАГАЗИН", 1, false, "shop"},
        {"Школа", 2, true, "public"},
        {"Детский дом", 1, true, "house"},
        {"Детский дом", 1, false, "townhouse"},
        {"Старая церковь", 1, false, "church"},
        {"Ферма", 1, true, "barn"},
        {"", 1, true, "house"},
        {"", 2, true, "townhouse"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(told_by_names::building(c.title, c.floors, c.rural), c.kind) << c.title << c.floors << c.rural;
}

TEST(names, tell_how_a_room_is_furnished) {
    struct Case {
        const char *room, *style;
    };
    // The template decides where the name says nothing, and a room without any clue becomes a
    // home.
    for (const auto& [room, style] : {Case{R"({"name": "Больница"})", "clinic"},
                                      {R"({"name": "Зал", "template": "shop_inn"})", "shop"},
                                      {R"({"name": "Казарма"})", "barracks"},
                                      {R"({"name": "Котельная", "environment": "industrial"})", "workshop"},
                                      {R"({"name": "Чья-то комната"})", "home"}})
        EXPECT_EQ(told_by_names::room_style(read_json(room)), style) << room;
}

}
