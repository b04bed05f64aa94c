// retro_mesh_batch.h
// The standing geometry of a place, gathered piece by piece and turned into one mesh with a part for each finish.
//
// Ground points are (x, z) in metres. An upright face runs from its left to its right end, as seen by whoever stands in
// front of it. Pictures of tiled faces begin at the face's lower edge.
#pragma once
#include <array>
#include <functional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "Platform/Core/polygon.h"
#include "Platform/Space/mesh.h"

// The upright sides of a rectangle on the ground.
enum class Side { south, north, west, east };
inline constexpr std::array SIDES = {Side::south, Side::north, Side::west, Side::east};

class RetroMeshBatch {
public:
    // The whole picture.
    static constexpr Rect WHOLE{0, 0, 1, 1};

    // What one face of a box shows: one picture every `tile` metres, or a part of it once. Left out without a finish.
    struct Face {
        Finish finish = {};
        Size tile{1, 1};
        Rect part = {};
    };
    struct Sides {
        Face south = {}, north = {}, west = {}, east = {}, top = {};

        const Face& of(Side side) const;
        Face& of(Side side) { return const_cast<Face&>(std::as_const(*this).of(side)); }
    };
    // Four walls alike, without a top.
    static Sides sides(const Finish& finish, Size tile);

    // What is added next takes these factors of its pictures, mixed between its lower and its upper edge: shade under
    // roofs, dirt at the feet of walls.
    struct Shade {
        Colour low = {}, high = {};
    };
    Shade shade;
    // For whatever stands on the ground: dirt and little light at its foot.
    static constexpr Shade ON_GROUND{{0.55f, 0.51f, 0.46f}, {}};

    // Every piece's finish passes through it while it is set; pieces for which it gives none are dropped.
    std::function<Finish(const Finish&)> charred;

    void wall(const Finish& finish, Point left, Point right, double low, double high, Size tile, double start = 0);
    void panel(const Finish& finish, Point left, Point right, double low, double high, const Rect& part = WHOLE);
    // Corners from the upper left one on, clockwise seen from the front.
    using Corners = std::array<Point3, 4>;
    void quad3(const Finish& finish, const Corners& corners, Size tile);
    void quad_uv(const Finish& finish, const Corners& corners, const std::array<Point, 4>& spots, Point3 normal);
    void gable(const Finish& finish, Point3 left, Point3 right, Point3 apex, Size tile);
    // Level; the picture is laid out over the whole place, so that neighbours join.
    void flat(const Finish& finish, const Rect& ground, double height, double tile, bool up = true);
    void polygon(const Finish& finish, const Polygon& ground, double height, double tile);
    // Never has a lower side.
    void box(const Rect& ground, double low, double high, const Sides& sides);
    // A model, in one finish for all of it, whose picture lies on it so many times.
    void mesh(const Finish& finish, const Mesh& model, const Transform3& place, Size times = {1, 1});

    // All so far; the batch keeps it.
    Mesh commit(std::string name = {}) const;

private:
    std::vector<Vertex3>& _triangles(const Finish& finish);
    void _quad(const Finish& finish, const Corners& corners, const std::array<Point, 4>& spots, Point3 normal);

    std::vector<Mesh::Part> _parts;
    std::unordered_map<const Finish::State*, size_t> _known;
    std::vector<Vertex3> _dropped;
};
