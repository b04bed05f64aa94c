/*
 * Turns the sectors' sides into dashes on the screen and finds spots for the sectors' captions,
 * then paints both. edges() gives the sides in map points, strokes() clips them to the view as
 * dashes, and draw() paints those. Captions come from names(), which weighs possible spots by what
 * hidden_by() counts over them. Nothing is kept between calls, so captions() and draw_names()
 * agree only when given the same view.
 */
#include "Systems/Map/sector_borders.h"

#include <cmath>

#include "Data/Models/points.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"
#include "Systems/Map/map_captions.h"
#include "Systems/Retro/Place/retro_roads.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Screen lengths: 11 of dash and 7 of gap make one period, and each line lies 2.4 to its side of
// the border.
constexpr double PERIOD = 18, DASH = 11, APART = 2.4;
constexpr int NAME = 18;
// A smaller part of a sector stays without its name.
constexpr Size NAMED{130, 55};

struct Caption {
    std::string text;
    Point baseline;
};

Rect area_of(const Caption& name) {
    const double letters = FieldTheme::scaled_size(NAME),
                 width = FieldTheme::text_width(FieldTheme::BODY_FONT, name.text, NAME);
    return {name.baseline.x - width / 2, name.baseline.y - letters, width, letters + 6};
}

// Where nothing hides it: above, or else aside or below.
Caption placed(const map_view& view, const std::string& text, const Rect& part) {
    Caption best;
    int least = 1000;
    // Only a lower count replaces the best, so on a tie the earlier spot wins: upper row before
    // lower, middle before the sides.
    for (const double down : {35.0, part.height - 16})
        for (const double across : {0.5, 0.28, 0.72}) {
            const Caption own = {text, {part.x + across * part.width, part.y + down}};
            const Rect area = area_of(own);
            // In a part 200 wide, 0.28 puts the text's middle at 56, so a text wider than 112 is
            // passed over here.
            if (area.x < part.x || area.right() > part.right())
                continue;
            if (const int hidden = sector_borders::hidden_by(view, area); hidden < least) {
                least = hidden;
                best = own;
            }
        }
    return least < 1000 ? best : Caption{text, {part.center().x, part.y + 35}};
}

std::vector<Caption> names(const map_view& view) {
    std::vector<Caption> all;
    for (const Value& sector : world_geometry::sectors().items()) {
        const Point corner = view.to_screen(to_point(sector["origin"]));
        const Rect part = Rect(corner, {view.extent, view.extent}).cut({{}, view.size});
        if (part.width >= NAMED.x && part.height >= NAMED.y)
            all.push_back(placed(view, "Сектор " + sector["name"].text(), part));
    }
    return all;
}

// One of a border's two lines.
void dash(std::vector<sector_borders::Stroke>& dashes, Point from, Point to, bool flat, const Size& size) {
    const double across = flat ? from.y : from.x, width = flat ? size.y : size.x;
    const double first = flat ? from.x : from.y, last = flat ? to.x : to.y;
    const double begin = std::max(0.0, first), end = std::min(flat ? size.x : size.y, last);
    if (across < 0 || across > width || begin >= end)
        return;
    // Dashes are counted from the border's own start, not from the edge of the screen. With first
    // at -40 and begin at 0, k starts at 2: the dash from -4 to 7 is cut to 0 to 7, and the next
    // begins at 14.
    for (double k = std::floor((begin - first) / PERIOD); first + PERIOD * k < end; k++) {
        const double a = std::max(begin, first + PERIOD * k), b = std::min(end, first + PERIOD * k + DASH);
        if (a < b)
            dashes.push_back(flat ? sector_borders::Stroke{{a, across}, {b, across}}
                                  : sector_borders::Stroke{{across, a}, {across, b}});
    }
}

}

std::vector<sector_borders::Stroke> sector_borders::edges() {
    std::vector<Stroke> all;
    for (const Value& sector : world_geometry::sectors().items()) {
        const Point a = to_point(sector["origin"]), b = a + Point{1, 0}, c = a + Point{0, 1}, d = a + Point{1, 1};
        // Each side runs towards the larger coordinate, so neighbours give the same pair for a
        // shared side and the search finds it. The right side of a sector at (0, 0) and the left
        // side of one at (1, 0) both run from (1, 0) to (1, 1).
        for (const Stroke& side : {Stroke{a, b}, Stroke{b, d}, Stroke{c, d}, Stroke{a, c}})
            if (std::ranges::find(all, side) == all.end())
                all.push_back(side);
    }
    return all;
}

std::vector<sector_borders::Stroke> sector_borders::strokes(const map_view& view) {
    std::vector<Stroke> dashes;
    for (const auto& [from, to] : edges()) {
        const Point a = view.to_screen(from), b = view.to_screen(to);
        const bool flat = std::abs(a.y - b.y) < 0.01;
        for (const double aside : {-APART, APART}) {
            const Point by = flat ? Point{0, aside} : Point{aside, 0};
            dash(dashes, a + by, b + by, flat, view.size);
        }
    }
    return dashes;
}

int sector_borders::hidden_by(const map_view& view, const Rect& name) {
    constexpr Size SIGN{110, 76};
    constexpr double ROAD = 6, STEPS = 6;
    int count = 0;
    for (const auto& [start, end] : retro_roads::roads()) {
        const Point from = view.to_screen(start), to = view.to_screen(end);
        // Seven points along the caption's middle line are tested against the road. The first one
        // near enough ends the loop, so a road counts once however long it runs beneath the text.
        for (double step = 0; step <= STEPS; step++)
            if (const Point at{name.x + name.width * step / STEPS, name.center().y};
                world_geometry::segment_distance(at, from, to) < name.height / 2 + ROAD) {
                count++;
                break;
            }
    }
    for (const Value& place : travel_model::map_definition("world")["regions"].items())
        if (place["location_id"].is_text() &&
            Rect(view.to_screen(to_point(place["center"])) - SIGN / 2, SIGN).overlaps(name))
            count++;
    return count;
}

std::vector<Rect> sector_borders::captions(const map_view& view) {
    std::vector<Rect> areas;
    for (const Caption& name : names(view))
        areas.push_back(area_of(name));
    return areas;
}

void sector_borders::draw(Canvas& canvas, const map_view& view) {
    constexpr Colour SHADE{0, 0, 0, 0.66f}, LINE{0.81f, 0.76f, 0.64f, 0.68f};
    std::vector<Point> pairs;
    for (const auto& [from, to] : strokes(view)) {
        pairs.push_back(from);
        pairs.push_back(to);
    }
    // The wide dark stroke goes first; in the other order it would cover the light one.
    canvas.segments(pairs, SHADE, 3.6);
    canvas.segments(pairs, LINE, 1.7);
}

void sector_borders::draw_names(Canvas& canvas, const map_view& view) {
    constexpr Colour INK{0.94f, 0.89f, 0.77f, 0.85f};
    for (const Caption& name : names(view))
        map_captions::outlined(canvas, FieldTheme::BODY_FONT, name.baseline, name.text, NAME, INK);
}
