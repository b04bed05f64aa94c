/*
 * Lays children out along one axis, sharing the room out by needs and stretch ratios, with gaps
 * between them. `share_out` does the sums for both directions, and `_widths` and `_heights` feed
 * it after taking the gaps off. Measuring and `arrange` use the same two, so a row's height is
 * found at the very widths its children are then offered. Across the series each child is offered
 * the whole size.
 */
#include "Platform/Interface/series.h"

#include <algorithm>
#include <numeric>

std::vector<double> share_out(double room, const std::vector<double>& needs, const std::vector<double>& ratios) {
    std::vector<double> sizes = needs;
    std::vector<size_t> stretching;
    double left = room;
    double ratio = 0;
    for (size_t i = 0; i < needs.size(); i++) {
        if (ratios[i] > 0) {
            stretching.push_back(i);
            ratio += ratios[i];
        } else {
            left -= needs[i];
        }
    }
    // Whoever needs more than its share keeps its need, and the others share what then is left.
    for (bool settled = false; !settled;) {
        settled = true;
        // With a room of 100, needs of 50, 10 and 10 and equal ratios, a share is 33.3. The first
        // keeps its 50 and the others get 25 each. Taking one out makes the shares of the rest
        // smaller, so the search starts over until nobody drops out.
        for (size_t k = 0; k < stretching.size(); k++) {
            const size_t i = stretching[k];
            if (needs[i] <= left * ratios[i] / ratio)
                continue;
            left -= needs[i];
            ratio -= ratios[i];
            stretching.erase(stretching.begin() + static_cast<std::ptrdiff_t>(k));
            settled = false;
            break;
        }
    }
    for (const size_t i : stretching)
        sizes[i] = left * ratios[i] / ratio;
    return sizes;
}

void Series::set_down(bool down) {
    if (down == _down)
        return;
    _down = down;
    relayout();
}

void Series::set_gap(double gap) {
    if (gap == _gap)
        return;
    _gap = gap;
    relayout();
}

void Series::set_align(Fill align) {
    if (align == _align)
        return;
    _align = align;
    relayout();
}

double Series::least_width() {
    double width = 0;
    for (Control* part : parts())
        width = _down ? std::max(width, part->width_needed()) : width + part->width_needed() + _gap;
    // Each part of a row added a gap, and the last one has none after it: 40 and 60 with a gap of
    // 12 make 112.
    return _down || parts().empty() ? width : width - _gap;
}

double Series::wanted_width() {
    double width = 0;
    for (Control* part : parts())
        width = _down ? std::max(width, part->width_wanted()) : width + part->width_wanted() + _gap;
    return _down || parts().empty() ? width : width - _gap;
}

std::vector<double> Series::_widths(double width) {
    std::vector<double> needs, ratios;
    for (Control* part : parts()) {
        needs.push_back(part->width_needed());
        ratios.push_back(part->stretch().x);
    }
    // Needs at least one part, as the unsigned count less one would wrap round at zero.
    // `least_height` and `arrange` return early for that.
    return share_out(width - _gap * static_cast<double>(needs.size() - 1), needs, ratios);
}

std::vector<double> Series::_heights(double width, double height) {
    std::vector<double> needs, ratios;
    for (Control* part : parts()) {
        needs.push_back(part->height_needed(part->width_in(width)));
        ratios.push_back(part->stretch().y);
    }
    return share_out(height - _gap * static_cast<double>(needs.size() - 1), needs, ratios);
}

double Series::least_height(double width) {
    if (parts().empty())
        return 0;
    if (_down) {
        // With no room to share and a gap that isn't negative, even those that stretch fall back
        // to their needs.
        const std::vector<double> heights = _heights(width, 0);
        return std::accumulate(heights.begin(), heights.end(), _gap * static_cast<double>(heights.size() - 1));
    }
    const std::vector<double> widths = _widths(width);
    double height = 0;
    for (size_t i = 0; i < widths.size(); i++)
        height = std::max(height, parts()[i]->height_needed(parts()[i]->width_in(widths[i])));
    return height;
}

void Series::arrange() {
    if (parts().empty())
        return;
    const double room = _down ? size().y : size().x;
    const std::vector<double> sizes = _down ? _heights(size().x, size().y) : _widths(size().x);
    const double taken = std::accumulate(sizes.begin(), sizes.end(), _gap * static_cast<double>(sizes.size() - 1));
    // Once a child has taken up the rest, `taken` is the whole room and every alignment begins at
    // 0.
    double at = _align == Fill::center ? (room - taken) / 2 : _align == Fill::end ? room - taken : 0;
    for (size_t i = 0; i < sizes.size(); i++) {
        place_grown(*parts()[i], _down ? Rect{0, at, size().x, sizes[i]} : Rect{at, 0, sizes[i], size().y});
        at += sizes[i] + _gap;
    }
}
