// retro_reticles.h
// What scopes show in their middle, pixel by pixel.
#pragma once
#include <string_view>

#include "Platform/Canvas/canvas.h"

namespace retro_reticles {

// Around a whole pixel, in a scope of that radius.
void draw(Canvas& canvas, std::string_view name, Point center, double radius);

}
