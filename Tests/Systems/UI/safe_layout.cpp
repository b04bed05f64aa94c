/*
 * Checks how window pixels taken by a keyboard, round corners or a camera reduce the area for the
 * interface, given in logical units.
 */
#include "Systems/UI/safe_layout.h"

#include <gtest/gtest.h>

TEST(safe_layout, leaves_out_what_is_in_the_way) {
    const Rect window{0, 0, 1920, 1080};
    const Size logical{1280, 720};
    struct Case {
        const char* what;
        Rect window;
        Rect safe;
        std::vector<Rect> cutouts;
        double keyboard;
        Rect usable;
    };
    // The window has 1.5 pixels to a unit, so a keyboard of 540 leaves 720 - 360 = 360. However
    // high it is, one pixel remains, two thirds of a unit. A camera within the safe margin isn't
    // subtracted twice, and a safe area outside the window is ignored.
    const Case cases[] = {
        {"nothing in the way", window, {}, {}, 0, {0, 0, 1280, 720}},
        {"no window", {0, 0, 1920, 0}, {}, {}, 0, {0, 0, 1280, 720}},
        {"a keyboard", window, {}, {}, 540, {0, 0, 1280, 360}},
        {"a keyboard higher than the window", window, {}, {}, 5000, {0, 0, 1280, 2.0 / 3}},
        {"round corners", window, {60, 0, 1800, 1080}, {}, 0, {40, 0, 1200, 720}},
        {"a camera at the left edge", window, {}, {{0, 480, 90, 120}}, 0, {60, 0, 1220, 720}},
        {"a camera within the corners' margin",
         window,
         {90, 0, 1740, 1080},
         {{0, 480, 90, 120}},
         540,
         {60, 0, 1160, 360}},
        {"a window beside the safe area", window, {3000, 0, 100, 100}, {}, 0, {0, 0, 1280, 720}},
    };
    for (const Case& c : cases) {
        const Rect usable = safe_layout::usable_rect(logical, c.window, c.safe, c.cutouts, c.keyboard);
        EXPECT_NEAR(usable.x, c.usable.x, 1e-9) << c.what;
        EXPECT_NEAR(usable.y, c.usable.y, 1e-9) << c.what;
        EXPECT_NEAR(usable.width, c.usable.width, 1e-9) << c.what;
        EXPECT_NEAR(usable.height, c.usable.height, 1e-9) << c.what;
    }
}
