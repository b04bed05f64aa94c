// Vehicles that stand about in the 3D places: the picture that they wear, and the few faces that wear it. Both take the
// same look:
//   vehicle  a row of `Models/parked.json`, in centimetres; it stands around the origin, its nose at +x:
//     size     [length, height, width], which the picture has room for
//     parts    solids as in scene.cpp, painted from the side, the front, the back and above
//     wheels   [[x, radius, from the middle to its inner side, to its outer side], …], on both sides; of them solids
//              and faces are made
//     hulls    [[[x, y, half its width there], …], …]: outlines without dents, seen with the nose to the right, and
//              counter-clockwise
//     beside   [[inner, outer, [x, y], …], …]: such outlines on both sides, as tracks
//     rods     [[material, x, y, z, x, y, z, half its thickness], …]: what stands out alone, as guns and masts
//   paint    another colour for the material "body"
#include <algorithm>
#include <array>
#include <vector>

#include "Platform/Core/format.h"
#include "Platform/Core/space.h"
#include "Tools/Art/brush.h"

namespace {

// How the views lie on the picture: above the side, below the front, the back and the top.
class VehicleSkin {
public:
    static constexpr int WIDTH = 256, HEIGHT = 128, SIDE = 80, FRONT = 48, TOP = WIDTH - 2 * FRONT;

    explicit VehicleSkin(const Value& size) {
        if (size.size() != 3)
            throw Fault("a vehicle needs a length, a height and a width");
        const double length = size[0].real(), height = size[1].real(), width = size[2].real();
        side_scale = std::min(WIDTH / length, SIDE / height);
        front_scale = std::min((FRONT - 2) / width, (FRONT - 2) / height);
        top_scale = std::min((TOP - 2) / length, (FRONT - 2) / width);
    }

    // Pixels in a centimetre.
    double side_scale = 1, front_scale = 1, top_scale = 1;

    // Where a spot of a face that looks that way lies on the picture, in shares of it.
    Point spot(Point3 at, Point3 way) const {
        if (std::abs(way.z) >= std::max(std::abs(way.x), std::abs(way.y)))
            return side(at);
        if (std::abs(way.y) >= 0.7 * std::abs(way.x))
            return share({2 * FRONT + TOP / 2.0 + at.x * top_scale, HEIGHT - FRONT / 2.0 + at.z * top_scale});
        const double middle = way.x > 0 ? FRONT / 2.0 : FRONT * 1.5, right = way.x > 0 ? -at.z : at.z;
        return share({middle + right * front_scale, HEIGHT - at.y * front_scale});
    }
    Point side(Point3 at) const { return share({WIDTH / 2.0 + at.x * side_scale, SIDE - at.y * side_scale}); }

private:
    static Point share(Point pixel) { return {pixel.x / WIDTH, pixel.y / HEIGHT}; }
};

const Value& look_of(const Value& row, Materials& materials) {
    const Value& look = materials.json("Tools/Art/Models/parked.json")[row["vehicle"].text()];
    if (look.is_null())
        throw Fault(worded("there is no vehicle \"%s\"", row["vehicle"].text()));
    return look;
}

// Painting -----------------------------------------------------------------------------------------------------------

Value rod(std::string_view stuff, Point3 from, Point3 to, double thick) {
    return Value::list({"rod", stuff, from.x, from.y, from.z, to.x, to.y, to.z, thick, thick});
}

Value solids_of(const Value& row) {
    Value parts = row["parts"];
    for (const Value& wheel : row["wheels"].items())
        for (const double side : {-1.0, 1.0}) {
            const double x = wheel[0].real(), radius = wheel[1].real(), outer = side * wheel[3].real();
            const auto at = [&](double z) { return Point3{x, radius, z}; };
            parts.add(rod("rubber", at(side * wheel[2].real()), at(outer), radius));
            parts.add(rod("steel", at(outer - side), at(outer + side), radius * 0.55));
            parts.add(rod("dark_steel", at(outer), at(outer + 2 * side), radius * 0.2));
        }
    return parts;
}

// Faces are a little larger than what is painted: no pixel stays open.
Image closed(Image picture) {
    picture = with_colour_behind(std::move(picture));
    for (int i = 0; i < picture.width() * picture.height(); i++)
        picture.pixels()[i].a = 255;
    return picture;
}

Image paint_skin(const Value& of, Materials& materials) {
    const Value& row = look_of(of, materials);
    const VehicleSkin skin(row["size"]);
    Value stuffs = row["stuffs"];
    if (of.has("paint"))
        stuffs.set({"body", "colour"}, of["paint"]);
    const Value parts = solids_of(row);
    Value with_rods = parts;
    for (const Value& part : row["rods"].items())
        with_rods.add(rod(part[0].view(), {part[1].real(), part[2].real(), part[3].real()},
                          {part[4].real(), part[5].real(), part[6].real()}, part[7].real()));
    Image picture(VehicleSkin::WIDTH, VehicleSkin::HEIGHT);
    const auto view = [&](const Area& on, const Value& solids, double turn, double above, double scale, double down) {
        const Value scene = Value::record(
            {{"brush", "scene"},
             {"parts", solids},
             {"stuffs", stuffs},
             {"tones", 9},
             {"size", Value::list({on.width, on.height})},
             {"turn", turn},
             {"above", above},
             {"scale", scale},
             {"middle", Value::list({on.width / 2.0, down})},
             // Each view has light from before.
             {"sun", Value::list({Value::list({turn == 0 ? -0.4 : -turn / 130, 0.66, 0.5}), 0.69, 0.25, 0.09})}});
        picture.copy(closed(paint(scene, materials)), on.x, on.y);
    };
    constexpr int SIDE = VehicleSkin::SIDE, FRONT = VehicleSkin::FRONT, TOP = VehicleSkin::TOP;
    view({0, 0, VehicleSkin::WIDTH, SIDE}, with_rods, 0, 0, skin.side_scale, SIDE);
    view({0, SIDE, FRONT, FRONT}, parts, -90, 0, skin.front_scale, FRONT);
    view({FRONT, SIDE, FRONT, FRONT}, parts, 90, 0, skin.front_scale, FRONT);
    view({2 * FRONT, SIDE, TOP, FRONT}, parts, 0, 90, skin.top_scale, FRONT / 2.0);
    return picture;
}

// Faces --------------------------------------------------------------------------------------------------------------

class Faces {
public:
    explicit Faces(const VehicleSkin& skin) : _skin(skin) {}

    // Between two walls, each an outline with the depth of its corners.
    void hull(const std::vector<Point3>& right, const std::vector<Point3>& left) {
        _add(right);
        _add({left.rbegin(), left.rend()});
        for (size_t i = 0; i < right.size(); i++) {
            const size_t next = (i + 1) % right.size();
            _add({right[i], left[i], left[next], right[next]});
        }
    }

    // Four faces and its further end. It wears what it shows from the side, along its middle.
    void rod(Point3 from, Point3 to, double thick) {
        const Point3 way = (to - from).direction();
        const Point3 across = way.cross(std::abs(way.y) > 0.9 ? Point3{1, 0, 0} : Point3{0, 1, 0}).direction() * thick,
                     up = across.cross(way).direction() * thick;
        const std::array<Point3, 4> edges = {across + up, up - across, -across - up, across - up};
        const Point start = _skin.side(from), end = _skin.side(to);
        for (size_t i = 0; i < 4; i++) {
            const Point3 one = edges[i], other = edges[(i + 1) % 4];
            _write({from + one, from + other, to + other, to + one}, {start, start, end, end});
        }
        _write({to + edges[0], to + edges[1], to + edges[2], to + edges[3]}, {end, end, end, end});
    }

    const std::string& text() const { return _text; }

private:
    void _add(const std::vector<Point3>& corners) {
        const Point3 way = (corners[1] - corners[0]).cross(corners[2] - corners[0]).direction();
        // Nobody looks at it from below.
        if (way.y < -0.7)
            return;
        std::vector<Point> spots;
        for (const Point3& corner : corners)
            spots.push_back(_skin.spot(corner, way));
        _write(corners, spots);
    }

    // Counter-clockwise, seen from the front. In metres.
    void _write(const std::vector<Point3>& corners, const std::vector<Point>& spots) {
        std::string face = "f";
        for (size_t i = 0; i < corners.size(); i++) {
            const Point3 at = corners[i] / 100;
            _text += worded("v %.3f %.3f %.3f\nvt %.4f %.4f\n", at.x, at.y, at.z, spots[i].x, 1 - spots[i].y);
            _count++;
            face += worded(" %d/%d", _count, _count);
        }
        _text += face + "\n";
    }

    const VehicleSkin _skin;
    std::string _text;
    int _count = 0;
};

void add_pair(Faces& faces, const std::vector<Point>& outline, double inner, double outer) {
    std::vector<Point3> walls[4];
    for (const Point at : outline) {
        int wall = 0;
        for (const double depth : {outer, inner, -inner, -outer})
            walls[wall++].push_back({at.x, at.y, depth});
    }
    faces.hull(walls[0], walls[1]);
    faces.hull(walls[2], walls[3]);
}

std::string make_body(const Value& of, Materials& materials) {
    const Value& row = look_of(of, materials);
    Faces faces{VehicleSkin(row["size"])};
    for (const Value& outline : row["hulls"].items()) {
        std::vector<Point3> right, left;
        for (const Value& at : outline.items()) {
            right.push_back({at[0].real(), at[1].real(), at[2].real()});
            left.push_back({at[0].real(), at[1].real(), -at[2].real()});
        }
        faces.hull(right, left);
    }
    for (const Value& pair : row["beside"].items()) {
        std::vector<Point> outline;
        for (size_t i = 2; i < pair.size(); i++)
            outline.push_back({pair[i][0].real(), pair[i][1].real()});
        add_pair(faces, outline, pair[0].real(), pair[1].real());
    }
    for (const Value& wheel : row["wheels"].items()) {
        constexpr int CORNERS = 8;
        std::vector<Point> outline;
        const Point middle{wheel[0].real(), wheel[1].real()};
        for (int i = 0; i < CORNERS; i++)
            outline.push_back(middle + Point{middle.y * 1.04, 0}.turned((i + 0.5) * 2 * M_PI / CORNERS));
        add_pair(faces, outline, wheel[2].real(), wheel[3].real());
    }
    for (const Value& part : row["rods"].items())
        faces.rod({part[1].real(), part[2].real(), part[3].real()}, {part[4].real(), part[5].real(), part[6].real()},
                  part[7].real());
    return faces.text();
}

const Brush skin("vehicle skin", paint_skin);
const Brush body("vehicle body", make_body);

}
