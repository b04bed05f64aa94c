/*
 * Builds walls with holes, and the boards, plates and panes around them, as quads in a mesh batch.
 * `walls` splits each side into bands of height with their own shade, and `wall` cuts a band
 * around its holes; `opening` then closes a hole's inner sides and `dress` frames it from outside.
 * They share one sense of direction, left to right as seen from before the wall, which `face_of`
 * sets. Nothing is kept between calls; only the batch's shade is changed, for the length of a
 * scope.
 */
#include "Systems/Retro/Place/retro_facade.h"

#include "Platform/Core/meanwhile.h"
#include "Systems/Retro/Place/retro_assets.h"

using namespace retro_facade;

namespace {

// The picture is four by four cells. The inset keeps a quad from showing the edge of a
// neighbouring cell.
constexpr double CELL = 0.25, INSET = 0.025;
// Walls darken toward the ground, and under their roofs.
constexpr Colour FOOT{0.52f, 0.48f, 0.43f}, ABOVE_FOOT{0.92f, 0.91f, 0.89f}, EAVE{0.55f, 0.56f, 0.6f},
    UNLIT{0.88f, 0.89f, 0.93f}, UNLIT_EAVE{0.62f, 0.63f, 0.68f}, REVEAL{0.45f, 0.45f, 0.47f};
constexpr double FOOT_HIGH = 0.5, EAVE_HIGH = 0.4, UNLIT_EAVE_HIGH = 0.9;

// Starts as an empty rectangle on the first point, so that the origin isn't drawn in; the list
// must hold at least one point.
Rect around(std::initializer_list<Point> points) {
    Rect all(*points.begin(), {});
    for (const Point at : points)
        all = all.with({at, {}});
    return all;
}

// The side that looks against a way.
Side back_of(Point n) {
    // Ground y grows southward: a way of (0, 1) looks south, and its back is the northern side.
    if (std::abs(n.y) > 0.5)
        return n.y > 0 ? Side::north : Side::south;
    return n.x > 0 ? Side::west : Side::east;
}

// A part of the picture over a quad; its grain runs along the longer side.
std::array<Point, 4> spots(const Rect& part, bool turned) {
    const Point a = part.place(), b{part.right(), part.y}, c{part.right(), part.bottom()}, d{part.x, part.bottom()};
    // Starting one corner further on turns the picture by a quarter.
    return turned ? std::array{b, c, d, a} : std::array{a, b, c, d};
}

}

// The order of the ends must fit `WallFace::along`, which is derived from `out` alone: on the
// south side out (0, 1) gives along (1, 0), which leads from d to c. Were they swapped, places
// along the wall would be counted off its far side.
WallFace retro_facade::face_of(const Rect& ground, Side side) {
    const Point a = ground.place(), b{ground.right(), ground.y}, c{ground.right(), ground.bottom()},
                d{ground.x, ground.bottom()};
    switch (side) {
        case Side::south:
            return {side, d, c, {0, 1}};
        case Side::north:
            return {side, b, a, {0, -1}};
        case Side::west:
            return {side, a, d, {-1, 0}};
        default:
            return {side, c, b, {1, 0}};
    }
}

// For a ground from (0, 0) to (10, 6) and a door at (12, 3), the east wall has it 2 m before it
// and within its length, so the middle of the door becomes (10, 3).
DoorFace retro_facade::door_face(const Rect& ground, Point door) {
    constexpr double FROM_CORNER = 1.3;
    std::optional<WallFace> best;
    double farthest = 0;
    bool best_faces = false;
    for (const Side side : SIDES) {
        const WallFace wall = face_of(ground, side);
        const double away = (door - wall.left).dot(wall.out), along = (door - wall.left).dot(wall.along());
        const bool faces = along >= 0 && along <= wall.length();
        // A wall that has the door between its ends beats one that doesn't, even if the door is
        // farther out of the other. Among equals the farther one wins, and a tie keeps the earlier
        // side.
        if (!best || (faces && !best_faces) || (faces == best_faces && away > farthest)) {
            best = wall;
            farthest = away;
            best_faces = faces;
        }
    }
    // On a wall shorter than 2.6 m the margin is half its length, which puts the door in the
    // middle and keeps the bounds of the clamp in order.
    const double span = best->length(), margin = std::min(FROM_CORNER, span / 2);
    const double along = std::clamp((door - best->left).dot(best->along()), margin, span - margin);
    return {best->side, best->out, best->along(), best->left + best->along() * along, span};
}

bool retro_facade::available() {
    return Picture::exists(RetroAssets::texture_path("trim"));
}

Finish retro_facade::material() {
    return RetroAssets::cutout(RetroAssets::texture_path("trim"));
}

// Tiles count row by row: SHUTTER_BLUE is 6, so column 2 of row 1, from (0.5, 0.25) before the
// inset.
Rect retro_facade::uv(Tile tile) {
    return Rect(tile % 4 * CELL, tile / 4 * CELL, CELL, CELL).grown(-INSET);
}

// The tiles up to BARE are boards, of which a narrow band of the cell is enough. This rests on the
// order of the enum: a tile put in before BARE would be cut as well.
Rect retro_facade::strip(Tile tile) {
    const Rect cell = uv(tile);
    return tile > BARE ? cell : Rect(cell.x, cell.y + cell.height * 0.3, cell.width, cell.height * 0.24);
}

Rect retro_facade::crown(Tile tile) {
    const Rect cell = uv(tile);
    return {cell.x, cell.y, cell.width, cell.height * 0.6};
}

// A sunny wall from 0 to 3 with an eave gets bands from 0 to 0.5, 0.5 to 2.6 and 2.6 to 3; on an
// unlit one the last begins at 2.1. Sides without a finish are left out, and the top is drawn only
// if it has one.
void retro_facade::walls(RetroMeshBatch& batch, const Rect& ground, double low, double high,
                         const RetroMeshBatch::Sides& sides, const std::vector<WallOpening>& openings,
                         const Shades& shades) {
    for (const Side side : SIDES) {
        const RetroMeshBatch::Face& face = sides.of(side);
        if (!face.finish)
            continue;
        const WallFace wall = face_of(ground, side);
        const bool sunny = is_sunny(side);
        const Colour plain = sunny ? Colour{} : UNLIT;
        // On low walls the bands shrink rather than cross: at 0.6 m with an eave, the foot ends at
        // 0.5, the eave begins there too, and the middle band vanishes.
        const double foot = shades.foot ? std::min(low + FOOT_HIGH, high) : low;
        const double eave = shades.eave ? std::max(high - (sunny ? EAVE_HIGH : UNLIT_EAVE_HIGH), foot) : high;
        const auto band = [&](double from, double to, const RetroMeshBatch::Shade& shade) {
            if (to - from < 0.001)
                return;
            std::vector<Hole> holes;
            // A tall hole goes whole to every band it reaches into; `wall` cuts it to the band's
            // height.
            for (const WallOpening& hole : openings)
                if (hole.side == side && hole.v1 > from && hole.v0 < to)
                    holes.push_back({hole.u0, hole.u1, hole.v0, hole.v1});
            const Meanwhile own(batch.shade, shade);
            // Passing `low` as the base lets the picture run on through all bands instead of
            // starting again in each.
            retro_facade::wall(batch, face.finish, wall.left, wall.right, from, to, face.tile, holes, low);
        };
        // A shade names its lower colour first.
        band(low, foot, {FOOT * plain, ABOVE_FOOT * plain});
        band(foot, eave, {plain, plain});
        // The sun throws a sharp line there.
        band(eave, high, sunny ? RetroMeshBatch::Shade{EAVE, EAVE} : RetroMeshBatch::Shade{plain, UNLIT_EAVE});
    }
    if (sides.top.finish)
        batch.flat(sides.top.finish, ground, high, sides.top.tile.x);
}

// Cuts the wall into columns at the edges of the holes, then fills each column from below, leaving
// the holes out. A wall 4 long and 3 high with a hole from 1 to 2 both ways has columns 0 to 1, 1
// to 2 and 2 to 4; the middle one gets two pieces, so four quads in all.
void retro_facade::wall(RetroMeshBatch& batch, const Finish& finish, Point left, Point right, double low, double high,
                        Size tile, const std::vector<Hole>& holes, std::optional<double> base) {
    const double length = left.distance(right), foot = base.value_or(low);
    const Point along = (right - left).direction();
    // The same way as the wall's `out`, as long as left and right are given as seen from before
    // it.
    const Point3 normal{-along.y, 0, along.x};
    const auto piece = [&](double u0, double u1, double v0, double v1) {
        // Also drops pieces of negative size, which come up where holes overlap or reach past the
        // band.
        if (u1 - u0 < 0.001 || v1 - v0 < 0.001)
            return;
        const auto corner = [&](double u, double v) { return raised(left + along * u, v); };
        // The picture counts downward, hence the 1 minus: its lower edge lies on the base.
        const auto spot = [&](double u, double v) { return Point{u / tile.x, 1 - (v - foot) / tile.y}; };
        batch.quad_uv(finish, {corner(u0, v1), corner(u1, v1), corner(u1, v0), corner(u0, v0)},
                      {spot(u0, v1), spot(u1, v1), spot(u1, v0), spot(u0, v0)}, normal);
    };
    std::vector<double> cuts = {0, length};
    // Clamped, so a hole that reaches past an end of the wall doesn't stretch it.
    for (const Hole& hole : holes)
        for (const double u : {hole.u0, hole.u1})
            cuts.push_back(std::clamp(u, 0.0, length));
    std::ranges::sort(cuts);
    for (size_t i = 0; i + 1 < cuts.size(); i++) {
        // No hole begins or ends within a column, so its middle speaks for all of it.
        const double middle = (cuts[i] + cuts[i + 1]) / 2;
        std::vector<Hole> gaps;
        for (const Hole& hole : holes)
            if (hole.u0 < middle && middle < hole.u1)
                gaps.push_back(hole);
        std::ranges::sort(gaps, {}, &Hole::v0);
        double at = low;
        for (const Hole& gap : gaps) {
            piece(cuts[i], cuts[i + 1], at, std::min(gap.v0, high));
            // The higher end counts: a hole inside a taller one must not bring the wall back.
            at = std::max(at, gap.v1);
        }
        piece(cuts[i], cuts[i + 1], at, high);
    }
}

// Each face shows the tile once, stretched over it, so long boxes get long grain. The skipped side
// is for boxes that lie against something.
void retro_facade::trim_box(RetroMeshBatch& batch, const Rect& ground, double low, double high, Tile tile, bool top,
                            std::optional<Side> skip) {
    const Rect part = strip(tile);
    const Finish finish = material();
    for (const Side side : SIDES) {
        if (side == skip)
            continue;
        const WallFace wall = face_of(ground, side);
        batch.quad_uv(
            finish,
            {raised(wall.left, high), raised(wall.right, high), raised(wall.right, low), raised(wall.left, low)},
            spots(part, high - low > wall.length()), raised(wall.out));
    }
    // Without a top the underside is left out too.
    if (!top)
        return;
    const Point a = ground.place(), b{ground.right(), ground.y}, c{ground.right(), ground.bottom()},
                d{ground.x, ground.bottom()};
    const bool turned = ground.height > ground.width;
    batch.quad_uv(finish, {raised(a, high), raised(b, high), raised(c, high), raised(d, high)}, spots(part, turned),
                  {0, 1, 0});
    // The corners run the other way round, for this face looks down.
    batch.quad_uv(finish, {raised(d, low), raised(c, low), raised(b, low), raised(a, low)}, spots(part, turned),
                  {0, -1, 0});
}

// The cap starts a little below the edge and reaches out around it, so that it wraps the board
// instead of lying on it with a gap.
void retro_facade::snow_cap(RetroMeshBatch& batch, Point a, Point b, double high) {
    constexpr double AROUND = 0.07, BELOW = 0.02;
    if (RetroAssets::season() != "winter")
        return;
    const Finish snow = RetroAssets::surface("sets/ground_snow_main", {0.95f, 0.97f, 1}, {0.86f, 0.89f, 0.93f});
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(snow, {1, 1});
    sides.top = {snow, {1, 1}};
    const Meanwhile bright(batch.shade, {});
    batch.box(Rect(a, {}).with({b, {}}).grown(AROUND), high - BELOW, high + AROUND, sides);
}

void retro_facade::board(RetroMeshBatch& batch, Point a, Point b, Point n, double out, double thick, double low,
                         double high, Tile tile) {
    // Measured from the wall outward: with `out` 0.12 and `thick` 0.04 the board fills 0.08 to
    // 0.12 before it. A `thick` greater than `out` reaches into the wall.
    const Rect ground = around({a + n * out, b + n * out, a + n * (out - thick), b + n * (out - thick)});
    constexpr double SILL = 0.06;
    // Picks flat boards that stand out, such as sills: the village's, 0.12 out and 0.06 high, gets
    // snow, while the frame at 0.04 out gets none.
    if (out >= SILL && high - low < 0.1)
        snow_cap(batch, a + n * (out / 2), b + n * (out / 2), high);
    // What lies on the wall shows no back; and so thin a board has no ends that one would see.
    trim_box(batch, ground, low, high, tile, out > 0.05,
             thick >= out - 0.001 ? std::optional(back_of(n)) : std::nullopt);
}

void retro_facade::plate(RetroMeshBatch& batch, Point a, Point b, Point n, double out, double low, double high,
                         Tile tile) {
    batch.panel(material(), a + n * out, b + n * out, low, high, uv(tile));
}

// The pane sits `depth` behind the wall's line, and four quads lead from the hole's edge in to it.
// Their picture is measured in the tile of the reveal, so its grain keeps its size whatever the
// depth.
void retro_facade::opening(RetroMeshBatch& batch, const WallOpening& hole, const RetroMeshBatch::Face& reveal,
                           const Finish& glass, const Rect& glass_part) {
    const Point a = hole.at(hole.u0), b = hole.at(hole.u1), in = -hole.n * hole.depth;
    const double wide = (hole.u1 - hole.u0) / reveal.tile.x, high = (hole.v1 - hole.v0) / reveal.tile.y,
                 deep = hole.depth / reveal.tile.x;
    const auto side = [&](const RetroMeshBatch::Corners& corners, double across, double down, Point3 normal) {
        batch.quad_uv(reveal.finish, corners, {{{0, 0}, {across, 0}, {across, down}, {0, down}}}, normal);
    };
    const auto top = [&](Point at) { return raised(at, hole.v1); };
    const auto low = [&](Point at) { return raised(at, hole.v0); };
    {
        const Meanwhile dim(batch.shade, {REVEAL, REVEAL});
        side({top(a), top(a + in), low(a + in), low(a)}, deep, high, raised(hole.along));
        side({top(b + in), top(b), low(b), low(b + in)}, deep, high, raised(-hole.along));
        side({top(a), top(b), top(b + in), top(a + in)}, wide, deep, {0, -1, 0});
    }
    // Stands outside the dimmed scope: what looks up keeps the shade the caller has set.
    side({low(a + in), low(b + in), low(b), low(a)}, wide, deep, {0, 1, 0});
    if (glass)
        batch.panel(glass, a + in, b + in, hole.v0, hole.v1, glass_part);
}

// All measures are metres from the hole's edge. Nothing here covers the hole itself, so it can be
// called before or after `opening`.
void retro_facade::dress(RetroMeshBatch& batch, const WallOpening& hole, Style style, Tile paint, bool shutters) {
    const Point a = hole.at(hole.u0), b = hole.at(hole.u1), t = hole.along, n = hole.n;
    const double low = hole.v0, high = hole.v1;
    switch (style) {
        case Style::village: {
            // The upright boards end 0.06 above the hole, just where the one across begins. The
            // sill stands out three times as far as they do and covers their lower ends.
            constexpr double WIDE = 0.1;
            board(batch, a - t * WIDE, a, n, 0.04, 0.04, low - 0.06, high + 0.06, paint);
            board(batch, b, b + t * WIDE, n, 0.04, 0.04, low - 0.06, high + 0.06, paint);
            board(batch, a - t * WIDE, b + t * WIDE, n, 0.04, 0.04, high + 0.06, high + 0.16, paint);
            board(batch, a - t * (WIDE + 0.06), b + t * (WIDE + 0.06), n, 0.12, 0.12, low - 0.1, low - 0.04, paint);
            const Tile above = paint == WHITE || paint == BARE ? CROWN_WHITE : CROWN_BLUE;
            // Hung at 0.065, before the boards at 0.04, so that the two don't lie in one plane.
            batch.panel(material(), a - t * (WIDE + 0.04) + n * 0.065, b + t * (WIDE + 0.04) + n * 0.065, high + 0.16,
                        high + 0.5, crown(above));
            if (shutters) {
                // Each leaf is half as wide as the hole: beside one of 1.2 m they are 0.6 m, and
                // begin 0.13 m from its edge, clear of the frame.
                const double half = (hole.u1 - hole.u0) / 2, off = WIDE + 0.03;
                const Tile leaf = paint == GREEN ? SHUTTER_GREEN : SHUTTER_BLUE;
                plate(batch, a - t * (off + half), a - t * off, n, 0.03, low, high, leaf);
                plate(batch, b + t * off, b + t * (off + half), n, 0.03, low, high, leaf);
            }
            break;
        }
        case Style::town:
            // Reaches back to half the depth of the hole, so the sill also lies under the opening,
            // and ends 0.01 below its edge so as not to flicker against the reveal.
            board(batch, a - t * 0.08, b + t * 0.08, n, 0.09, 0.09 + hole.depth / 2, low - 0.08, low - 0.01, CONCRETE);
            break;
        case Style::panel:
            board(batch, a - t * 0.04, b + t * 0.04, n, 0.07, 0.07 + hole.depth / 2, low - 0.04, low - 0.01, TIN);
            break;
        case Style::barn:
            board(batch, a - t * 0.06, b + t * 0.06, n, 0.06, 0.06, low - 0.06, low - 0.01, BARE);
            break;
    }
}

void retro_facade::corners(RetroMeshBatch& batch, const Rect& ground, double low, double high, Tile tile) {
    constexpr double WIDE = 0.14, OUT = 0.03;
    for (const Side side : SIDES) {
        const WallFace wall = face_of(ground, side);
        const Point t = wall.along();
        // Two boards meet at each corner. The small offsets keep their ends and tops from sharing
        // a plane, where they would flicker.
        const bool is_end = side == Side::west || side == Side::east;
        // Those of the ends reach past the corner, the others up to them.
        const double from = is_end ? -OUT : 0.002, trimmed = is_end ? 0 : 0.01;
        board(batch, wall.left + t * from, wall.left + t * WIDE, wall.out, OUT, OUT, low + trimmed, high - trimmed,
              tile);
        board(batch, wall.right - t * WIDE, wall.right - t * from, wall.out, OUT, OUT, low + trimmed, high - trimmed,
              tile);
    }
}

void retro_facade::balcony(RetroMeshBatch& batch, Point c, Point t, Point n, double floor, double width, double deep,
                           Tile screen) {
    constexpr double HIGH = 1;
    const Point a = c - t * (width / 2), b = c + t * (width / 2);
    trim_box(batch, around({a + n * 0.02, b + n * 0.02, a + n * deep, b + n * deep}), floor - 0.14, floor, CONCRETE);
    plate(batch, a, b, n, deep - 0.01, floor, floor + HIGH, screen);
    for (const Point end : {a, b})
        batch.panel(material(), end + n * 0.03, end + n * (deep - 0.03), floor, floor + HIGH, uv(screen));
}
