#include "Systems/UI/reward_material.h"

#include "Systems/UI/illustrated_frame.h"

void reward_material::set_look(const reward_look& look) {
    if (look == _look)
        return;
    _look = look;
    redraw();
}

void reward_material::draw(Canvas& canvas, const Rect& area) {
    Box ground{.fill = rgb(0, 0), .radius = 5};
    ground.shadow = _look.available ? chrome_palette::color({0.8f, 0.44f, 0.13f, 0.35f}) : rgb(0, 0.6f);
    ground.shadow_size = 6;
    canvas.box(area, ground);
    const float worn = _look.claimed ? 0.15f : 0;
    if (_look.premium)
        return illustrated_frame::draw(canvas, area, Picture::load("Data/Art/UI/Atmosphere/premium_card.png"), 140, 18,
                                       true, Colour{0.78f, 0.76f, 0.72f}.darkened(worn));
    illustrated_frame::draw(canvas, area, Picture::load("Data/Art/UI/Atmosphere/panel.png"), 64, 9, true,
                            Colour{0.75f, 0.8f, 0.85f}.darkened(worn));
    canvas.box(area.grown(-3), {.fill = rgb(0, 0),
                                .border = chrome_palette::color(_look.rarity.with_alpha(0.6f)),
                                .border_width = 1,
                                .radius = 4});
}
