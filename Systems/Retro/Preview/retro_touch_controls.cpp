/*
 * Turns fingers into what the player does and draws the controls beneath them. A finger gets its
 * role when it goes down and keeps it until it is lifted or cancelled, so a drag may leave its
 * disc without changing its meaning. Walking and firing are held in the player's touch state until
 * that finger goes, while using and the quick slots go out once, as signals.
 */
#include "Systems/Retro/Preview/retro_touch_controls.h"

#include "Platform/Canvas/canvas.h"
#include "Systems/Retro/Preview/retro_hud.h"
#include "Systems/Retro/Preview/retro_player.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double STICK = 110;
constexpr Colour WHITE;

void write(Canvas& canvas, Point center, std::string_view text, double size) {
    const Font& font = FieldTheme::BODY_FONT;
    canvas.text(font, size, center + Point{-font.width(text, size) / 2, 0.35 * size}, text, WHITE.with_alpha(0.9f));
}

}

void RetroTouchControls::assemble() {
    fill_parent();
    set_pointer(Pointer::takes);
    set_updating(true);
}

// The first match wins, so the buttons lie above the zones for walking and looking. It also acts
// at once, hence one call for each press.
RetroTouchControls::Role RetroTouchControls::_role_of(Point place) {
    const auto on = [&](const Disc& disc) { return place.distance(disc.at) <= disc.touched; };
    if (on(_fire())) {
        _player.touch.fire = true;
        return Role::fire;
    }
    if (show_use && on(_use())) {
        use_pressed.emit();
        return Role::button;
    }
    if (on(_reload())) {
        _player.reload();
        return Role::button;
    }
    for (const int slot : {0, 1})
        if (_hud.slot_rect(slot).holds(place)) {
            slot_pressed.emit(slot);
            return Role::button;
        }
    if (place.x >= 0.42 * size().x)
        return Role::look;
    _stick_from = _stick_to = place;
    return Role::move;
}

bool RetroTouchControls::press(const Touch& touch) {
    if (touch.is_mouse())
        return false;
    _roles[touch.finger] = _role_of(touch.place);
    return true;
}

void RetroTouchControls::drag(const Touch& touch) {
    const Role role = _roles[touch.finger];
    if (role == Role::move) {
        _stick_to = touch.place;
        const Point way = (_stick_to - _stick_from) / STICK;
        // The length ends at 1: a finger 55 from where it began gives 0.5, one 220 away gives 2
        // and is cut to 1 with its direction kept.
        _player.touch.way = way / std::max(1.0, way.length());
    } else if (role != Role::button) {
        // The finger on the fire button gets here as well, so one can aim while shooting.
        _player.look(touch.way, true);
    }
}

void RetroTouchControls::_lift(int finger) {
    const Role role = _roles[finger];
    _roles.erase(finger);
    if (role == Role::move)
        _player.touch.way = {};
    if (role == Role::fire)
        _player.touch.fire = false;
}

void RetroTouchControls::draw(Canvas& canvas) {
    const bool moves = std::ranges::any_of(_roles, [](const auto& one) { return one.second == Role::move; });
    if (moves) {
        const Point way = _stick_to - _stick_from;
        canvas.disc(_stick_from, STICK, WHITE.with_alpha(0.08f));
        canvas.ring(_stick_from, STICK, WHITE.with_alpha(0.3f), 3);
        // The knob stops at the rim: pulled 220 away, it is drawn at 110. The inner maximum keeps
        // a finger that hasn't moved from dividing by zero.
        canvas.disc(_stick_from + way * std::min(1.0, STICK / std::max(1.0, way.length())), 44, WHITE.with_alpha(0.3f));
    } else {
        const Point rests{230, size().y - 330};
        canvas.ring(rests, STICK, WHITE.with_alpha(0.12f), 3);
        canvas.disc(rests, 40, WHITE.with_alpha(0.08f));
    }
    const auto button = [&](const Disc& disc, const Colour& fill, const Colour& edge, std::string_view text,
                            double letters) {
        canvas.disc(disc.at, disc.drawn, fill);
        canvas.ring(disc.at, disc.drawn, edge, 3);
        write(canvas, disc.at, text, letters);
    };
    button(_fire(), {0.8f, 0.25f, 0.15f, _player.touch.fire ? 0.45f : 0.28f}, {1, 0.8f, 0.6f, 0.6f}, "ОГОНЬ", 30);
    button(_reload(), {0.3f, 0.3f, 0.3f, 0.35f}, WHITE.with_alpha(0.4f), "R", 34);
    if (show_use)
        button(_use(), {0.25f, 0.5f, 0.3f, 0.45f}, {0.8f, 1, 0.8f, 0.6f}, use_label, 24);
}
