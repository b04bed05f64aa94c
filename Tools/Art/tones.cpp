/*
 * Mixes colours from a list, and cuts shares into steps by an ordered pattern of dots.
 */
#include "Tools/Art/tones.h"

#include <algorithm>
#include <cmath>

Colour between(const Value& tones, double share) {
    if (tones.is_text())
        return Colour::from_hex(tones.text());
    // Of three tones, 0.75 gives place 1.5: halfway between the second and third.
    const double place = std::clamp(share, 0.0, 1.0) * static_cast<double>(tones.size() - 1);
    const auto low = std::min(static_cast<size_t>(place), tones.size() - 1), high = std::min(low + 1, tones.size() - 1);
    return Colour::from_hex(tones[low].text())
        .mixed(Colour::from_hex(tones[high].text()), static_cast<float>(place - static_cast<double>(low)));
}

double dotted(double share, int x, int y, double steps) {
    constexpr int DOTS[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    // Share 0.5 in 5 steps gives 0.4 for half of the dots and 0.6 for the others. x and y must not
    // be negative.
    return std::clamp(std::floor(share * steps + (DOTS[y % 4][x % 4] + 0.5) / 16) / steps, 0.0, 1.0);
}
