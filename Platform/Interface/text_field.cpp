#include "Platform/Interface/text_field.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"

namespace {

constexpr double GAP = 6;

}

TextField::TextField(std::string placeholder) {
    set_kind("TextField");
    set_placeholder(std::move(placeholder));
}

void TextField::set_secret(bool secret) {
    if (secret == _secret)
        return;
    _secret = secret;
    if (secret)
        set_keyboard(KeyboardKind::password);
    select(caret(), caret());
}

void TextField::set_align(Align align) {
    if (align == _align)
        return;
    _align = align;
    redraw();
}

std::string TextField::shown() const {
    const std::string plain = TextEntry::shown();
    if (!_secret)
        return plain;
    std::string dots;
    for (size_t i = text::length(plain); i > 0; i--)
        dots += "•";
    return dots;
}

std::string TextField::accepted(std::string text) const {
    std::replace(text.begin(), text.end(), '\n', ' ');
    std::erase_if(text, [](char c) { return static_cast<unsigned char>(c) < ' '; });
    return text;
}

std::vector<TextLine> TextField::broken(const std::string& shown) const {
    return {{0, shown}};
}

double TextField::_parts_width() {
    double width = 0;
    for (Control* part : parts())
        width += part->anchored() ? 0 : part->width_needed() + GAP;
    return width;
}

double TextField::least_width() {
    return margins().left + _parts_width() + margins().right;
}

double TextField::least_height(double) {
    double height = look().font.line_height(look().size);
    for (Control* part : parts())
        if (!part->anchored())
            height = std::max(height, part->height_needed(part->width_needed()));
    return std::ceil(height) + margins().top + margins().bottom;
}

void TextField::arrange() {
    const Sides sides = margins();
    _at_end = _parts_width();
    double left = size().x - sides.right - _at_end + GAP;
    for (Control* part : parts()) {
        if (part->anchored()) {
            place_by_anchor(*part);
            continue;
        }
        place(*part, {left, sides.top, part->width_needed(), size().y - sides.top - sides.bottom});
        left += part->size().x + GAP;
    }
    TextEntry::arrange();
}

Rect TextField::_window() const {
    const Sides sides = margins();
    return {sides.left, 0, std::max(0.0, size().x - sides.left - sides.right - _at_end), size().y};
}

Point TextField::start() const {
    const Sides sides = margins();
    const double room = size().y - sides.top - sides.bottom;
    return {sides.left - _hidden, sides.top + (room - look().font.line_height(look().size)) / 2};
}

double TextField::indent(const TextLine& line) const {
    const double rest = std::max(0.0, _window().width - look().width(line.text));
    return _align == Align::left ? 0 : _align == Align::center ? rest / 2 : rest;
}

void TextField::follow_caret() {
    const double room = _window().width;
    const Rect caret = caret_area();
    const double most = lines().empty() ? 0 : std::max(0.0, look().width(lines()[0].text) + caret.width - room);
    _hidden = std::clamp(_hidden, std::max(0.0, caret.right() - room), std::max(0.0, caret.x));
    _hidden = std::min(_hidden, most);
}

void TextField::draw(Canvas& canvas) {
    draw_box(canvas);
    canvas.clip(_window());
    draw_text(canvas, start());
}
