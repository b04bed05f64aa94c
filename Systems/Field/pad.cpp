/*
 * Follows one finger at a time and turns it into signals and a stick direction. A finger comes in
 * through press, or through grab when it went down elsewhere; both lead to _take, and later
 * movement runs through drag to _push, which works out knob and vector for a stick. The end of
 * that finger, or hiding the pad, leads to reset, and only then can another finger take hold.
 * Drawing reads the state that these leave behind.
 */
#include "Systems/Field/pad.h"

#include <algorithm>

#include "Platform/Core/number.h"
#include "Platform/Interface/surface.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Of the smaller side.
constexpr double REST_RADIUS = 0.47;
constexpr Colour SHADE = rgb(0x000000, 0.35f);
constexpr Colour METAL = rgb(0x3a3831, 0.66f), METAL_PRESSED = rgb(0x6a5d43, 0.78f);
constexpr Colour CAPTION_PRESSED = rgb(0xf3dfaa);

}

pad::pad(Kind kind) : _kind(kind) {
    // The stick is fed by whoever saw the finger land.
    set_pointer(kind == Kind::stick ? Pointer::ignores : Pointer::passes);
}

void pad::set_caption(std::string caption) {
    _caption = std::move(caption);
    redraw();
}

void pad::set_icon(Picture icon) {
    if (icon == _icon)
        return;
    _icon = std::move(icon);
    redraw();
}

void pad::_take(int finger, Point place) {
    _finger = finger;
    held = true;
    _push(place);
    redraw();
}

void pad::_push(Point place) {
    if (_kind != Kind::stick)
        return;
    // The knob is measured from where the finger landed, which lies _origin away from the pad's
    // middle.
    _knob = place - size() / 2 - _origin;
    const double length = _knob.length();
    if (length > FLOAT_TRAVEL)
        _knob = _knob * (FLOAT_TRAVEL / length);
    // Uses the length from before the knob was cut back. Taking off the dead part lets vector grow
    // from 0 without a jump: 8 gives 0, 59 gives (59 - 8) / 102 = 0.5, and 110 or more gives 1.
    const double share = std::clamp((length - FLOAT_DEAD) / (FLOAT_TRAVEL - FLOAT_DEAD), 0.0, 1.0);
    vector = length > FLOAT_DEAD ? _knob.direction() * share : Point{};
    redraw();
}

void pad::grab(int finger, Point place) {
    // A short tap may be over before the frame is.
    const bool is_down = WindowSurface::current()->holder(finger);
    if (_finger != NOBODY || !is_down || !visible_in_tree())
        return;
    const Point at = to_window().undone()(place);
    // The landing place becomes the stick's middle, so the _push inside _take starts with a knob
    // of zero length.
    _origin = at - size() / 2;
    _take(finger, at);
    WindowSurface::current()->hand_over(finger, this);
    pressed_at.emit(place);
}

void pad::reset() {
    _finger = NOBODY;
    held = false;
    vector = _knob = _origin = {};
    redraw();
}

// A stick refuses here because it starts only through grab. A second finger is refused too, so the
// first keeps its hold.
bool pad::press(const Touch& touch) {
    if (_kind == Kind::stick || _finger != NOBODY)
        return false;
    _take(touch.finger, touch.place);
    pressed_at.emit(to_window()(touch.place));
    return true;
}

void pad::drag(const Touch& touch) {
    if (touch.finger != _finger)
        return;
    if (_kind == Kind::fire)
        look_delta.emit(touch.way);
    _push(touch.place);
}

void pad::_end(const Touch& touch, bool cancelled) {
    // A finger that reset has already dropped no longer matches, so it gives no released_at, while
    // finger_left still goes out.
    if (touch.finger == _finger) {
        released_at.emit(to_window()(touch.place), cancelled);
        reset();
    }
    finger_left.emit(touch.finger);
}

void pad::visibility_changed() {
    Control::visibility_changed();
    if (!visible_in_tree())
        reset();
}

void pad::draw(Canvas& canvas) {
    if (_kind == Kind::stick)
        _draw_stick(canvas);
    else
        _draw_button(canvas);
}

void pad::_draw_stick(Canvas& canvas) const {
    const Point center = size() / 2 + _origin;
    // While held, the disc is as wide as the knob's travel, so at full push the knob's middle sits
    // on the rim.
    const double radius = held ? FLOAT_TRAVEL : REST_RADIUS * std::min(size().x, size().y);
    const float fade = held ? 0.55f : 0.32f;
    canvas.disc(center, radius, rgb(0x101210, fade));
    canvas.ring(center, radius, FieldTheme::GOLD.with_alpha(fade), 2);
    for (int i = 0; held && i < 8; i++) {
        const Point way = Point{1, 0}.turned(i * PI / 4);
        canvas.line(center + way * (radius * 0.86), center + way * (radius * 0.93), FieldTheme::GOLD.with_alpha(fade),
                    2);
    }
    const float knob = held ? 0.95f : 0.5f;
    canvas.disc(center + _knob, radius * 0.36, FieldTheme::ACCENT.with_alpha(knob));
    canvas.ring(center + _knob, radius * 0.36, FieldTheme::GOLD.with_alpha(knob), 2);
}

void pad::_draw_button(Canvas& canvas) const {
    const Point center = size() / 2;
    const double radius = REST_RADIUS * std::min(size().x, size().y) * (held ? 0.96 : 1);
    canvas.disc(center + Point{0, 3}, radius + 3, SHADE);
    canvas.disc(center, radius, held ? METAL_PRESSED : METAL);
    canvas.ring(center, radius, FieldTheme::GOLD.with_alpha(held ? 0.95f : 0.6f), held ? 4 : 2.5);
    canvas.ring(center, radius - 5, FieldTheme::GOLD.with_alpha(0.2f), 1);
    if (_icon) {
        // Pictures grow by whole steps only, and never below their own size: at radius 47 a
        // picture 16 wide gets floor(54.05 / 16) = 3 and is drawn 48 wide.
        const Size icon = _icon.size() * std::max(1.0, std::floor(radius * 1.15 / _icon.size().x));
        const Point corner = center - icon / 2;
        const Colour tint = held ? Colour{1.25f, 1.1f, 0.85f} : Colour();
        canvas.picture(_icon, {Point{std::round(corner.x), std::round(corner.y)}, icon}, {.tint = tint, .hard = true});
        return;
    }
    const int points = std::max(14, static_cast<int>(std::round(radius * 0.4)));
    const Font& font = FieldTheme::tier_font(points);
    const double width = FieldTheme::text_width(font, _caption, points);
    FieldTheme::draw_text(canvas, font, center + Point{-width / 2, points * 0.35}, _caption, Align::left, 0, points,
                          held ? CAPTION_PRESSED : FieldTheme::GOLD);
}
