/*
 * Measures, places and draws a caption with an optional mark beside it, and turns touches and keys
 * into signals. Looks are gathered per state first; then fit chooses the size of the letters,
 * arrange breaks the caption into _lines at the final width, and draw uses these lines. _text_room
 * is the one account of what margins, mark and gap take, and measuring and placing both rest on
 * it. Touches set the finger flags from which state() picks the look, while click() is the common
 * end of finger, key and code.
 */
#include "Platform/Interface/button.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"
#include "Platform/Device/keys.h"
#include "Platform/Interface/series.h"

namespace {

constexpr const char* STYLES[] = {"normal", "hover", "pressed", "hover_pressed", "disabled"};
constexpr const char* COLOURS[] = {"font_color", "font_hover_color", "font_pressed_color", "font_hover_pressed_color",
                                   "font_disabled_color"};
constexpr float DISABLED_SHADOW = 0.65f;

}

// _written copies _text, not the argument, which has been moved from by then. This relies on _text
// being declared before it.
Button::Button(std::string text) : _text(std::move(text)), _written(_text), _focus(style("focus")) {
    set_kind("Button");
    set_cursor(Cursor::hand);
    set_focusable(true);
}

void Button::set_text(std::string text) {
    if (text == _text)
        return;
    _text = std::move(text);
    _write();
}

void Button::set_capitals(bool capitals) {
    if (capitals == _capitals)
        return;
    _capitals = capitals;
    _write();
}

void Button::_write() {
    _written = _capitals ? text::upper(_text) : _text;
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
    relayout();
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
    // The mark takes the same room on either side of the caption, so no new layout is needed.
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
    // A finger that has slid off the button no longer shows it as pressed, though it is still
    // down; a toggle that is on shows so regardless.
    const bool pressed = _on || (_finger_down && _finger_over);
    // The keyboard points too.
    const bool pointed = _hovered || has_focus();
    if (pressed)
        return pointed ? HOVER_PRESSED : PRESSED;
    return pointed ? HOVER : NORMAL;
}

void Button::restyle() {
    // Emptied first because the loop only ever enlarges them; otherwise the margins of an earlier
    // theme would linger.
    _margins = {};
    for (int i = 0; i < STATES; i++) {
        // The theme may leave out what looks like another state.
        const int twin = i == HOVER_PRESSED ? PRESSED : NORMAL;
        // A state falls back on one with a lower index, which this loop has already filled:
        // HOVER_PRESSED on PRESSED, the others on NORMAL. The order of the enum matters for this.
        _styles[i] = has_item(STYLES[i]) ? style(STYLES[i]) : i ? _styles[twin] : style("");
        _colours[i] = colour(COLOURS[i], i ? _colours[twin] : Colour());
        // The largest of all, so that hovering moves nothing.
        const Sides& sides = _styles[i]->margins();
        _margins = {std::max(_margins.left, sides.left), std::max(_margins.top, sides.top),
                    std::max(_margins.right, sides.right), std::max(_margins.bottom, sides.bottom)};
    }
    _focus = style("focus");
    _gap = number("icon_gap", 6);
    _most_width = number("most_width");
    _look.look_up(*this);
}

Size Button::mark_size() const {
    if (!_icon)
        return {};
    const Size size = _icon.size();
    const double largest = std::max(size.x, size.y);
    // Scales by the longer side and keeps the shape: 64 by 32 with a limit of 16 becomes 16 by 8.
    // Smaller icons are enlarged the same way. An icon without extent isn't divided by.
    return _most_icon > 0 && largest > 0 ? size * (_most_icon / largest) : size;
}

void Button::draw_mark(Canvas& canvas, const Rect& area) const {
    if (_icon)
        canvas.picture(_icon, area, {.tint = enabled() ? Colour() : rgb(0xffffff, 0.5f)});
}

// With a width of 0 the result is minus everything that isn't text. Margins of 10 and 10, a mark
// of 16 and a gap of 6 give -42, so subtracting _text_room(0) from the width of the letters yields
// that of the whole button. The gap counts only beside a caption or before a mark at the far end.
double Button::_text_room(double width) const {
    const double mark = mark_size().x;
    return width - _margins.left - _margins.right - mark -
           (mark > 0 && (!_written.empty() || mark_at_end()) ? _gap : 0);
}

std::vector<std::string> Button::_broken(double width) const {
    if (_written.empty())
        return {};
    if (_wrapped)
        return _look.font.lines(_written, _look.size, _text_room(width), 1 << 20);
    const std::vector<std::string_view> lines = text::split(_written, "\n");
    return {lines.begin(), lines.end()};
}

double Button::caption_width(std::string_view text) const {
    return std::ceil(_look.asked_width(text)) - _text_room(0);
}

// Siblings are measured against this button's own room. Where widths are shared evenly each of
// them makes the same test, and so they arrive at the same size without telling each other.
void Button::fit(double width) {
    const double room = _text_room(width), height = slot_height() - _margins.top - _margins.bottom;
    const auto has_room = [this, room](const std::string& text) {
        return _wrapped ? _look.words_fit(text, room) : _look.width(text) <= room;
    };
    // A few buttons that share a line or list evenly have letters of one size: what the longest caption has room for.
    constexpr size_t FEW = 12;
    const auto* series = dynamic_cast<const Series*>(parent());
    const bool evenly = stretch().x > 0 || (series && series->down());
    std::vector<const Button*> together;
    if (!_look.larger.empty() && evenly && parent() && parent()->children().size() <= FEW)
        for (const Node* node : parent()->children())
            if (const auto* button = dynamic_cast<const Button*>(node);
                button && button != this && button->visible() && button->stretch().x == stretch().x)
                together.push_back(button);
    // The test is given no size: it measures with the one _look has when it is called. A slot
    // height of 0 or less means that none is known yet, and then only the width decides. Of the
    // siblings only the widths are tested.
    _look.choose([&] {
        return has_room(_written) && (slot_height() <= 0 || _look.height(_broken(width).size()) <= height) &&
               std::ranges::all_of(together, [&](const Button* one) { return has_room(one->_written); });
    });
}

double Button::least_width() {
    // A wrapped caption can break, so the width of its single line isn't demanded.
    return std::max(Panel::least_width(), caption_width(_wrapped ? "" : _written));
}

double Button::wanted_width() {
    return std::max(Panel::wanted_width(), std::ceil(_look.largest_width(_written)) - _text_room(0));
}

double Button::filled_width(double slot) {
    // Longer ones are sentences.
    constexpr size_t CAPTION = 34;
    const auto* series = dynamic_cast<const Series*>(parent());
    const bool alone_in_line = series ? series->down() : dynamic_cast<const Panel*>(parent()) != nullptr;
    // The whole slot is filled unless the theme sets a limit, the slot exceeds it, and a short
    // centred caption stands alone in its line.
    if (_most_width <= 0 || slot <= _most_width || !alone_in_line || _align != Align::center ||
        text::trim(_written).empty() || text::length(_written) > CAPTION)
        return slot;
    // With letters 100 wide, 60 around them and limits of 120 and 300, a slot of 500 yields 160.
    // std::clamp requires the theme's "least_width" not to exceed "most_width".
    return std::clamp(std::ceil(_look.asked_width(_written)) + number("around_caption"), number("least_width"),
                      _most_width);
}

double Button::least_height(double width) {
    // Relies on the size that fit chose; height_needed runs fit for this width before it asks
    // here.
    const double text = _written.empty() ? 0 : _look.height(_broken(width).size());
    const double own = std::ceil(std::max(mark_size().y, text)) + _margins.top + _margins.bottom;
    return std::max({Panel::least_height(width), own, number("least_height")});
}

void Button::arrange() {
    Panel::arrange();
    // Broken again at the final width, since measuring may have been done at others. Drawing
    // doesn't break lines itself.
    _lines = _broken(size().x);
}

// Mark and caption stand together, where the alignment says.
struct Button::Caption {
    Rect mark;
    // Where the first line begins, and how wide the widest may be.
    Point baseline;
    double width;
};

Button::Caption Button::_caption() const {
    const Size mark = mark_size();
    const double room = _text_room(size().x);
    const double middle = _margins.top + (size().y - _margins.top - _margins.bottom) / 2;
    double widest = 0;
    for (const std::string& line : _lines)
        widest = std::max(widest, _look.width(line));
    // Lines wider than the room leave no rest, and their width is cut to the room, so the start
    // never moves left of the margin.
    const double rest = std::max(0.0, room - widest), width = std::min(widest, room);
    const double start = _margins.left + (_align == Align::center ? rest / 2 : _align == Align::right ? rest : 0);
    // What is missing from the room is the mark and its gap. In a button 200 wide with margins of
    // 10, a mark of 16 and a gap of 6, the room is 158. A centred caption of 80 leaves a rest of
    // 78: the mark starts at 49, the caption at 71, and both end at 151, as far from the right
    // edge as from the left.
    const double mark_room = size().x - _margins.left - _margins.right - room;
    const bool behind = _icon_behind || mark_at_end();
    // A mark at the far end keeps to the right margin; one merely behind the caption follows its
    // last letter.
    const double end = mark_at_end() ? size().x - _margins.right : start + width + mark_room;
    const double baseline = middle - _look.height(_lines.size()) / 2 + _look.font.ascent(_look.size);
    return {{{behind ? end - mark.x : start, middle - mark.y / 2}, mark},
            {behind ? start : start + mark_room, baseline},
            width};
}

Rect Button::letters() const {
    const Caption caption = _caption();
    return _look.letters(_lines, caption.baseline, _align, caption.width);
}

void Button::draw(Canvas& canvas) {
    state_style()->draw(canvas, inside());
    if (has_focus())
        _focus->draw(canvas, inside());
    const Caption caption = _caption();
    if (caption.mark.width > 0)
        draw_mark(canvas, caption.mark);
    Writing writing = _look.writing;
    writing.colour = _colours[state()];
    writing.align = _align;
    writing.width = caption.width;
    // The shadow is shared by all states, unlike the colour of the letters, so it is weakened
    // here.
    if (!enabled())
        writing.shadow.a *= DISABLED_SHADOW;
    Point place = caption.baseline;
    for (const std::string& text : _lines) {
        canvas.text(_look.font, _look.size, place, text, writing);
        place.y += _look.line();
    }
}

// Input --------------------------------------------------------------------------------------------------------------

void Button::click() {
    if (!enabled())
        return;
    // The state changes before anyone hears of it, and `toggled` goes out before `pressed`, so
    // listeners of either find on() already up to date.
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
    // The click comes after went_down; release then leaves it out, so an eager button isn't
    // clicked twice.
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
    // The finger flags are cleared and went_up is sent before the click, so whoever hears
    // `pressed` finds the button already lifted.
    _lift();
    if (touch.over && !_eager)
        click();
}

void Button::cancel(const Touch&) {
    // The press is given up: it looks and reports as lifted, but no click follows.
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

bool Button::key(const Event& event) {
    const bool means_it = event.key == keys::ENTER || event.key == keys::PAD_ENTER || event.key == keys::SPACE;
    if (event.kind != Event::Kind::key_down || !means_it || event.alt)
        return false;
    // A held key clicks once; its repeats are still taken, so that nobody else acts on them.
    if (!event.repeated)
        click();
    return true;
}
