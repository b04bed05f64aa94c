// kind.h
// What must be alike for triangles to be drawn in one call.
#pragma once
#include "Platform/Space/finish.h"
#include "Platform/Space/shading.h"

namespace space_parts {

// In place of a texture of the skins: the canvas's pages, on which sprites lie.
constexpr int ON_PAGES = -1;

struct Kind {
    // Not without a finish.
    bool drawn = true;
    // Without lamps: these come with the place.
    Shading shading = {};
    int texture = 0;
    Cover cover = Cover::whole;
    bool both_sides = true;
    bool over_all = false;
    bool fine = false;
    bool lines = false;
    // Among what others shine through.
    int priority = 0;
    // Of the finish with a shader of its own; null for all others.
    const void* own = nullptr;

    bool operator==(const Kind&) const = default;
    bool veils() const { return cover == Cover::blended || cover == Cover::added || over_all; }
};

}
