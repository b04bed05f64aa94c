#include "Systems/Field/control_layout.h"

#include "Platform/Files/ini.h"
#include "Systems/Settings/runtime_settings.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

Rect standard(std::string_view key, Size area) {
    return control_layout::rect(key, area, {});
}

void expect_near(const Rect& is, const Rect& wanted, std::string_view what) {
    EXPECT_NEAR(is.x, wanted.x, 0.01) << what;
    EXPECT_NEAR(is.y, wanted.y, 0.01) << what;
    EXPECT_NEAR(is.width, wanted.width, 0.01) << what;
    EXPECT_NEAR(is.height, wanted.height, 0.01) << what;
}

}

TEST(control_layout, keeps_controls_where_the_player_put_them_and_on_the_screen) {
    const UserFolder folder;
    struct Case {
        const char* stored;
        Rect area;
        double opacity;
    };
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
        runtime_settings::forget();
        const Value layout = control_layout::read();
        EXPECT_EQ(control_layout::rect("fps", {1280, 720}, layout), c.area) << c.stored;
        EXPECT_EQ(layout["fps"]["opacity"], c.opacity) << c.stored;
    }
    // As large as a small area allows, in its own shape.
    const Rect small = control_layout::rect("fps", {65, 400}, {});
    EXPECT_DOUBLE_EQ(small.width, 53);
    EXPECT_DOUBLE_EQ(small.height, 19);
}

TEST(control_layout, gives_every_control_its_place) {
    struct Row {
        const char* key;
        Rect touch;
        Rect beside_corner;
    };
    const Row rows[] = {
        {"stick", {18, 542, 160, 160}, {18, 542, 160, 160}},
        {"fire", {1056, 384, 144, 144}, {1056, 384, 144, 144}},
        {"interaction", {550, 458, 180, 48}, {550, 458, 180, 48}},
        {"quickbar", {342, 558, 596, 112}, {342, 558, 596, 112}},
        {"reload", {18, 466, 64, 64}, {814.93, 606, 64, 64}},
        {"run", {94, 474, 96, 48}, {664.53, 562, 96, 48}},
        {"vitals", {420, 518, 440, 32}, {662, 20, 440, 32}},
        {"experience", {342, 676, 596, 38}, {342, 676, 596, 38}},
        {"fps", {1162, 12, 106, 38}, {1162, 12, 106, 38}},
        {"ping", {1036, 12, 120, 38}, {1036, 12, 120, 38}},
        {"radar", {18, 58, 240, 292.8}, {18, 58, 240, 292.8}},
        {"effects", {260, 14, 760, 79.2}, {260, 64, 760, 79.2}},
        {"minimap", {18, 96, 144, 144}, {18, 96, 144, 144}},
    };
    for (const Row& row : rows) {
        control_layout::reserve_corner({});
        expect_near(standard(row.key, {1280, 720}), row.touch, row.key);
        control_layout::reserve_corner(control_layout::MENU_CORNER);
        expect_near(standard(row.key, {1280, 720}), row.beside_corner, row.key);
    }
    control_layout::reserve_corner({});
    // A narrow area has its quick bar below both thumbs.
    EXPECT_DOUBLE_EQ(standard("interaction", {640, 900}).y, 154);
    EXPECT_LT(standard("stick", {640, 900}).bottom(), standard("quickbar", {640, 900}).y);
}

TEST(control_layout, leaves_nothing_under_the_fire_pad) {
    const Size area{1280, 720};
    const auto stands = [area](const char* key, const char* layout) {
        return control_layout::rect(key, area, control_layout::effective(area, read_json(layout)));
    };
    EXPECT_EQ(stands("fire", R"({"fire": {"center": [0.5, 0.85], "scale": 1.2}})").center(),
              standard("fire", area).center());
    EXPECT_EQ(stands("quickbar", R"({"quickbar": {"center": [0.85, 0.6]}})"), standard("quickbar", area));
    EXPECT_NE(stands("minimap", R"({"minimap": {"center": [0.85, 0.6]}})"), standard("minimap", area));
}

TEST(control_layout, is_stored_without_what_an_older_game_meant) {
    const UserFolder folder;
    Ini settings = Ini::open("settings.cfg");
    settings.set("field_controls", "fire", read_json(R"({"scale": 1.5})"));
    settings.set("field_controls", "run", read_json(R"({"scale": 1.2})"));
    settings.set("game", "vsync", false);
    ASSERT_TRUE(settings.save());
    runtime_settings::forget();
    const Value layout = control_layout::read();
    EXPECT_FALSE(layout.has("fire"));
    ASSERT_TRUE(control_layout::save(layout));
    const Ini saved = Ini::open("settings.cfg");
    EXPECT_EQ(saved.get("field_controls", "version"), 2);
    EXPECT_FALSE(saved.has("field_controls", "fire"));
    EXPECT_EQ(control_layout::read()["run"]["scale"], 1.2);
    EXPECT_TRUE(saved.has("game", "vsync"));
}
