// loading_pieces.h
// The pixel pictures that loading cards are framed with. Each may be missing: then a plain one takes its place.
#pragma once
#include <string_view>

#include "Platform/Canvas/canvas.h"

namespace loading_pieces {

// Of the bar, in pixels of the art.
constexpr Size CELL{8, 10};

// Empty for a missing one.
const Picture& piece(std::string_view name);
// The frame of a piece, that isn't stretched.
Sides margins(std::string_view name);
// Its edges and middle repeat. False for a missing one.
bool draw_frame(Canvas& canvas, std::string_view name, const Rect& area);

// Dots of ink that grow denser toward one side, 16 pixels deep.
enum class Side { left, right, top, bottom };
void draw_shade(Canvas& canvas, Side side, const Rect& area);

}
