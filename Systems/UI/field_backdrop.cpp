#include "Systems/UI/field_backdrop.h"

#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/steel_style.h"

field_backdrop::field_backdrop(bool framed) : _framed(framed) {
    set_pointer(Pointer::ignores);
}

void field_backdrop::draw(Canvas& canvas) {
    constexpr double CELL = 256;
    const Picture metal = Picture::load("Data/Art/UI/Steel/field_background.png");
    canvas.rect(inside(), chrome_palette::color(rgb(0x080a08)));
    canvas.tiles(metal, inside(), CELL / metal.size().x,
                 {.tint = chrome_palette::color({0.32f, 0.33f, 0.3f}), .saturation = chrome_palette::SATURATION});
    if (_framed)
        steel_style({.fill = rgb(0, 0)}).draw(canvas, inside());
}
