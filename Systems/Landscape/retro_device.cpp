/*
 * Works out the device's size in its own units, then its scale and place in the free area. The
 * layout takes the casing from `canvas`, fits it into the room inside the margins and centres it.
 */
#include "Systems/Landscape/retro_device.h"

#include <algorithm>
#include <cmath>

namespace {

// Everything in the device looks so much larger on a phone.
constexpr double PHONE_SCALE = 1.4;
constexpr double PHONE_HEIGHT = 620;
constexpr Size MIN_PHONE{800, 450};

Size room_in(Size free) {
    // At least 1 each way, since `canvas` divides by the height.
    return {std::max(1.0, free.x - RetroDevice::MARGIN.x), std::max(1.0, free.y - RetroDevice::MARGIN.y)};
}

}

Size RetroDevice::canvas(Size free, bool phone) {
    if (!phone)
        return WINDOW_SIZE;
    const Size room = room_in(free);
    // A free area of 1304 by 624 leaves 1280 by 600. 600 / 1.4 is about 429, raised to 620; the
    // width keeps the room's shape and becomes 1322.
    const double height = std::clamp(room.y / PHONE_SCALE, PHONE_HEIGHT, WINDOW_SIZE.y);
    const double width = std::min(WINDOW_SIZE.x, room.x * height / room.y);
    return {std::floor(std::max(width, MIN_PHONE.x)), std::floor(std::max(height, MIN_PHONE.y))};
}

RetroDevice::Layout RetroDevice::layout(Size free, bool open, bool phone) {
    if (!open)
        return {{}, free, 1};
    const Size room = room_in(free), casing = canvas(free, phone);
    double scale = std::min(room.x / casing.x, room.y / casing.y);
    // On desktops the device may shrink but not grow; on phones it may do both.
    if (!phone)
        scale = std::min(1.0, scale);
    return {(free - casing * scale) / 2, casing, scale};
}

Style RetroDevice::skin() {
    return std::make_shared<PictureStyle>(Picture::load("Data/Art/Retro/ui/vovezev.png"),
                                          Nine{.margins = {14, 14, 16, 12}, .tiled_across = true, .tiled_down = true},
                                          Sides(), Look{.hard = true});
}
