#include "Systems/Field/control_layout.h"

#include "Platform/Files/ini.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

TEST(control_layout, keeps_controls_where_the_player_put_them_and_on_the_screen) {
    const UserFolder folder;
    struct Case { const char* stored; Rect area; double opacity; };
    const Case cases[] = {
        {R"({})", {1162, 12, 106, 38}, 1},
        {R"({"scale": 1.5, "center": [0.5, 0.5], "opacity": 0.1})", {560.5, 331.5, 159, 57}, 0.25},
        {R"({"center": [1, 7]})", {1168, 676, 106, 38}, 1},
        {R"({"scale": "big", "opacity": 0.5, "center": [1, 2, 3]})", {1162, 12, 106, 38}, 0.5},
    };
    for (const Case& c : cases) {
        Ini settings = Ini::open("settings.cfg");
        settings.set("field_controls", "fps", read_json(c.stored));
        ASSERT_TRUE(settings.save());
        const Value layout = control_layout::read();
        EXPECT_EQ(control_layout::rect("fps", {1280, 720}, layout), c.area) << c.stored;
        EXPECT_EQ(layout["fps"]["opacity"], c.opacity) << c.stored;
    }
    // As large as a small area allows, in its own shape.
    const Rect small = control_layout::rect("fps", {65, 400}, {});
    EXPECT_DOUBLE_EQ(small.width, 53);
    EXPECT_DOUBLE_EQ(small.height, 19);
}
