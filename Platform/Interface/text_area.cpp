/*
 * A typing field of several lines, built from a scroll with a sheet in it. Layout gives the sheet
 * its width, which it stores in the field; the text is broken at that width and the count of lines
 * becomes the sheet's height. Changes to the text lay the sheet out anew and scroll to the caret.
 */
#include "Platform/Interface/text_area.h"

#include <algorithm>
#include <cmath>

class TextArea::Sheet : public Control {
public:
    explicit Sheet(TextArea& owner) : _owner(owner) { set_pointer(Pointer::ignores); }

private:
    void fit(double width) override { _owner._width = width; }
    double least_height(double) override {
        _owner.break_lines();
        // An empty text still counts as one line.
        return std::ceil(_owner.look().height(std::max<size_t>(1, _owner.lines().size())));
    }
    void draw(Canvas& canvas) override { _owner.draw_text(canvas, {}); }

    TextArea& _owner;
};

TextArea::TextArea(std::string placeholder) {
    set_kind("TextArea");
    set_placeholder(std::move(placeholder));
    _scroll = add<Scroll>();
    _sheet = _scroll->add<Sheet>(*this);
}

void TextArea::set_rows(int rows) {
    if (rows == _rows)
        return;
    _rows = rows;
    relayout();
}

double TextArea::least_width() {
    return margins().left + _scroll->width_needed() + margins().right;
}

double TextArea::least_height(double) {
    return std::ceil(look().height(static_cast<size_t>(_rows))) + margins().top + margins().bottom;
}

void TextArea::arrange() {
    const Sides sides = margins();
    place(*_scroll, {sides.left, sides.top, size().x - sides.left - sides.right, size().y - sides.top - sides.bottom});
}

std::string TextArea::accepted(std::string text) const {
    // Drops tabs and carriage returns but keeps line breaks. Without the cast, bytes of characters
    // beyond ASCII could be negative and would be dropped as well.
    std::erase_if(text, [](char c) { return static_cast<unsigned char>(c) < ' ' && c != '\n'; });
    return text;
}

std::vector<TextLine> TextArea::broken(const std::string& shown) const {
    return look().lines(shown, _width);
}

Point TextArea::start() const {
    // The sheet's place counts from the scroll and the scroll's from the field, so both are added.
    return _scroll->area().place() + _sheet->area().place();
}

void TextArea::follow_caret() {
    _sheet->relayout();
    _scroll->show(_sheet, caret_area());
}

bool TextArea::enter_pressed(const Event& event) {
    if (event.control)
        return TextEntry::enter_pressed(event);
    type("\n");
    return true;
}
