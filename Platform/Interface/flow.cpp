#include "Platform/Interface/flow.h"

#include <algorithm>

void Flow::set_gaps(double across, double down) {
    if (_gaps == Size{across, down})
        return;
    _gaps = {across, down};
    relayout();
}

void Flow::set_align(Fill align) {
    if (align == _align)
        return;
    _align = align;
    relayout();
}

std::vector<Flow::Line> Flow::_lines(double width) {
    std::vector<Line> lines;
    for (Control* part : parts()) {
        const double needed = std::max(part->width_needed(), std::min(part->width_wanted(), width));
        if (lines.empty() || lines.back().width + _gaps.x + needed > width)
            lines.emplace_back();
        Line& line = lines.back();
        line.width += line.parts.empty() ? needed : needed + _gaps.x;
        line.height = std::max(line.height, part->height_needed(needed));
        line.parts.push_back(part);
    }
    return lines;
}

double Flow::least_width() {
    double width = 0;
    for (Control* part : parts())
        width = std::max(width, part->width_needed());
    return width;
}

double Flow::least_height(double width) {
    double height = 0;
    for (const Line& line : _lines(width))
        height += line.height + _gaps.y;
    return parts().empty() ? 0 : height - _gaps.y;
}

void Flow::arrange() {
    double top = 0;
    for (const Line& line : _lines(size().x)) {
        const double rest = size().x - line.width;
        double left = _align == Fill::center ? rest / 2 : _align == Fill::end ? rest : 0;
        for (Control* part : line.parts) {
            place_grown(*part, {left, top, std::min(part->width_wanted(), size().x), line.height});
            left += part->size().x + _gaps.x;
        }
        top += line.height + _gaps.y;
    }
}
