#include "Systems/Online/offline_signal.h"

#include <numbers>

namespace {

constexpr Colour RED = rgb(0xf35a4c), OUTLINE = rgb(0x1b1312);
constexpr double FROM = 1.18 * std::numbers::pi, TO = 1.82 * std::numbers::pi;

}

void offline_signal::draw(Canvas& canvas) {
    const Point middle{size().x / 2, 0.68 * size().y};
    const auto waves = [&](const Colour& colour, double width, double dot) {
        canvas.disc(middle, dot, colour);
        for (const double radius : {7, 12})
            canvas.arc(middle, radius, FROM, TO, colour, width);
    };
    waves(OUTLINE, 4, 3);
    waves(RED, 2, 2);
}
