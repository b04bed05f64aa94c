#include "Systems/UI/card_styles.h"

#include "Systems/UI/illustrated_frame.h"
#include "Systems/UI/ui_theme.h"

void parchment_style::draw(Canvas& canvas, const Rect& area) {
    illustrated_frame::draw(canvas, area, Picture::load("Data/Art/UI/Landscape/L3/mail_paper.png"), 96, 27);
}

notification_paper::notification_paper(Picture plate, const Sides& margins)
    : StyleBox(margins), _plate(plate ? std::move(plate) : Picture::load("Data/Art/UI/Landscape/L3/notification_plate.png")) {}

void notification_paper::use_kit(std::shared_ptr<kit_picture> piece) {
    _kit = std::move(piece);
    if (_kit)
        _kit->set_tiled(true, false);
    redraw();
}

void notification_paper::draw(Canvas& canvas, const Rect& area) {
    if (_kit) {
        const Canvas::Scope scope(canvas);
        canvas.tint(rgb(0, 0.45f));
        _kit->draw(canvas, area.moved({4, 4}));
    }
    if (_kit)
        return _kit->draw(canvas, area);
    for (const double reach : {12.0, 9.0, 6.0, 3.0})
        illustrated_frame::draw(canvas, area.grown(reach).moved({0, 5}), _plate, 64, 24 + reach, true, rgb(0, 0.07f));
    illustrated_frame::draw(canvas, area, _plate, 64, 24);
}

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

achievement_frame::achievement_frame(int tier, bool earned)
    : StyleBox(28), _tier(tier), _earned(earned), _plate(FieldTheme::plaque(12)) {}

void achievement_frame::set(int tier, bool earned) {
    if (tier == _tier && earned == _earned)
        return;
    _tier = tier;
    _earned = earned;
    redraw();
}

void achievement_frame::draw(Canvas& canvas, const Rect& area) {
    _plate->draw(canvas, area);
    const int tier = std::clamp(_tier, 1, 4);
    const Picture frame = Picture::load("Data/Art/Achievements/frame37-tier" + std::to_string(tier) + ".png");
    illustrated_frame::draw(canvas, area, frame, 0.16 * frame.size().x, 44, false,
                            _earned ? Colour() : Colour{0.53f, 0.56f, 0.55f});
}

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
    if (_background)
        _background->draw(canvas, _texture ? area.grown(-EDGE) : area);
    if (_texture)
        illustrated_frame::draw(canvas, area, _texture, 105, _corner, false);
}
