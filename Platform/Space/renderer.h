// renderer.h
// Brings the picked scene of one frame to the graphics card.
#pragma once
#include "Platform/Picture/target.h"
#include "Platform/Space/scene.h"

namespace space_parts {

struct Rendered {
    int calls = 0;
    int triangles = 0;
};

// Some of a scene's calls.
struct Calls {
    size_t first = 0;
    size_t count = SIZE_MAX;
};

// False without a graphics context.
bool render(const Scene& scene, Target& target, Rendered& rendered, Calls calls = {});

// Whether such a surface, without a shader of its own, was drawn before. The first time takes some hundredths of a
// second.
bool is_ready(const Kind& kind);

}
