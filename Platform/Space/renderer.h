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

// False without a graphics context.
bool render(const Scene& scene, Target& target, Rendered& rendered);

// Compiles the next of the programs that most places need, by drawing nothing with it. False when all are ready.
bool prepare_next(Target& target);

}
