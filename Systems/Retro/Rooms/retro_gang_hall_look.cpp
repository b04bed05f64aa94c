// What only one look has: its pictures on walls, pillars and stands, its windows, neon tubes and garlands.
#include <algorithm>
#include <charconv>
#include <optional>

#include "Platform/Core/format.h"
#include "Platform/Space/sketch.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Rooms/retro_gang_hall.h"

namespace {

// Scene pixels. Those of pillars lie on their faces toward the door.
struct Slot {
    std::string_view name;
    Point at, faces;
};
constexpr Slot SLOTS[] = {{"P1", {1220, 1260}, {0, 1}}, {"P2", {1580, 1260}, {0, 1}}, {"P3", {1220, 820}, {0, 1}},
                          {"P4", {1580, 820}, {0, 1}},  {"W1", {100, 1120}, {1, 0}},  {"W2", {2700, 1085}, {-1, 0}}};
constexpr std::string_view FLOOR_SLOT = "H";
constexpr Point FLOOR{1400, 1040};

}

// Whether a picture of the look hangs in the middle of that side wall.
bool retro_gang_hall::_covers_wall(Point n) const {
    return std::ranges::any_of(_look["decor"].items(), [n](const Value& item) {
        const auto* slot = std::ranges::find(SLOTS, item["slot"].view(), &Slot::name);
        return n.x != 0 && slot != std::end(SLOTS) && slot->faces == n;
    });
}

void retro_gang_hall::_decorate() {
    for (const Value& item : _look["decor"].items())
        _set_up(item);
    _windows();
    _tubes();
}

// "F2" is the second one; where there are fewer, they begin anew. Nothing where there are none.
std::optional<Point> retro_gang_hall::_stand(std::string_view slot) const {
    size_t number = 0;
    if (slot.starts_with('F'))
        std::from_chars(slot.data() + 1, slot.data() + slot.size(), number);
    if (_stands.empty() || number == 0)
        return {};
    return _stands[(number - 1) % _stands.size()].center();
}

void retro_gang_hall::_set_up(const Value& item) {
    const std::string path = worded("Data/Art/Retro/decor/gang_look_%s_%d.png", _id, item["n"].whole());
    if (!Picture::exists(path))
        return;
    const Picture picture = RetroAssets::texture(path);
    const double tall = item["tall"].real(2);
    const Size size{tall * picture.size().x / picture.size().y, tall};
    const std::string_view name = item["slot"].view();
    const bool lit = item["lit"].boolean();
    if (const auto* slot = std::ranges::find(SLOTS, name, &Slot::name); slot != std::end(SLOTS)) {
        const Point at = slot->at * _place.mpp + slot->faces * 0.08;
        const double middle = item["y"].real(4.2);
        _picture(path, {raised(at, middle), slot->faces}, size, {}, lit);
        // A screen lights its room.
        if (const Point half = _along(slot->faces) * (size.x / 2); lit)
            _light.add_window(at - half, at + half, middle - tall / 2, middle + tall / 2);
        if (const std::optional<Point> projector = _stand(item["from"].view()))
            _beam(raised(*projector, 1.75), {raised(at, middle), slot->faces}, size);
        return;
    }
    const std::optional<Point> stand = _stand(name);
    if (!stand && name != FLOOR_SLOT)
        return;
    const Point at = stand ? *stand : FLOOR * _place.mpp;
    const Finish finish = RetroAssets::billboard(path);
    _place.add<Model>(shapes::quad(size).with(finish), raised(at, item["y"].real(tall / 2)));
    if (!lit)
        _turning.emplace_back(finish, at);
}

// Dust in the light that a projector throws onto a picture.
void retro_gang_hall::_beam(Point3 from, const Spot& screen, Size size) {
    constexpr Colour NEAR{0.17f, 0.17f, 0.15f}, FAR{0.025f, 0.025f, 0.02f};
    const Point3 across = raised(_along(screen.n)) * (size.x / 2), up{0, size.y / 2, 0};
    const Point3 corners[] = {screen.at - across + up, screen.at + across + up, screen.at + across - up,
                              screen.at - across - up};
    std::vector<Vertex3> triangles;
    for (size_t i = 0; i < 4; i++) {
        triangles.emplace_back(from, Point3{0, 1, 0}, Point{}, NEAR);
        triangles.emplace_back(corners[i], Point3{0, 1, 0}, Point{}, FAR);
        triangles.emplace_back(corners[(i + 1) % 4], Point3{0, 1, 0}, Point{}, FAR);
    }
    _kit.mesh(Mesh({{.finish = Finish({.cover = Cover::added, .lit = false}), .triangles = std::move(triangles)}},
                   "HallBeam"));
}

// One in the middle of each of the pictures that a wall shows. Here it is always the same hour.
void retro_gang_hall::_windows() {
    const Value& row = _look["windows"];
    if (!row.is_record())
        return;
    const double low = row["low"].real(), high = row["high"].real(), wide = row["wide"].real();
    const std::string path = "Data/Art/Retro/decor/gang_window" + (_id.empty() ? "" : "_" + _id) + ".png";
    for (const Side side : {Side::south, Side::west, Side::east}) {
        const WallFace wall = retro_facade::face_of(_shell, side);
        const double each = wall.length() / _pictures_along(wall.length());
        for (double at = each / 2; at < wall.length(); at += each) {
            const Point middle = wall.left + wall.along() * at, half = _along(-wall.out) * (wide / 2);
            _picture(path, {raised(middle - wall.out * 0.05, (low + high) / 2), -wall.out}, {wide, high - low}, {},
                     true);
            _light.add_window(middle - half, middle + half, low, high);
        }
    }
    if (_look["sun"].is_list())
        _light.add_sun();
}

// Neon --------------------------------------------------------------------------------------------------------------

void retro_gang_hall::_tubes() {
    constexpr double NEAR_WALL = 0.06;
    const Rect in = _shell.grown(-NEAR_WALL);
    const auto on = [this](double x, double z) { return Point{x, z} * _place.mpp; };
    for (const Value& row : _look["tubes"].items()) {
        const double y = row["y"].real();
        const std::string_view kind = row["kind"].view();
        if (kind == "ring") {
            for (const Side side : SIDES) {
                const WallFace wall = retro_facade::face_of(in, side);
                _tube(raised(wall.left, y), raised(wall.right, y), raised(-wall.out), row);
            }
        } else if (kind == "pillars") {
            for (const Rect& pillar : _pillars) {
                const bool west = pillar.center().x < _shell.center().x;
                const Point foot{west ? pillar.x + NEAR_WALL : pillar.right() - NEAR_WALL, pillar.bottom() + 0.02};
                _tube(raised(foot, 0.1), raised(foot, y), {0, 0, 1}, row);
            }
        } else if (kind == "aisle") {
            for (const double x : {1250.0, 1550.0})
                _tube(raised(on(x, 300), y), raised(on(x, 2000), y), {0, 1, 0}, row);
        } else if (kind == "ceiling") {
            for (const double z : {420.0, 800.0, 1200.0, 1620.0, 1950.0})
                _tube({in.x + 4, y, on(0, z).y}, {in.right() - 4, y, on(0, z).y}, {0, -1, 0}, row);
        } else if (kind == "garland") {
            for (const Rect& a : _pillars)
                for (const Rect& b : _pillars)
                    if (const Point way = b.center() - a.center(); way.x > 0 && way.x < 15 && std::abs(way.y) < 1)
                        _garland(raised({a.right(), a.center().y}, y), raised({b.x, b.center().y}, y));
        }
    }
    const auto add = [this](std::vector<Vertex3>& triangles, const char* name, Cover cover) {
        if (!triangles.empty())
            _kit.mesh(
                Mesh({{.finish = Finish({.cover = cover, .lit = false}), .triangles = std::move(triangles)}}, name));
    };
    add(_cores, "HallTubes", Cover::whole);
    add(_halos, "HallGlow", Cover::added);
}

// A bright strip, and to both sides of it a glow that fades.
void retro_gang_hall::_tube(Point3 from, Point3 to, Point3 out, const Value& row) {
    constexpr double LIGHTS_APART = 5, STRENGTH = 0.9;
    const Colour colour = _colour(row["colour"]);
    const auto halo = static_cast<float>(row["halo"].real(0.7));
    const Point3 side = (to - from).cross(out).direction();
    const auto strip = [&](std::vector<Vertex3>& triangles, double near, double far, double lifted, const Colour& inner,
                           const Colour& outer) {
        const Point3 lift = out * lifted;
        const Vertex3 corners[] = {{from + side * near + lift, out, {}, inner},
                                   {to + side * near + lift, out, {}, inner},
                                   {to + side * far + lift, out, {}, outer},
                                   {from + side * far + lift, out, {}, outer}};
        for (const size_t i : {0u, 1u, 2u, 0u, 2u, 3u})
            triangles.push_back(corners[i]);
    };
    const double radius = row["radius"].real(0.05), spill = row["spill"].real(0.7);
    const Colour core = colour.mixed({}, 0.45f), glow = colour * Colour{halo, halo, halo};
    strip(_cores, -radius, radius, 0.02, core, core);
    for (const double way : {-1.0, 1.0})
        strip(_halos, 0, way * spill, 0.012, glow, {0, 0, 0});
    const double length = from.distance(to);
    const double count = std::max(1.0, std::round(length / LIGHTS_APART));
    for (double i = 0.5; i < count; i++)
        _light.add_fire(from + (to - from) * (i / count) + out * 0.3, STRENGTH * length / count);
}

// Coloured bulbs on a wire that hangs through.
void retro_gang_hall::_garland(Point3 from, Point3 to) {
    constexpr double APART = 0.7, SAG = 0.1;
    constexpr Colour COLOURS[] = {{1.5f, 1.1f, 0.5f}, {1.4f, 0.3f, 0.2f}, {0.4f, 1.2f, 0.4f}, {0.3f, 0.7f, 1.5f}};
    constexpr Colour WIRE{0.15f, 0.2f, 0.12f};
    if (!_wires)
        _wires = _place.add<Sketch>();
    const double length = from.distance(to);
    const int count = static_cast<int>(length / APART);
    const auto at = [&](int i) {
        const double share = static_cast<double>(i) / count;
        return from + (to - from) * share - Point3{0, 4 * share * (1 - share) * SAG * length, 0};
    };
    static const Mesh bulb = shapes::sphere(0.1, 4, 2);
    for (int i = 0; i < count; i++) {
        _wires->line(at(i), at(i + 1), WIRE);
        const Colour& colour = COLOURS[static_cast<size_t>(i) % std::size(COLOURS)];
        _batch.mesh(_glowing(colour), bulb, Transform3::shift(at(i) - Point3{0, 0.1, 0}));
    }
}
