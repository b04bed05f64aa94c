// button.cpp
#include "Platform/Interface/button.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"

namespace {

constexpr const char* STYLES[] = {"normal", "hover", "pressed", "hover_pressed", "disabled"};
constexpr const char* COLOURS[] = {"font_color", "font_hover_color", "font_pressed_color", "font_hover_pressed_color",
                                   "font_disabled_color"};

}

Button::Button(std::string text) : _text(std::move(text)) {
    set_kind("Button");
    set_cursor(Cursor::hand);
}

void Button::set_text(std::string text) {
    if (text == _text)
        return;
    _text = std::move(text);
    relayout();
}

void Button::set_wrapped(bool wrapped) {
    if (wrapped == _wrapped)
        return;
    _wrapped = wrapped;
    relayout();
}

void Button::set_align(Align align) {
    if (align == _align)
        return;
    _align = align;
    redraw();
}

void Button::set_icon(Picture icon, double most) {
    if (icon == _icon && most == _most_icon)
        return;
    _icon = std::move(icon);
    _most_icon = most;
    relayout();
}

void Button::set_icon_behind(bool behind) {
    if (behind == _icon_behind)
        return;
    _icon_behind = behind;
    redraw();
}

void Button::set_on(bool on) {
    if (on == _on)
        return;
    _on = on;
    redraw();
}

// Look ---------------------------------------------------------------------------------------------------------------

Button::State Button::state() const {
    if (!enabled())
        return DISABLED;
    const bool pressed = _on || (_finger_down && _finger_over);
    if (pressed)
        return _hovered ? HOVER_PRESSED : PRESSED;
    return _hovered ? HOVER : NORMAL;
}

void Button::restyle() {
    _margins = {};
    for (int i = 0; i < STATES; i++) {
        // The theme may leave out what looks like another state.
        const int twin = i == HOVER_PRESSED ? PRESSED : NORMAL;
        _styles[i] = has_item(STYLES[i]) ? style(STYLES[i]) : i ? _styles[twin] : style("");
        _colours[i] = colour(COLOURS[i], i ? _colours[twin] : Colour());
        // The largest of all, so that hovering moves nothing.
        const Sides& sides = _styles[i]->margins();
        _margins = {std::max(_margins.left, sides.left), std::max(_margins.top, sides.top),
                    std::max(_margins.right, sides.right), std::max(_margins.bottom, sides.bottom)};
    }
    _font = font();
    _size = number("font_size", 24);
    _gap = number("icon_gap", 6);
    _writing.outline = number("outline_size");
    _writing.outline_colour = colour("outline_color", rgb(0));
    _writing.shadow = colour("shadow_color", rgb(0, 0));
    _writing.shadow_offset = {number("shadow_x"), number("shadow_y")};
}

Size Button::_icon_size() const {
    if (!_icon)
        return {};
    const Size size = _icon.size();
    const double largest = std::max(size.x, size.y);
    return _most_icon > 0 && largest > 0 ? size * (_most_icon / largest) : size;
}

double Button::_text_room(double width) const {
    const double icon = _icon ? _icon_size().x + (_text.empty() ? 0 : _gap) : 0;
    return width - _margins.left - _margins.right - icon;
}

std::vector<std::string> Button::_broken(double width) const {
    if (_text.empty())
        return {};
    if (_wrapped)
        return _font.lines(_text, _size, _text_room(width), 1 << 20);
    const std::vector<std::string_view> lines = text::split(_text, "\n");
    return {lines.begin(), lines.end()};
}

double Button::least_width() {
    const double caption = _wrapped ? 0 : std::ceil(_font.width(_text, _size));
    return std::max(Panel::least_width(), caption - _text_room(0));
}

double Button::least_height(double width) {
    const double text = static_cast<double>(_broken(width).size()) * _font.line_height(_size);
    const double own = std::ceil(std::max(_icon_size().y, text)) + _margins.top + _margins.bottom;
    return std::max(Panel::least_height(width), own);
}

void Button::arrange() {
    Panel::arrange();
    _lines = _broken(size().x);
}

void Button::draw(Canvas& canvas) {
    state_style()->draw(canvas, inside());
    const Size icon = _icon_size();
    const double room = _text_room(size().x);
    const double middle = _margins.top + (size().y - _margins.top - _margins.bottom) / 2;
    double widest = 0;
    for (const std::string& line : _lines)
        widest = std::max(widest, _font.width(line, _size));

    // Icon and caption stand together, where the alignment says.
    const double rest = std::max(0.0, room - widest);
    const double start = _margins.left + (_align == Align::center ? rest / 2 : _align == Align::right ? rest : 0);
    const double icon_room = size().x - _margins.left - _margins.right - room;
    const double text_start = _icon_behind ? start : start + icon_room;
    if (_icon) {
        const double at = _icon_behind ? start + widest + icon_room - icon.x : start;
        canvas.picture(_icon, {{at, middle - icon.y / 2}, icon}, {.tint = enabled() ? Colour() : rgb(0xffffff, 0.5f)});
    }
    _writing.colour = _colours[state()];
    _writing.align = _align;
    _writing.width = std::min(widest, room);
    const double line = _font.line_height(_size);
    double baseline = middle - line * static_cast<double>(_lines.size()) / 2 + _font.ascent(_size);
    for (const std::string& text : _lines) {
        canvas.text(_font, _size, {text_start, baseline}, text, _writing);
        baseline += line;
    }
}

// Input --------------------------------------------------------------------------------------------------------------

void Button::click() {
    if (!enabled())
        return;
    if (_toggle) {
        set_on(!_on);
        toggled.emit(_on);
    }
    pressed.emit();
}

bool Button::press(const Touch& touch) {
    if (touch.button != LEFT_BUTTON)
        return false;
    _finger_down = _finger_over = true;
    redraw();
    went_down.emit();
    if (_eager)
        click();
    return true;
}

void Button::drag(const Touch& touch) {
    if (touch.over == _finger_over)
        return;
    _finger_over = touch.over;
    redraw();
}

void Button::release(const Touch& touch) {
    _lift();
    if (touch.over && !_eager)
        click();
}

void Button::cancel(const Touch&) {
    _lift();
}

void Button::_lift() {
    _finger_down = _finger_over = false;
    redraw();
    went_up.emit();
}

void Button::hover(bool over) {
    _hovered = over;
    redraw();
}
