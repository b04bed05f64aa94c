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
    _look.look_up(*this);
}

std::vector<std::string> Label::_broken(double width) const {
    if (_text.empty())
        return {};
    const int most = _most_lines > 0 ? _most_lines : 1 << 20;
    if (_wrapped)
        return _look.font.lines(_text, _look.size, width, most);
    std::vector<std::string> lines;
    for (const std::string_view line : text::split(_text, "\n")) {
        if (static_cast<int>(lines.size()) == most)
            break;
        lines.push_back(_most_lines > 0 ? _look.font.shortened(line, _look.size, width) : std::string(line));
    }
    return lines;
}

double Label::least_width() {
    return _wrapped || _most_lines > 0 ? 0 : std::ceil(_look.asked_width(_text));
}

void Label::fit(double width) {
    _look.choose([this, width] { return _fits(width); });
}

bool Label::_fits(double width) const {
    if (_wrapped ? !_look.words_fit(_text, width) : _look.width(_text) > width)
        return false;
    const size_t lines = _wrapped ? _look.font.wrap(_text, _look.size, width).size() : text::split(_text, "\n").size();
    const bool all_shown = _most_lines == 0 || lines <= static_cast<size_t>(_most_lines);
    return all_shown && (slot_height() <= 0 || _look.height(lines) <= slot_height());
}

double Label::wanted_width() {
    return std::ceil(_look.largest_width(_text));
}

double Label::least_height(double width) {
    return std::ceil(_look.height(std::max<size_t>(1, _broken(width).size())));
}

void Label::arrange() {
    _lines = _broken(size().x);
}

double Label::_first_baseline() const {
    const double room = size().y - _look.height(_lines.size());
    return _look.font.ascent(_look.size) + (_down == Fill::center ? room / 2 : _down == Fill::end ? room : 0);
}

Rect Label::letters() const {
    return _look.letters(_lines, {0, _first_baseline()}, _across, size().x);
}

void Label::draw(Canvas& canvas) {
    double baseline = _first_baseline();
    _look.writing.align = _across;
    _look.writing.width = size().x;
    const Rect seen = canvas.visible();
    for (const std::string& line : _lines) {
        if (_look.reaches(seen, baseline))
            canvas.text(_look.font, _look.size, {0, baseline}, line, _look.writing);
        baseline += _look.line();
    }
}
