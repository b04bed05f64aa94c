// kit_style.h
// The interface kit: pixel pictures of panels, buttons, slots and meters in `Data/Art/Retro/ui/kit`, `<piece>.png`.
//
// The kit counts as present when it holds "panel_window"; a missing piece is an ordinary case, and callers then draw
// their own look. A pixel of the kit always covers whole pixels of the window, so that none is wider than the next.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "Systems/UI/kit_picture.h"

namespace kit_style {

// Units for one pixel of the kit.
constexpr int SCALE = 2;
// The rim of a meter's track that its fill keeps clear, in pixels of the kit.
constexpr Size TRACK_RIM{2, 2};

// The same where a unit has so many pixels, or on this canvas: a whole number of them.
double pixel(double pixels_in_unit, int scale = SCALE);
double pixel(const Canvas& canvas, int scale = SCALE);

bool available();
bool has(std::string_view piece);
// In pixels of the kit, and turned with the picture.
Sides margins(std::string_view piece, bool rotated = false);

// The picture enlarged by whole pixels, or turned a quarter to the left; none when the kit lacks it.
Picture texture(std::string_view piece, int scale = SCALE, bool rotated = false);
// A new box each time, for the caller to change; none when the kit lacks the piece. `content` is the room that content
// keeps on every side; below 0 it is the piece's own.
std::shared_ptr<kit_picture> style(std::string_view piece, int scale = SCALE, bool rotated = false,
                                   double content = -1);

// These tell whether they could: the piece may be missing, a meter too low.
bool draw(Canvas& canvas, const Rect& area, std::string_view piece, const Colour& tint = {});
bool draw_fill(Canvas& canvas, const Rect& area, std::string_view piece);
// The fill for a meter of that colour.
std::string_view fill_piece(const Colour& colour);

}
