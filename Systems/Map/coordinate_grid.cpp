/*
 * Draws the map's grid: lines, column numbers along the top, row letters at the left and, once
 * squares are large enough, a name in each. The view's corners are turned into map units to find
 * the squares in sight, and their lines and captions are turned back into screen units. Captions
 * give way: numbers to the names on the borders, square names to the letters and numbers at the
 * edge.
 */
#include "Systems/Map/coordinate_grid.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/world_coordinates.h"
#include "Platform/Core/number.h"
#include "Systems/Map/map_captions.h"
#include "Systems/Map/sector_borders.h"
#include "Systems/UI/ui_theme.h"

using world_coordinates::STEP;

namespace {

constexpr Colour LINE{0.9f, 0.85f, 0.69f}, INK{0.92f, 0.87f, 0.74f};
constexpr double CAPTIONS = 0.8, NAMES = 0.4;
// From this side on a square has room for its name.
constexpr double NAMED = 100;
constexpr int CAPTION = 14;
// From the edge to the letters of the rows.
constexpr double ASIDE = 14;

struct Range {
    int64_t from;
    int64_t to;
};

// The squares in sight within the map, `to` being one past the last. In units of STEP, a map from
// 0 to 10 seen from 2.3 to 5.1 gives 2 and 6. Seen from 12 to 15 it gives 12 and 10, and the loops
// over it don't run.
Range squares(double lower, double upper, double from, double to) {
    return {
        std::max<int64_t>(std::llround(lower / STEP), static_cast<int64_t>(std::floor(from / STEP))),
        std::min<int64_t>(static_cast<int64_t>(std::ceil(upper / STEP)), static_cast<int64_t>(std::ceil(to / STEP)))};
}

Colour faded(const Colour& colour, double opacity) {
    return colour.with_alpha(static_cast<float>(opacity));
}

void write(Canvas& canvas, Point baseline, const std::string& text, double opacity, Align align = Align::center) {
    map_captions::outlined(canvas, FieldTheme::BODY_FONT, baseline, text, CAPTION, faded(INK, opacity), align);
}

}

void coordinate_grid::draw(Canvas& canvas, const map_view& view, double fade) {
    const Rect area = view.seen_world();
    if (fade <= 0 || area.empty())
        return;
    const Point from = view.to_map({0, 0}), to = view.to_map(view.size);
    const Range columns = squares(view.lower.x, view.upper.x, from.x, to.x);
    const Range rows = squares(view.lower.y, view.upper.y, from.y, to.y);
    // One square's side on the screen, which decides below what has room.
    const double side = view.extent * STEP, letters = FieldTheme::scaled_size(CAPTION);
    const auto place = [&](int64_t column, int64_t row) {
        return view.to_screen({static_cast<double>(column) * STEP, static_cast<double>(row) * STEP});
    };

    // Lines get stronger as the map comes closer: 0.065 up to a zoom of 0.6, rising to 0.12 from
    // 2.5 on, times the fade.
    const Colour line = faded(LINE, fade * (0.065 + 0.055 * smoothstep(0.6, 2.5, view.zoom)));
    // Up to and including `to`, since there is one line more than squares; the captions below stop
    // before it.
    for (int64_t column = columns.from; column <= columns.to; column++)
        canvas.line({place(column, 0).x, area.y}, {place(column, 0).x, area.bottom()}, line);
    for (int64_t row = rows.from; row <= rows.to; row++)
        canvas.line({area.x, place(0, row).y}, {area.right(), place(0, row).y}, line);

    // Leaves out captions that would run into each other. With letters of 14 and a side of 10, 28
    // / 10 is rounded up to 3, so the numbers are 1, 4, 7. The lower bound of 1 keeps a tiny side
    // from blowing up the quotient.
    const int64_t stride = std::max<int64_t>(1, static_cast<int64_t>(std::ceil(2 * letters / std::max(1.0, side))));
    const std::vector<Rect> names = sector_borders::captions(view);
    for (int64_t column = columns.from; column < columns.to; column++) {
        const double middle = place(column, 0).x + side / 2;
        const Rect caption{middle - letters, area.y, 2 * letters, letters + 10};
        const bool free = std::ranges::none_of(names, [&](const Rect& name) { return name.overlaps(caption); });
        // Counted from the map's column 0 and not from the first in sight, so the same columns
        // keep their numbers while the map moves. The distances at both ends keep numbers out of
        // the corners.
        if (column % stride == 0 && middle >= area.x + 26 && middle <= area.right() - 24 && free)
            write(canvas, {middle, area.y + letters + 4}, std::to_string(column + 1), CAPTIONS * fade);
    }
    for (int64_t row = rows.from; row < rows.to; row++) {
        const double middle = place(0, row).y + side / 2;
        if (row % stride == 0 && middle >= area.y + 44 && middle <= area.bottom() - 42)
            write(canvas, {area.x + ASIDE, middle + 0.3 * letters}, world_coordinates::row_name(row), CAPTIONS * fade,
                  Align::left);
    }
    if (side < NAMED)
        return;
    // Names whose middle lies near the edge are left out.
    const Rect inner = area.grown(-26);
    for (int64_t row = rows.from; row < rows.to; row++)
        for (int64_t column = columns.from; column < columns.to; column++) {
            // The baseline lies a little below the middle, so that the letters themselves are
            // centred on it.
            const Point middle = place(column, row) + Point{side, side} / 2,
                        baseline = middle + Point{0, 0.3 * letters};
            const std::string name = world_coordinates::caption(view.to_map(middle), view.upper, view.lower);
            // It gives way to its row's letter and its column's number.
            const Rect there = map_captions::area(name, baseline, CAPTION);
            const double letter =
                FieldTheme::text_width(FieldTheme::BODY_FONT, world_coordinates::row_name(row), CAPTION);
            if (inner.holds(middle) && there.x > area.x + ASIDE + letter && there.y > area.y + letters)
                write(canvas, baseline, name, NAMES * fade);
        }
}
