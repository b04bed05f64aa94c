/*
 * Works out where the exits of a yard stand on its edge, and what their signs say. The first
 * request for a map builds a Yard from the room's data, which turns each usable zone exit into a
 * Gate; the list is then kept for later requests. A gate goes to a side of the yard if somebody
 * can stand before it and walk there from the exit; otherwise it is free and stays at the exit's
 * own point. The heading on arrival comes from the same list, while the texts need only a Gate.
 */
#include "Systems/Retro/Place/retro_gates.h"

#include <map>

#include "Data/Models/geometry.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/polygon.h"
#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_signs.h"

using namespace retro_gates;

namespace {

constexpr std::string_view ROAD = "zone_";
// A gate keeps that far from corners; exits so near to two sides stand in a corner; farther ones stand in the open.
constexpr double CORNER = 84, BY_SIDE = 60, DEEP = 140;
// Gates this far away or farther don't turn an arrival.
constexpr double ARRIVAL_REACH = 700;

// The y axis grows to the south.
Point outward(Side side) {
    switch (side) {
        case Side::west:
            return {-1, 0};
        case Side::east:
            return {1, 0};
        case Side::north:
            return {0, -1};
        default:
            return {0, 1};
    }
}

Point point_of(const Value& pair) {
    return {pair[0].real(), pair[1].real()};
}
Rect rect_of(const Value& list) {
    return {list[0].real(), list[1].real(), list[2].real(), list[3].real()};
}

class Yard {
public:
    // _bounds is read from _room, so _room must stay declared before it.
    explicit Yard(std::string_view map)
        : _map(map), _room(geometry::room_data("yard", map)), _bounds(rect_of(_room["bounds"])) {
        for (const Value& solid : _room["solids"].items())
            _solids.push_back(rect_of(solid));
        for (const Value& points : _room["blocked_polygons"].items()) {
            Polygon shape;
            for (const Value& point : points.items())
                shape.push_back(point_of(point));
            _blocked.push_back(std::move(shape));
        }
    }

    std::vector<Gate> gates() const {
        std::vector<Gate> all;
        // The world map has no gates, nor has a room without full bounds.
        if (_map == "world" || _room["bounds"].size() < 4)
            return all;
        for (const Value& exit : _room["objects"].items())
            if (exit["kind"].view() == "zone_exit" && exit["point"].size() >= 2)
                all.push_back(_gate(exit));
        return all;
    }

private:
    Gate _gate(const Value& exit) const {
        const Point at = point_of(exit["point"]);
        struct Gap {
            double gap;
            Side side;
        };
        std::array<Gap, 4> gaps = {{{at.x - _bounds.x, Side::west},
                                    {_bounds.right() - at.x, Side::east},
                                    {at.y - _bounds.y, Side::north},
                                    {_bounds.bottom() - at.y, Side::south}}};
        // Nearest side first; equal gaps keep the order west, east, north, south.
        std::ranges::stable_sort(gaps, {}, &Gap::gap);
        Gate gate;
        gate.place = destination(_map, exit);
        // Judged by the second nearest side: gaps of 20 and 50 make a corner, 20 and 70 don't.
        const bool in_corner = gaps[1].gap <= BY_SIDE;
        if (in_corner) {
            // It opens toward where it leads.
            const auto from = world_roads::centre(_map), to = world_roads::centre(gate.place);
            // Without a known centre for both places the heading is zero, both products are equal,
            // and the nearest side stays first.
            const Point heading = from && to ? (*to - *from).direction() : Point();
            if (heading.dot(outward(gaps[1].side)) > heading.dot(outward(gaps[0].side)))
                std::swap(gaps[0], gaps[1]);
        }
        gate.free = true;
        // Tries one side, or both in a corner, and stops at the first that has a spot. If the
        // nearest is more than DEEP away, none is tried.
        for (size_t i = 0; i < (in_corner ? 2u : 1u) && gaps[0].gap <= DEEP && gate.free; i++)
            if (const auto centre = _on_side(gaps[i].side, at)) {
                gate.free = false;
                gate.side = gaps[i].side;
                gate.centre = *centre;
            }
        if (gate.free) {
            // A free gate still takes a side, for its normal.
            gate.side = gaps[0].side;
            gate.centre = at;
        }
        gate.normal = outward(gate.side);
        gate.id = exit["id"].text();
        gate.point = at;
        gate.to = exit["to"].text();
        const Value& definition = travel_model::map_definition(gate.place);
        gate.name = definition["name"].text(gate.place);
        gate.levels = world_roads::level_caption(definition);
        return gate;
    }

    std::optional<Point> _on_side(Side side, Point exit) const {
        // One of the two has only an x and the other only a y, so the same sums serve all four
        // sides.
        const Point n = outward(side), along{std::abs(n.y), std::abs(n.x)};
        const double line = side == Side::west    ? _bounds.x
                            : side == Side::north ? _bounds.y
                            : side == Side::east  ? _bounds.right()
                                                  : _bounds.bottom();
        // A side from 0 to 1000 leaves 84 to 916 for the gate's centre; one shorter than 168
        // leaves nothing.
        const double from = _bounds.place().dot(along) + CORNER,
                     to = Point{_bounds.right(), _bounds.bottom()}.dot(along) - CORNER;
        if (to < from)
            return {};
        const double own = exit.dot(along), start = std::clamp(own, from, to);
        const double reach = geometry::reach(-6), body = geometry::rules()["radius"].real();
        // The first pass wants a free strip along the edge as well; the second takes a narrow spot
        // rather than none.
        for (const bool needs_room : {true, false})
            for (int step = 0; step < 13; step++) {
                // Goes out from the start by turns: 0, 8, -8, 16, -16 and so on to 48 and -48, so
                // the nearest fitting spot wins. The halving must stay a whole-number one.
                const double t = start + (step + 1) / 2 * 8 * (step % 2 == 1 ? 1 : -1);
                if (t < from || t > to)
                    continue;
                const Point centre = along * t + Point{std::abs(n.x), std::abs(n.y)} * line;
                // Where a body stands inside, just before the gate.
                const Point stand = centre - n * (body + 4);
                // An exit deep in the yard may be out of reach of the edge; then it is enough that
                // the gate is nearly level with it.
                if ((stand.distance(exit) <= reach || std::abs(t - own) <= 0.8 * reach) &&
                    geometry::clear(stand, "yard", _map) && _open_way(exit, stand) &&
                    (!needs_room || _roomy(centre, n)))
                    return centre;
            }
        return {};
    }

    bool _open_way(Point from, Point to) const {
        constexpr double STEP = 6, MARGIN = 4;
        // Points at most STEP apart, both ends among them: a way of 20 is checked at five points,
        // 5 apart. If both ends are the same there is one point, and no division by zero.
        const int count = static_cast<int>(std::ceil(from.distance(to) / STEP));
        for (int i = 0; i <= count; i++) {
            const Point at = count == 0 ? from : from + (to - from) * (static_cast<double>(i) / count);
            if (std::ranges::any_of(_solids, [&](const Rect& solid) { return solid.grown(MARGIN).holds(at); }) ||
                std::ranges::any_of(_blocked, [&](const Polygon& shape) { return polygon::holds(shape, at); }))
                return false;
        }
        return true;
    }

    bool _roomy(Point centre, Point n) const {
        const Point along{std::abs(n.y), std::abs(n.x)}, half = along * (HALF + 16);
        // The strip is 24 deep, inward from the edge, and reaches 16 beyond HALF on each side of
        // the centre.
        const Rect strip = Rect(centre - half, {}).with({centre + half - n * 24, {}});
        return std::ranges::none_of(_solids, [&](const Rect& solid) { return solid.overlaps(strip); });
    }

    std::string _map;
    const Value& _room;
    Rect _bounds;
    std::vector<Rect> _solids;
    std::vector<Polygon> _blocked;
};

}

const std::vector<Gate>& retro_gates::gates(std::string_view map) {
    // Entries of a std::map don't move when others are added, so the references given out stay
    // valid. Changes to a room's data after its first request are not seen.
    static std::map<std::string, std::vector<Gate>, std::less<>> known;
    auto found = known.find(map);
    if (found == known.end())
        found = known.emplace(std::string(map), Yard(map).gates()).first;
    return found->second;
}

// Into the yard, away from the nearest gate; of two equally near ones the first in the list
// counts.
Point retro_gates::arrival_heading(std::string_view map, Point at, Point otherwise) {
    double nearest = ARRIVAL_REACH;
    Point heading = otherwise;
    for (const Gate& gate : gates(map))
        if (const double away = gate.centre.distance(at); away < nearest) {
            nearest = away;
            heading = -gate.normal;
        }
    return heading;
}

std::string retro_gates::destination(std::string_view map, const Value& exit) {
    const std::string to = exit["to"].text();
    if (!to.starts_with(ROAD))
        return to;
    // A road's name holds both its ends: "zone_a__b" leads from "a" to "b" and from "b" to "a". A
    // name that doesn't split in two is returned whole.
    const auto ends = text::split(std::string_view(to).substr(ROAD.size()), "__");
    return ends.size() == 2 ? std::string(ends[0] == map ? ends[1] : ends[0]) : to;
}

std::string retro_gates::caption(const Gate& gate) {
    constexpr size_t LONG = 16;
    const bool on_road = gate.to.starts_with(ROAD);
    std::string name = text::upper(gate.name);
    if (on_road)
        name = "«" + name + "»";
    // Counted in letters, not bytes, and with the quotes of a road.
    if (text::length(name) > LONG) {
        const std::string_view dot = " · ";
        const std::u32string letters = text::characters(name);
        // A dot right behind the first letter doesn't count, as it would leave that letter alone
        // on its line.
        if (const size_t at = name.find(dot); at != std::string::npos && at > text::first(name, 1).size()) {
            name.replace(at, dot.size(), "\n");
        } else {
            // Otherwise breaks at the space nearest to the middle, the earlier of two equally
            // near: with 19 letters and spaces at 2, 6 and 11 the middle is 9, and 11 is taken.
            // Without a space the name stays whole.
            const auto middle = static_cast<int64_t>(letters.size() / 2);
            int64_t best = -1;
            for (int64_t i = 1; i < static_cast<int64_t>(letters.size()); i++)
                if (letters[static_cast<size_t>(i)] == U' ' &&
                    (best < 0 || std::abs(i - middle) < std::abs(best - middle)))
                    best = i;
            if (best > 0) {
                std::u32string broken = letters;
                broken[static_cast<size_t>(best)] = U'\n';
                name = text::from_characters(broken);
            }
        }
    }
    return (on_road ? "ДОРОГА НА\n" : "") + name + "\n" + text::upper(gate.levels);
}

std::string retro_gates::plate_text(const Gate& gate) {
    // The caption's own breaks become spaces first, so that only the wrapping decides where lines
    // end.
    return RetroSigns::wrap_words(text::replace(caption(gate), "\n", " "));
}
