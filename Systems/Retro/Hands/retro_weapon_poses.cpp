/*
 * Gives the hand's pose for a moment of a blow or a throw, as a pure function of the share that
 * has passed. A blow blends between five keys, two of them at rest; a throw is four straight
 * pieces that meet end to end.
 */
#include "Systems/Retro/Hands/retro_weapon_poses.h"

#include <array>

#include "Platform/Core/number.h"

namespace {

// The time is a share of the whole blow, and times must rise from key to key.
struct Key {
    double time, x, y, angle, scale;
};
struct Swing {
    std::string_view style;
    // Between two at rest: wind up, strike, hold.
    std::array<Key, 3> keys;
};
constexpr Swing SWINGS[] = {
    {"blunt", {{{0.34, 0.08, -0.1, 0.42, 1.08}, {0.52, -0.1, 0.14, -0.5, 1.04}, {0.64, -0.11, 0.15, -0.52, 1.04}}}},
    {"stab", {{{0.18, 0.04, 0.05, 0.1, 0.97}, {0.38, -0.16, -0.1, -0.28, 1.12}, {0.55, -0.15, -0.09, -0.26, 1.12}}}},
    {"slash", {{{0.25, 0.14, -0.06, 0.32, 1.04}, {0.45, -0.3, -0.06, -0.3, 1.06}, {0.58, -0.31, -0.05, -0.32, 1.06}}}},
    {"chop", {{{0.28, 0.08, -0.14, 0.3, 1.08}, {0.46, -0.12, 0.2, -0.5, 1.06}, {0.6, -0.13, 0.22, -0.52, 1.06}}}},
    {"punch", {{{0.15, 0.02, 0.04, 0.05, 0.97}, {0.35, -0.1, -0.1, -0.12, 1.2}, {0.48, -0.1, -0.09, -0.12, 1.18}}}},
};

}

WeaponPose retro_weapon_poses::swing(std::string_view style, double share, double side) {
    if (share < 0)
        return {};
    // An unknown style strikes like the first row, "blunt".
    const Swing* swing = SWINGS;
    for (const Swing& one : SWINGS)
        if (one.style == style)
            swing = &one;
    const std::array<Key, 5> keys = {
        {{0, 0, 0, 0, 1}, swing->keys[0], swing->keys[1], swing->keys[2], {1, 0, 0, 0, 1}}};
    size_t next = 1;
    // Stops at the last pair of keys. For "blunt" a share of 0.43 lies midway between 0.34 and
    // 0.52, which gives x = -0.01 and an angle of -0.04.
    while (next + 1 < keys.size() && share > keys[next].time)
        next++;
    const Key &a = keys[next - 1], &b = keys[next];
    const double way = smoothstep(a.time, b.time, share);
    // Only a slash changes sides; its height and scale stay as they are.
    const double turned = style == "slash" ? side : 1;
    return {.offset = {mix(a.x, b.x, way) * turned, mix(a.y, b.y, way)},
            .angle = mix(a.angle, b.angle, way) * turned,
            .scale = mix(a.scale, b.scale, way)};
}

WeaponPose retro_weapon_poses::thrown(double share) {
    if (share < 0.1) {
        const double k = share / 0.1;
        return {.offset = Point{0.06, 0.1} * k, .angle = 0.25 * k};
    }
    if (share < THROW_RELEASE) {
        // The pieces meet at (0.06, 0.1), (-0.16, -0.32) and (-0.06, 0.78). Changing one end, or
        // THROW_RELEASE, means changing its neighbour too, or the hand jumps.
        const double k = (share - 0.1) / 0.1;
        return {.offset = {0.06 - 0.22 * k, 0.1 - 0.42 * k}, .angle = 0.25 - 0.7 * k};
    }
    if (share < 0.5) {
        const double k = (share - 0.2) / 0.3;
        return {.offset = {-0.16 + 0.1 * k, -0.32 + 1.1 * k}, .angle = -0.45 + 0.3 * k, .seen = false};
    }
    const double k = (share - 0.5) / 0.5;
    return {.offset = {-0.06 + 0.06 * k, 0.78 - 0.78 * k}, .angle = -0.15 + 0.15 * k};
}
