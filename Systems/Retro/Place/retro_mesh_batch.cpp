#include "Systems/Retro/Place/retro_mesh_batch.h"

namespace {

// Toward whoever sees `left` on the left.
Point3 front_of(Point left, Point right) {
    const Point way = (right - left).direction();
    return {-way.y, 0, way.x};
}

RetroMeshBatch::Corners upright(Point left, Point right, double low, double high) {
    return {raised(left, high), raised(right, high), raised(right, low), raised(left, low)};
}

// Neighbours may share corners that rounding puts a hair apart; a face that thin has no front.
bool has_area(Point3 a, Point3 b, Point3 c) {
    return (b - a).cross(c - a).square() > 1e-12;
}

void add_triangle(std::vector<Vertex3>& to, const Vertex3& a, const Vertex3& b, const Vertex3& c) {
    if (has_area(a.place(), b.place(), c.place()))
        to.insert(to.end(), {a, b, c});
}

}

RetroMeshBatch::Sides RetroMeshBatch::sides(const Finish& finish, Size tile) {
    const Face wall{finish, tile};
    return {.south = wall, .north = wall, .west = wall, .east = wall};
}

const RetroMeshBatch::Face& RetroMeshBatch::Sides::of(Side side) const {
    return side == Side::south ? south : side == Side::north ? north : side == Side::west ? west : east;
}

std::vector<Vertex3>& RetroMeshBatch::_triangles(const Finish& finish) {
    const Finish shown = charred ? charred(finish) : finish;
    if (!shown) {
        _dropped.clear();
        return _dropped;
    }
    const auto [known, is_new] = _known.try_emplace(shown.state(), _parts.size());
    if (is_new)
        _parts.push_back({.finish = shown});
    return _parts[known->second].triangles;
}

void RetroMeshBatch::_quad(const Finish& finish, const Corners& corners, const std::array<Point, 4>& spots,
                           Point3 normal) {
    std::vector<Vertex3>& triangles = _triangles(finish);
    const auto corner = [&](size_t i) { return Vertex3(corners[i], normal, spots[i], i < 2 ? shade.high : shade.low); };
    add_triangle(triangles, corner(0), corner(1), corner(2));
    add_triangle(triangles, corner(0), corner(2), corner(3));
}

void RetroMeshBatch::wall(const Finish& finish, Point left, Point right, double low, double high, Size tile,
                          double start) {
    const double last = start + left.distance(right) / tile.x;
    const double top = 1 - (high - low) / tile.y;
    _quad(finish, upright(left, right, low, high), {{{start, top}, {last, top}, {last, 1}, {start, 1}}},
          front_of(left, right));
}

void RetroMeshBatch::panel(const Finish& finish, Point left, Point right, double low, double high, const Rect& part) {
    _quad(finish, upright(left, right, low, high),
          {{{part.x, part.y}, {part.right(), part.y}, {part.right(), part.bottom()}, {part.x, part.bottom()}}},
          front_of(left, right));
}

void RetroMeshBatch::quad3(const Finish& finish, const Corners& corners, Size tile) {
    const double right = corners[0].distance(corners[1]) / tile.x, low = corners[0].distance(corners[3]) / tile.y;
    const Point3 back = (corners[1] - corners[0]).cross(corners[3] - corners[0]).direction();
    _quad(finish, corners, {{{0, 0}, {right, 0}, {right, low}, {0, low}}}, -back);
}

void RetroMeshBatch::quad_uv(const Finish& finish, const Corners& corners, const std::array<Point, 4>& spots,
                             Point3 normal) {
    _quad(finish, corners, spots, normal);
}

void RetroMeshBatch::gable(const Finish& finish, Point3 left, Point3 right, Point3 apex, Size tile) {
    const Point way = (right.ground() - left.ground()).direction();
    const Point3 normal = front_of(left.ground(), right.ground());
    const auto corner = [&](Point3 at) {
        return Vertex3(at, normal, {(at - left).ground().dot(way) / tile.x, -(at.y - left.y) / tile.y}, shade.high);
    };
    add_triangle(_triangles(finish), corner(left), corner(apex), corner(right));
}

void RetroMeshBatch::flat(const Finish& finish, const Rect& ground, double height, double tile, bool up) {
    std::array<Point, 4> at = {
        ground.place(), {ground.right(), ground.y}, {ground.right(), ground.bottom()}, {ground.x, ground.bottom()}};
    if (!up)
        std::ranges::reverse(at);
    _quad(finish, {raised(at[0], height), raised(at[1], height), raised(at[2], height), raised(at[3], height)},
          {at[0] / tile, at[1] / tile, at[2] / tile, at[3] / tile}, {0, up ? 1.0 : -1.0, 0});
}

void RetroMeshBatch::polygon(const Finish& finish, const Polygon& ground, double height, double tile) {
    std::vector<Vertex3>& triangles = _triangles(finish);
    const auto corner = [&](int i) {
        const Point at = ground[static_cast<size_t>(i)];
        return Vertex3(raised(at, height), {0, 1, 0}, at / tile, shade.high);
    };
    for (const auto& [a, b, c] : polygon::triangles(ground))
        add_triangle(triangles, corner(a), corner(b), corner(c));
}

void RetroMeshBatch::box(const Rect& ground, double low, double high, const Sides& sides) {
    const Point north_west = ground.place(), south_east{ground.right(), ground.bottom()};
    const Point north_east{ground.right(), ground.y}, south_west{ground.x, ground.bottom()};
    const auto side = [&](const Face& face, Point left, Point right) {
        if (!face.finish)
            return;
        if (face.part.empty())
            wall(face.finish, left, right, low, high, face.tile);
        else
            panel(face.finish, left, right, low, high, face.part);
    };
    side(sides.south, south_west, south_east);
    side(sides.north, north_east, north_west);
    side(sides.west, north_west, south_west);
    side(sides.east, south_east, north_east);
    if (sides.top.finish)
        flat(sides.top.finish, ground, high, sides.top.tile.x);
}

void RetroMeshBatch::mesh(const Finish& finish, const Mesh& model, const Transform3& place, Size times) {
    std::vector<Vertex3>& triangles = _triangles(finish);
    for (const Mesh::Part& part : model.parts())
        for (size_t i = 0; i + 2 < part.triangles.size(); i += 3) {
            const auto corner = [&](size_t j) {
                const Vertex3& from = part.triangles[i + j];
                Vertex3 baked(place(from.place()), place.along(from.normal()).direction(),
                              {from.spot().x * times.x, from.spot().y * times.y});
                baked.colour = from.colour;
                return baked;
            };
            add_triangle(triangles, corner(0), corner(1), corner(2));
        }
}

Mesh RetroMeshBatch::commit(std::string name) const {
    std::vector<Mesh::Part> parts;
    for (const Mesh::Part& part : _parts)
        if (!part.triangles.empty())
            parts.push_back(part);
    return Mesh(std::move(parts), std::move(name));
}
