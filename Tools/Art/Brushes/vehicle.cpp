// Vehicles that stand about in the 3D places: their skin, and the few faces that wear it. Both take the same look:
//   vehicle  a row of `Models/parked.json`:
//     size     [length, height, width] in centimetres; it stands around the origin, its nose at +x
//     parts, stuffs   solids, as in scene.cpp
//     outline  [[x, y], …] of what one sees from above, from the nose over the roof to the tail
#include <algorithm>
#include <array>

#include "Platform/Core/format.h"
#include "Platform/Core/space.h"
#include "Tools/Art/brush.h"

namespace {

// How the views lie on the skin: above the side, below the front, the back and the top. Lengths are centimetres.
struct VehicleSkin {
    static constexpr double WIDTH = 256, HEIGHT = 128, SIDE = 80, FRONT = 48;

    double length = 0, height = 0, width = 0;

    // Pixels in a centimetre.
    double side_scale() const { return std::min(WIDTH / length, SIDE / height); }
    double front_scale() const { return std::min((FRONT - 2) / width, (FRONT - 2) / height); }
    double top_scale() const { return std::min((WIDTH - 2 * FRONT - 2) / length, (FRONT - 2) / width); }

    // Parts of the skin, in shares of it.
    Rect side() const {
        const double scale = side_scale();
        return part({WIDTH / 2 - length / 2 * scale, SIDE - height * scale, length * scale, height * scale});
    }
    // Between two heights.
    Rect front(double low, double high, bool back) const {
        const double scale = front_scale(), middle = back ? FRONT * 1.5 : FRONT / 2;
        return part({middle - width / 2 * scale, HEIGHT - high * scale, width * scale, (high - low) * scale});
    }
    // Between two places along it.
    Rect top(double from, double to) const {
        const double scale = top_scale(), middle = 2 * FRONT + (WIDTH - 2 * FRONT) / 2;
        return part({middle + to * scale, HEIGHT - FRONT / 2 - width / 2 * scale, (from - to) * scale, width * scale});
    }

private:
    static Rect part(const Rect& pixels) {
        return {pixels.x / WIDTH, pixels.y / HEIGHT, pixels.width / WIDTH, pixels.height / HEIGHT};
    }
};

const Value& look_of(const Value& row, Materials& materials) {
    const Value& look = materials.json("Tools/Art/Models/parked.json")[row["vehicle"].text()];
    if (look.is_null())
        throw Fault(format("there is no vehicle \"%s\"", row["vehicle"].text()));
    return look;
}

VehicleSkin skin_of(const Value& row) {
    const Value& size = row["size"];
    if (size.size() != 3)
        throw Fault("a vehicle needs a length, a height and a width");
    return {size[0].real(), size[1].real(), size[2].real()};
}

Image paint_skin(const Value& of, Materials& materials) {
    const Value& row = look_of(of, materials);
    const VehicleSkin skin = skin_of(row);
    constexpr int WIDE = static_cast<int>(VehicleSkin::WIDTH), HIGH = static_cast<int>(VehicleSkin::HEIGHT),
                  SIDE = static_cast<int>(VehicleSkin::SIDE), FRONT = static_cast<int>(VehicleSkin::FRONT);
    Image picture(WIDE, HIGH);
    const auto view = [&](const Area& on, double turn, double above, double scale, double down) {
        Value scene =
            Value::record({{"brush", "scene"}, {"parts", row["parts"]}, {"stuffs", row["stuffs"]}, {"tones", 9}});
        scene.merge(Value::record(
            {{"size", Value::list({on.width, on.height})},
             {"turn", turn},
             {"above", above},
             {"scale", scale},
             {"middle", Value::list({on.width / 2.0, down})},
             // Each view has light from before.
             {"sun", Value::list({Value::list({turn == 0 ? -0.4 : -turn / 130, 0.66, 0.5}), 0.69, 0.25, 0.09})}}));
        picture.blend(paint(scene, materials), on.x, on.y);
    };
    view({0, 0, WIDE, SIDE}, 0, 0, skin.side_scale(), SIDE);
    view({0, SIDE, FRONT, FRONT}, -90, 0, skin.front_scale(), FRONT);
    view({FRONT, SIDE, FRONT, FRONT}, 90, 0, skin.front_scale(), FRONT);
    view({2 * FRONT, SIDE, WIDE - 2 * FRONT, FRONT}, 0, 90, skin.top_scale(), FRONT / 2.0);
    return picture;
}

class Faces {
public:
    explicit Faces(const VehicleSkin& skin) : _skin(skin) {
        const double half = skin.length / 2;
        const Rect side = skin.side();
        _add({{{-half, 0}, {half, 0}, {half, skin.height}, {-half, skin.height}}}, 1, side);
        _add({{{half, 0}, {-half, 0}, {-half, skin.height}, {half, skin.height}}}, -1,
             {side.right(), side.y, -side.width, side.height});
    }

    // A strip over the whole width, between two points of the outline.
    void add(Point from, Point to) {
        const bool steep = std::abs(from.x - to.x)<std::abs(from.y - to.y) * 0.7, rises = to.y> from.y;
        if (!steep)
            _across(to, from, _skin.top(from.x, to.x), true);
        else if (rises)
            _across(from, to, _skin.front(from.y, to.y, false), false);
        else
            _across(to, from, _skin.front(to.y, from.y, true), false);
    }

    const std::string& text() const { return _text; }

private:
    void _add(const std::array<Point, 4>& corners, double side, const Rect& part) {
        std::array<Point3, 4> at;
        for (size_t i = 0; i < 4; i++)
            at[i] = {corners[i].x, corners[i].y, side * _skin.width / 2};
        _face(at, part);
    }

    void _across(Point low, Point high, const Rect& part, bool lies) {
        const double half = _skin.width / 2;
        const Point3 a{low.x, low.y, half}, b{low.x, low.y, -half}, c{high.x, high.y, -half}, d{high.x, high.y, half};
        if (lies)
            _face({{a, d, c, b}}, part);
        else if (low.x > 0)
            _face({{a, b, c, d}}, part);
        else
            _face({{b, a, d, c}}, part);
    }

    // Counter-clockwise from the lower left corner on, seen from the front. In metres.
    void _face(const std::array<Point3, 4>& corners, const Rect& part) {
        constexpr std::array<Point, 4> SPOTS = {Point{0, 1}, {1, 1}, {1, 0}, {0, 0}};
        std::string face = "f";
        for (size_t i = 0; i < 4; i++) {
            const Point3 at = corners[i] / 100;
            _text += format("v %.3f %.3f %.3f\nvt %.4f %.4f\n", at.x, at.y, at.z, part.x + SPOTS[i].x * part.width,
                            1 - part.y - SPOTS[i].y * part.height);
            face += format(" %d/%d", _count + 1, _count + 1);
            _count++;
        }
        _text += face + "\n";
    }

    VehicleSkin _skin;
    std::string _text;
    int _count = 0;
};

std::string make_body(const Value& of, Materials& materials) {
    const Value& row = look_of(of, materials);
    Faces faces(skin_of(row));
    const Value& outline = row["outline"];
    for (size_t i = 1; i < outline.size(); i++)
        faces.add({outline[i - 1][0].real(), outline[i - 1][1].real()}, {outline[i][0].real(), outline[i][1].real()});
    return faces.text();
}

const Brush skin("vehicle skin", paint_skin);
const Brush body("vehicle body", make_body);

}
