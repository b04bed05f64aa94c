#include "Platform/Interface/text_table.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"
#include "Platform/Device/clipboard.h"

namespace {

// However wide the others would like to be, so much is left to the last column.
constexpr double LAST = 0.4;

}

TextTable::TextTable() : _row_style(style("row")) {
    set_kind("TextTable");
    set_cursor(Cursor::text);
}

void TextTable::set_rows(std::vector<Row> rows) {
    if (rows == _rows)
        return;
    const auto [from, to] = _selection();
    // A list that only grows at its end, or loses what lies before the selection, keeps it.
    size_t gone = 0;
    const auto stay = [&, first = from.row, last = to.row](size_t less) {
        return first >= less && last < _rows.size() && last - less < rows.size() &&
               std::equal(_rows.begin() + static_cast<std::ptrdiff_t>(first),
                          _rows.begin() + static_cast<std::ptrdiff_t>(last) + 1,
                          rows.begin() + static_cast<std::ptrdiff_t>(first - less));
    };
    while (gone <= from.row && !stay(gone))
        gone++;
    if (gone <= from.row) {
        _anchor.row -= gone;
        _end.row -= gone;
    } else {
        _anchor = _end = {};
    }
    _rows = std::move(rows);
    relayout();
}

void TextTable::restyle() {
    _look.look_up(*this);
    _row_style = style("row");
    _padding = _row_style->margins();
    _selection_colour = colour("selection_color", rgb(0x3a5f8a));
}

void TextTable::fit(double width) {
    size_t columns = 0;
    for (const Row& row : _rows)
        columns = std::max(columns, row.size());
    std::vector<double> widths(columns);
    for (const Row& row : _rows)
        for (size_t i = 0; i + 1 < columns && i < row.size(); i++)
            widths[i] = std::max(widths[i], std::ceil(_look.width(row[i].text)) + _padding.left + _padding.right);
    double taken = 0;
    for (const double column : widths)
        taken += column;
    // The widest gives way first: a name may break, a time may not.
    const double over = std::max(0.0, taken - width * (1 - LAST));
    if (const auto widest = std::max_element(widths.begin(), widths.end()); over > 0 && over < *widest / 2) {
        *widest -= over;
        taken -= over;
    }
    const double squeeze = taken > width * (1 - LAST) ? width * (1 - LAST) / taken : 1;
    _edges = {0};
    for (size_t i = 0; i + 1 < columns; i++)
        _edges.push_back(_edges.back() + widths[i] * squeeze);
    _edges.push_back(std::max(width, _edges.back()));

    _shown.clear();
    double top = 0;
    for (const Row& row : _rows) {
        Shown& shown = _shown.emplace_back();
        shown.top = top;
        size_t lines = 1;
        for (size_t i = 0; i < row.size(); i++) {
            const double room = _edges[i + 1] - _edges[i] - _padding.left - _padding.right;
            shown.cells.push_back(_look.lines(row[i].text, room));
            lines = std::max(lines, shown.cells.back().size());
        }
        shown.height = std::ceil(_look.height(lines)) + _padding.top + _padding.bottom;
        top += shown.height;
    }
}

double TextTable::least_height(double) {
    return _shown.empty() ? 0 : _shown.back().top + _shown.back().height;
}

// Selection ----------------------------------------------------------------------------------------------------------

TextTable::Place TextTable::_place_at(Point point) const {
    if (_shown.empty())
        return {};
    Place place;
    const auto below = std::upper_bound(_shown.begin(), _shown.end(), point.y,
                                        [](double y, const Shown& shown) { return y < shown.top; });
    place.row = static_cast<size_t>(std::max<std::ptrdiff_t>(0, below - _shown.begin() - 1));
    const Shown& row = _shown[place.row];
    if (row.cells.empty())
        return place;
    while (place.column + 1 < row.cells.size() && point.x >= _edges[place.column + 1])
        place.column++;
    const std::vector<TextLine>& cell = row.cells[place.column];
    const double inside = std::floor((point.y - row.top - _padding.top) / _look.line());
    const TextLine& line = cell[static_cast<size_t>(std::clamp(inside, 0.0, static_cast<double>(cell.size() - 1)))];
    const double x = point.x - _edges[place.column] - _padding.left;
    place.gap = line.start + _look.font.index_at(line.text, _look.size, x);
    return place;
}

std::pair<int, int> TextTable::_selected(size_t row, size_t column) const {
    const auto [from, to] = _selection();
    const int length = static_cast<int>(text::length(_rows[row][column].text));
    const Place start{row, column, 0}, end{row, column, length};
    if (end <= from || start >= to)
        return {0, 0};
    return {start < from ? from.gap : 0, end > to ? to.gap : length};
}

std::string TextTable::selected() const {
    std::string text;
    const auto [from, to] = _selection();
    for (size_t row = from.row; row <= to.row && row < _rows.size(); row++) {
        std::string line;
        for (size_t column = 0; column < _rows[row].size(); column++) {
            const auto [start, end] = _selected(row, column);
            if (start == end)
                continue;
            line += line.empty() ? "" : " ";
            line += text::part(_rows[row][column].text, static_cast<size_t>(start), static_cast<size_t>(end - start));
        }
        text += (row > from.row ? "\n" : "") + line;
    }
    return text;
}

void TextTable::select_all() {
    _anchor = {};
    _end = {_rows.size(), 0, 0};
    redraw();
}

bool TextTable::press(const Touch& touch) {
    // Fingers scroll.
    if (!touch.is_mouse() || touch.button != LEFT_BUTTON)
        return false;
    take_focus();
    _anchor = _end = _place_at(touch.place);
    redraw();
    return true;
}

void TextTable::drag(const Touch& touch) {
    _end = _place_at(touch.place);
    redraw();
}

bool TextTable::key(const Event& event) {
    if (event.kind != Event::Kind::key_down || !event.control || event.alt)
        return false;
    if (event.key == 'A')
        select_all();
    else if (event.key == 'C' && _anchor != _end)
        clipboard::set_text(selected());
    return event.key == 'A' || event.key == 'C';
}

// Drawing ------------------------------------------------------------------------------------------------------------

void TextTable::draw(Canvas& canvas) {
    const Rect seen = canvas.visible();
    for (size_t row = 0; row < _shown.size(); row++) {
        const Rect area{0, _shown[row].top, size().x, _shown[row].height};
        if (!seen.overlaps(area))
            continue;
        _row_style->draw(canvas, area);
        for (size_t column = 0; column < _shown[row].cells.size(); column++)
            _draw_cell(canvas, row, column);
    }
}

void TextTable::_draw_cell(Canvas& canvas, size_t row, size_t column) {
    const auto [from, to] = _selected(row, column);
    Point at{_edges[column] + _padding.left, _shown[row].top + _padding.top};
    Writing writing = _look.writing;
    writing.colour = _rows[row][column].colour;
    for (const TextLine& line : _shown[row].cells[column]) {
        const int length = static_cast<int>(text::length(line.text));
        const int start = std::clamp(from - line.start, 0, length), end = std::clamp(to - line.start, 0, length);
        if (start < end) {
            const double left = _look.font.place_of(line.text, _look.size, start);
            const double right = _look.font.place_of(line.text, _look.size, end);
            canvas.rect({at.x + left, at.y, right - left, _look.line()}, _selection_colour);
        }
        canvas.text(_look.font, _look.size, at + Point{0, _look.font.ascent(_look.size)}, line.text, writing);
        at.y += _look.line();
    }
}
