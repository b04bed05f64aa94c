/*
 * Repaints a weapon's picture in place, pixel by pixel. One pass swaps the pixels that a mask
 * marks for shaded cloth, the other moves pixels of one hue to another colour. Both keep the
 * weapon's own alpha, so its outline stays as it was.
 */
#include "Systems/Retro/Hands/retro_sleeves.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/number.h"

namespace {

// How often the cloth lies along a sleeve.
constexpr int REPEATS = 4;

Colour faded(const Colour& colour, double by) {
    const auto factor = static_cast<float>(by);
    return {std::min(colour.r * factor, 1.0f), std::min(colour.g * factor, 1.0f), std::min(colour.b * factor, 1.0f)};
}

// Length 1, as a way through the colours.
Colour hue(const Colour& colour) {
    // Keeps the length above 0 for pure black.
    constexpr float HAIR = 0.001f;
    const float r = colour.r + HAIR, g = colour.g + HAIR, b = colour.b + HAIR, length = std::hypot(r, g, b);
    return {r / length, g / length, b / length};
}

}

void retro_sleeves::dress(Image& weapon, const Image& arms, const Image& cloth) {
    if (cloth.empty())
        return;
    // Wraps a mark of 0 to 255 into 0 to size - 1: on a cloth 64 wide, 100 gives 100 % 64 = 36,
    // and 255 gives 256 % 64 = 0.
    const auto along = [](uint8_t mark, int size) { return mark * REPEATS * size / 255 % size; };
    for (int y = 0; y < weapon.height(); y++)
        for (int x = 0; x < weapon.width(); x++) {
            const Pixel arm = arms.at(x, y);
            if (arm.a < 128)
                continue;
            const Colour thread = colour(cloth.at(along(arm.g, cloth.width()), along(arm.b, cloth.height())));
            // Red 0 leaves 12 % of the cloth's light, red 255 gives 187 %, capped at 1 in each
            // channel.
            Pixel sleeve = pixel(faded(thread, 0.12 + 1.75 * arm.r / 255));
            sleeve.a = weapon.at(x, y).a;
            weapon.set(x, y, sleeve);
        }
}

void retro_sleeves::set_accent(Image& weapon, const Colour& drawn, const Colour& wanted) {
    constexpr float DARK = 0.25f;
    const Colour looked_for = hue(drawn);
    for (int y = 0; y < weapon.height(); y++)
        for (int x = 0; x < weapon.width(); x++) {
            const Colour seen = colour(weapon.at(x, y)), own = hue(seen);
            const float grey = (seen.r + seen.g + seen.b) / 3;
            const double alike = own.r * looked_for.r + own.g * looked_for.g + own.b * looked_for.b;
            // Both hues have length 1, so the product is 1 for equal ones. The soft edge between
            // 0.985 and 0.997 avoids a hard border; dark pixels are left alone because their hue
            // says little.
            const double share = grey < DARK ? 0 : smoothstep(0.985, 0.997, alike);
            if (share <= 0)
                continue;
            Pixel made = pixel(seen.mixed(faded(wanted, 0.6 + 0.7 * grey), static_cast<float>(share)));
            made.a = weapon.at(x, y).a;
            weapon.set(x, y, made);
        }
}
