#include "Systems/Menu/admission_material.h"

#include "Systems/UI/kit_style.h"

void admission_material::set_tint(const Colour& tint) {
    if (tint == _tint)
        return;
    _tint = tint;
    redraw();
}

void admission_material::set_selected(bool selected) {
    if (selected == _selected)
        return;
    _selected = selected;
    redraw();
}

void admission_material::draw(Canvas& canvas, const Rect& area) {
    if (area.empty() || !kit_style::has(_frame))
        return;
    static const Picture grain = Picture::load("Data/Art/UI/Admission/metal.png");
    const double pixel = kit_style::pixel(canvas);
    // Its corners lie under the frame's, which are cut.
    const Rect ground = area.grown(-2 * pixel);
    if (!ground.empty())
        canvas.tiles(grain, ground, pixel, {.tint = _tint, .hard = true});
    kit_style::draw(canvas, area, _frame, _tint);
    if (_selected)
        canvas.box(area.grown(-2), {.fill = rgb(0, 0), .border = rgb(0xb18c5c), .border_width = 1, .radius = 5});
}
