// Bodies for the 3D places, as a model file (OBJ) of few triangles. Metres, standing on the ground around the origin,
// their length along x. Their skin is the picture of the same name.
//   parts   [[kind, numbers …, skin], …]; `skin` is the part of the picture that they show, in shares of its size:
//           [left, top, width, height], stretched over each of their sides
//             box   from x y z, to x y z
//             rod   from x y z, to x y z, thick at both ends, sides
//             card  x y z of the middle of its lower edge, width, height, [turn, tilt] in degrees: seen from both sides
#include <cmath>
#include <numbers>

#include "Platform/Core/format.h"
#include "Platform/Core/space.h"
#include "Tools/Art/brush.h"

namespace {

class Body {
public:
    void add(const Value& part) {
        const std::string kind = part[0].text();
        _skin = {0, 0, 1, 1};
        if (const Value& skin = part[part.size() - 1]; skin.is_list())
            _skin = {skin[0].real(), skin[1].real(), skin[2].real(), skin[3].real()};
        if (kind == "box")
            _add_box(_spot(part, 1), _spot(part, 4));
        else if (kind == "rod")
            _add_rod(_spot(part, 1), _spot(part, 4), part[7].real(), part[8].real(),
                     static_cast<int>(part[9].whole(6)));
        else if (kind == "card")
            _add_card(_spot(part, 1), part[4].real(), part[5].real(), part[6]);
        else
            throw Fault(format("nothing is known of the part \"%s\"", kind));
    }

    const std::string& text() const { return _text; }

private:
    static Point3 _spot(const Value& part, int index) {
        return {part[index].real(), part[index + 1].real(), part[index + 2].real()};
    }

    // Corners counter-clockwise seen from the front, from the lower left one on.
    void _side(const std::array<Point3, 4>& corners) {
        const std::array<Point, 4> spots = {Point{0, 1}, {1, 1}, {1, 0}, {0, 0}};
        std::string face = "f";
        for (size_t i = 0; i < 4; i++) {
            const Point at = _skin.place() + Point{spots[i].x * _skin.width, spots[i].y * _skin.height};
            _text +=
                format("v %.3f %.3f %.3f\nvt %.4f %.4f\n", corners[i].x, corners[i].y, corners[i].z, at.x, 1 - at.y);
            _corners++;
            face += format(" %d/%d", _corners, _corners);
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

    std::string _text;
    Rect _skin;
    int _corners = 0;
};

std::string make_body(const Value& row, Materials&) {
    Body body;
    for (const Value& part : row["parts"].items())
        body.add(part);
    return body.text();
}

const Brush body("body", make_body);

}
