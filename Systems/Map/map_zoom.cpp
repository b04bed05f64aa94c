#include "Systems/Map/map_zoom.h"

#include "Platform/Device/keys.h"
#include "Systems/UI/mobile_input.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Above and below the way of the thumb, and the room of the signs that the mouse can press.
constexpr double END = 27, SIGN = 24;
constexpr double CLICK = 0.35, KEY = 0.25;

}

map_zoom::map_zoom() {
    set_name("MapZoom");
    set_least(SIZE);
    set_cursor(Cursor::hand);
    set_focusable(true);
    set_tooltip("Масштаб карты");
    join_group(mobile_input::SLIDERS);
}

void map_zoom::restyle() {
    _track = FieldTheme::box(rgb(0x171a16), FieldTheme::BORDER, 4, 2);
    _thumb = FieldTheme::box(rgb(0x8b7a55), rgb(0xd0ad69), 3, 2);
}

void map_zoom::set_value(double value) {
    value = std::clamp(value, _minimum, std::max(_minimum, maximum));
    if (value == _value)
        return;
    _value = value;
    redraw();
}

void map_zoom::set_minimum(double minimum) {
    if (minimum == _minimum)
        return;
    _minimum = minimum;
    set_value(_value);
    redraw();
}

void map_zoom::_choose(double value) {
    set_value(value);
    value_changed.emit(_value);
}

void map_zoom::_follow(double height) {
    const double share = std::clamp((height - END) / std::max(1.0, size().y - 2 * END), 0.0, 1.0);
    _choose(maximum + (_minimum - maximum) * share);
}

bool map_zoom::press(const Touch& touch) {
    if (_holder || (touch.is_mouse() && touch.button != LEFT_BUTTON))
        return true;
    if (touch.is_mouse() && touch.place.y < SIGN)
        _choose(_value + CLICK);
    else if (touch.is_mouse() && touch.place.y > size().y - SIGN)
        _choose(_value - CLICK);
    else {
        _holder = touch.finger;
        _follow(touch.place.y);
    }
    return true;
}

void map_zoom::drag(const Touch& touch) {
    if (_holder == touch.finger)
        _follow(touch.place.y);
}

void map_zoom::_lift(const Touch& touch) {
    if (_holder == touch.finger)
        _holder.reset();
}

bool map_zoom::key(const Event& event) {
    const bool closer = event.key == keys::UP || event.key == keys::RIGHT;
    if (!closer && event.key != keys::DOWN && event.key != keys::LEFT)
        return false;
    _choose(_value + (closer ? KEY : -KEY));
    return true;
}

void map_zoom::draw(Canvas& canvas) {
    constexpr Colour MARK = rgb(0x6d654f), SIGNS = rgb(0xe8ddc0);
    const double middle = size().x / 2, height = size().y;
    _track->draw(canvas, {middle - 13, 0, 26, height});
    for (int i = 0; i < 18; i++)
        canvas.rect({middle - 8, std::round(29 + (height - 60) * i / 17), 16, 2}, MARK);
    const double share = _value > _minimum ? (_value - _minimum) / (maximum - _minimum) : 0;
    const double thumb = height - END - (height - 2 * END) * share;
    _thumb->draw(canvas, {middle - 18, thumb - 9, 36, 18});
    for (const double grip : {-6.0, 0.0, 6.0})
        canvas.line({middle + grip - 2, thumb + 4}, {middle + grip + 2, thumb - 4}, rgb(0x3a3122), 1.5);
    canvas.rect({middle - 4, 12, 8, 2}, SIGNS);
    canvas.rect({middle - 1, 9, 2, 8}, SIGNS);
    canvas.rect({middle - 4, height - 14, 8, 2}, SIGNS);
}
