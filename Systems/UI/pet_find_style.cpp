#include "Systems/UI/pet_find_style.h"

pet_find_style::pet_find_style(const Colour& fill) : steel_style({.fill = fill, .button = true}) {}

void pet_find_style::draw(Canvas& canvas, const Rect& area) {
    Box border{.fill = rgb(0, 0),
               .border = rgb(0xbb78ed),
               .border_width = 2,
               .radius = 7,
               .shadow = {0.61f, 0.25f, 0.86f, 0.5f},
               .shadow_size = 5};
    const Rect inside = area.grown(-2);
    canvas.box(inside, border);
    steel_style::draw(canvas, area);
    border.shadow_size = 0;
    canvas.box(inside, border);
}
