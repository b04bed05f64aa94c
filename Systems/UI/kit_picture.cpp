/*
 * Draws a piece of the kit as a box whose scale is worked out anew for each canvas. The picture is
 * fetched at scale 1, because the enlargement happens while drawing.
 */
#include "Systems/UI/kit_picture.h"

#include "Systems/UI/kit_style.h"

// `margins` is what StyleBox gets; where the picture is cut into nine comes from
// kit_style::margins.
kit_picture::kit_picture(std::string_view piece, int scale, bool rotated, const Sides& margins)
    : StyleBox(margins),
      _picture(kit_style::texture(piece, 1, rotated)),
      _scale(scale),
      _nine{.margins = kit_style::margins(piece, rotated), .tiled_across = true, .tiled_down = true} {
    _look.hard = true;
}

void kit_picture::set_tint(const Colour& tint) {
    if (tint == _look.tint)
        return;
    _look.tint = tint;
    redraw();
}

void kit_picture::set_tiled(bool across, bool down) {
    if (across == _nine.tiled_across && down == _nine.tiled_down)
        return;
    _nine.tiled_across = across;
    _nine.tiled_down = down;
    redraw();
}

void kit_picture::draw(Canvas& canvas, const Rect& area) {
    Nine nine = _nine;
    // Set on a copy, so _nine keeps no scale from an earlier canvas.
    nine.scale = kit_style::pixel(canvas, _scale);
    canvas.nine(_picture, area, nine, _look);
}
