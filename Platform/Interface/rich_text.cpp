/*
 * Parses colour marks into pieces, joins these into one plain string, wraps it and cuts each
 * wrapped line back into runs of one colour. `set_marked` hands its pieces to `set_pieces`, which
 * replaces the text and asks for a layout; `arrange` then builds the lines that `draw` writes. The
 * runs are views into `_text`, so lines must not outlive the text they were made from.
 */
#include "Platform/Interface/rich_text.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"

namespace {

constexpr std::string_view OPENS = "[color=", CLOSES = "[/color]", BRACKET = "[[";

// The colour that begins here and the length of its mark; a mark without a sound colour is none.
std::optional<std::pair<Colour, size_t>> opening(std::string_view text) {
    // In `[color=#d0ad69]` the bracket is at 14, so `hex` is the 7 characters from 7 on and the
    // whole mark is 15 long.
    const size_t end = text.starts_with(OPENS) ? text.find(']') : std::string_view::npos;
    if (end == std::string_view::npos)
        return std::nullopt;
    std::string_view hex = text.substr(OPENS.size(), end - OPENS.size());
    if (hex.starts_with('#'))
        hex.remove_prefix(1);
    if (!text::is_hex(text::lower(hex), hex.size()) || (hex.size() != 6 && hex.size() != 8))
        return std::nullopt;
    return std::pair(Colour::from_hex(hex), end + 1);
}

std::vector<RichText::Piece> read(std::string_view marked) {
    std::vector<RichText::Piece> pieces;
    // The open colours, innermost last, so that a closing mark brings back the one around it. One
    // that is never closed lasts to the end.
    std::vector<Colour> colours;
    std::string text;
    const auto end_piece = [&] {
        if (!text.empty())
            pieces.push_back({std::exchange(text, {}), colours.empty() ? std::nullopt : std::optional(colours.back())});
    };
    while (!marked.empty()) {
        size_t read = 1;
        if (const auto opened = opening(marked)) {
            // The text so far is cut off before the stack changes, because `end_piece` gives it
            // the colour on top.
            end_piece();
            colours.push_back(opened->first);
            read = opened->second;
        } else if (marked.starts_with(CLOSES) && !colours.empty()) {
            end_piece();
            colours.pop_back();
            read = CLOSES.size();
        } else {
            // A doubled bracket adds one `[` and skips both. A closing mark with nothing open also
            // lands here and is shown.
            text += marked[0];
            read = marked.starts_with(BRACKET) ? BRACKET.size() : 1;
        }
        marked.remove_prefix(read);
    }
    end_piece();
    return pieces;
}

}

RichText::RichText(std::string_view marked) {
    set_kind("RichText");
    set_pointer(Pointer::ignores);
    set_marked(marked);
}

std::string RichText::escaped(std::string_view text) {
    return text::replace(text, "[", BRACKET);
}

void RichText::set_marked(std::string_view marked) {
    set_pieces(read(marked));
}

void RichText::set_pieces(std::vector<Piece> pieces) {
    if (pieces == _pieces)
        return;
    _pieces = std::move(pieces);
    _text.clear();
    for (const Piece& piece : _pieces)
        _text += piece.text;
    // Its lines are parts of the old text.
    _lines.clear();
    relayout();
}

void RichText::set_align(Align align) {
    if (align == _align)
        return;
    _align = align;
    redraw();
}

double RichText::wanted_width() {
    return std::ceil(_look.width(_text));
}

double RichText::least_height(double width) {
    return _text.empty() ? 0 : std::ceil(_look.height(_look.font.wrap(_text, _look.size, width).size()));
}

void RichText::arrange() {
    _lines.clear();
    // The first piece that reaches into the line, and where it begins.
    size_t piece = 0, begin = 0;
    // With the pieces `Red` and ` fox runs` and the lines `Red fox` and `runs`, the first line
    // gets a run from each piece. The second piece ends at 12, beyond that line's end at 7, so it
    // stays current and gives the next line its `runs`.
    for (const std::string_view line : _look.font.wrap(_text, _look.size, size().x)) {
        const auto start = static_cast<size_t>(line.data() - _text.data()), end = start + line.size();
        Line& made = _lines.emplace_back();
        made.width = _look.width(line);
        for (; piece < _pieces.size() && begin < end; begin += _pieces[piece++].text.size()) {
            const size_t piece_end = begin + _pieces[piece].text.size();
            const size_t from = std::max(start, begin), to = std::min(end, piece_end);
            if (from < to)
                made.runs.push_back({_look.width(line.substr(0, from - start)), line.substr(from - start, to - from),
                                     _pieces[piece].colour});
            if (piece_end > end)
                break;
        }
    }
}

void RichText::draw(Canvas& canvas) {
    Writing writing = _look.writing;
    double baseline = _look.font.ascent(_look.size);
    const Rect seen = canvas.visible();
    for (const Line& line : _lines) {
        // The baseline moves on before a line can be skipped, so unseen lines still take their
        // room.
        const double own = std::exchange(baseline, baseline + _look.line());
        if (!_look.reaches(seen, own))
            continue;
        const double rest = size().x - line.width;
        const double left = _align == Align::left ? 0 : _align == Align::center ? rest / 2 : rest;
        for (const Run& run : line.runs) {
            writing.colour = run.colour.value_or(_look.writing.colour);
            canvas.text(_look.font, _look.size, {left + run.x, own}, run.text, writing);
        }
    }
}
