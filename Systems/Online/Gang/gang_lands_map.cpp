/*
 * Draws the lands scaled to fit the control, with zones, territories and their names on top.
 * show() stores the data and asks for a redraw only when something changed; draw() then works out
 * one scale, has _mark() turn each territory into a Mark in pixels, and hands the marks to
 * draw_mark() and draw_names(). The order of drawing is the order of layers: picture, frame,
 * zones, every mark, and names last, so that no mark covers a name.
 */
#include "Systems/Online/Gang/gang_lands_map.h"

#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/Online/community_layout.h"

namespace {

// In land points.
constexpr Size LANDS{32000, 24000};
constexpr Colour FRAME{0.8f, 0.65f, 0.35f, 0.8f};
constexpr Colour GREEN{0.3f, 0.95f, 0.45f, 0.55f}, GREEN_EDGE{0.55f, 1, 0.65f};
constexpr Colour NOBODY{0.72f, 0.72f, 0.68f};
constexpr Colour CAPTURE = rgb(0xff5a3a);
// Least radii in pixels, so that marks don't vanish on a small map. At 0.025 pixels to a land
// point, a radius of 400 points would be 10 pixels and is raised to 16.
constexpr double LEAST_GREEN = 7, LEAST_TERRITORY = 16;
constexpr int NAME = 12;

void draw_mark(Canvas& canvas, const gang_lands_map::Mark& mark) {
    canvas.disc(mark.place, mark.radius, mark.tint.with_alpha(0.42f));
    canvas.ring(mark.place, mark.radius, mark.own ? rgb(0xffffff) : mark.tint, mark.own ? 3 : 1.5);
    // Without a picture the disc and its ring still show the territory.
    if (const Picture sign = community_layout::load(mark.sign)) {
        const double side = 1.6 * mark.radius;
        canvas.picture(sign, {mark.place.x - side / 2, mark.place.y - side / 2, side, side}, {.hard = true});
    }
    // The arc runs just outside the ring from -PI/2: 0.25 makes a quarter of a turn, 1 a full
    // circle. _mark() has already limited the value to 1.
    if (mark.captured > 0)
        canvas.arc(mark.place, mark.radius + 4, -PI / 2, -PI / 2 + mark.captured * TAU, CAPTURE, 4);
}

// Where a name of that size may stand: below its mark or above it, in the middle or moved aside; then beside it. Only
// where all that is taken it may lie over the frame.
std::vector<Rect> places(const gang_lands_map::Mark& mark, Size name, const Rect& lands) {
    // The order is the preference, since draw_names() takes the first place that is free.
    std::vector<Rect> all;
    // Tries five shifts, each below the mark and then above it. A name 80 wide at x = 200 starts
    // at 160, then 180, 140, 200 and 120. The inner max keeps the bounds of clamp in order when a
    // name is wider than the map; reversed bounds would be undefined behaviour.
    const auto add_rows = [&](double lowest) {
        for (const double aside : {0.0, 0.25, -0.25, 0.5, -0.5})
            for (const double top : {mark.place.y + mark.radius + 4, mark.place.y - mark.radius - name.y - 6}) {
                // Names at the edge stay on the map.
                const double left = std::clamp(mark.place.x + (aside - 0.5) * name.x, lands.x,
                                               std::max(lands.x, lands.right() - name.x));
                if (top >= lands.y && top + name.y <= lowest)
                    all.push_back({{left, top}, name});
            }
    };
    add_rows(lands.bottom() - 6);
    // Places beside the mark aren't pushed inwards: one that would cross the left or right edge is
    // left out.
    for (const double left : {mark.place.x + mark.radius + 6, mark.place.x - mark.radius - 6 - name.x})
        if (left >= lands.x && left + name.x <= lands.right())
            all.push_back({{left, mark.place.y - name.y / 2}, name});
    // The last resort lets half of a name's height hang below the map. It offers the earlier rows
    // again too, but those have been tried by then.
    add_rows(lands.bottom() + name.y / 2);
    return all;
}

// Where there is no room for all, those that matter to the player have theirs.
void draw_names(Canvas& canvas, const Rect& lands, std::vector<gang_lands_map::Mark> marks) {
    const int points = FieldTheme::font_size(NAME);
    const Font& font = FieldTheme::tier_font(points);
    // Squares around all marks are gathered first, so a name avoids even the signs of territories
    // whose names come later.
    std::vector<Rect> signs, names;
    for (const auto& mark : marks)
        signs.push_back(Rect{mark.place, {}}.grown(mark.radius));
    const auto clear = [](const Rect& area, const std::vector<Rect>& taken) {
        return std::ranges::none_of(taken, [&area](const Rect& other) { return other.overlaps(area); });
    };
    // His own territory weighs 2 and a capture 1, so the order is 3, 2, 1, 0: own under capture,
    // own, others under capture, the rest. The stable sort keeps equals in the order they came.
    std::ranges::stable_sort(marks, std::greater(),
                             [](const auto& mark) { return 2 * mark.own + (mark.captured > 0); });
    for (const auto& mark : marks) {
        const Size name{FieldTheme::text_width(font, mark.name, points), static_cast<double>(points)};
        const std::vector<Rect> all = places(mark, name, lands);
        auto place =
            std::ranges::find_if(all, [&](const Rect& area) { return clear(area, signs) && clear(area, names); });
        // His own stand even over a sign, but nobody reads one name through another.
        if (place == all.end() && mark.own)
            place = std::ranges::find_if(all, [&](const Rect& area) { return clear(area, names); });
        // Only the name is left out; the mark itself is already drawn.
        if (place == all.end())
            continue;
        FieldTheme::draw_outlined(canvas, font, {place->x, place->y + points * 0.85}, mark.name, points);
        names.push_back(*place);
    }
}

}

gang_lands_map::gang_lands_map() : _lands(community_layout::load(gang_model::LANDS_PICTURE)) {
    set_name("GangLandsMap");
    set_pointer(Pointer::ignores);
}

void gang_lands_map::show(const Value& territories, const Value& mine) {
    if (territories == _territories && mine == _mine)
        return;
    _territories = territories;
    _mine = mine;
    redraw();
}

// A positive attack is a percentage: 40 gives 0.4. Otherwise, during an attack or a contest, the
// lost part of the hold counts: 70 left gives 0.3, and a missing hold is read as 100, which gives
// 0. The result isn't limited here.
double gang_lands_map::captured(const Value& territory) {
    const double attack = territory["attack"].real();
    if (attack > 0)
        return attack / 100;
    // First the holder loses his hold.
    const std::string_view state = territory["state"].view();
    return state == "attack" || state == "contested" ? 1 - territory["hold"].real(100) / 100 : 0;
}

void gang_lands_map::draw(Canvas& canvas) {
    // The smaller scale keeps the proportions and the larger side gets margins: a control of 1000
    // by 600 gives 0.025, a map of 800 by 600, and 100 free on the left and right.
    const double unit = std::min(size().x / LANDS.x, size().y / LANDS.y);
    const Size drawn = LANDS * unit;
    const Rect lands{(size().x - drawn.x) / 2, (size().y - drawn.y) / 2, drawn.x, drawn.y};
    if (_lands)
        canvas.picture(_lands, lands, {.tint = {0.86f, 0.86f, 0.86f}});
    canvas.outline(lands, FRAME, 2);
    for (const Value& zone : gang_model::rules()["hq"]["green_zones"].items()) {
        const Point place = Point{lands.x, lands.y} + to_point(zone["point"]) * unit;
        const double radius = std::max(LEAST_GREEN, zone["radius"].real() * unit);
        canvas.disc(place, radius, GREEN);
        canvas.ring(place, radius, GREEN_EDGE, 1.5);
    }
    // A territory without rules has no point to stand on, so it is passed over.
    std::vector<Mark> marks;
    for (const Value& territory : _territories.items())
        if (const Value rules = gang_model::territory(territory["id"].view()); !rules.empty())
            marks.push_back(_mark(territory, rules, lands));
    for (const Mark& mark : marks)
        draw_mark(canvas, mark);
    draw_names(canvas, lands, std::move(marks));
}

// Finds the scale again from the width of the drawn map: 800 / 32000 is 0.025, so with margins of
// 100 and 0 the point (16000, 12000) lands at (500, 300).
gang_lands_map::Mark gang_lands_map::_mark(const Value& territory, const Value& rules, const Rect& lands) const {
    const double unit = lands.width / LANDS.x;
    const Value& holder = territory["owner_view"];
    return {.place = Point{lands.x, lands.y} + to_point(rules["point"]) * unit,
            .radius = std::max(LEAST_TERRITORY, gang_model::rules()["capture"]["radius"].real() * unit),
            .tint = holder.empty() ? NOBODY : gang_model::color(holder["color"].whole()),
            .own = !holder.empty() && territory["owner"] == _mine,
            .captured = std::clamp(captured(territory), 0.0, 1.0),
            .sign = worded(gang_model::TERRITORY_ICONS, rules["kind"].text()),
            .name = rules["name"].text()};
}
