#include "Platform/Interface/text_look.h"

#include <algorithm>

#include "Platform/Core/text.h"
#include "Platform/Picture/letters.h"

namespace {

LargerLetters offered = nullptr;
// Widths are rounded somewhere on their way.
constexpr double ROUNDING = 0.5;

}

void offer_larger_letters(LargerLetters offer) {
    offered = offer;
}

void TextLook::look_up(const Control& control) {
    asked = {control.font(), control.number("font_size", 24)};
    larger = offered ? offered(control, asked) : std::vector<Letters>();
    spacing = control.number("line_spacing");
    writing.colour = control.colour("font_color");
    writing.outline = control.number("outline_size");
    writing.outline_colour = control.colour("outline_color", rgb(0));
    writing.shadow = control.colour("shadow_color", rgb(0, 0));
    shadow = {control.number("shadow_x"), control.number("shadow_y")};
    shadow_part = control.number("shadow_part");
    take(larger.empty() ? asked : larger.front());
}

void TextLook::take(const Letters& letters) {
    font = letters.font;
    size = letters.size;
    writing.shadow_offset = {std::max(shadow.x, shadow_part * size), std::max(shadow.y, shadow_part * size)};
}

Rect TextLook::letters(const std::vector<std::string>& lines, Point baseline, Align align, double room) const {
    Rect covered;
    for (const std::string& text : lines) {
        const double rest = room - width(text);
        const double indent = align == Align::center ? rest / 2 : align == Align::right ? rest : 0;
        const Rect area = letters_area(font, text, size).moved(baseline + Point{indent, 0});
        if (!area.empty())
            covered = covered.empty() ? area : covered.with(area);
        baseline.y += line();
    }
    return covered;
}

std::vector<TextLine> TextLook::lines(std::string_view text, double width) const {
    std::vector<TextLine> lines;
    size_t before = 0;
    int start = 0;
    for (const std::string_view line : font.wrap(text, size, width)) {
        const auto begin = static_cast<size_t>(line.data() - text.data());
        start += static_cast<int>(text::length(text.substr(before, begin - before)));
        before = begin;
        lines.push_back({start, std::string(line)});
    }
    return lines;
}

bool TextLook::words_fit(std::string_view text, double room) const {
    for (const std::string_view line : text::split(text, "\n"))
        for (const std::string_view word : text::split(line, " "))
            if (width(word) > room + ROUNDING)
                return false;
    return true;
}
