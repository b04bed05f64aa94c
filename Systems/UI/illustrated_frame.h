// illustrated_frame.h
// Drawn frames: corners keep their size on the screen, edges and centre are stretched.
#pragma once
#include "Platform/Canvas/canvas.h"
#include "Systems/UI/chrome_palette.h"

namespace illustrated_frame {

// `source_corner` is in pixels of the picture, `corner` in units, and at most half the area's shorter side.
void draw(Canvas& canvas, const Rect& area, const Picture& picture, double source_corner, double corner,
          bool center = true, const Colour& tint = {}, float saturation = chrome_palette::SATURATION);

}
