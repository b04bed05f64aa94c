// Bodies for the 3D places, as a model file (OBJ) of few triangles. Metres, standing on the ground around the origin,
// their length along x. Their skin is the picture of the same name.
//   parts   [[kind, numbers …, skin], …]; `skin` is the part of the picture that they show, in shares of its size:
//           [left, top, width, height], stretched over each of their sides
//             box   from x y z, to x y z
//             rod   from x y z, to x y z, thick at both ends, sides
//             card  x y z of the middle of its lower edge, width, height, [turn, tilt] in degrees: seen from both sides
//             model [table, name]: parts of `Models/<table>.json`, which several bodies share; and by how much it is
//             moved
//   ground  [along x, along z]: the piece of floor that it is drawn for. The file has it 1 m long and wide, for whoever
//           stretches it over the floor that there is
//   skins   [table, name] in `Models/`: what bodies share a picture. {"cells": [across, down], "of": [name, …]}; parts
//   then
//           name their skin, a cell for each square metre of it, and are darker toward the floor
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Platform/Core/format.h"
#include "Platform/Core/space.h"
#include "Tools/Art/brush.h"

namespace {

Value table_part(const Value& names, Materials& materials) {
    Value found = materials.part(worded("Tools/Art/Models/%s.json", names[0].text()), names[1].text());
    if (found.is_null())
        throw Fault(worded("there is no model \"%s\"", names[1].text()));
    return found;
}

class Body {
public:
    Body(const Value& row, Materials& materials) : _materials(materials) {
        if (row.has("skins"))
            _skins = table_part(row["skins"], materials);
        _ground = {row["ground"][0].real(1), row["ground"][1].real(1)};
    }

    void add(const Value& part) {
        const std::string kind = part[0].text();
        if (kind == "model") {
            const Point3 before = _moved;
            _moved = _spot(part, 2);
            const Value parts = table_part(part[1], _materials);
            for (const Value& one : parts.items())
                add(one);
            _moved = before;
            return;
        }
        _skin = {0, 0, 1, 1};
        const Value& skin = part[part.size() - 1];
        _by_metre = skin.is_text();
        if (skin.is_list())
            _skin = {skin[0].real(), skin[1].real(), skin[2].real(), skin[3].real()};
        else if (_by_metre)
            _skin = _cell(skin.text());
        if (kind == "box")
            _add_box(_spot(part, 1), _spot(part, 4));
        else if (kind == "rod")
            _add_rod(_spot(part, 1), _spot(part, 4), part[7].real(), part[8].real(),
                     static_cast<int>(part[9].whole(6)));
        else if (kind == "card")
            _add_card(_spot(part, 1), part[4].real(), part[5].real(), part[6]);
        else
            throw Fault(worded("nothing is known of the part \"%s\"", kind));
    }

    const std::string& text() const { return _text; }

private:
    Point3 _spot(const Value& part, int index) const {
        return Point3{part[index].real(), part[index + 1].real(), part[index + 2].real()} + _moved;
    }

    Rect _cell(const std::string& name) const {
        const auto names = _skins["of"].items();
        const auto found = std::ranges::find_if(names, [&](const Value& one) { return one.view() == name; });
        if (found == names.end())
            throw Fault(worded("there is no skin \"%s\"", name));
        const int64_t number = std::distance(names.begin(), found), across = _skins["cells"][0].whole(1);
        const double wide = 1.0 / static_cast<double>(across), high = 1.0 / _skins["cells"][1].real(1);
        return {static_cast<double>(number % across) * wide, static_cast<double>(number / across) * high, wide, high};
    }

    // Corners counter-clockwise seen from the front, from the lower left one on.
    void _side(const std::array<Point3, 4>& corners) {
        if (!_by_metre)
            return _add_side(corners);
        // Pieces of at most a metre, each with as much of the cell as it is large.
        const double wide = corners[0].distance(corners[1]), high = corners[0].distance(corners[3]);
        const int columns = std::max(1, static_cast<int>(std::ceil(wide - 0.25))),
                  rows = std::max(1, static_cast<int>(std::ceil(high - 0.25)));
        const auto at = [&](double u, double v) {
            return (corners[0] * (1 - u) + corners[1] * u) * (1 - v) + (corners[3] * (1 - u) + corners[2] * u) * v;
        };
        const Rect cell = _skin;
        // A little inside, or neighbours would show.
        constexpr double RIM = 0.02;
        const Size shown{std::min(wide / columns, 1 - 2 * RIM), std::min(high / rows, 1 - 2 * RIM)};
        // No two boards alike.
        const double lot = std::abs(std::sin(corners[0].x * 12.9 + corners[0].y * 78.2 + corners[0].z * 37.7)) * 43.7;
        const Point start{RIM + (lot - std::floor(lot)) * (1 - 2 * RIM - shown.x), RIM};
        _skin = {cell.x + start.x * cell.width, cell.y + start.y * cell.height, shown.x * cell.width,
                 shown.y * cell.height};
        for (int row = 0; row < rows; row++)
            for (int column = 0; column < columns; column++) {
                const double u = static_cast<double>(column) / columns, v = static_cast<double>(row) / rows;
                const double right = u + 1.0 / columns, top = v + 1.0 / rows;
                _add_side({at(u, v), at(right, v), at(right, top), at(u, top)});
            }
        _skin = cell;
    }

    void _add_side(const std::array<Point3, 4>& corners) {
        const std::array<Point, 4> spots = {Point{0, 1}, {1, 1}, {1, 0}, {0, 0}};
        const bool looks_down = (corners[1] - corners[0]).cross(corners[3] - corners[0]).direction().y < -0.7;
        std::string face = "f";
        for (size_t i = 0; i < 4; i++) {
            const Point at = _skin.place() + Point{spots[i].x * _skin.width, spots[i].y * _skin.height};
            _text += worded("v %.4f %.3f %.4f", corners[i].x / _ground.x, corners[i].y, corners[i].z / _ground.y);
            if (_by_metre) {
                const double tone = (0.62 + 0.38 * std::clamp(corners[i].y / 0.7, 0.0, 1.0)) * (looks_down ? 0.6 : 1);
                _text += worded(" %.2f %.2f %.2f", tone, tone, tone);
            }
            _text += worded("\nvt %.4f %.4f\n", at.x, 1 - at.y);
            _corners++;
            face += worded(" %d/%d", _corners, _corners);
        }
        _text += face + "\n";
    }

    void _add_box(Point3 a, Point3 b) {
        _side({{{a.x, a.y, b.z}, {b.x, a.y, b.z}, {b.x, b.y, b.z}, {a.x, b.y, b.z}}});
        _side({{{b.x, a.y, a.z}, {a.x, a.y, a.z}, {a.x, b.y, a.z}, {b.x, b.y, a.z}}});
        _side({{{b.x, a.y, b.z}, {b.x, a.y, a.z}, {b.x, b.y, a.z}, {b.x, b.y, b.z}}});
        _side({{{a.x, a.y, a.z}, {a.x, a.y, b.z}, {a.x, b.y, b.z}, {a.x, b.y, a.z}}});
        _side({{{a.x, b.y, b.z}, {b.x, b.y, b.z}, {b.x, b.y, a.z}, {a.x, b.y, a.z}}});
        _side({{{a.x, a.y, a.z}, {b.x, a.y, a.z}, {b.x, a.y, b.z}, {a.x, a.y, b.z}}});
    }

    void _add_rod(Point3 from, Point3 to, double thick, double thick_far, int sides) {
        const Point3 way = (to - from).direction();
        const Point3 right = (std::abs(way.y) > 0.9 ? Point3{1, 0, 0} : Point3{0, 1, 0}).cross(way).direction();
        const Point3 front = way.cross(right);
        const auto corner = [&](Point3 middle, double radius, int number) {
            const double angle = 2 * std::numbers::pi * number / sides;
            return middle + (right * std::cos(angle) + front * std::sin(angle)) * radius;
        };
        for (int i = 0; i < sides; i++)
            _side({corner(from, thick, i), corner(from, thick, i + 1), corner(to, thick_far, i + 1),
                   corner(to, thick_far, i)});
    }

    void _add_card(Point3 foot, double width, double height, const Value& angles) {
        constexpr double DEGREES = std::numbers::pi / 180;
        const Transform3 stand =
            Transform3::shift(foot) * Transform3::turn({angles[1].real() * DEGREES, angles[0].real() * DEGREES, 0});
        const double half = width / 2;
        _side({stand({-half, 0, 0}), stand({half, 0, 0}), stand({half, height, 0}), stand({-half, height, 0})});
    }

    Materials& _materials;
    Value _skins;
    std::string _text;
    Rect _skin;
    bool _by_metre = false;
    Point3 _moved;
    Size _ground{1, 1};
    int _corners = 0;
};

std::string make_body(const Value& row, Materials& materials) {
    Body body(row, materials);
    for (const Value& part : row["parts"].items())
        body.add(part);
    return body.text();
}

const Brush body("body", make_body);

}
