// An empty room as a model, and its light: how much of the sky, of lamps and of a fire reaches each spot of its walls.
// Both brushes take the same `room`, [table, name] of `Models/`. Metres from the north-west corner of the floor.
//   size      [x, y, z] of the room;  deep  of the niches of its openings (0.3)
//   openings  [{…}, …]: `in` "north", "south", "west", "east" or "ceiling"; `from` and `to` [along x or z, up], in the
//             ceiling [x, z]; `strong`: how bright the sky is there; `falls`: the way of the light that makes a patch,
//             and `panes` [[left, low, right, high], …] through which it goes (all of the opening)
//   boxes     beams and boards: [x, y, z, x, y, z], …
//   lamps     [x, y, z, strength, what its shade lets up], …
//   fire      [x, y, z, strength, x, z of the way it looks]
// "shell" writes the model: its spots are those of the light's picture, and what is of boards has black corners.
// "shell light" paints the picture: `of` "falls" holds sky, lamps and fire, `of` "stays" how open the spot is, and
// where the patches lie. Both are roots of a quarter of the light. The floor lies at the upper left of the picture, the
// ceiling to its right, and below them in one row the walls in the north, south, west and east: so shaders find them
// for whatever stands in the room.
#include <array>
#include <cmath>
#include <numbers>

#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/space.h"
#include "Tools/Art/brush.h"

namespace {

constexpr int WIDE = 512, HIGH = 320;
// Pixels of the light's picture in a metre; rough ones for light that walls return.
constexpr double FINE = 14, ROUGH = 2.5;
constexpr double RETURNED = 0.62;

// A flat rectangle: its corner, its two edges, and the way it looks.
struct Side {
    Point3 corner, across, down, normal;
    bool boards = false;
    // On the picture.
    int x = 0, y = 0, width = 0, height = 0;
    // Light that comes to rough cells of it.
    int columns = 1, rows = 1;
    std::vector<Point3> cells = {};

    Point3 at(double u, double v) const { return corner + across * u + down * v; }
    Point spot(double u, double v) const {
        return {(x + 0.5 + u * (width - 1)) / WIDE, (y + 0.5 + v * (height - 1)) / HIGH};
    }
};

struct Opening {
    Point3 corner = {}, across = {}, down = {}, inward = {};
    double strong = 1;
    Point3 falls = {};
    std::vector<Rect> panes = {};
    // Which side it is cut from, and where in that side.
    size_t side = 0;
    Rect cut = {};
};

struct Lamp {
    Point3 place = {};
    double strong = 1, up = 0.3;
};

Point3 spot(const Value& list, int from = 0) {
    return {list[from].real(), list[from + 1].real(), list[from + 2].real()};
}

class Room {
public:
    explicit Room(const Value& table) : _size(spot(table["size"])), _deep(table["deep"].real(0.3)) {
        const auto [x, y, z] = _size;
        // Floor, ceiling, and the walls in the north, south, west and east; all begin at the upper left, seen from
        // within.
        _sides = {{{0, 0, 0}, {x, 0, 0}, {0, 0, z}, {0, 1, 0}},  {{0, y, 0}, {x, 0, 0}, {0, 0, z}, {0, -1, 0}},
                  {{0, y, 0}, {x, 0, 0}, {0, -y, 0}, {0, 0, 1}}, {{0, y, z}, {x, 0, 0}, {0, -y, 0}, {0, 0, -1}},
                  {{0, y, 0}, {0, 0, z}, {0, -y, 0}, {1, 0, 0}}, {{x, y, 0}, {0, 0, z}, {0, -y, 0}, {-1, 0, 0}}};
        for (const Value& row : table["openings"].items())
            _open(row);
        for (const Value& row : table["boxes"].items())
            _add_box(spot(row), spot(row, 3));
        for (const Value& row : table["lamps"].items())
            _lamps.push_back({spot(row), row[3].real(1), row[4].real(0.3)});
        if (const Value& row = table["fire"]; row.is_list()) {
            _fire = {spot(row), row[3].real(1), 1};
            _fire_way = {row[4].real(), 0, row[5].real()};
        }
        _pack();
    }

    std::string model() const {
        std::string text;
        int corners = 0;
        for (size_t i = 0; i < _sides.size(); i++)
            for (const Rect& part : _whole_parts(i)) {
                const Side& side = _sides[i];
                std::string face = "f";
                std::array<Point, 4> ends = {Point{part.x, part.y},
                                             {part.x, part.bottom()},
                                             {part.right(), part.bottom()},
                                             {part.right(), part.y}};
                // Counter-clockwise seen from the front.
                if (side.across.cross(side.down).dot(side.normal) > 0)
                    std::reverse(ends.begin(), ends.end());
                for (const Point end : ends) {
                    const Point3 at = side.at(end.x, end.y);
                    const Point seen = side.spot(end.x, end.y);
                    const int tone = side.boards ? 0 : 1;
                    text += worded("v %.3f %.3f %.3f %d %d %d\nvt %.5f %.5f\n", at.x, at.y, at.z, tone, tone, tone,
                                   seen.x, 1 - seen.y);
                    corners++;
                    face += worded(" %d/%d", corners, corners);
                }
                text += face + "\n";
            }
        return text;
    }

    Image falling() {
        _spread();
        return _painted([this](const Side& side, double u, double v, Point3 at) {
            const Point3 light = _direct(at, side.normal) + _returned(side, u, v);
            return Colour{_root(light.x), _root(light.y), _root(light.z)};
        });
    }

    Image staying() const {
        return _painted([this](const Side& side, double, double, Point3 at) {
            return Colour{static_cast<float>(_openness(side, at)), static_cast<float>(_patch(side, at)), 0};
        });
    }

private:
    static float _root(double light) { return static_cast<float>(std::sqrt(std::clamp(light / 4, 0.0, 1.0))); }

    void _open(const Value& row) {
        constexpr std::string_view NAMES[] = {"floor", "ceiling", "north", "south", "west", "east"};
        const auto* name = std::ranges::find(NAMES, row["in"].view());
        if (name == std::end(NAMES))
            throw Fault("an opening is in a wall or in the ceiling");
        const auto index = static_cast<size_t>(name - NAMES);
        const Side wall = _sides[index];
        const double wide = wall.across.length(), high = wall.down.length();
        const bool above = index == 1;
        // As shares of the wall, from its upper left.
        const auto share = [&](double along, double up) {
            return Point{along / wide, above ? up / high : 1 - up / high};
        };
        const Value &from = row["from"], &to = row["to"];
        const Point a = share(from[0].real(), above ? from[1].real() : to[1].real()),
                    b = share(to[0].real(), above ? to[1].real() : from[1].real());
        Opening made{.corner = wall.at(a.x, a.y),
                     .across = wall.across * (b.x - a.x),
                     .down = wall.down * (b.y - a.y),
                     .inward = wall.normal,
                     .strong = row["strong"].real(1),
                     .falls = spot(row["falls"]).direction(),
                     .side = index,
                     .cut = {a, b - a}};
        for (const Value& pane : row["panes"].items()) {
            const Point c = share(pane[0].real(), pane[3].real()), d = share(pane[2].real(), pane[1].real());
            made.panes.push_back({Point{(c.x - a.x) / (b.x - a.x), (c.y - a.y) / (b.y - a.y)},
                                  Size{(d.x - c.x) / (b.x - a.x), (d.y - c.y) / (b.y - a.y)}});
        }
        if (made.panes.empty())
            made.panes = {{0, 0, 1, 1}};
        // Its niche goes on outward.
        const Point3 out = wall.normal * -_deep;
        const Point3 ends[] = {made.corner, made.corner + made.across, made.corner + made.across + made.down,
                               made.corner + made.down};
        const Point3 middle = made.corner + (made.across + made.down) / 2;
        for (size_t i = 0; i < 4; i++) {
            const Point3 edge = ends[(i + 1) % 4] - ends[i];
            const Point3 normal = (middle - (ends[i] + edge / 2)).direction();
            _sides.push_back({ends[i], edge, out, normal, true});
        }
        _openings.push_back(std::move(made));
    }

    void _add_box(Point3 a, Point3 b) {
        _boxes.push_back({a, b});
        const Point3 x{b.x - a.x, 0, 0}, y{0, a.y - b.y, 0}, z{0, 0, b.z - a.z};
        const Point3 top{a.x, b.y, a.z};
        const Side all[] = {
            {top, x, y, {0, 0, -1}, true},    {top + z, x, y, {0, 0, 1}, true},          {top, z, y, {-1, 0, 0}, true},
            {top + x, z, y, {1, 0, 0}, true}, {{a.x, a.y, a.z}, x, z, {0, -1, 0}, true}, {top, x, z, {0, 1, 0}, true}};
        for (const Side& side : all) {
            // What lies at a wall or against the ceiling isn't seen.
            const Point3 in_front = side.at(0.5, 0.5) + side.normal * 0.02;
            const bool beyond = in_front.y > _size.y && !_is_open(in_front);
            if (!beyond && in_front.x > 0 && in_front.x < _size.x && in_front.z > 0 && in_front.z < _size.z)
                _sides.push_back(side);
        }
    }

    bool _is_open(Point3 at) const {
        return std::ranges::any_of(_openings, [&](const Opening& one) {
            const Point3 way = at - one.corner;
            const double u = way.dot(one.across) / one.across.square(), v = way.dot(one.down) / one.down.square();
            return u > 0 && u < 1 && v > 0 && v < 1 && std::abs(way.dot(one.inward)) <= _deep;
        });
    }

    void _pack() {
        std::vector<Side*> others;
        for (Side& side : _sides) {
            side.width = static_cast<int>(std::ceil(side.across.length() * FINE)) + 2;
            side.height = static_cast<int>(std::ceil(side.down.length() * FINE)) + 2;
            side.columns = std::max(1, static_cast<int>(std::lround(side.across.length() * ROUGH)));
            side.rows = std::max(1, static_cast<int>(std::lround(side.down.length() * ROUGH)));
            if (&side >= &_sides[6])
                others.push_back(&side);
        }
        int x = 0, y = 0, high = 0;
        for (size_t i = 0; i < 6; i++) {
            if (i == 2) {
                x = 0;
                y = _sides[0].height + 1;
            }
            _sides[i].x = x;
            _sides[i].y = y;
            x += _sides[i].width + 1;
        }
        const int below = y + _sides[2].height + 1;
        std::ranges::stable_sort(others, std::greater(), &Side::height);
        // First beside the ceiling, then below all of them.
        x = _sides[1].x + _sides[1].width + 1;
        y = 0;
        for (Side* next : others) {
            Side& side = *next;
            if (x + side.width > WIDE) {
                x = 0;
                y = std::max(below, y + high + 1);
                high = 0;
            }
            side.x = x;
            side.y = y;
            x += side.width + 1;
            high = std::max(high, side.height);
        }
        if (y + high > HIGH)
            throw Fault(worded("the room's light takes %d rows of %d", y + high, HIGH));
    }

    // A side without its openings.
    std::vector<Rect> _whole_parts(size_t index) const {
        std::vector<Rect> parts = {{0, 0, 1, 1}};
        for (const Opening& one : _openings) {
            if (one.side != index)
                continue;
            std::vector<Rect> left;
            for (const Rect& part : parts) {
                const Rect& cut = one.cut;
                const double top = std::max(part.y, cut.y), bottom = std::min(part.bottom(), cut.bottom());
                for (const Rect& rest : {Rect{part.x, part.y, part.width, top - part.y},
                                         Rect{part.x, bottom, part.width, part.bottom() - bottom},
                                         Rect{part.x, top, cut.x - part.x, bottom - top},
                                         Rect{cut.right(), top, part.right() - cut.right(), bottom - top}})
                    if (rest.width > 1e-6 && rest.height > 1e-6)
                        left.push_back(rest);
            }
            parts = std::move(left);
        }
        return parts;
    }

    bool _free(Point3 from, Point3 to) const {
        const Point3 way = to - from;
        return std::ranges::none_of(_boxes, [&](const Box3& box) {
            double first = 0.002, last = 0.998;
            for (double Point3::*axis : {&Point3::x, &Point3::y, &Point3::z}) {
                const double step = std::abs(way.*axis) < 1e-9 ? 1e-9 : way.*axis;
                const double a = (box.least.*axis - from.*axis) / step, b = (box.most.*axis - from.*axis) / step;
                first = std::max(first, std::min(a, b));
                last = std::min(last, std::max(a, b));
            }
            return first < last;
        });
    }

    bool _is_within(Point3 at) const {
        return at.x > 0 && at.x < _size.x && at.y > 0 && at.y < _size.y && at.z > 0 && at.z < _size.z;
    }

    // Of sky, lamps and fire, without what walls return.
    Point3 _direct(Point3 at, Point3 normal) const {
        constexpr int ACROSS = 5, DOWN = 4;
        Point3 light;
        const bool in_niche = !_is_within(at);
        for (const Opening& one : _openings) {
            if (in_niche)
                continue;
            const double area = one.across.length() * one.down.length() / (ACROSS * DOWN);
            for (int i = 0; i < ACROSS * DOWN; i++) {
                const Point3 from =
                    one.corner + one.across * ((i % ACROSS + 0.5) / ACROSS) + one.down * ((i / ACROSS + 0.5) / DOWN);
                const Point3 way = from - at;
                const double square = std::max(way.square(), 0.02), away = std::sqrt(square);
                const double slant = std::max(way.dot(normal) / away, 0.0) * std::max(-way.dot(one.inward) / away, 0.0);
                if (slant > 0 && _free(at, from))
                    light.x += one.strong * slant * area / (std::numbers::pi * square);
            }
        }
        if (in_niche && _is_open(at))
            light.x += 0.8;
        const auto lamp = [&](const Lamp& one, double toward) {
            const Point3 way = one.place - at;
            const double square = std::max(way.square(), 0.05), away = std::sqrt(square);
            const double slant = std::max(way.dot(normal) / away, 0.0);
            return slant > 0 && !in_niche && _free(at, one.place) ? one.strong * toward * slant / square : 0;
        };
        for (const Lamp& one : _lamps)
            light.y += lamp(one, at.y > one.place.y ? one.up : 1);
        if (_fire.strong > 0 && _fire.place != Point3()) {
            const Point3 out = (at - _fire.place).direction();
            light.z += lamp(_fire, std::max(out.dot(_fire_way), 0.0) * 0.9 + 0.1);
        }
        return light;
    }

    // Light goes from wall to wall, three times. In a room like this all cells see each other.
    void _spread() {
        struct Cell {
            Point3 place, normal, light, sum;
            double area;
        };
        std::vector<Cell> cells;
        const auto each = [this](auto function) {
            for (size_t i = 0; i < 6; i++)
                for (int row = 0; row < _sides[i].rows; row++)
                    for (int column = 0; column < _sides[i].columns; column++)
                        function(_sides[i], (column + 0.5) / _sides[i].columns, (row + 0.5) / _sides[i].rows);
        };
        each([&](const Side& side, double u, double v) {
            const Point3 at = side.at(u, v) + side.normal * 0.01;
            const double area = side.across.length() * side.down.length() / (side.columns * side.rows);
            Point3 light = _direct(at, side.normal);
            light.x += _patch(side, at) * 1.6;
            cells.push_back({at, side.normal, light, {}, area});
        });
        for (int round = 0; round < 3; round++) {
            std::vector<Point3> next(cells.size());
            for (size_t i = 0; i < cells.size(); i++)
                for (const Cell& from : cells) {
                    const Point3 way = from.place - cells[i].place;
                    const double square = way.square();
                    const double slant = way.dot(cells[i].normal) * -way.dot(from.normal);
                    if (slant > 0)
                        next[i] += from.light *
                                   (RETURNED * from.area * slant / (std::numbers::pi * square * (square + from.area)));
                }
            for (size_t i = 0; i < cells.size(); i++) {
                cells[i].light = next[i];
                cells[i].sum += next[i];
            }
        }
        for (size_t i = 0, next = 0; i < 6; i++) {
            _sides[i].cells.clear();
            for (int cell = 0; cell < _sides[i].columns * _sides[i].rows; cell++)
                _sides[i].cells.push_back(cells[next++].sum);
        }
    }

    Point3 _returned(const Side& side, double u, double v) const {
        if (side.cells.empty()) {
            // Beams and boards take what the wall behind them has.
            const Side& ceiling = _sides[side.corner.y < _size.y / 2 ? 0 : 1];
            const Point3 at = side.at(u, v);
            return _returned(ceiling, std::clamp(at.x / _size.x, 0.0, 1.0), std::clamp(at.z / _size.z, 0.0, 1.0));
        }
        const double x = std::clamp(u * side.columns - 0.5, 0.0, side.columns - 1.0),
                     y = std::clamp(v * side.rows - 0.5, 0.0, side.rows - 1.0);
        const int left = static_cast<int>(x), top = static_cast<int>(y);
        const auto cell = [&](int column, int row) {
            return side.cells[static_cast<size_t>(std::min(row, side.rows - 1) * side.columns +
                                                  std::min(column, side.columns - 1))];
        };
        const double across = x - left, down = y - top;
        return (cell(left, top) * (1 - across) + cell(left + 1, top) * across) * (1 - down) +
               (cell(left, top + 1) * (1 - across) + cell(left + 1, top + 1) * across) * down;
    }

    // Corners and the feet of walls see less of the room.
    double _openness(const Side& side, Point3 at) const {
        double open = 1;
        const auto near = [&](double away) {
            if (away > 0.012)
                open *= 1 - 0.5 * std::exp(-away / 0.32);
        };
        if (side.normal.x == 0) {
            near(at.x);
            near(_size.x - at.x);
        }
        if (side.normal.y == 0) {
            near(at.y);
            near(_size.y - at.y);
        }
        if (side.normal.z == 0) {
            near(at.z);
            near(_size.z - at.z);
        }
        return open;
    }

    // Whether daylight falls straight onto the spot.
    double _patch(const Side& side, Point3 at) const {
        if (!_is_within(at))
            return 0;
        for (const Opening& one : _openings) {
            const double down = one.falls.dot(one.inward), onto = -one.falls.dot(side.normal);
            if (down <= 0 || onto <= 0)
                continue;
            const double away = (at - one.corner).dot(one.inward) / down;
            const Point3 through = at - one.falls * away, way = through - one.corner;
            const Point spot{way.dot(one.across) / one.across.square(), way.dot(one.down) / one.down.square()};
            const bool passes = std::ranges::any_of(one.panes, [spot](const Rect& pane) {
                return spot.x > pane.x && spot.x < pane.right() && spot.y > pane.y && spot.y < pane.bottom();
            });
            if (passes && _free(at, through))
                return std::min(1.0, onto * 1.4);
        }
        return 0;
    }

    template <class Function>
    Image _painted(Function function) const {
        Image picture(WIDE, HIGH, pixel(Colour{0, 0, 0, 1}));
        for (const Side& side : _sides)
            for (int y = 0; y < side.height; y++)
                for (int x = 0; x < side.width; x++) {
                    // The outermost ones lie on the edges.
                    const double u = static_cast<double>(x) / (side.width - 1),
                                 v = static_cast<double>(y) / (side.height - 1);
                    const Point3 at =
                        side.at(std::clamp(u, 0.003, 0.997), std::clamp(v, 0.003, 0.997)) + side.normal * 0.012;
                    picture.set(side.x + x, side.y + y, pixel(function(side, u, v, at)));
                }
        return picture;
    }

    const Point3 _size;
    const double _deep;
    std::vector<Side> _sides;
    std::vector<Opening> _openings;
    std::vector<Box3> _boxes;
    std::vector<Lamp> _lamps;
    Lamp _fire{{}, 0, 1};
    Point3 _fire_way;
};

Value table_of(const Value& row, Materials& materials) {
    const Value& room = row["room"];
    Value table = materials.part(worded("Tools/Art/Models/%s.json", room[0].text()), room[1].text());
    if (table.is_null())
        throw Fault(worded("there is no room \"%s\"", room[1].text()));
    return table;
}

std::string make_shell(const Value& row, Materials& materials) {
    return Room(table_of(row, materials)).model();
}

Image paint_light(const Value& row, Materials& materials) {
    Room room(table_of(row, materials));
    return row["of"].view() == "stays" ? room.staying() : room.falling();
}

const Brush shell("shell", make_shell);
const Brush light("shell light", paint_light);

}
