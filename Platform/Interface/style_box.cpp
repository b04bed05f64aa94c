/*
 * Draws boxes from the values they hold. A new growth or look asks for a redraw but no layout, as
 * the margins stay fixed from construction.
 */
#include "Platform/Interface/style_box.h"

void FlatStyle::set_growth(const Sides& growth) {
    if (growth == _growth)
        return;
    _growth = growth;
    redraw();
}

void FlatStyle::draw(Canvas& canvas, const Rect& area) {
    // A growth of 4 on every side turns 100 by 30 at 10, 10 into 108 by 38 at 6, 6.
    canvas.box({area.x - _growth.left, area.y - _growth.top, area.width + _growth.left + _growth.right,
                area.height + _growth.top + _growth.bottom},
               _box);
}

void PictureStyle::set_look(const Look& look) {
    _look = look;
    redraw();
}

void PictureStyle::draw(Canvas& canvas, const Rect& area) {
    canvas.nine(_picture, area, _nine, _look);
}

void LineStyle::draw(Canvas& canvas, const Rect& area) {
    const Point middle = area.center();
    if (_down)
        canvas.rect({middle.x - _width / 2, area.y, _width, area.height}, _colour);
    else
        canvas.rect({area.x, middle.y - _width / 2, area.width, _width}, _colour);
}
