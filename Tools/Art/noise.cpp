/*
 * Hashes whole coordinates into repeatable fractions, and blends those at the four corners of a
 * cell into soft patches. Nothing is stored, so equal arguments give equal results.
 */
#include "Tools/Art/noise.h"

#include <cmath>

double speck(int x, int y, uint32_t seed) {
    uint32_t mixed =
        static_cast<uint32_t>(x) * 0x9E3779B1u ^ static_cast<uint32_t>(y) * 0x85EBCA77u ^ seed * 0xC2B2AE3Du;
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
    return (mixed ^ mixed >> 15) / 4294967296.0;
}

double Patches::at(double x, double y) const {
    const double column = x / width, row = y / height;
    const int left = static_cast<int>(std::floor(column)), top = static_cast<int>(std::floor(row));
    const auto soft = [](double share) { return share * share * (3 - 2 * share); };
    const double right = soft(column - left), bottom = soft(row - top);
    const auto corner = [&](int dx, int dy) {
        // The second remainder keeps places below zero in range: with 8 patches, -1 becomes (-1 +
        // 8) % 8 = 7.
        const auto wrapped = [](int place, int count) { return (place % count + count) % count; };
        return speck(wrapped(left + dx, across), wrapped(top + dy, down), seed);
    };
    return (corner(0, 0) * (1 - right) + corner(1, 0) * right) * (1 - bottom) +
           (corner(0, 1) * (1 - right) + corner(1, 1) * right) * bottom;
}
