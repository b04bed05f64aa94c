#include "Platform/Scene/curve.h"

#include <cmath>
#include <numbers>

namespace {

enum Shape { sine, quad, cubic, back };

double rising(int shape, double share) {
    constexpr double SWING = 1.70158;
    switch (shape) {
        case sine:
            return 1 - std::cos(share * std::numbers::pi / 2);
        case quad:
            return share * share;
        case cubic:
            return share * share * share;
        default:
            return share * share * ((SWING + 1) * share - SWING);
    }
}

}

double curved(Curve curve, double share) {
    if (share <= 0)
        return 0;
    if (share >= 1)
        return 1;
    if (curve == Curve::linear)
        return share;
    // Three ways of each shape follow one another.
    const int number = static_cast<int>(curve) - 1;
    const int shape = number / 3;
    switch (number % 3) {
        case 0:
            return rising(shape, share);
        case 1:
            return 1 - rising(shape, 1 - share);
        default:
            return share < 0.5 ? rising(shape, 2 * share) / 2 : 1 - rising(shape, 2 - 2 * share) / 2;
    }
}
