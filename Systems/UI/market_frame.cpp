/*
 * Draws a box and then a frame picture over it, each only when it is set.
 */
#include "Systems/UI/market_frame.h"

#include "Systems/UI/illustrated_frame.h"

void market_frame::set_background(Style background) {
    _background = std::move(background);
    redraw();
}

void market_frame::set_corner(double corner) {
    if (corner == _corner)
        return;
    _corner = corner;
    redraw();
}

void market_frame::draw(Canvas& canvas, const Rect& area) {
    // The frame has cut corners, and covers more than that.
    constexpr double EDGE = 6;
    // Under a frame the box is drawn 6 units smaller on each side, or it would stick out at the
    // corners.
    if (_background)
        _background->draw(canvas, _texture ? area.grown(-EDGE) : area);
    if (_texture)
        illustrated_frame::draw(canvas, area, _texture, 105, _corner, false);
}
