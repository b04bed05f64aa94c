#include "Systems/UI/achievement_frame.h"

#include "Systems/UI/illustrated_frame.h"
#include "Systems/UI/ui_theme.h"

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
    // The frame's corners are cut: the plate ends beneath its edge.
    constexpr double EDGE = 8;
    _plate->draw(canvas, area.grown(-EDGE));
    const int tier = std::clamp(_tier, 1, 4);
    const Picture frame = Picture::load("Data/Art/Achievements/frame37-tier" + std::to_string(tier) + ".png");
    illustrated_frame::draw(canvas, area, frame, 0.16 * frame.size().x, 44, false,
                            _earned ? Colour() : Colour{0.53f, 0.56f, 0.55f});
}
