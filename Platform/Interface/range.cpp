#include "Platform/Interface/range.h"

#include <algorithm>
#include <cmath>

void Range::set_range(double from, double to) {
    if (from == _from && to == _to)
        return;
    _from = from;
    _to = std::max(from, to);
    set_value(_value);
    redraw();
}

void Range::set_step(double step) {
    _step = step;
    set_value(_value);
}

void Range::set_value(double value) {
    if (_step > 0)
        value = _from + std::round((value - _from) / _step) * _step;
    value = std::isfinite(value) ? std::clamp(value, _from, _to) : _from;
    if (value == _value)
        return;
    _value = value;
    redraw();
}

Progress::Progress() {
    set_kind("Progress");
    set_pointer(Pointer::ignores);
}

void Progress::restyle() {
    _background = style("background");
    _fill = style("fill");
}

void Progress::draw(Canvas& canvas) {
    _background->draw(canvas, inside());
    if (share() > 0)
        _fill->draw(canvas, {0, 0, size().x * share(), size().y});
}

Slider::Slider(bool down) : _down(down) {
    set_kind("Slider");
}

void Slider::restyle() {
    _grabber = number("grabber_size", 24);
    _track = style("track");
    _fill = style("fill");
    _grabber_style = style("grabber");
    _grabber_hover = has_item("grabber_hover") ? style("grabber_hover") : _grabber_style;
}

void Slider::draw(Canvas& canvas) {
    const double way = (_down ? size().y : size().x) - _grabber;
    if (!enabled())
        canvas.tint({1, 1, 1, 0.4f});
    // Upward and to the right is more.
    const double at = way * (_down ? 1 - share() : share()), middle = at + _grabber / 2;
    // What is wider than the grabber is room for fingers.
    const double room = _down ? size().x : size().y, thick = std::min(room, _grabber),
                 edge = std::round((room - thick) / 2);
    const auto part = [&](double from, double to) {
        return _down ? Rect{edge, from, thick, to - from} : Rect{from, edge, to - from, thick};
    };
    _track->draw(canvas, part(0, way + _grabber));
    _fill->draw(canvas, _down ? part(middle, size().y) : part(0, middle));
    const Style& grabber = _hovered || _dragged ? _grabber_hover : _grabber_style;
    grabber->draw(canvas, part(at, at + _grabber));
}

bool Slider::press(const Touch& touch) {
    if (touch.button != LEFT_BUTTON)
        return false;
    _dragged = true;
    _set(touch.place);
    return true;
}

void Slider::_set(Point place) {
    const double way = (_down ? size().y : size().x) - _grabber;
    if (way <= 0)
        return;
    const double along = std::clamp(((_down ? place.y : place.x) - _grabber / 2) / way, 0.0, 1.0);
    _change(least_value() + (most_value() - least_value()) * (_down ? 1 - along : along));
}

void Slider::_change(double value) {
    const double before = this->value();
    set_value(value);
    if (this->value() != before)
        changed.emit(this->value());
}

void Slider::_end() {
    _dragged = false;
    redraw();
}

void Slider::hover(bool over) {
    _hovered = over;
    redraw();
}
