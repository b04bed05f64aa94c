// eye.h
// The camera of one frame, as the processor picks with it: what it sees, and how large that is.
#pragma once
#include <array>

#include "Platform/Space/camera.h"
#include "Platform/Space/finish.h"

namespace space_parts {

// Quicker than `Point3` where thousands are gone through.
struct Triple {
    float x = 0, y = 0, z = 0;

    Triple() = default;
    constexpr Triple(float a, float b, float c) : x(a), y(b), z(c) {}
    explicit Triple(Point3 p) : x(static_cast<float>(p.x)), y(static_cast<float>(p.y)), z(static_cast<float>(p.z)) {}
    constexpr Triple operator+(Triple o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Triple operator-(Triple o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Triple operator*(float f) const { return {x * f, y * f, z * f}; }
    constexpr float dot(Triple o) const { return x * o.x + y * o.y + z * o.z; }
    constexpr Triple cross(Triple o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
    float length() const { return std::sqrt(dot(*this)); }
};

// Where the axes and the origin of a thing lie.
struct Frame {
    Triple x, y, z, origin;

    explicit Frame(const Transform3& t) : x(t.x), y(t.y), z(t.z), origin(t.origin) {}
    Frame(Triple a, Triple b, Triple c, Triple start) : x(a), y(b), z(c), origin(start) {}
    Triple along(Triple way) const { return x * way.x + y * way.y + z * way.z; }
    Triple operator()(Triple place) const { return along(place) + origin; }
    // First `inner`, then this.
    Frame operator*(const Frame& inner) const {
        return {along(inner.x), along(inner.y), along(inner.z), (*this)(inner.origin)};
    }
    float scale() const { return std::sqrt(std::max({x.dot(x), y.dot(y), z.dot(z)})); }
};

// Middle, and half of the size.
struct Block {
    Triple middle = {}, half = {};

    Block() = default;
    Block(Triple center, Triple reach) : middle(center), half(reach) {}
    explicit Block(const Box3& box) : middle(box.center()), half(box.size() / 2) {}

    Block moved(const Frame& frame) const {
        const auto part = [&](float Triple::*axis) {
            return std::abs(frame.x.*axis) * half.x + std::abs(frame.y.*axis) * half.y +
                   std::abs(frame.z.*axis) * half.z;
        };
        return {frame(middle), {part(&Triple::x), part(&Triple::y), part(&Triple::z)}};
    }
    Block grown(float by) const { return {middle, half + Triple{by, by, by}}; }
    float distance(Triple place) const {
        const Triple way = place - middle;
        return Triple{std::max(std::abs(way.x) - half.x, 0.0f), std::max(std::abs(way.y) - half.y, 0.0f),
                      std::max(std::abs(way.z) - half.z, 0.0f)}
            .length();
    }
};

struct Eye {
    // Lines of a picture.
    static constexpr int FINE = 380;
    Triple place, right, up, forward;
    float near = 0.1f, far = 200;
    // Half of the picture's width and height, one metre away.
    float across = 1, down = 1;
    int width = 1, height = 1;

    Eye() = default;
    Eye(const Camera& camera, Size picture);

    float depth(Triple at) const { return (at - place).dot(forward); }
    // Half a pixel's width, one metre away.
    float half_pixel() const { return down / static_cast<float>(height); }
    // What is thinner isn't worth drawing, one metre away: half a pixel, or a whole one of a picture with very many.
    float least_seen() const { return down / static_cast<float>(std::min(height, FINE)); }
    bool sees(const Block& block) const {
        const Triple way = block.middle - place;
        const auto reach = [&](Triple normal) {
            return std::abs(normal.x) * block.half.x + std::abs(normal.y) * block.half.y +
                   std::abs(normal.z) * block.half.z;
        };
        const float depth = way.dot(forward), thick = reach(forward);
        if (depth + thick < near || depth - thick > far)
            return false;
        for (const Triple& side : sides)
            if (way.dot(side) > reach(side))
                return false;
        return true;
    }

    // About how many pixels it covers.
    float pixels(const Block& block) const;
    // How a thing stands that turns to the camera.
    Frame faced(const Frame& frame, Facing facing) const;

    // Ways out of the picture, through each of its edges.
    std::array<Triple, 4> sides = {};
    // To the right and toward the camera, for things that turn about the vertical.
    Triple level_right, level_toward;
};

}
