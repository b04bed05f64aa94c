/*
 * Renders SVG drawings, turns the result into grids of covered cells and works on those grids. The
 * drawings are rendered twice: once small and together to find where they lie, then each alone in
 * a window that puts the whole in its place. Depths and the closing of gaps rest on a distance
 * transform that goes over all columns and then all rows. Filling holes and picking a piece rest
 * on one flood fill, whose callback decides which cells may be entered.
 */
#include "Tools/Art/shape.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Picture/image.h"
#include "Tools/Art/pencil.h"

namespace {

constexpr const char* DRAWINGS = "@iconify-json/game-icons/icons.json";
// Side of the square that drawings of the package fill.
constexpr double CANVAS = 512;
// Stands for "no such cell": larger than any squared distance in a grid of usual size, yet small
// enough that sums with it stay finite.
constexpr float FAR = 1e9f;

// A drawing that begins with a capital M is taken as path data, anything else as a name to look
// up.
std::string body(std::string_view drawing, Materials& materials) {
    if (drawing.starts_with('M'))
        return worded("<path d=\"%s\"/>", drawing);
    const Value icon = materials.part(DRAWINGS, worded("icons/%s", drawing));
    if (icon.is_null())
        throw Fault(worded("there is no drawing \"%s\"", drawing));
    // Only the alpha is read later, so black serves as well as any opaque colour.
    return text::replace(icon["body"].text(), "currentColor", "#000");
}

Image drawn(const std::string& inner, const Rect& view, int side) {
    return Image::read(
        worded("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"%d\" height=\"%d\" viewBox=\"%s %s %s %s\">"
               "%s</svg>",
               side, side, plain(view.x), plain(view.y), plain(view.width), plain(view.height), inner));
}

// One row or column of the distance transform: the lower envelope of parabolas.
void spread(const float* from, float* to, int count, int* places, float* borders) {
    // places holds the parabolas that are lowest somewhere, from left to right. places[n] is
    // lowest between borders[n] and borders[n + 1], so there is one border more than places.
    int last = 0;
    places[0] = 0;
    borders[0] = -FAR;
    borders[1] = FAR;
    // Where the parabolas over a and b cross. With 0 in cells 0 and 3 that is (9 - 0) / 6 = 1.5:
    // cells 0 and 1 are nearer to the first, 2 and 3 to the second.
    const auto meeting = [&](int a, int b) {
        return (from[a] + static_cast<float>(a * a) - from[b] - static_cast<float>(b * b)) /
               static_cast<float>(2 * (a - b));
    };
    for (int i = 1; i < count; i++) {
        float border = meeting(i, places[last]);
        // A parabola that is undercut before its own stretch begins is lowest nowhere and is
        // dropped. The first border is -FAR, below any crossing, so the first place is never
        // passed.
        while (border <= borders[last])
            border = meeting(i, places[--last]);
        places[++last] = i;
        borders[last] = border;
        borders[last + 1] = FAR;
    }
    // from is still read here after cells of to are written, so the two must not overlap.
    for (int i = 0, own = 0; i < count; i++) {
        while (borders[own + 1] < static_cast<float>(i))
            own++;
        const float away = static_cast<float>(i - places[own]);
        to[i] = away * away + from[places[own]];
    }
}

// Squared distances to the nearest cell that holds 0.
Heights spread(Heights squares) {
    const int side = squares.side;
    std::vector<int> places(static_cast<size_t>(side) + 1);
    std::vector<float> borders(static_cast<size_t>(side) + 2), line(static_cast<size_t>(side)), result = line;
    // Squared distances can be summed axis by axis. With the only 0 at (0, 0), the columns give 16
    // at (0, 4), and the rows then make 9 + 16 = 25 at (3, 4).
    for (int x = 0; x < side; x++) {
        for (int y = 0; y < side; y++)
            line[static_cast<size_t>(y)] = squares.at(x, y);
        spread(line.data(), result.data(), side, places.data(), borders.data());
        for (int y = 0; y < side; y++)
            squares.at(x, y) = result[static_cast<size_t>(y)];
    }
    for (int y = 0; y < side; y++) {
        std::copy_n(&squares.at(0, y), side, line.data());
        spread(line.data(), &squares.at(0, y), side, places.data(), borders.data());
    }
    return squares;
}

// to_inside chooses which cells count as the goal, covered or uncovered ones. What lies beyond the
// grid is no goal, so a thing cut off by the border isn't shallow there. Without any goal all
// values stay around FAR.
Heights squared_distances(const Shape& shape, bool to_inside) {
    Heights start(shape.side);
    for (size_t i = 0; i < shape.cells.size(); i++)
        start.cells[i] = (shape.cells[i] != 0) == to_inside ? 0 : FAR;
    return spread(std::move(start));
}

// enter has to mark the cell it accepts and refuse it the next time, or the loop never ends. It is
// asked only about cells of the grid, so it may index without a check. The list of waiting cells
// replaces recursion, which large areas would drive too deep.
template <class Enter>
void flood(const Shape& shape, int x, int y, Enter enter) {
    std::vector<std::pair<int, int>> waiting = {{x, y}};
    while (!waiting.empty()) {
        const auto [at_x, at_y] = waiting.back();
        waiting.pop_back();
        if (!shape.holds(at_x, at_y) || !enter(at_x, at_y))
            continue;
        waiting.insert(waiting.end(), {{at_x + 1, at_y}, {at_x - 1, at_y}, {at_x, at_y + 1}, {at_x, at_y - 1}});
    }
}

}

std::vector<Shape> silhouettes(const std::vector<std::string>& drawings, const Placement& placement, int side,
                               Materials& materials) {
    const double middle = CANVAS / 2;
    // The steps apply from right to left: middle to the origin, stretch or mirror, turn, and back.
    // So the stretch follows the drawing's own axes.
    const std::string turn =
        worded("<g transform=\"translate(%s %s) rotate(%s) scale(%s 1) translate(%s %s)\">", plain(middle),
               plain(middle), plain(placement.turn), plain((placement.mirrored ? -1 : 1) * placement.stretch),
               plain(-middle), plain(-middle));
    std::vector<std::string> bodies;
    std::string together = turn;
    for (const std::string& drawing : drawings)
        together += bodies.emplace_back(body(drawing, materials));
    // First small, to see where it lies.
    constexpr int LOOK = 256;
    // Twice the canvas each way, with the canvas in the middle: a corner turned by 45 degrees lies
    // 362 from the middle, and the view reaches 512.
    const Rect all = {-middle, -middle, 2 * CANVAS, 2 * CANVAS};
    const Area lies = drawn(together + "</g>", all, LOOK).drawn();
    if (lies.empty())
        throw Fault(worded("nothing is seen of \"%s\"", drawings.empty() ? "" : drawings[0]));
    const double unit = all.width / LOOK;
    const Rect own = {all.x + lies.x * unit, all.y + lies.y * unit, lies.width * unit, lies.height * unit};

    // Side of the window in units of the canvas. A drawing 400 long with size 0.5 gets a window of
    // 800 and so takes up half of it. The size must be above 0.
    const double view = std::max(own.width, own.height) / placement.size;
    const Point corner = own.center() - placement.middle * view;
    std::vector<Shape> shapes;
    // All drawings share one window, so they keep their places relative to each other, and the
    // shapes come in the order of the drawings.
    for (const std::string& one : bodies) {
        const Image image = drawn(turn + one + "</g>", {corner.x, corner.y, view, view}, side);
        Shape& shape = shapes.emplace_back(side);
        for (size_t i = 0; i < shape.cells.size(); i++)
            shape.cells[i] = image.pixels()[i].a > 127;
    }
    return shapes;
}

Heights depths(const Shape& shape) {
    Heights away = squared_distances(shape, false);
    for (float& square : away.cells)
        square = std::sqrt(square);
    return away;
}

// Grows the shape by reach, then takes as much away again from outside. With reach 2 a long slit
// of 4 cells is grown over and stays filled; in one of 5 the middle cell stays open and the
// shrinking opens its neighbours again.
Shape closed(const Shape& shape, double reach) {
    const auto limit = static_cast<float>(reach * reach);
    const Heights to_shape = squared_distances(shape, true);
    Shape grown(shape.side);
    for (size_t i = 0; i < grown.cells.size(); i++)
        grown.cells[i] = to_shape.cells[i] <= limit;
    const Heights to_outside = squared_distances(grown, false);
    for (size_t i = 0; i < grown.cells.size(); i++)
        grown.cells[i] = shape.cells[i] || to_outside.cells[i] > limit;
    return grown;
}

// Starts with everything covered and clears what a flood from the border cells reaches. It moves
// in four directions only, so an outline whose cells touch just at corners still keeps it out.
Shape filled(const Shape& shape) {
    Shape all(shape.side, 1);
    const auto enter = [&](int x, int y) {
        if (shape.at(x, y) || !all.at(x, y))
            return false;
        all.at(x, y) = 0;
        return true;
    };
    for (int i = 0; i < shape.side; i++)
        for (const auto& [x, y] : {std::pair{i, 0}, {i, shape.side - 1}, {0, i}, {shape.side - 1, i}})
            flood(shape, x, y, enter);
    return all;
}

// The point may lie in a gap or beyond the grid, as the search takes the nearest covered cell, the
// first one on a tie. For an empty shape the flood is refused at once and the result is empty.
Shape piece(const Shape& shape, int x, int y) {
    int nearest = std::numeric_limits<int>::max(), from_x = 0, from_y = 0;
    for (int at_y = 0; at_y < shape.side; at_y++)
        for (int at_x = 0; at_x < shape.side; at_x++) {
            const int away = (at_x - x) * (at_x - x) + (at_y - y) * (at_y - y);
            if (shape.at(at_x, at_y) && away < nearest) {
                nearest = away;
                from_x = at_x;
                from_y = at_y;
            }
        }
    Shape own(shape.side);
    flood(shape, from_x, from_y, [&](int at_x, int at_y) {
        if (!shape.at(at_x, at_y) || own.at(at_x, at_y))
            return false;
        own.at(at_x, at_y) = 1;
        return true;
    });
    return own;
}

// The polygon is in cells of the grid, and the middle of a cell decides.
Shape inside(const Shape& shape, const std::vector<Point>& polygon) {
    Shape own(shape.side);
    for (int y = 0; y < shape.side; y++)
        for (int x = 0; x < shape.side; x++)
            if (shape.at(x, y))
                own.at(x, y) = pencil::inside(polygon, {x + 0.5, y + 0.5});
    return own;
}
