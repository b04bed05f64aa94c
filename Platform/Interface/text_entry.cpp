/*
 * Handles caret, selection, keys, pointer and input methods for typing fields, while derived
 * classes break the lines, place the text and keep the caret in view. What the player changes
 * passes through `type` or `_erase` to `_edited`, which calls `_moved` and then emits `changed`;
 * changes by the program stop at `_moved`. `_moved` has to break the lines before the caret is
 * followed, because caret places are worked out from them. Text that an input method still works
 * on is kept apart and joined in only for showing.
 */
#include "Platform/Interface/text_entry.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Core/text.h"
#include "Platform/Device/clipboard.h"
#include "Platform/Device/keys.h"
#include "Platform/Interface/surface.h"

namespace {

constexpr double BLINK = 0.53;
constexpr double CARET_WIDTH = 2;
// Presses that follow each other so fast and so near select words and lines.
constexpr double DOUBLE_PRESS = 0.4;
constexpr double NEAR = 6;

// Letters of shortcuts by what stands on the key; where that isn't Latin, by the key's place.
int shortcut_letter(const Event& event) {
    return event.symbol >= 'A' && event.symbol <= 'Z' ? event.symbol : event.key;
}

}

// All three styles are set at once because `margins` reads each of them, perhaps before the first
// `restyle`.
TextEntry::TextEntry() : _normal(style("normal")), _focus(_normal), _quiet(_normal) {
    set_cursor(Cursor::text);
    set_focusable(true);
}

// Text ---------------------------------------------------------------------------------------------------------------

void TextEntry::set_text(std::string_view text) {
    if (text == _editing.text())
        return;
    _editing.set_text(text);
    // What was being composed belonged to the old text and is dropped with it.
    _composition.clear();
    _moved();
}

void TextEntry::set_placeholder(std::string placeholder) {
    if (placeholder == _placeholder)
        return;
    _placeholder = std::move(placeholder);
    redraw();
}

void TextEntry::set_read_only(bool read_only) {
    if (read_only == _read_only)
        return;
    _read_only = read_only;
    _composition.clear();
    // A read-only field doesn't start text input when it gets the focus, so that is made up for
    // when it becomes writable.
    if (has_focus() && !read_only)
        _begin_text();
    _moved();
}

Rect TextEntry::in_sight() const {
    if (!_answer || !_answer->visible_in_tree())
        return inside();
    // The answer's area goes through window units into the field's own, as the two may have
    // different parents.
    return inside().with((to_window().undone() * _answer->to_window()).around(_answer->inside()));
}

void TextEntry::select(int from, int to) {
    _editing.select(from, to);
    _moved();
}

void TextEntry::type(std::string_view text) {
    // The text is filtered first, then held to `_most`. Where nothing changes, nobody is told.
    if (!_read_only && _editing.type(accepted(std::string(text)), _most))
        _edited();
}

// Removes what lies between the caret and `until`, or the selection if there is one. Callers who
// mean just the selection pass the caret itself.
void TextEntry::_erase(int until) {
    if (!_read_only && _editing.erase(until))
        _edited();
}

void TextEntry::_edited() {
    _moved();
    changed.emit(text());
}

void TextEntry::_moved() {
    // Any move forgets the kept column; `_go_lines` puts it back afterwards.
    _column = -1;
    break_lines();
    follow_caret();
    _show_caret();
}

void TextEntry::_go(int place, bool selecting) {
    _editing.go(place, selecting);
    _moved();
}

void TextEntry::_go_lines(int count, bool selecting) {
    const Rect caret = caret_area();
    const double column = _column < 0 ? caret.x : _column;
    const double middle = caret.y + _look.line() * (count + 0.5);
    if (middle < 0)
        _go(0, selecting);
    else if (middle > _look.line() * static_cast<double>(_lines.size()))
        _go(_editing.length(), selecting);
    else
        _go(_place_at(start() + Point{column, middle}), selecting);
    // Must come after `_go`, which has reset it. So the caret returns to its old column after
    // passing a shorter line.
    _column = column;
}

std::string TextEntry::shown() const {
    if (_composition.empty())
        return text();
    // With the caret at 2 in "abcd" and "x" being composed, this gives "abxcd".
    return _editing.part(0, caret()) + _composition + _editing.part(caret(), _editing.length());
}

// Lines and places ---------------------------------------------------------------------------------------------------

int TextEntry::_shown_caret() const {
    return caret() + (_composition.empty() ? 0 : _composed_caret);
}

// The last line that starts at or before the place. With starts 0, 5 and 9, place 5 belongs to the
// second line, not to the end of the first. It gives 0 if there are no lines, so callers check for
// that before using it as an index.
size_t TextEntry::_line_of(int place) const {
    size_t line = 0;
    while (line + 1 < _lines.size() && _lines[line + 1].start <= place)
        line++;
    return line;
}

Rect TextEntry::caret_area() const {
    if (_lines.empty())
        return {0, 0, CARET_WIDTH, _look.line()};
    const size_t index = _line_of(_shown_caret());
    const TextLine& line = _lines[index];
    const double x = indent(line) + _look.font.place_of(line.text, _look.size, _shown_caret() - line.start);
    return {x, static_cast<double>(index) * _look.line(), CARET_WIDTH, _look.line()};
}

int TextEntry::_place_at(Point point) const {
    if (_lines.empty())
        return 0;
    const Point inside = point - start();
    // Points above or below the text land on the first or last line. The check for no lines has to
    // come before, as size() - 1 would wrap around.
    const double row = std::clamp(std::floor(inside.y / _look.line()), 0.0, static_cast<double>(_lines.size() - 1));
    const TextLine& line = _lines[static_cast<size_t>(row)];
    return line.start + _look.font.index_at(line.text, _look.size, inside.x - indent(line));
}

// The largest of the three on each side, so the text doesn't shift when the box changes with the
// focus.
Sides TextEntry::margins() const {
    const Sides &a = _normal->margins(), &b = _focus->margins(), &c = _quiet->margins();
    return {std::max({a.left, b.left, c.left}), std::max({a.top, b.top, c.top}), std::max({a.right, b.right, c.right}),
            std::max({a.bottom, b.bottom, c.bottom})};
}

void TextEntry::arrange() {
    break_lines();
    follow_caret();
}

// Look ---------------------------------------------------------------------------------------------------------------

void TextEntry::restyle() {
    _normal = style("normal");
    // Themes may leave out these two looks; the normal one then stands in.
    _focus = has_item("focus") ? style("focus") : _normal;
    _quiet = has_item("read_only") ? style("read_only") : _normal;
    _look.look_up(*this);
    _placeholder_colour = colour("placeholder_color", _look.writing.colour.with_alpha(0.5f));
    _caret_colour = colour("caret_color", _look.writing.colour);
    _selection_colour = colour("selection_color", rgb(0x3a5f8a));
}

void TextEntry::draw_box(Canvas& canvas) {
    // Read-only or disabled goes before focus, so such a field looks quiet even while it has the
    // focus.
    const Style& box = _read_only || !enabled() ? _quiet : has_focus() ? _focus : _normal;
    box->draw(canvas, inside());
}

void TextEntry::_draw_parts(Canvas& canvas, size_t index, Point at, const Part& part) const {
    const TextLine& line = _lines[index];
    // A line reaches to the start of the next, so the break between them counts as its own. With
    // starts 0 and 6, a selection from 2 to 8 is drawn as 2 to 6 and 6 to 8. An empty line holding
    // just its break therefore passes the check below. The last line gets an end beyond any place
    // expected in it.
    const int end = index + 1 < _lines.size() ? _lines[index + 1].start : line.start + 1'000'000;
    const int from = std::max(part.from, line.start), to = std::min(part.to, end);
    if (from >= to)
        return;
    const double left = _look.font.place_of(line.text, _look.size, from - line.start);
    const double right = _look.font.place_of(line.text, _look.size, to - line.start);
    // An empty line that is selected shows it too.
    canvas.rect({at.x + left, at.y, std::max(right - left, 4.0), _look.line()}, part.colour);
}

void TextEntry::draw_text(Canvas& canvas, Point start) {
    const bool focus = has_focus();
    const double ascent = _look.font.ascent(_look.size);
    Writing writing = _look.writing;
    if (!enabled())
        writing.colour = colour("font_disabled_color", writing.colour.with_alpha(0.5f));
    const bool empty = text().empty() && _composition.empty();
    if (empty && !_placeholder.empty()) {
        writing.colour = _placeholder_colour;
        double y = start.y + ascent;
        for (const TextLine& line : broken(_placeholder)) {
            canvas.text(_look.font, _look.size, {start.x + indent(line), y}, line.text, writing);
            y += _look.line();
        }
    }
    const int composed = static_cast<int>(text::length(_composition));
    for (size_t i = 0; i < _lines.size(); i++) {
        const Point at = start + Point{indent(_lines[i]), static_cast<double>(i) * _look.line()};
        // Lines out of view are skipped. The test is generous to the sides, so in effect height
        // decides.
        if (!canvas.visible().overlaps({at.x - 50, at.y, 1e6, _look.line()}))
            continue;
        // While something is composed, its run is marked in place of the selection, which
        // composing has already erased.
        if (_composition.empty())
            _draw_parts(canvas, i, at, {_editing.from(), _editing.to(), _selection_colour});
        else
            _draw_parts(canvas, i, at, {caret(), caret() + composed, _selection_colour.with_alpha(0.5f)});
        canvas.text(_look.font, _look.size, at + Point{0, ascent}, _lines[i].text, writing);
    }
    if (focus && _caret_seen && !_read_only)
        canvas.rect(caret_area().moved(start), _caret_colour);
}

// Input --------------------------------------------------------------------------------------------------------------

void TextEntry::focus_changed(bool has_it) {
    // Unfinished composition is dropped whether the focus comes or goes; it doesn't enter the
    // text.
    _composition.clear();
    _blinking.stop();
    if (has_it && !_read_only)
        _begin_text();
    if (has_it)
        _blinking = every(BLINK, [this] {
            _caret_seen = !_caret_seen;
            redraw();
        });
    _moved();
    focused.emit(has_it);
}

void TextEntry::_begin_text() {
    if (WindowSurface* window = WindowSurface::current())
        window->window().begin_text(_keyboard, window_area());
}

void TextEntry::_show_caret() {
    _caret_seen = true;
    redraw();
}

// True means the field keeps the press. A finger on a field without focus is kept but changes
// nothing yet; `release` then takes the focus and sets the caret.
bool TextEntry::press(const Touch& touch) {
    if (touch.button != LEFT_BUTTON)
        return false;
    // A finger may be about to scroll the page: it only means the field when it is lifted.
    if (!touch.is_mouse() && !has_focus())
        return true;
    take_focus();
    const double now = Clock::now();
    // Both time and distance must fit, measured from the press before. Presses on one spot at 1.0,
    // 1.3 and 1.6 seconds count as 1, 2 and 3: caret, word, everything. Further quick ones keep
    // selecting everything.
    const bool follows = now - _last_press < DOUBLE_PRESS && touch.place.distance(_pressed_at) < NEAR;
    _presses = follows ? _presses + 1 : 1;
    _last_press = now;
    _pressed_at = touch.place;
    const int place = _place_at(touch.place);
    // Only a single press can be dragged into a selection; after a double one, a small movement
    // would otherwise spoil the selected word.
    _selecting = _presses == 1;
    if (_presses == 1) {
        _go(place, false);
    } else if (_presses == 2) {
        const auto [from, to] = _editing.word_at(place);
        select(from, to);
    } else {
        select_all();
    }
    return true;
}

void TextEntry::drag(const Touch& touch) {
    if (_selecting)
        _go(_place_at(touch.place), true);
}

void TextEntry::release(const Touch& touch) {
    _selecting = false;
    if (!touch.over)
        return;
    if (has_focus()) {
        // The player may have put the phone's keyboard away meanwhile.
        if (!touch.is_mouse() && !_read_only)
            _begin_text();
        return;
    }
    // Reached by the finger that `press` kept without giving the field the focus.
    take_focus();
    _go(_place_at(touch.place), false);
}

bool TextEntry::key(const Event& event) {
    switch (event.kind) {
        case Event::Kind::text:
            // Composed text is cleared before the final text goes in, or both would be shown side
            // by side for a moment.
            if (!std::exchange(_composition, {}).empty())
                _moved();
            type(event.text);
            return true;
        case Event::Kind::composition:
            _compose(event);
            return true;
        // A key that was held before the field had the focus is let go elsewhere.
        case Event::Kind::key_up:
            return false;
        default:
            return _press_key(event);
    }
}

void TextEntry::_compose(const Event& event) {
    if (_read_only)
        return;
    // The first composed letters replace the selection, as typed ones would. An empty composition
    // leaves it alone. The erasing emits `changed`, the composing itself doesn't.
    if (!event.text.empty() && _editing.has_selection())
        _erase(caret());
    _composition = event.text;
    _composed_caret = event.caret;
    _moved();
}

bool TextEntry::_press_key(const Event& event) {
    if (event.alt)
        return false;
    // Without Shift, left and right first collapse a selection to its edge instead of moving on:
    // from a selection of 2 to 5, left goes to 2 and right to 5.
    const bool far = event.control, selecting = event.shift, selected = _editing.has_selection() && !selecting;
    const TextLine line = _lines.empty() ? TextLine{} : _lines[_line_of(caret())];
    switch (event.key) {
        case keys::LEFT:
            _go(selected ? _editing.from() : far ? _editing.word_before(caret()) : caret() - 1, selecting);
            return true;
        case keys::RIGHT:
            _go(selected ? _editing.to() : far ? _editing.word_behind(caret()) : caret() + 1, selecting);
            return true;
        case keys::HOME:
            _go(far ? 0 : line.start, selecting);
            return true;
        case keys::END:
            // Places count characters, so the line's length is taken in characters too, not in
            // bytes.
            _go(far ? _editing.length() : line.start + static_cast<int>(text::length(line.text)), selecting);
            return true;
        case keys::UP:
        case keys::DOWN:
            // With one line there is nowhere to go, so the key is left for others to use.
            if (_lines.size() < 2)
                return false;
            _go_lines(event.key == keys::UP ? -1 : 1, selecting);
            return true;
        case keys::BACKSPACE:
            _erase(far ? _editing.word_before(caret()) : caret() - 1);
            return true;
        case keys::DELETE:
            _erase(far ? _editing.word_behind(caret()) : caret() + 1);
            return true;
        case keys::ENTER:
        case keys::PAD_ENTER:
            return enter_pressed(event);
        default:
            break;
    }
    if (event.control)
        return _press_shortcut(event);
    // What stands on the key arrives as text.
    return event.key < keys::OTHER && !_read_only;
}

bool TextEntry::enter_pressed(const Event&) {
    submitted.emit(text());
    return true;
}

bool TextEntry::_press_shortcut(const Event& event) {
    const int letter = shortcut_letter(event);
    if (letter == 'A') {
        select_all();
    } else if (letter == 'V') {
        // Pasting takes the same way as typing, so the filter, the limit and read-only hold for it
        // too.
        type(clipboard::text());
    } else if (letter == 'C' || letter == 'X') {
        // Nobody copies a hidden password.
        if (!_editing.has_selection() || shown() != text())
            return true;
        clipboard::set_text(selected());
        if (letter == 'X')
            _erase(caret());
    } else {
        return false;
    }
    return true;
}
