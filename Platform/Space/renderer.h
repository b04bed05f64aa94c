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

// Whether such a surface was drawn before, with that shader of its own or without one. The first time takes some
// hundredths of a second.
bool is_ready(const Kind& kind, const std::string& shader = {});
// Called when a world is ready: shaders that none of the last few worlds needed go, as the driver holds megabytes for
// each. Of the present thread's graphics context.
void forget_shaders(int worlds);

}
