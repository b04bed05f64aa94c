// retro_device.h
// The casing of the device: its art, and where it and its screen lie for any window.
#pragma once
#include "Platform/Interface/style_box.h"

namespace RetroDevice {

// On desktops; the largest on phones.
constexpr Size WINDOW_SIZE{1600, 850};
// Kept free around the device, both sides together; and the rim around the screen.
constexpr Size MARGIN{24, 24};
constexpr double INSET = 16;

// The device's size in its own units.
Size canvas(Size free, bool phone);

struct Layout {
    // In the free area; the casing's size counts in its own units, `scale` of which make one outside.
    Point place;
    Size casing;
    double scale = 1;
};
// Closed, it gives way to the field.
Layout layout(Size free, bool open, bool phone);

Style skin();

}
