// Balls as models: smooth ones, and shells of many plates. Metres; their skin is the picture of the kit.
//   radius   of the ball;  at  [x, y, z] of its middle
//   smooth   how many pieces go around a smooth one; its spots run around it and from pole to pole
// Without `smooth` it is a shell of 162 plates:
//   thick    of a plate (0.2);  gap  share that is missing between them (0.1)
//   torn     [[x, y, z of the way, degrees around it], …]: there are none;  loose: share of those beside that hang
//   askew belt     [from, to, share]: between these heights only that share of them is left from, to  only plates whose
//   middle is so high above the ball's (-1 to 1) fallen   how many lie around it on the floor skin     [left, top,
//   width, height] of a plate in the picture, edge: the same for its sides
#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Platform/Core/space.h"
#include "Tools/Art/brush.h"

namespace {

struct Ball {
    std::vector<Point3> spots;
    std::vector<std::array<int, 3>> faces;
};

// An icosahedron whose sides are cut in halves, twice: 162 corners at nearly equal distances.
Ball even_ball() {
    const double g = (1 + std::sqrt(5.0)) / 2;
    Ball ball;
    for (const Point3 spot : {Point3{-1, g, 0},
                              {1, g, 0},
                              {-1, -g, 0},
                              {1, -g, 0},
                              {0, -1, g},
                              {0, 1, g},
                              {0, -1, -g},
                              {0, 1, -g},
                              {g, 0, -1},
                              {g, 0, 1},
                              {-g, 0, -1},
                              {-g, 0, 1}})
        ball.spots.push_back(spot.direction());
    ball.faces = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
                  {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
                  {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
    for (int round = 0; round < 2; round++) {
        std::map<std::pair<int, int>, int> halves;
        const auto half = [&](int a, int b) {
            const auto [found, is_new] = halves.try_emplace(std::minmax(a, b), static_cast<int>(ball.spots.size()));
            if (is_new)
                ball.spots.push_back(
                    (ball.spots[static_cast<size_t>(a)] + ball.spots[static_cast<size_t>(b)]).direction());
            return found->second;
        };
        std::vector<std::array<int, 3>> faces;
        for (const auto& [a, b, c] : ball.faces) {
            const int ab = half(a, b), bc = half(b, c), ca = half(c, a);
            faces.insert(faces.end(), {{a, ab, ca}, {b, bc, ab}, {c, ca, bc}, {ab, bc, ca}});
        }
        ball.faces = std::move(faces);
    }
    return ball;
}

class Shell {
public:
    explicit Shell(const Value& row) : _row(row), _radius(row["radius"].real(1)), _random(7) {
        const Value& at = row["at"];
        _middle = {at[0].real(), at[1].real(), at[2].real()};
    }

    std::string smooth() {
        const int around = static_cast<int>(_row["smooth"].whole(24)), high = around / 2;
        for (int row = 0; row <= high; row++)
            for (int column = 0; column <= around; column++) {
                const double u = static_cast<double>(column) / around, v = static_cast<double>(row) / high;
                const double ring = std::sin(v * M_PI);
                const Point3 way{std::sin(u * 2 * M_PI) * ring, std::cos(v * M_PI), std::cos(u * 2 * M_PI) * ring};
                const Point3 at = _middle + way * _radius;
                _text += worded("v %.3f %.3f %.3f\nvt %.4f %.4f\nvn %.3f %.3f %.3f\n", at.x, at.y, at.z, u, 1 - v,
                                way.x, way.y, way.z);
            }
        for (int row = 0; row < high; row++)
            for (int column = 0; column < around; column++) {
                const int a = row * (around + 1) + column + 1, b = a + around + 1;
                _text += worded("f %d/%d/%d %d/%d/%d %d/%d/%d %d/%d/%d\n", a, a, a, b, b, b, b + 1, b + 1, b + 1, a + 1,
                                a + 1, a + 1);
            }
        return _text;
    }

    std::string plates() {
        const Ball ball = even_ball();
        const double from = _row["from"].real(-1), to = _row["to"].real(1), loose = _row["loose"].real();
        for (size_t i = 0; i < ball.spots.size(); i++) {
            const Point3 way = ball.spots[i];
            const double torn = _torn(way);
            const Value& belt = _row["belt"];
            const bool in_belt = belt.is_list() && way.y > belt[0].real() && way.y < belt[1].real();
            const bool askew = (torn < 14 || in_belt) && _random.chance(loose), left = _random.chance(belt[2].real());
            if (way.y < from || way.y > to || torn < 0 || (in_belt && !left))
                continue;
            Transform3 place = Transform3::shift(_middle);
            if (askew)
                place = place * Transform3::shift(way * (_radius * 1.06)) *
                        Transform3::turn({_random.real(-0.5, 0.5), _random.real(-0.5, 0.5), _random.real(-0.5, 0.5)}) *
                        Transform3::shift(way * -_radius);
            _add(_outline(ball, static_cast<int>(i)), way, place);
        }
        for (int64_t i = 0; i < _row["fallen"].whole(); i++) {
            // Flat on the floor, or leaning on another.
            const size_t number = static_cast<size_t>(_random.whole(0, std::ssize(ball.spots) - 1));
            const Point3 way = ball.spots[number];
            const double angle = _random.real(0, 2 * M_PI), away = _radius * _random.real(0.9, 1.9);
            const Point3 lies{std::sin(angle) * away, _random.real(0.05, 0.35), std::cos(angle) * away};
            const Point3 side = (std::abs(way.y) > 0.9 ? Point3{1, 0, 0} : Point3{0, 1, 0}).cross(way).direction();
            // Its way out becomes up.
            const Transform3 frame{side, way, side.cross(way), {}};
            _add(_outline(ball, static_cast<int>(number)), way,
                 Transform3::shift(lies) * Transform3::turn({_random.real(-0.3, 0.3), angle, _random.real(-0.3, 0.3)}) *
                     frame.undone() * Transform3::shift(way * -_radius));
        }
        return _text;
    }

private:
    // Degrees beyond the nearest tear's edge; below 0 within it.
    double _torn(Point3 way) const {
        double nearest = 180;
        for (const Value& tear : _row["torn"].items()) {
            const Point3 middle = Point3{tear[0].real(), tear[1].real(), tear[2].real()}.direction();
            nearest =
                std::min(nearest, std::acos(std::clamp(way.dot(middle), -1.0, 1.0)) * 180 / M_PI - tear[3].real());
        }
        return nearest;
    }

    // Of the plate around a corner: the middles of the faces that meet there, in order.
    std::vector<Point3> _outline(const Ball& ball, int corner) const {
        const Point3 way = ball.spots[static_cast<size_t>(corner)];
        const Point3 right = (std::abs(way.y) > 0.9 ? Point3{1, 0, 0} : Point3{0, 1, 0}).cross(way).direction();
        const Point3 up = way.cross(right);
        std::vector<std::pair<double, Point3>> ends;
        for (const auto& face : ball.faces)
            if (std::ranges::find(face, corner) != face.end()) {
                Point3 middle;
                for (const int each : face)
                    middle += ball.spots[static_cast<size_t>(each)] / 3;
                middle = middle.direction();
                ends.emplace_back(std::atan2(middle.dot(up), middle.dot(right)), middle);
            }
        std::ranges::sort(ends, {}, &std::pair<double, Point3>::first);
        std::vector<Point3> outline;
        const double left = 1 - _row["gap"].real(0.1);
        for (const auto& [angle, end] : ends)
            outline.push_back((way + (end - way) * left) * _radius);
        return outline;
    }

    void _corner(Point3 at, Point spot, std::string& face) {
        _text += worded("v %.3f %.3f %.3f\nvt %.4f %.4f\n", at.x, at.y, at.z, spot.x, 1 - spot.y);
        _count++;
        face += worded(" %d/%d", _count, _count);
    }

    void _add(const std::vector<Point3>& outline, Point3 way, const Transform3& place) {
        const Value &skin = _row["skin"], &edge = _row["edge"];
        const double thick = _row["thick"].real(0.2);
        const Point3 in = way * -thick;
        std::string front = "f", back = "f";
        const auto spot_of = [&](size_t i) {
            const double angle = 2 * M_PI * static_cast<double>(i) / static_cast<double>(outline.size());
            return Point{skin[0].real() + skin[2].real(1) * (0.5 + 0.48 * std::cos(angle)),
                         skin[1].real() + skin[3].real(1) * (0.5 + 0.48 * std::sin(angle))};
        };
        for (size_t i = 0; i < outline.size(); i++)
            _corner(place(outline[i]), spot_of(i), front);
        for (size_t i = outline.size(); i-- > 0;)
            _corner(place(outline[i] + in), spot_of(i), back);
        _text += front + "\n" + back + "\n";
        for (size_t i = 0; i < outline.size(); i++) {
            const Point3 &a = outline[i], &b = outline[(i + 1) % outline.size()];
            std::string side = "f";
            const double left = edge[0].real(), top = edge[1].real(), right = left + edge[2].real(1),
                         low = top + edge[3].real(1);
            _corner(place(a + in), {left, low}, side);
            _corner(place(b + in), {right, low}, side);
            _corner(place(b), {right, top}, side);
            _corner(place(a), {left, top}, side);
            _text += side + "\n";
        }
    }

    const Value& _row;
    const double _radius;
    Random _random;
    Point3 _middle;
    std::string _text;
    int _count = 0;
};

std::string make_ball(const Value& row, Materials&) {
    Shell shell(row);
    return row.has("smooth") ? shell.smooth() : shell.plates();
}

const Brush plates("plates", make_ball);

}
