#include "Systems/Field/weapon_plate.h"

#include <cmath>

#include "Systems/Field/hud_look.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int POINTS = 24, LEAST_POINTS = 15;
constexpr double LINE = 27;
constexpr Colour EMPTY = rgb(0xe0604c);

}

weapon_plate::weapon_plate() {
    set_name("WeaponLabel");
    set_pointer(Pointer::ignores);
}

void weapon_plate::show(const std::string& name, const std::string& state, double share) {
    if (name == _name && state == _state && share == _share)
        return;
    _name = name;
    _state = state;
    _share = share;
    redraw();
}

void weapon_plate::draw(Canvas& canvas) {
    // Letters stand out of any sky.
    canvas.box({0, 4, size().x, 2 * LINE + 8},
               {.fill = rgb(0, 0.3f), .radius = 8, .shadow = rgb(0, 0.3f), .shadow_size = 14});
    const auto write = [&](const std::string& text, int line, const Colour& colour) {
        int points = POINTS;
        while (points > LEAST_POINTS && hud_look::width(text, points) > size().x)
            points--;
        hud_look::write(canvas, {0, LINE * line}, text, points, colour);
    };
    write(_name, 1, FieldTheme::GOLD);
    write(_state, 2, _share == 0 ? EMPTY : FieldTheme::TEXT);
    if (_share < 0)
        return;
    const Rect track{0, 2 * LINE + 6, size().x * 0.7, 3};
    canvas.rect(track, rgb(0, 0.5f));
    canvas.rect({track.place(), {track.width * std::min(1.0, _share), track.height}},
                _share < 0.25 ? EMPTY : FieldTheme::GOLD);
}
