// spots.h
// Reckoning with places and directions of solids.
#pragma once
#include <algorithm>
#include <cmath>

#include "Tools/Art/model.h"

inline float length(Spot3 a) {
    return std::sqrt(a.dot(a));
}
inline Spot3 unit(Spot3 a) {
    return a * (1 / std::max(length(a), 1e-9f));
}
constexpr Spot3 cross(Spot3 a, Spot3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
constexpr Spot3 between(Spot3 a, Spot3 b, float share) {
    return a + (b - a) * share;
}
constexpr float soft_step(float low, float high, float at) {
    const float share = std::clamp((at - low) / (high - low), 0.0f, 1.0f);
    return share * share * (3 - 2 * share);
}

// Soft chance from 0 to 1, the same at every making; a patch is one unit large.
float cloud(Spot3 at, unsigned seed = 0);
// Sharp ridges at 1, wide valleys: folds, wrinkles, cracks.
inline float ridges(Spot3 at, unsigned seed = 0) {
    return 1 - std::abs(2 * cloud(at, seed) - 1);
}
