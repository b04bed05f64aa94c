/*
 * Checks that settings have defaults and bounds, that a change reaches the nodes that listen, and
 * that saving one value leaves the rest of the file alone. All tests go through the same settings
 * file, partly by runtime_settings and partly by Ini directly, to see what is really stored.
 */
#include "Systems/Settings/runtime_settings.h"

#include <gtest/gtest.h>

#include "Platform/Files/ini.h"
#include "Platform/Scene/tree.h"
#include "Tests/user_folder.h"

TEST(runtime_settings, reads_defaults_and_bounds) {
    const UserFolder folder;
    const Value defaults = Value::record({{"look_sensitivity", 1.0},
                                          {"fps_limit", 60},
                                          {"vsync", true},
                                          {"notifications", false},
                                          {"graphics_quality", 1},
                                          {"nvg_brightness", 1.0},
                                          {"camera_shake", 0.35}});
    EXPECT_EQ(runtime_settings::read(), defaults);

    struct Case {
        const char* key;
        Value stored;
        Value read;
    };
    // Numbers out of range go to the nearest bound, so a quality of 7 becomes 2. A frame limit
    // that isn't offered, such as 75, and values of the wrong type give the default.
    const Case cases[] = {
        {"fps_limit", 75, 60},          {"fps_limit", 120, 120},       {"fps_limit", "fast", 60},
        {"graphics_quality", 7, 2},     {"graphics_quality", -1, 0},   {"look_sensitivity", 0.1, 0.25},
        {"look_sensitivity", "x", 1.0}, {"nvg_brightness", 9, 1.6},    {"camera_shake", -2, 0.0},
        {"vsync", false, false},        {"notifications", true, true},
    };
    for (const Case& c : cases) {
        runtime_settings::save_setting(c.key, c.stored);
        EXPECT_EQ(runtime_settings::read()[c.key], c.read) << c.key;
        // The bounds apply in read() only; setting() gives back what was stored, even 7 or a text.
        EXPECT_EQ(runtime_settings::setting(c.key, {}), c.stored) << c.key;
    }
}

TEST(runtime_settings, tells_whoever_shows_what_changed) {
    const UserFolder folder;
    struct Shown : Node {
        void refresh() { quality = runtime_settings::setting("graphics_quality").whole(); }
        int64_t quality = 0;
    };
    Tree tree;
    auto* shown = tree.root().add<Shown>();
    // The node hears of graphics alone, so the saved text scale must leave its quality at 0.
    runtime_settings::hear(shown, runtime_settings::About::graphics, &Shown::refresh);
    runtime_settings::save_setting("text_scale", 130);
    EXPECT_EQ(shown->quality, 0);
    runtime_settings::change_setting("graphics_quality", 2);
    EXPECT_EQ(shown->quality, 2);
}

TEST(runtime_settings, a_save_keeps_everything_else) {
    const UserFolder folder;
    Ini file = Ini::open(runtime_settings::SETTINGS_FILE);
    file.set("keyboard", "bindings", Value::record({{"use", 69}}));
    file.set("game", "crosshair", "dot");
    file.save();
    // Pretended values count for setting() but must not slip into the file when another one is
    // saved.
    runtime_settings::pretend("quest_text_scale", 150);
    runtime_settings::save_setting("text_scale", 110);

    file = Ini::open(runtime_settings::SETTINGS_FILE);
    EXPECT_EQ(file.get("keyboard", "bindings"), Value::record({{"use", 69}}));
    EXPECT_EQ(file.get("game", "text_scale"), 110);
    EXPECT_EQ(runtime_settings::setting("quest_text_scale"), 150);
    EXPECT_TRUE(file.get("game", "quest_text_scale").is_null());
    EXPECT_EQ(runtime_settings::setting("crosshair", Value::record()), "dot");
    // Nothing is stored under this key, so the value passed along comes back.
    EXPECT_EQ(runtime_settings::setting("fire_modes", Value::record()), Value::record());
}
