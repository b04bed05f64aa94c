#include "Systems/Map/navigator_canvas.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "Data/Models/points.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_geometry.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/clock.h"
#include "Systems/Map/map_captions.h"
#include "Systems/Retro/Place/retro_roads.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

namespace {

// The warm light of an old device, on everything but the atlas's own signs.
constexpr Colour TONE{1, 0.92f, 0.76f};
constexpr double PULSE = 0.1;
constexpr double DOT = 7;
constexpr double NAME = 18, BYWAY_NAME = 15, LEVEL = 16;
constexpr map_captions::Plate SIGN{rgb(0x1d4f91), {0.95f, 0.95f, 0.95f}, {1, 1, 1}};
constexpr map_captions::Plate BYWAY{rgb(0x6b4526), {0.9f, 0.86f, 0.76f}, {1, 0.97f, 0.9f}};
constexpr map_captions::Plate HERE{{0.1f, 0.08f, 0.05f, 0.95f}, rgb(0xd0ad69), rgb(0xffd27a)};

const Font& letters() {
    return FieldTheme::tier_font(24);
}

void dash(Canvas& canvas, Point from, Point to, const Colour& colour, double width) {
    constexpr double DASH = 10, PERIOD = 17;
    const double length = from.distance(to);
    const Point way = (to - from).direction();
    std::vector<Point> pairs;
    for (double at = 0; at < length; at += PERIOD) {
        pairs.push_back(from + way * at);
        pairs.push_back(from + way * std::min(length, at + DASH));
    }
    canvas.segments(pairs, colour, width);
}

}

// The map ------------------------------------------------------------------------------------------------------------

NavigatorCanvas::NavigatorCanvas() {
    set_least(0, 200);
    set_own_tint(TONE);
}

void NavigatorCanvas::assemble() {
    map_canvas::assemble();
    slider->set_tint(TONE);
    clock->set_tint(TONE);
    // Roads pass beneath slider and clock.
    insert(slider->index(), make<NavigatorOverlay>(*this))->fill_parent();
}

void NavigatorCanvas::set_road(std::vector<Point> road) {
    _road = std::move(road);
    redraw();
}

void NavigatorCanvas::set_goal(std::string goal, std::vector<std::string> route, bool is_here) {
    _goal = std::move(goal);
    _route = std::move(route);
    _goal_is_here = is_here;
    redraw();
}

std::vector<Rect> NavigatorCanvas::instruments() const {
    return {clock->area(), slider->area(), {size() - Size{88, 104}, {68, 84}}, {0, size().y - 128, 122, 36}};
}

Value NavigatorCanvas::shown_profile(const Value& profile) {
    const Value& world = world_geometry::world();
    const double radius = world["reveal_radius"].real(0.03);
    Value travel = profile["travel"];
    std::set<int64_t> cells;
    for (const Value& cell : travel["explored"].items())
        cells.insert(cell.whole());
    std::set<std::string> regions;
    for (const Value& region : travel["discovered_regions"].items())
        regions.insert(region.text());

    std::vector<std::string> walked;
    for (const Entry& visit : profile["campaign"]["visits"].entries())
        walked.push_back(visit.key.text());
    walked.push_back(travel["map_id"].text());
    for (const std::string& map : walked) {
        std::vector<std::string> stops = world_roads::zone_ends(map);
        if (stops.empty())
            stops.push_back(map);
        const auto from = world_roads::centre(stops.front()), to = world_roads::centre(stops.back());
        if (!from || !to)
            continue;
        world_geometry::add_fog_cells(cells, Rect(*from, {}).with({*to, {}}).grown(radius), [&](Point point) {
            return world_geometry::segment_distance(point, *from, *to) <= radius;
        });
        for (const std::string& stop : stops)
            regions.insert(world_roads::place_region(stop)["id"].text(stop));
    }

    travel.set("map_id", "world");
    travel.set("position", to_value(world_roads::profile_point(profile)));
    travel.set("journey", {});
    travel.set("explored", Value::list(std::vector<Value>(cells.begin(), cells.end())));
    travel.set("discovered_regions", Value::list(std::vector<Value>(regions.begin(), regions.end())));
    Value shown = profile;
    shown.set("travel", travel);
    return shown;
}

// What lies over it --------------------------------------------------------------------------------------------------

NavigatorOverlay::NavigatorOverlay(const NavigatorCanvas& canvas) : _canvas(canvas) {
    set_name("NavigatorOverlay");
    set_pointer(Pointer::ignores);
    set_updating(true);
}

void NavigatorOverlay::update(double seconds) {
    _since_drawn += seconds;
    if (_since_drawn < PULSE)
        return;
    _since_drawn = 0;
    redraw();
}

Point NavigatorOverlay::_at(std::string_view place) const {
    return _canvas.map_to_screen(world_roads::centre(place).value_or(Point()));
}

std::vector<Point> NavigatorOverlay::_leg(const std::string& from, const std::string& to) const {
    std::vector<Point> leg = {_at(from)};
    for (const world_roads::Byway& byway : world_roads::byways())
        if (byway.place == from || byway.place == to)
            leg.push_back(_canvas.map_to_screen(byway.turn));
    leg.push_back(_at(to));
    return leg;
}

void NavigatorOverlay::draw(Canvas& canvas) {
    _draw_roads(canvas);
    // They lie on roads alone.
    _canvas.draw_camps(canvas);
    _draw_places(canvas);
    _draw_goal(canvas);
    _draw_player(canvas);
    _draw_compass(canvas);
}

void NavigatorOverlay::_draw_roads(Canvas& canvas) const {
    constexpr Colour EDGE{0.12f, 0.09f, 0.05f, 0.9f}, ROAD{0.78f, 0.6f, 0.34f}, CURRENT{0.96f, 0.7f, 0.3f};
    const Rect near = inside().grown(200);
    std::vector<Point> pairs;
    for (const auto& [start, end] : retro_roads::roads()) {
        const Point from = _canvas.map_to_screen(start), to = _canvas.map_to_screen(end);
        if (Rect(from, {}).with({to, {}}).grown(1).overlaps(near))
            pairs.insert(pairs.end(), {from, to});
    }
    std::vector<Point> tracks;
    for (const world_roads::Byway& byway : world_roads::byways())
        tracks.insert(tracks.end(), {_canvas.map_to_screen(byway.turn), _at(byway.place)});
    canvas.segments(tracks, EDGE, 5);
    canvas.segments(tracks, ROAD, 2.5);
    canvas.segments(pairs, EDGE, 9);
    canvas.segments(pairs, ROAD, 5);
    if (_canvas.road().size() == 2)
        canvas.line(_canvas.map_to_screen(_canvas.road()[0]), _canvas.map_to_screen(_canvas.road()[1]), CURRENT, 5);
    const std::vector<std::string>& route = _canvas.route();
    for (size_t i = 1; i < route.size(); i++) {
        const std::vector<Point> leg = _leg(route[i - 1], route[i]);
        for (size_t part = 1; part < leg.size(); part++)
            dash(canvas, leg[part - 1], leg[part], {1, 0.86f, 0.3f}, 4);
    }
}

bool NavigatorOverlay::_is_byway(const Value& region) const {
    return std::ranges::any_of(world_roads::byways(), [&](const world_roads::Byway& byway) {
        return region["location_id"].view() == byway.place;
    });
}

std::vector<Rect> NavigatorOverlay::_marks() const {
    const Point player = _canvas.map_to_screen(_canvas.player_point());
    std::vector<Rect> marks = {
        Rect(player, {}).grown(30).with(map_captions::plate_area(player + Point{0, 46}, "ВЫ ЗДЕСЬ", 20))};
    if (!_canvas.goal().empty() && !_canvas.goal_is_here())
        marks.push_back(Rect(_at(_canvas.goal()), {}).grown(19));
    return marks;
}

std::vector<NavigatorOverlay::Sign> NavigatorOverlay::_signs(std::vector<Rect>& taken) const {
    const std::vector<Rect> marks = _marks();
    std::vector<Value> places;
    for (const Value& region : travel_model::map_definition("world")["regions"].items())
        if (region["location_id"].is_text() && !region["retired"].boolean())
            places.push_back(region);
    const Point player = _canvas.player_point();
    std::ranges::stable_sort(places, {}, [&](const Value& place) {
        return std::pair(_is_byway(place), to_point(place["center"]).distance(player));
    });
    const auto dot_of = [this](const Value& place) { return _canvas.map_to_screen(to_point(place["center"])); };
    std::vector<Sign> signs;
    for (const Value& place : places) {
        Sign sign{dot_of(place), {}, "", "", _is_byway(place)};
        if (!inside().holds(sign.dot))
            continue;
        const auto hides_dots = [&](const Rect& area) {
            return std::ranges::any_of(places, [&](const Value& other) {
                return !same(other, place) && Rect(dot_of(other), {}).grown(DOT).overlaps(area);
            });
        };
        // Aside from other dots, as long as it still stands at its own.
        const auto beside_dots = [&](const Rect& area) {
            Rect moved = area;
            for (const Value& other : places) {
                const Rect dot = Rect(dot_of(other), {}).grown(DOT);
                if (same(other, place) || !dot.overlaps(moved))
                    continue;
                const double left = moved.right() - dot.x, right = dot.right() - moved.x;
                moved.x += left < right ? -left : right;
            }
            return moved.x < sign.dot.x && sign.dot.x < moved.right() ? moved : area;
        };
        // Above its dot, or else below, and rather beside other dots than beneath them.
        for (const double aside : {-30.0, 34.0}) {
            const Rect area = beside_dots(map_captions::plate_area(sign.dot + Point{0, aside}, place["name"].text(),
                                                                   sign.is_byway ? BYWAY_NAME : NAME));
            const auto covers = [&](const Rect& other) { return other.grown(4).overlaps(area); };
            const bool hides_goal = !_canvas.goal().empty() && place["location_id"].view() != _canvas.goal() &&
                                    covers(Rect(_at(_canvas.goal()), {}).grown(16));
            if (!inside().holds(area) || std::ranges::any_of(taken, covers) || hides_goal ||
                (aside > 0 && std::ranges::any_of(marks, covers)))
                continue;
            if (sign.name.empty() || (hides_dots(sign.area) && !hides_dots(area)))
                sign.area = area;
            sign.name = place["name"].text();
        }
        if (!sign.name.empty()) {
            taken.push_back(sign.area);
            sign.level = world_roads::level_caption(travel_model::map_definition(place["location_id"].view()));
        }
        signs.push_back(std::move(sign));
    }
    return signs;
}

void NavigatorOverlay::_draw_places(Canvas& canvas) const {
    // Half of a camp's sign.
    constexpr double CAMP = 14;
    constexpr Colour INK{1, 0.95f, 0.75f};
    std::vector<Rect> taken = _canvas.instruments();
    for (const Value& camp : _canvas.profile["workshop"]["camps"].items())
        taken.push_back(Rect(_canvas.map_to_screen(to_point(camp["position"])), {}).grown(CAMP));
    const std::vector<Sign> signs = _signs(taken);
    // Levels give way to plates and marks.
    const std::vector<Rect> marks = _marks();
    taken.insert(taken.end(), marks.begin(), marks.end());
    // … and to the letters of the map's rows.
    constexpr double ROWS = 44;
    taken.push_back({_canvas.view().seen_world().place(), {ROWS, size().y}});
    const double level = LEVEL * std::min(1.25, text_scale::factor());
    for (const Sign& sign : signs) {
        const double width = letters().width(sign.level, level);
        const Rect area{sign.dot.x - width / 2, sign.dot.y + 8, width, level};
        if (sign.name.empty() || std::ranges::any_of(taken, [&](const Rect& other) { return other.overlaps(area); }))
            continue;
        canvas.text(letters(), level, sign.dot + Point{0, 8 + level}, sign.level,
                    {.colour = INK, .align = Align::center, .outline = 3, .outline_colour = rgb(0x14100a)});
    }
    for (const Sign& sign : signs)
        if (!sign.name.empty())
            map_captions::draw_plate(canvas, sign.area.center(), sign.name, sign.is_byway ? BYWAY_NAME : NAME,
                                     sign.is_byway ? BYWAY : SIGN);
    // Each place keeps its dot, also where there is no room for its name.
    for (const Sign& sign : signs) {
        canvas.disc(sign.dot, DOT, rgb(0, 0.6f));
        canvas.disc(sign.dot, 5, {0.93f, 0.93f, 0.9f});
    }
}

void NavigatorOverlay::_draw_goal(Canvas& canvas) const {
    if (_canvas.goal().empty() || _canvas.goal_is_here())
        return;
    const Point center = _at(_canvas.goal());
    canvas.disc(center, 19, rgb(0, 0.6f));
    canvas.disc(center, 16, {1, 0.8f, 0.25f});
    canvas.text(letters(), 26, center + Point{0, 9}, "!", {.colour = {0.15f, 0.1f, 0.02f}, .align = Align::center});
}

void NavigatorOverlay::_draw_player(Canvas& canvas) const {
    constexpr Colour RING{1, 0.45f, 0.2f};
    const Point center = _canvas.map_to_screen(_canvas.player_point());
    const double pulse = 2 * std::sin(static_cast<double>(Clock::milliseconds()) / 300);
    canvas.ring(center, 30 + pulse, RING.with_alpha(0.5f), 3);
    canvas.ring(center, 22 + pulse, RING.with_alpha(0.8f), 3);
    canvas.disc(center, 12, rgb(0, 0.7f));
    canvas.disc(center, 9, {1, 0.42f, 0.18f});
    map_captions::draw_plate(canvas, center + Point{0, 46}, "ВЫ ЗДЕСЬ", 20, HERE);
}

void NavigatorOverlay::_draw_compass(Canvas& canvas) const {
    const Point center = size() - Point{54, 54};
    const Point north[] = {center - Point{0, 28}, center + Point{8, 0}, center - Point{8, 0}};
    const Point south[] = {center + Point{0, 28}, center + Point{8, 0}, center - Point{8, 0}};
    canvas.disc(center, 34, {0.08f, 0.07f, 0.05f, 0.85f});
    canvas.ring(center, 34, rgb(0xd0ad69), 2);
    canvas.polygon(north, Colour{0.9f, 0.3f, 0.2f});
    canvas.polygon(south, Colour{0.85f, 0.85f, 0.8f});
    canvas.text(letters(), 18, center - Point{0, 36}, "С",
                {.colour = rgb(0xffd27a), .align = Align::center, .outline = 3, .outline_colour = rgb(0x14100a)});
}
