// retro_facade.h
// Walls with real window holes, and what dresses them: reveals, boards with carved crowns, shutters, sills, balconies.
//
//     std::vector<WallOpening> holes = openings.openings(body, …);
//     retro_facade::walls(batch, body, 0, 3, sides, holes, {.eave = true});
//
// All small parts show cells of one picture. Without it `available` is false, and walls stay plain.
// Ground points are (x, z) in metres.
#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_mesh_batch.h"

// A wall from its left to its right end, as seen by whoever stands before it.
struct WallFace {
    Side side = Side::south;
    Point left = {}, right = {};
    // Length 1, away from the wall.
    Point out = {};

    Point along() const { return {out.y, -out.x}; }
    double length() const { return left.distance(right); }
};

// Where a building is entered.
struct DoorFace {
    Side side = Side::south;
    // Away from the wall, and along it to the right.
    Point n = {}, t = {};
    // The middle of the door on the wall's line.
    Point c = {};
    // The wall's length.
    double span = 0;
};

// A window or door hole: from u0 to u1 along its wall, from v0 to v1 above the ground.
struct WallOpening {
    Side side = Side::south;
    Point left = {}, along = {}, n = {};
    double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
    // How far the pane sits in.
    double depth = 0;
    Point c = {};
    int level = 0, column = 0;

    Point at(double u) const { return left + along * u; }
};

namespace retro_facade {

enum Tile {
    BLUE,
    WHITE,
    GREEN,
    BARE,
    CROWN_BLUE,
    CROWN_WHITE,
    SHUTTER_BLUE,
    SHUTTER_GREEN,
    CONCRETE,
    TIN,
    RUST,
    RED_METAL,
    SCREEN,
    RAILING,
    PLANKS,
    RADIATOR
};

enum class Style { village, town, panel, barn };
// How far panes sit in.
constexpr double depth(Style style) {
    return style == Style::village ? 0.12 : style == Style::town ? 0.16 : style == Style::panel ? 0.18 : 0.1;
}

WallFace face_of(const Rect& ground, Side side);
// On the wall that a point before it lies farthest out of.
DoorFace door_face(const Rect& ground, Point door);
// The sun never moves: it shines on southern and western walls.
constexpr bool is_sunny(Side side) {
    return side == Side::south || side == Side::west;
}

bool available();
Finish material();
// Parts of the picture: a cell, the grain of a board, what is carved of a crown.
Rect uv(Tile tile);
Rect strip(Tile tile);
Rect crown(Tile tile);

// What shades a wall: a roof that overhangs; its own foot on the ground.
struct Shades {
    bool eave = false;
    bool foot = true;
};
void walls(RetroMeshBatch& batch, const Rect& ground, double low, double high, const RetroMeshBatch::Sides& sides,
           const std::vector<WallOpening>& openings, const Shades& shades = {});
// Holes as from u0 to u1, from v0 to v1. The picture begins at the height `base`, by default at the wall's own foot.
struct Hole {
    double u0, u1, v0, v1;
};
void wall(RetroMeshBatch& batch, const Finish& finish, Point left, Point right, double low, double high, Size tile,
          const std::vector<Hole>& holes, std::optional<double> base = {});

void trim_box(RetroMeshBatch& batch, const Rect& ground, double low, double high, Tile tile, bool top = true,
              std::optional<Side> skip = {});
// Snow on the upper edge of a fence or a board; only in winter.
void snow_cap(RetroMeshBatch& batch, Point a, Point b, double high);
// Along a wall from a to b, from `out` back by `thick`.
void board(RetroMeshBatch& batch, Point a, Point b, Point n, double out, double thick, double low, double high,
           Tile tile);
void plate(RetroMeshBatch& batch, Point a, Point b, Point n, double out, double low, double high, Tile tile);

// The hole's inner sides and its pane; without glass it stays open.
void opening(RetroMeshBatch& batch, const WallOpening& hole, const RetroMeshBatch::Face& reveal, const Finish& glass,
             const Rect& glass_part = RetroMeshBatch::WHOLE);
void dress(RetroMeshBatch& batch, const WallOpening& hole, Style style, Tile paint, bool shutters);
void corners(RetroMeshBatch& batch, const Rect& ground, double low, double high, Tile tile);
void balcony(RetroMeshBatch& batch, Point c, Point t, Point n, double floor, double width, double deep, Tile screen);

}
