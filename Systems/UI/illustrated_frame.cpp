/*
 * Draws a picture as a nine-part frame, with its corners scaled from picture pixels to units.
 */
#include "Systems/UI/illustrated_frame.h"

void illustrated_frame::draw(Canvas& canvas, const Rect& area, const Picture& picture, double source_corner,
                             double corner, bool center, const Colour& tint, float saturation) {
    // With corner 20 in an area of 100 by 30 the edge is 15, so opposite corners meet and don't
    // overlap.
    const double edge = std::min(corner, std::min(area.width, area.height) / 2);
    if (edge <= 0 || source_corner <= 0)
        return;
    canvas.nine(picture, area, {.margins = source_corner, .scale = edge / source_corner, .centre = center},
                {.tint = chrome_palette::color(tint, saturation), .saturation = saturation});
}
