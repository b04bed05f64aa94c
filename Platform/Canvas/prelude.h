// prelude.h
// What stands before every 2D shader. A file of `Data/Shaders` adds one function: the colour at a place of what is
// drawn, (0, 0) upper left and (1, 1) lower right.
//
//     uniform float strength;  // 0.5
//     vec4 paint(vec2 at) { return picture(at) * strength; }
//
// Tint, saturation, clip and blending follow by themselves.
#pragma once
#include <string>
#include <string_view>

namespace canvas_parts {

extern const std::string_view CORNERS;
// How the canvas draws without a material.
extern const std::string_view PLAIN;

// What a drawing asks of its program. A program that does less is faster, most of all where the processor draws.
struct Wants {
    // A picture with a texture of its own, not on the shared pages.
    bool own = false;
    // Smoothed pictures, or colours that stand multiplied by alpha.
    bool smooth = true;
    bool saturation = true;
};
std::string prelude(const Wants& wants);

}
