#include "Platform/Interface/grid.h"

#include <algorithm>
#include <numeric>

#include "Platform/Core/number.h"
#include "Platform/Interface/series.h"

namespace {

double total(const std::vector<double>& sizes, double gap) {
    return sizes.empty() ? 0 : std::accumulate(sizes.begin(), sizes.end(), gap * static_cast<double>(sizes.size() - 1));
}

}

void Grid::set_columns(int columns) {
    columns = std::max(1, columns);
    if (columns == _columns)
        return;
    _columns = columns;
    relayout();
}

void Grid::set_column_width(double width, int least, int most) {
    _column_width = width;
    _least = std::max(1, least);
    _most = std::max(_least, most);
    relayout();
}

void Grid::set_even(bool even) {
    if (even == _even)
        return;
    _even = even;
    relayout();
}

void Grid::set_gaps(double across, double down) {
    if (_gaps == Size{across, down})
        return;
    _gaps = {across, down};
    relayout();
}

void Grid::fit(double width) {
    if (_column_width > 0)
        set_columns(std::clamp(static_cast<int>(cut((width + _gaps.x) / (_column_width + _gaps.x))), _least, _most));
}

double Grid::least_width() {
    // Later it may choose fewer columns than it has now.
    const auto columns = static_cast<size_t>(_column_width > 0 ? _least : _columns);
    std::vector<double> widths(std::min(columns, std::max<size_t>(1, parts().size())));
    for (size_t i = 0; i < parts().size(); i++)
        widths[i % widths.size()] = std::max(widths[i % widths.size()], parts()[i]->width_needed());
    if (_even)
        std::fill(widths.begin(), widths.end(), *std::max_element(widths.begin(), widths.end()));
    return total(widths, _gaps.x);
}

std::vector<double> Grid::_widths(double width) {
    const auto columns = static_cast<size_t>(_columns);
    std::vector<double> needs(columns), ratios(columns);
    for (size_t i = 0; i < parts().size(); i++) {
        needs[i % columns] = std::max(needs[i % columns], parts()[i]->width_needed());
        ratios[i % columns] = std::max(ratios[i % columns], parts()[i]->stretch().x);
    }
    const double room = width - _gaps.x * (_columns - 1);
    if (_even)
        return std::vector<double>(columns, room / _columns);
    const bool stretches = std::any_of(ratios.begin(), ratios.end(), [](double ratio) { return ratio > 0; });
    if (!stretches && (columns == 1 || _column_width > 0))
        std::fill(ratios.begin(), ratios.end(), 1);
    return share_out(room, needs, ratios);
}

std::vector<double> Grid::_heights(const std::vector<double>& widths, double height) {
    const size_t rows = (parts().size() + widths.size() - 1) / widths.size();
    std::vector<double> needs(rows), ratios(rows);
    for (size_t i = 0; i < parts().size(); i++) {
        Control* part = parts()[i];
        const double width = part->width_in(widths[i % widths.size()]);
        needs[i / widths.size()] = std::max(needs[i / widths.size()], part->height_needed(width));
        ratios[i / widths.size()] = std::max(ratios[i / widths.size()], part->stretch().y);
    }
    return share_out(height - _gaps.y * static_cast<double>(rows) + _gaps.y, needs, ratios);
}

double Grid::least_height(double width) {
    return total(_heights(_widths(width), 0), _gaps.y);
}

void Grid::arrange() {
    const std::vector<double> widths = _widths(size().x), heights = _heights(widths, size().y);
    Point at;
    for (size_t i = 0; i < parts().size(); i++) {
        const size_t column = i % widths.size(), row = i / widths.size();
        if (column == 0 && row > 0)
            at = {0, at.y + heights[row - 1] + _gaps.y};
        place_grown(*parts()[i], {at, {widths[column], heights[row]}});
        at.x += widths[column] + _gaps.x;
    }
}
