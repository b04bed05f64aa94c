// Where the roads of a field run, for the 3D view: white on the road, black beside it, grey on trodden ground. The
// picture covers the whole room, and nobody sees it as such.
//   map, room   ids in local_scenes.json; a map "world" means the arenas
//   streets     further ones than the scene has, in field units: [[[x, y], …], …]
//   paths       trodden lines, alike
#include <algorithm>
#include <cmath>

#include "Platform/Core/format.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"

namespace {

constexpr const char* SCENES = "Data/Definitions/local_scenes.json";
// Field units.
constexpr double METRE = 32;
constexpr int WIDEST = 1024;
// A road, but none that was paved.
constexpr double EARTH = 0.54;

struct Road {
    std::vector<Point> points = {};
    // From the middle to where it begins to fade, and how far that takes.
    double half = 0;
    double fading = 0;
    double strength = 1;
    // On earth, grass grows between the wheels.
    bool tracks = false;
};

// The road between two places winds along its zone, with wide shoulders where it was paved.
void add_zone_road(const Value& room, bool earth, std::vector<Road>& roads) {
    const Value& curve = room["retro_curve"];
    if (curve.empty())
        return;
    const double width = room["size"][0].real(), height = room["size"][1].real();
    std::vector<Point> points;
    for (int i = 0; i <= 160; i++) {
        const double x = width * i / 160;
        points.push_back({x, height / 2 + curve[0].real() * std::sin(3.14159265 * curve[1].real() * x / width)});
    }
    if (earth) {
        roads.push_back({points, 2.6 * METRE, 0.9 * METRE, EARTH, true});
        return;
    }
    roads.push_back({points, 6.5 * METRE, 2 * METRE, 0.3});
    roads.push_back({points, 3.6 * METRE, 0.7 * METRE, 1});
}

std::vector<Road> roads_of(const Value& room, const Value& row) {
    std::vector<Road> roads;
    const auto add = [&](const Value& lines, double half, double fading, double strength, bool tracks = false) {
        for (const Value& line : lines.items()) {
            Road& road = roads.emplace_back(Road{{}, half, fading, strength, tracks});
            for (const Value& point : line.items())
                road.points.push_back({point[0].real(), point[1].real()});
        }
    };
    const double street = room["environment"].view() == "urban" ? 115 : 75;
    const bool earth = room["surface"].view() == "dirt" || room["surface"].view() == "grass";
    add_zone_road(room, earth, roads);
    for (const Value& streets : {room["retro_street"], row["streets"]}) {
        if (!earth)
            add(streets, street + 0.9 * METRE, 1.2 * METRE, 0.3);
        add(streets, street - 0.3 * METRE, 0.6 * METRE, earth ? EARTH : 1, earth);
    }
    add(row["paths"], 0.5 * METRE, 0.9 * METRE, 0.38);
    return roads;
}

double strength_at(Point at, const Road& road) {
    double nearest = 1e9;
    for (size_t i = 1; i < road.points.size(); i++)
        nearest = std::min(nearest, pencil::distance(at, road.points[i - 1], road.points[i]));
    if (road.tracks && nearest < 0.35 * METRE)
        return 0.2;
    return road.strength * std::clamp((road.half + road.fading - nearest) / road.fading, 0.0, 1.0);
}

Image paint_roads(const Value& row, Materials& materials) {
    const std::string map = row["map"].text(), id = row["room"].text("yard");
    const Value room =
        materials.part(SCENES, map == "world" ? worded("arenas/%s", id) : worded("maps/%s/rooms/%s", map, id));
    if (room.is_null())
        throw Fault(worded("there is no place \"%s\" in \"%s\"", id, map));
    const Size size{room["size"][0].real(2304), room["size"][1].real(1536)};
    // Four pixels a metre, where the place isn't too large.
    const double unit = std::max(METRE / 4, size.x / WIDEST);
    const std::vector<Road> roads = roads_of(room, row);
    const Patches bends = {9, 9, 4000, 4000, 3};
    Image mask(static_cast<int>(size.x / unit), static_cast<int>(size.y / unit));
    for (int y = 0; y < mask.height(); y++)
        for (int x = 0; x < mask.width(); x++) {
            const Point at = Point{x + 0.5, y + 0.5} * unit;
            // Edges crumble.
            const double shift = (bends.at(x, y) - 0.5) * METRE;
            double strength = 0;
            for (const Road& road : roads)
                strength = std::max(strength, strength_at(at + Point{shift, shift}, road));
            mask.set(x, y,
                     pixel({static_cast<float>(strength), static_cast<float>(strength), static_cast<float>(strength)}));
        }
    return mask;
}

const Brush brush("road mask", paint_roads);

}
