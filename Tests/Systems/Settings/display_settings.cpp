/*
 * Checks how large the canvas gets for a window and a chosen scale, and that the window takes its
 * desktop size only with the desktop controls switched on. The first test goes through a table,
 * the second through the program's arguments, which are shared state and have to be put back.
 */
#include "Systems/Settings/display_settings.h"

#include <gtest/gtest.h>

#include "Platform/Device/system_services.h"
#include "Systems/Settings/runtime_settings.h"
#include "Tests/user_folder.h"

namespace {

// The first argument is the program's name by convention, so "game" goes before the real ones.
void start_with(std::vector<const char*> arguments) {
    arguments.insert(arguments.begin(), "game");
    system_services::start(static_cast<int>(arguments.size()), const_cast<char**>(arguments.data()));
}

}

TEST(display_settings, the_canvas_follows_the_window_and_the_chosen_scale) {
    const UserFolder folder;
    struct Case {
        Size window;
        int scale;
        double pixels;
        Size canvas;
    };
    // The canvas is the window divided by the pixels, without the fraction: 2560 / 1.5 = 1706.67
    // becomes 1706.
    const Case cases[] = {
        {{1280, 720}, 0, 720.0 / 1080, {1920, 1080}}, {{1280, 720}, 5, 720.0 / 1080, {1920, 1080}},
        {{1600, 900}, 0, 900.0 / 1080, {1920, 1080}}, {{1600, 900}, 2, 1, {1600, 900}},
        {{1920, 1080}, 0, 1, {1920, 1080}},           {{1920, 1080}, 3, 1.2, {1600, 900}},
        {{2560, 1440}, 0, 1, {2560, 1440}},           {{2560, 1440}, 3, 1.5, {1706, 960}},
        {{2560, 1440}, 5, 1.6, {1600, 900}},          {{3840, 2160}, 0, 2, {1920, 1080}},
        {{3840, 2160}, 3, 1.5, {2560, 1440}},         {{5120, 2880}, 0, 3, {1706, 960}},
    };
    for (const Case& c : cases) {
        runtime_settings::save_setting("ui_scale", c.scale);
        EXPECT_DOUBLE_EQ(runtime_settings::pc_scale(c.window), c.pixels) << c.window.x << " " << c.scale;
        EXPECT_EQ(runtime_settings::pc_canvas(c.window), c.canvas) << c.window.x << " " << c.scale;
    }
}

TEST(display_settings, only_desktop_controls_change_the_canvas) {
    const UserFolder folder;
    const auto window = Window::unseen({2560, 1440});
    runtime_settings::enforce_landscape(*window);
    EXPECT_EQ(window->size(), Size(1600, 900));
    start_with({"--pc-controls"});
    runtime_settings::enforce_landscape(*window);
    // Takes the switch back, else it would still hold for whatever runs afterwards.
    start_with({});
    EXPECT_EQ(window->size(), Size(2560, 1440));
    // A window that stands upright keeps the shape of the canvas.
    window->resize({900, 1600});
    runtime_settings::enforce_landscape(*window);
    EXPECT_FALSE(window->stretch().expand);
}
