// painter.h
// Brings a collected drawing to the graphics card.
#pragma once
#include "Platform/Canvas/drawing.h"
#include "Platform/Picture/target.h"

namespace canvas_parts {

struct Ground {
    // Null for the window itself, whose first row is the lower one.
    Target* target = nullptr;
    int width = 0;
    int height = 0;
};

struct Painted {
    int calls = 0;
    // A shader read the time.
    bool moves = false;
};

// Draws into the framebuffer that is bound.
Painted paint(const Collected& drawing, const Ground& surface);

}
