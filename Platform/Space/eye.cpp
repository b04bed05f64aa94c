/*
 * Derives from a camera and a picture size the vectors and slopes by which things are picked for a
 * frame. The constructor fills them once; `pixels` and `faced` only read them, so another camera
 * or size needs a new `Eye`.
 */
#include "Platform/Space/eye.h"

using namespace space_parts;

Eye::Eye(const Camera& camera, Size picture) {
    const Transform3 own = camera.to_world();
    place = Triple(own.origin);
    right = Triple(own.x.direction());
    up = Triple(own.y.direction());
    forward = Triple(-own.z.direction());
    near = static_cast<float>(camera.near);
    far = static_cast<float>(camera.far);
    width = static_cast<int>(picture.x);
    height = static_cast<int>(picture.y);
    down = static_cast<float>(std::tan(camera.angle / 2));
    across = down * static_cast<float>(picture.x / picture.y);
    const auto side = [&](Triple way, float reach) {
        const Triple out = way - forward * reach;
        return out * (1 / out.length());
    };
    // Each normal is square to its edge of the picture: with `across` 1, `right - forward` gives 0
    // for a point 3 to the right at depth 3, and more than 0 beyond it.
    sides = {side(right, across), side(right * -1, across), side(up, down), side(up * -1, down)};
    // Looking straight down, whatever is above in the picture serves.
    const Point level =
        Point3{forward.x, 0, forward.z}.square() > 1e-6 ? Point{forward.x, forward.z} : Point{up.x, up.z};
    const Point toward = -level.direction();
    level_toward = Triple(raised(toward));
    level_right = Triple(raised({toward.y, -toward.x}));
}

float Eye::pixels(const Block& block) const {
    constexpr float NEAREST = 0.5f;
    float left = 1, right_end = -1, bottom = 1, top = -1;
    for (unsigned corner = 0; corner < 8; corner++) {
        const Triple way = block.middle - place +
                           Triple{corner & 1 ? block.half.x : -block.half.x, corner & 2 ? block.half.y : -block.half.y,
                                  corner & 4 ? block.half.z : -block.half.z};
        // Corners beside or behind the camera count as half a metre ahead, else the division would
        // blow up or mirror them.
        const float depth = std::max(way.dot(forward), NEAREST);
        const float x = std::clamp(way.dot(right) / (depth * across), -1.0f, 1.0f);
        const float y = std::clamp(way.dot(up) / (depth * down), -1.0f, 1.0f);
        left = std::min(left, x);
        right_end = std::max(right_end, x);
        bottom = std::min(bottom, y);
        top = std::max(top, y);
    }
    // Both spans reach 2 at most, so a block that fills the picture gives 2 * 2 / 4, all its
    // pixels; one wholly beyond an edge gives 0.
    return std::max(right_end - left, 0.0f) * std::max(top - bottom, 0.0f) / 4 * static_cast<float>(width * height);
}

Frame Eye::faced(const Frame& frame, Facing facing) const {
    const float across = frame.x.length(), high = frame.y.length(), deep = frame.z.length();
    if (facing == Facing::upright)
        return {level_right * across, {0, high, 0}, level_toward * deep, frame.origin};
    return {right * across, up * high, forward * -deep, frame.origin};
}
