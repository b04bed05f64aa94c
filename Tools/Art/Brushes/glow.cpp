// Light that fades from the middle of a square to its edge. `side` in pixels; `steps` in which it fades (24); `colour`
// (white) and its `share` in the middle (1).
#include <cmath>

#include "Platform/Core/plane.h"
#include "Tools/Art/brush.h"

namespace {

Image paint_glow(const Value& row, Materials&) {
    const int side = static_cast<int>(row["side"].whole());
    const double steps = row["steps"].real(24);
    const Colour light = row.has("colour") ? Colour::from_hex(row["colour"].text()) : Colour();
    Image glow(side, side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            const double away = Point{x + 0.5 - side / 2.0, y + 0.5 - side / 2.0}.length() / (side / 2.0);
            const double strength = away < 1 ? std::pow(1 - away, 1.6) : 0;
            const double covers = std::ceil(strength * steps) / steps * row["share"].real(1);
            glow.set(x, y, pixel(light.with_alpha(static_cast<float>(covers))));
        }
    return glow;
}

const Brush glow("glow", paint_glow);

}
