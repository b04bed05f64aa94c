// label.cpp
#include "Platform/Interface/label.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"

Label::Label(std::string text) : _text(std::move(text)) {
    set_kind("Label");
    set_pointer(Pointer::ignores);
}

void Label::set_text(std::string text) {
    if (text == _text)
        return;
    _text = std::move(text);
    relayout();
}

void Label::set_wrapped(bool wrapped) {
    if (wrapped == _wrapped)
        return;
    _wrapped = wrapped;
    relayout();
}

void Label::set_most_lines(int lines) {
    if (lines == _most_lines)
        return;
    _most_lines = lines;
    relayout();
}

void Label::set_align(Align across, Fill down) {
    if (across == _across && down == _down)
        return;
    _across = across;
    _down = down;
    redraw();
}

void Label::restyle() {
    _font = font();
    _size = number("font_size", 24);
    _spacing = number("line_spacing");
    _writing.colour = colour("font_color");
    _writing.outline = number("outline_size");
    _writing.outline_colour = colour("outline_color", rgb(0));
    _writing.shadow = colour("shadow_color", rgb(0, 0));
    _writing.shadow_offset = {number("shadow_x"), number("shadow_y")};
}

std::vector<std::string> Label::_broken(double width) const {
    if (_text.empty())
        return {};
    const int most = _most_lines > 0 ? _most_lines : 1 << 20;
    if (_wrapped)
        return _font.lines(_text, _size, width, most);
    std::vector<std::string> lines;
    for (const std::string_view line : text::split(_text, "\n")) {
        if (static_cast<int>(lines.size()) == most)
            break;
        lines.push_back(_most_lines > 0 ? _font.shortened(line, _size, width) : std::string(line));
    }
    return lines;
}

double Label::least_width() {
    return _wrapped || _most_lines > 0 ? 0 : std::ceil(_font.width(_text, _size));
}

double Label::least_height(double width) {
    const auto lines = static_cast<double>(std::max<size_t>(1, _broken(width).size()));
    return std::ceil(lines * _line() - _spacing);
}

void Label::arrange() {
    _lines = _broken(size().x);
}

void Label::draw(Canvas& canvas) {
    const double height = static_cast<double>(_lines.size()) * _line() - _spacing;
    const double room = size().y - height;
    double baseline = _font.ascent(_size) + (_down == Fill::center ? room / 2 : _down == Fill::end ? room : 0);
    _writing.align = _across;
    _writing.width = size().x;
    for (const std::string& line : _lines) {
        canvas.text(_font, _size, {0, baseline}, line, _writing);
        baseline += _line();
    }
}
