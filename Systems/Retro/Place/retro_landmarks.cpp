/*
 * Builds the single sights of a place, from water towers and obelisks to a fishing rack. `plan` is
 * the way in: it reads the item's kind, lets the matching method draw it, then makes the whole
 * plot one solid body. Boxes and panels go into the batch that is passed in, thin rods are
 * gathered in a `RetroBeams` that turns into something visible only when finished, and round parts
 * become meshes of their own through the kit. The batch's `shade` carries over from piece to
 * piece, so methods that darken it clear it afterwards. No lots are drawn here: what varies comes
 * from the item and its plot, so the same plot looks the same each time.
 */
#include "Systems/Retro/Place/retro_landmarks.h"

#include "Data/Models/geometry.h"
#include "Data/Models/piece_kinds.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_roofs.h"
#include "Systems/Retro/Place/retro_signs.h"

namespace {

constexpr std::string_view MEMORIALS[] = {"ПАВШИМ ЗА ТВЕРДЫН", "ГЕРОЯМ ПЕРВОГО ПЕРИМЕТРА", "ЗАЩИТНИКАМ СЕКТОРА",
                                          "ПОГИБШИМ В ДНИ ПАДЕНИЯ", "ПОМНИМ. ВЕРНЁМСЯ."};

// How high each blocks the way.
struct Height {
    std::string_view kind;
    double height;
};
// These are heights for blocking, not for looks: the well blocks only up to its curb at 0.9 though
// its post rises to 3.6, and the fountain only up to its rim. A new kind needs a row here, since
// `plan` reads the height straight from the row it finds.
constexpr Height HEIGHTS[] = {{"obelisk", 6.8},      {"bus_stop", 2.6},    {"well_crane", 0.9}, {"chimney", 22},
                              {"billboard", 4.2},    {"rocket", 8.4},      {"radar", 6.5},      {"fountain", 0.7},
                              {"ferris_wheel", 2.5}, {"fishing_rack", 2.5}};
constexpr double TOWERS[] = {12, 14.7, 11.9};

void add_box(RetroMeshBatch& batch, const Rect& ground, double low, double high, const Finish& finish, Size tile,
             bool top = false) {
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, tile);
    // The top is laid out with the horizontal tile in both directions, as the second number of
    // `tile` measures height on the sides.
    if (top)
        sides.top = {finish, {tile.x, tile.x}};
    batch.box(ground, low, high, sides);
}

Rect around(Point middle, Size size) {
    return {middle - size / 2, size};
}
Rect between(Point a, Point b) {
    // The corners may come in any order, which matters because the directions of a face can point
    // towards smaller coordinates too.
    return Rect(a, {}).with({b, {}});
}

// Seen from both sides.
void add_leaf(RetroMeshBatch& batch, const Finish& finish, const RetroMeshBatch::Corners& corners) {
    batch.quad3(finish, corners, {1, 1});
}

Finish metal() {
    return RetroAssets::surface("sets/kiosk_garage_wall2", {0.78f, 0.81f, 0.79f});
}
Finish stone() {
    return RetroAssets::surface("sets/brick_village_floor", {0.8f, 0.81f, 0.78f});
}
Finish wood() {
    return RetroAssets::surface("sets/izba_log_floor", {0.8f, 0.7f, 0.6f});
}
Finish brick(const RetroKit& kit) {
    return kit.facade("brick_village", "wall",
                      RetroAssets::surface("brick_wall", RetroAssets::WHITE, {0.5f, 0.28f, 0.2f}));
}
Finish concrete(const RetroKit& kit) {
    return kit.facade("brick_village", "floor", RetroAssets::surface("plaster", {0.8f, 0.8f, 0.8f}));
}
Finish white(const RetroKit& kit) {
    return kit.facade("brick_village", "wall2", concrete(kit), {1, 0.98f, 0.95f});
}
Finish tin(const RetroKit& kit) {
    return kit.facade("kiosk_garage", "wall2", RetroAssets::surface("roof"));
}

}

// The drawing methods add no solids themselves, so a new kind needs its height in the table and a
// branch below, and nothing more to block the way.
void RetroLandmarks::plan(RetroMeshBatch& batch, const Rect& ground, const Value& item, const DoorFace& face) {
    const std::string kind = item["kind"].text();
    RetroBeams beams;
    double height = 0;
    if (kind == "water_tower") {
        // Used as an index into `TOWERS`, so it has to stay within 0 to 2.
        const int variant = geometry::tower_variant(item);
        _water_tower(batch, ground, face, variant);
        height = TOWERS[variant];
    } else {
        height = std::ranges::find(HEIGHTS, kind, &Height::kind)->height;
    }
    if (kind == "obelisk")
        _obelisk(batch, ground, face);
    else if (kind == "bus_stop")
        _bus_stop(batch, ground, face);
    else if (kind == "well_crane")
        _well_crane(batch, ground, face);
    else if (kind == "chimney")
        _chimney(batch, ground);
    else if (kind == "billboard")
        _billboard(batch, ground, face, item["name"].text());
    else if (kind == "ferris_wheel")
        _ferris_wheel(batch, ground, beams);
    else if (kind == "rocket")
        _rocket(batch, ground);
    else if (kind == "radar")
        _radar(batch, ground, face, beams);
    else if (kind == "fountain")
        _fountain(batch, ground);
    else if (kind == "fishing_rack")
        _fishing_rack(ground, beams);
    // One box over the whole plot, whatever the shape drawn on it: between the legs of a tower or
    // a radar nobody passes.
    _kit.solid(ground, height, piece_kinds::made_of(item));
    // Only the wheel, the radar and the rack fill these; their rods don't appear before this call.
    beams.finish(_place);
}

void RetroLandmarks::_water_tower(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face, int variant) {
    const Finish sheet = tin(_kit), roof = _kit.facade("kiosk_garage", "roof", sheet);
    const Point c = ground.center();
    // The tank with its underside, and the roof over it.
    const auto tank = [&](double grown, double low, double high, double rise, const Finish& its_wall,
                          const Finish& floor, const Finish& its_roof, double roof_grown) {
        // Three shades in turn: slightly dim for the sides, dark for the underside, and none again
        // before the roof, which would otherwise be drawn as dark as the underside.
        batch.shade = {{0.8f, 0.8f, 0.82f}, {}};
        add_box(batch, ground.grown(grown), low, high, its_wall, {2.5, 2.5});
        batch.shade = {{0.4f, 0.4f, 0.42f}, {0.4f, 0.4f, 0.42f}};
        batch.flat(floor, ground.grown(grown), low, 2.5, false);
        batch.shade = {};
        retro_roofs::pyramid(batch, ground.grown(roof_grown), high, rise, its_roof);
    };
    if (variant == 0) {
        // Here the shaft fills the plot and the tank juts out by 0.9. In each variant the roof is
        // grown 0.1 or 0.2 further than the tank, so that its eaves hang over.
        add_box(batch, ground, 0, 9, brick(_kit), {3, 3});
        tank(0.9, 9, 12, 1.6, sheet, sheet, roof, 1);
        _kit.openings->door(batch, ground, c + face.n * 3, _kit.facade("brick_village", "door", {}));
    } else if (variant == 1) {
        // A slim column of 0.36 of the plot, 1.44 wide on a plot of 4, carries a tank that is
        // wider than the plot itself.
        add_box(batch, around(c, ground.size() * 0.36), 0, 10, sheet, {1.5, 3});
        tank(1.2, 10, 13.5, 1.2, sheet, sheet, roof, 1.3);
    } else {
        const Finish timber = _kit.facade("izba_log", "wall", sheet), posts = _kit.facade("izba_log", "floor", timber);
        // Posts stand centred on the corners of the plot, so half of each lies outside it. The
        // cross beams below tie them along x only, at 2.5 and 5, and are 0.2 longer than the plot
        // to reach past the posts' middles.
        for (const double x : {ground.x, ground.right()})
            for (const double y : {ground.y, ground.bottom()})
                add_box(batch, around({x, y}, {0.3, 0.3}), 0, 7.5, posts, {1, 2});
        for (const double low : {2.5, 5.0})
            for (const double y : {ground.y, ground.bottom()})
                add_box(batch, around({c.x, y}, {ground.width + 0.2, 0.2}), low, low + 0.2, posts, {1, 1}, true);
        tank(0.6, 7.5, 10.5, 1.4, timber, posts, _kit.facade("izba_log", "roof", sheet), 0.8);
    }
}

void RetroLandmarks::_obelisk(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face) {
    constexpr double FOOT = 0.7, TOP = 6.2;
    const Finish plinth = concrete(_kit), shaft = white(_kit);
    const Point c = ground.center();
    const double shorter = std::min(ground.width, ground.height);
    add_box(batch, ground, 0, 0.35, plinth, {2, 2}, true);
    add_box(batch, ground.grown(-0.6), 0.35, FOOT, plinth, {2, 2}, true);
    batch.shade = {};
    // The shaft narrows from 1 at its foot to 0.44 at the top. Each side is one slanting quad
    // between the same face of the two squares, so neighbours share their edges and no gap opens.
    const Rect low = around(c, {1, 1}), high = around(c, {0.44, 0.44});
    for (const Side side : SIDES) {
        const WallFace below = retro_facade::face_of(low, side), above = retro_facade::face_of(high, side);
        batch.quad3(
            shaft,
            {raised(above.left, TOP), raised(above.right, TOP), raised(below.right, FOOT), raised(below.left, FOOT)},
            {2, 2});
    }
    retro_roofs::pyramid(batch, high, TOP, 0.6, shaft);
    // The shaft slants away behind the star: at 4.6 up it is about 0.3 deep from its middle, so
    // 0.42 leaves the star clear of the stone by some 0.12.
    const Point star = c + face.n * 0.42;
    batch.panel(RetroAssets::cutout(RetroAssets::texture_path("star_red"), {0.75f, 0.1f, 0.08f}), star - face.t * 0.28,
                star + face.t * 0.28, 4.6, 5.16);
    const double wide = 0.84 * shorter;
    // Held 0.02 in front of the plinth, as two surfaces in one plane would flicker; the lettering
    // stands another 0.02 before it. From 0.05 to 0.31 it fits on the lowest step, which is 0.35
    // high.
    const Point plaque = c + face.n * (shorter / 2 + 0.02), half = face.t * (wide / 2);
    batch.panel(RetroAssets::surface("plaque_bronze", RetroAssets::WHITE, {0.36f, 0.27f, 0.15f}), plaque - half,
                plaque + half, 0.05, 0.31);
    // Chosen by the plot's position, so a monument keeps its words on every visit. Adding or
    // removing a line changes the choice for monuments that already stand.
    const std::string_view line = MEMORIALS[text_hash(RetroKit::key(ground.place())) % std::size(MEMORIALS)];
    _kit.signs->label(raised(plaque + face.n * 0.02, 0.18), face.n, line, {0.92f, 0.78f, 0.45f},
                      std::clamp(wide / static_cast<double>(text::length(line)) / 40, 0.002, 0.0045));
}

void RetroLandmarks::_bus_stop(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face) {
    constexpr double HIGH = 2.4, THICK = 0.15;
    // The longer side is taken to run along `face.t`, so the shelter should face out of one of its
    // long sides.
    const double longer = std::max(ground.width, ground.height), shorter = std::min(ground.width, ground.height);
    const Finish wall = concrete(_kit);
    const Point c = ground.center(), t = face.t, n = face.n;
    // The back wall takes the full length, and the side walls start at its inner face, so they
    // meet without overlapping. With a depth of 2 the back wall lies from -1 to -0.85 and the
    // sides from -0.85 to 1; the front stays open.
    add_box(batch, between(c - t * (longer / 2) - n * (shorter / 2), c + t * (longer / 2) - n * (shorter / 2 - THICK)),
            0, HIGH, wall, {2, 2});
    for (const double to : {-1.0, 1.0})
        add_box(batch,
                between(c + t * (to * longer / 2) - n * (shorter / 2 - THICK),
                        c + t * (to * (longer / 2 - THICK)) + n * (shorter / 2)),
                0, HIGH, wall, {2, 2});
    batch.shade = {};
    add_box(batch, ground.grown(0.25), HIGH, 2.6, wall, {2, 2}, true);
    // The roof box has no lower face, and whoever waits inside looks up at it, so a dark underside
    // is added at the same height.
    batch.shade = {{0.5f, 0.5f, 0.53f}, {0.5f, 0.5f, 0.53f}};
    batch.flat(wall, ground.grown(0.25), HIGH, 2, false);
    batch.shade = {};
    // 0.01 in front of the back wall, so that the painted board doesn't flicker against it.
    const Point inner = c - n * (shorter / 2 - THICK - 0.01), half = t * (0.45 * longer);
    batch.panel(_kit.facade("izba_painted", "wall2", wall, {0.45f, 0.7f, 0.9f}), inner - half, inner + half, 0.9, 2.2);
    // Moved 0.25 away from the wall: the bench is 0.4 deep and so begins 0.05 in front of the
    // board. It goes to the kit's trims, with the other things too small to be seen from afar.
    const DoorFace seat{face.side, n, t, inner + n * 0.25, longer};
    if (retro_facade::available())
        retro_facade::trim_box(_kit.trims,
                               between(seat.c - t * (0.4 * longer) - n * 0.2, seat.c + t * (0.4 * longer) + n * 0.2),
                               0.42, 0.48, retro_facade::PLANKS);
}

void RetroLandmarks::_well_crane(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face) {
    const Finish logs = _kit.facade("izba_log", "wall", brick(_kit));
    const Point c = ground.center(), n = face.n, t = face.t;
    add_box(batch, ground, 0, 0.9, logs, {2, 2});
    // The curb was added without a top, so this dark sheet inside it shows as water, 0.3 below the
    // edge.
    batch.flat(RetroAssets::color({0.04f, 0.05f, 0.06f}), ground.grown(-0.15), 0.6, 1);
    // Behind the middle of the well: 1.05 on a plot 3 wide, and never more than 1.6 on large ones.
    const Point post = c - n * std::min(1.6, 0.35 * std::min(ground.width, ground.height));
    add_box(batch, around(post, {0.2, 0.2}), 0, 3.6, logs, {1, 1});
    batch.shade = {};
    // `back` is a difference, so its negative height raises it: the rear end stands at 3.6 + 1.5 =
    // 5.1 and the front end hangs at 2.4, with the post's top close to the line between them.
    const Point3 top = raised(post, 3.6), back = top - raised(n * 2.4, -1.5), front = top + raised(n * 2, -1.2);
    // Its own set of beams, finished here, as `plan` doesn't pass its own to this method.
    RetroBeams beams;
    beams.add(back, front, 0.07, logs);
    beams.finish(_place);
    // Hangs straight down from the front end of the pole to the height of the curb, as a strip
    // 0.042 wide.
    const Point rope = front.ground(), half = t * 0.021;
    batch.wall(RetroAssets::surface("wire", RetroAssets::WHITE, {0.08f, 0.08f, 0.08f}), rope - half, rope + half, 0.9,
               front.y, {1, 1});
}

void RetroLandmarks::_chimney(RetroMeshBatch& batch, const Rect& ground) {
    const Finish bricks = brick(_kit);
    const auto ring = [&](double low, double high, const Finish& finish, double tile) {
        add_box(batch, ground, low, high, finish, {tile, tile});
        batch.shade = {};
    };
    // The bands share one outline and meet end to end, so their heights must follow on without
    // gaps, and the last must reach the 22 of the table.
    ring(0, 18, bricks, 3);
    ring(18, 19, white(_kit), 2);
    // The red is a tint on the white wall's picture; where that is missing, the band stays plain
    // concrete.
    ring(19, 20, _kit.facade("brick_village", "wall2", concrete(_kit), {0.9f, 0.35f, 0.3f}), 2);
    ring(20, 22, bricks, 3);
}

void RetroLandmarks::_billboard(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face,
                                std::string_view title) {
    constexpr double LOW = 2.2, HIGH = 4.2;
    const double longer = std::max(ground.width, ground.height);
    const Point c = ground.center(), n = face.n, half = face.t * (longer / 2);
    const Finish post = RetroAssets::surface("sign_post", RetroAssets::WHITE, {0.45f, 0.45f, 0.45f});
    for (const double to : {-1.0, 1.0})
        add_box(batch, around(c + face.t * (to * (longer / 2 - 0.3)), {0.16, 0.16}), 0, HIGH, post, {1, 1});
    batch.shade = {};
    // The posts are 0.08 deep from their middle, so the front at 0.12 covers them, while the back
    // at -0.02 lies between them and leaves them visible from behind.
    const Point front = c + n * 0.12, back = c - n * 0.02;
    batch.panel(RetroAssets::surface("sign_red", RetroAssets::WHITE, {0.7f, 0.12f, 0.1f}), front - half, front + half,
                LOW, HIGH);
    // The ends are swapped against the front, which turns this side to face backwards.
    batch.wall(post, back + half, back - half, LOW, HIGH, {1, 1});
    std::string text = text::upper(title);
    double scale = RetroSigns::fitting(text, longer - 0.5, 1.7);
    // A title that would come out too small is broken at its dots and measured again: two short
    // lines allow larger letters than one long one. The margins leave 0.5 of the width and 0.3 of
    // the height free.
    if (scale < 0.006 && text::holds(text, " · ")) {
        text = text::replace(text, " · ", "\n");
        scale = RetroSigns::fitting(text, longer - 0.5, 1.7);
    }
    _kit.signs->label(raised(front + n * 0.03, (LOW + HIGH) / 2), n, text, {0.95f, 0.92f, 0.85f}, scale);
}

void RetroLandmarks::_ferris_wheel(RetroMeshBatch& batch, const Rect& ground, RetroBeams& beams) {
    const bool along_x = ground.width >= ground.height;
    // The wheel stands along the longer side of the plot, and `n` is its axle.
    const Point t = along_x ? Point{1, 0} : Point{0, 1}, n{-t.y, t.x}, c = ground.center();
    // On a plot of 10 by 3 the radius is 4.3, the two rims stand 0.7 to either side of the middle,
    // and the hub is at 5.5, so the rim always ends 1.2 above the ground.
    const double radius = std::max(2.0, 0.43 * std::max(ground.width, ground.height)),
                 apart = std::min(0.7, 0.25 * std::min(ground.width, ground.height)), hub = radius + 1.2;
    const Finish iron = metal();
    // A point on the wheel by angle, distance from the hub and offset along the axle; angle 0 is
    // level with the hub.
    const auto at = [&](double angle, double away, double off) {
        return raised(c + t * (std::cos(angle) * away) + n * off, hub + std::sin(angle) * away);
    };
    for (const double to : {apart, -apart}) {
        // The rim is 24 straight pieces and there are 12 spokes, so each spoke meets the rim at a
        // joint. Another number of spokes should divide 24.
        for (int i = 0; i < 24; i++)
            beams.add(at(i * TAU / 24, radius, to), at((i + 1) * TAU / 24, radius, to), 0.09, iron);
        for (int i = 0; i < 12; i++)
            beams.add(at(i * TAU / 12, 0.24, to), at(i * TAU / 12, radius, to), 0.055, iron);
        beams.add(at(0, 0, to - 0.12), at(0, 0, to + 0.12), 0.28, iron);
        // The feet stand further apart than the rims, 1.4 times the offset, so the legs lean
        // inwards and stay outside the turning plane.
        for (const double leg : {-1.0, 1.0})
            beams.add(raised(c + t * (leg * 0.45 * radius) + n * (1.4 * to)), at(0, 0, to), 0.16, iron);
    }
    batch.shade = {};
    constexpr Colour CABINS[] = {{0.95f, 0.45f, 0.35f}, {0.5f, 0.7f, 0.95f}, {1, 0.85f, 0.4f}, {0.55f, 0.85f, 0.6f}};
    for (int i = 0; i < 8; i++) {
        // Lowered straight down and not towards the hub, so cabins hang upright all round. The
        // lowest has its top at 0.75 and its floor at 0.35, clear of the ground.
        const Point3 hook = at(i * TAU / 8, radius, 0) - Point3{0, 0.45, 0};
        beams.add(hook + raised(n * apart), hook - raised(n * apart), 0.08, iron);
        add_box(batch, around(hook.ground(), {0.8, 0.8}), hook.y - 0.4, hook.y,
                RetroAssets::surface("sets/izba_painted_floor", CABINS[i % 4]), {1, 1}, true);
    }
}

void RetroLandmarks::_rocket(RetroMeshBatch& batch, const Rect& ground) {
    const Finish hull = RetroAssets::surface("sets/brick_village_wall2", {0.95f, 0.95f, 0.91f}),
                 red = RetroAssets::surface("sets/kiosk_garage_wall2", {0.7f, 0.19f, 0.13f});
    const double radius = 0.19 * std::min(ground.width, ground.height);
    const Point c = ground.center();
    add_box(batch, ground, 0, 0.5, stone(), {2, 2}, true);
    batch.shade = {};
    const auto part = [&](double low, double high, double top, const Finish& finish) {
        // The cylinder is centred on its position, hence the middle of `low` and `high`. A `top`
        // of 0 closes the last part to a point, which makes the nose.
        _kit.mesh(shapes::cylinder({.bottom = radius, .top = top, .height = high - low, .sides = 8}).with(finish),
                  raised(c, (low + high) / 2));
    };
    part(0.5, 6, radius, hull);
    part(6, 6.4, radius, red);
    part(6.4, 8.4, 0, hull);
    for (int i = 0; i < 4; i++) {
        const Point way = Point{1, 0}.turned(i * TAU / 4);
        // The fins reach 2.3 × 0.19 = 0.437 of the shorter side from the middle, so they stay on
        // the plinth, which reaches 0.5.
        const Point3 inner = raised(c + way * radius, 0.5), outer = raised(c + way * (2.3 * radius), 0.5),
                     top = raised(c + way * radius, 3);
        // The top is given twice, which folds the quad into a triangle.
        add_leaf(batch, red, {top, top, outer, inner});
    }
}

void RetroLandmarks::_radar(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face, RetroBeams& beams) {
    constexpr int RINGS = 4, CELLS = 16;
    const double radius = 0.43 * std::min(ground.width, ground.height);
    const Point c = ground.center();
    // The dish looks the way the face does, tilted upwards by 0.75 to 1, about 37 degrees.
    // `across` is level and at right angles to `axis`; their cross product completes the frame the
    // rings are drawn in.
    const Point3 hub = raised(c, 4.6), axis = Point3{face.n.x, 0.75, face.n.y}.direction(), across = raised(face.t),
                 up = axis.cross(across).direction();
    const Finish iron = metal();
    for (const double x : {-0.45, 0.45})
        for (const double y : {-0.45, 0.45})
            beams.add(raised(c + Point{x, y}), hub, 0.09, iron);
    const auto at = [&](int ring, int cell) {
        const double away = radius * ring / RINGS, angle = TAU * cell / CELLS;
        // The distance squared makes a parabolic bowl: with a radius of 4 the rim lies 16 / 8 = 2
        // in front of the hub. The lower bound of 1 keeps the division sound for tiny plots.
        return hub + (across * std::cos(angle) + up * std::sin(angle)) * away +
               axis * (away * away / std::max(1.0, 2 * radius));
    };
    batch.shade = {};
    for (int ring = 0; ring < RINGS; ring++)
        for (int cell = 0; cell < CELLS; cell++) {
            // Ring 0 is the hub itself, so the innermost cells shrink to triangles. Cell 16 falls
            // on cell 0 again, which closes the circle without a special case.
            add_leaf(batch, iron, {at(ring + 1, cell), at(ring + 1, cell + 1), at(ring, cell + 1), at(ring, cell)});
            if (ring == RINGS - 1)
                beams.add(at(ring, cell), at(ring, cell + 1), 0.035, wood());
        }
    beams.add(hub, hub + axis * radius, 0.04, iron);
}

void RetroLandmarks::_fountain(RetroMeshBatch& batch, const Rect& ground) {
    constexpr double RIM = 0.22;
    const Finish rock = stone();
    const Point c = ground.center();
    add_box(batch, ground, 0, 0.2, rock, {2, 2}, true);
    // The two strips along x take the corners, and the other two are shorter by both widths, so no
    // faces overlap: on a plot 4 deep they are 3.56 long.
    for (const Rect& rim :
         {Rect{ground.x, ground.y, ground.width, RIM}, Rect{ground.x, ground.bottom() - RIM, ground.width, RIM},
          Rect{ground.x, ground.y + RIM, RIM, ground.height - 2 * RIM},
          Rect{ground.right() - RIM, ground.y + RIM, RIM, ground.height - 2 * RIM}})
        add_box(batch, rim, 0.2, 0.7, rock, {2, 2}, true);
    add_box(batch, around(c, {0.44, 0.44}), 0.2, 2.1, rock, {1, 1});
    // The bowl widens upwards and is centred at 1.8, so it spans 1.575 to 2.025 and the column
    // shows a little above it.
    _kit.mesh(shapes::cylinder(
                  {.bottom = 0.25, .top = 0.3 * std::min(ground.width, ground.height), .height = 0.45, .sides = 12})
                  .with(rock),
              raised(c, 1.8));
}

void RetroLandmarks::_fishing_rack(const Rect& ground, RetroBeams& beams) {
    const Finish posts = wood(), net = RetroAssets::surface("wire", {0.55f, 0.85f, 0.78f}, {0.11f, 0.14f, 0.1f});
    // The rack always runs along x through the middle of the plot, whichever way the item faces.
    const Point a{ground.x + 0.15, ground.center().y}, b{ground.right() - 0.15, a.y};
    beams.add(raised(a), raised(a, 2.5), 0.07, posts);
    beams.add(raised(b), raised(b, 2.5), 0.07, posts);
    beams.add(raised(a, 2.35), raised(b, 2.35), 0.05, posts);
    for (int i = 0; i < 12; i++) {
        // Divided by 11 and not 12, so that the first and last strands hang right at the posts.
        const Point at = a + (b - a) * (i / 11.0);
        // The sine gives the lower edge a ragged look between 0.23 and 0.47 without drawing lots.
        beams.add(raised(at, 0.35 + 0.12 * std::sin(i)), raised(at, 2.3), 0.025, net);
    }
    // The cross strands run from 0.45 up to 0.45 + 0.21 × 8 = 2.13 and so stay below the bar at
    // 2.35.
    for (int i = 0; i < 9; i++)
        beams.add(raised(a, 0.45 + 0.21 * i), raised(b, 0.45 + 0.21 * i), 0.025, net);
}
