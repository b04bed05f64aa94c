/*
 * Builds the meshes of lawless camps and abandoned industry from boxes, round walls, quads and
 * thin beams, and registers what blocks the way. An item's model name picks one builder, which
 * gets a bundle of references: the batch, the ground, the item, the face of its door, a beam
 * collector and a paint. Surfaces go straight into the batch, while beams gather and are finished
 * once the builder has returned. The batch's shade is shared state: it stays as it was last set,
 * so the order of shade changes and drawing calls matters in each builder. Blocking is settled
 * afterwards from a table of heights, apart from the drawn shape.
 */
#include "Systems/Retro/Place/retro_outposts.h"

#include <algorithm>

#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_burn.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_roofs.h"
#include "Systems/Retro/Place/retro_signs.h"

namespace {

// How high each blocks the way, and what it is made of.
struct Form {
    // Compared with the item's model text as it stands, so it has to match the name in the builder
    // table to the letter.
    std::string_view model;
    // One height for the whole ground, however uneven the drawn top is. Several match the highest
    // part drawn: the watchtower's roof starts at 8.5 and rises 1.1, which gives 9.6.
    double height;
    std::string_view surface;
};
// Garlands, booms and glasshouses have builders but no row here, so they block with the values of
// OTHER. A new model needs a row only if 3 high and wooden doesn't suit it.
constexpr Form FORMS[] = {
    {"lands_tank", 11, "metal"},       {"lands_silo", 14, "metal"},          {"lands_stall", 2.9, "wood"},
    {"lands_tower", 9.6, "wood"},      {"lands_barricade", 1.5, "wood"},     {"lands_plates", 2.6, "metal"},
    {"lands_gate", 7.2, "metal"},      {"lands_fort_tower", 13, "concrete"}, {"lands_headframe", 16, "metal"},
    {"lands_shed", 3.6, "metal"},      {"lands_refinery", 19, "metal"},      {"lands_wall", 4, "concrete"},
    {"lands_fort_wall", 8, "concrete"}};
// Used for whatever the table lacks; its empty name isn't compared with anything.
constexpr Form OTHER{"", 3, "wood"};

// Rust red, sea green, yellow, pale blue, white.
constexpr Colour PAINTS[] = {
    {1.25f, 0.62f, 0.45f}, {0.6f, 0.95f, 0.8f}, {1.35f, 1.1f, 0.5f}, {0.75f, 0.95f, 1.2f}, {1.3f, 1.3f, 1.25f}};
// Darkens faces that look down. Whoever sets it has to reset the shade afterwards, or what is
// drawn next turns dark as well.
constexpr RetroMeshBatch::Shade UNDERSIDE{{0.4f, 0.4f, 0.42f}, {0.4f, 0.4f, 0.42f}};

// Rects are kept by their corner, so half the size is taken off the middle: a size of 2 around (5,
// 5) begins at (4, 4).
Rect around(Point middle, Size size) {
    return {middle - size / 2, size};
}
Rect around(Point middle, double size) {
    return around(middle, {size, size});
}

// Draws with whatever shade the batch holds at the moment. The top is set by hand beside the
// sides; no underside is asked for, which is why raised boxes have a function of their own.
void add_box(RetroMeshBatch& batch, const Rect& ground, double low, double high, const Finish& finish, double tile) {
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, {tile, tile});
    sides.top = {finish, {tile, tile}};
    batch.box(ground, low, high, sides);
}

// One that is seen from below, too.
void add_raised_box(RetroMeshBatch& batch, const Rect& ground, double low, double high, const Finish& finish,
                    double tile) {
    // The lower face gets its dark shade first, and the box is then drawn with a cleared one.
    // Callers can count on the shade being empty afterwards, and lose any they had set before.
    batch.shade = UNDERSIDE;
    batch.flat(finish, ground, low, tile, false);
    batch.shade = {};
    add_box(batch, ground, low, high, finish, tile);
}

// A round wall that may narrow toward its top.
struct Round {
    // Heights above the ground; `radius` belongs to `low` and `upper` to `high`. Equal radii make
    // a straight wall.
    double low, high;
    double radius, upper;
};
// Puts flat panels side by side around the middle. Neither end is closed, so a body needs a cone
// or something else over it. The shade is left alone: callers clear it themselves between the part
// that stands on the ground and the parts above.
void add_round(RetroMeshBatch& batch, Point middle, const Round& form, const Finish& finish, double tile) {
    constexpr int SIDES_AROUND = 14;
    // Index 14 is a full turn and meets index 0 again, so the last panel closes the ring without a
    // special case.
    const auto edge = [&](int i, double radius) { return middle + Point{radius, 0}.turned(i * TAU / SIDES_AROUND); };
    for (int i = 0; i < SIDES_AROUND; i++) {
        // Comparing doubles exactly is fine here, since straight forms pass the same expression
        // for both radii. The corners run from i + 1 to i in both branches, so that straight and
        // sloping panels face the same way.
        if (form.upper == form.radius)
            batch.wall(finish, edge(i + 1, form.radius), edge(i, form.radius), form.low, form.high, {tile, tile});
        else
            batch.quad3(finish,
                        {raised(edge(i + 1, form.upper), form.high), raised(edge(i, form.upper), form.high),
                         raised(edge(i, form.radius), form.low), raised(edge(i + 1, form.radius), form.low)},
                        {tile, tile});
    }
}

}

// Runs the builder whose name matches, finishes its beams, then registers the solid. An unknown
// model draws nothing but still reaches the last step, so it blocks the way too.
void RetroOutposts::plan(RetroMeshBatch& batch, const Rect& ground, const Value& item, const DoorFace& face) {
    using Build = void (RetroOutposts::*)(const Site&);
    // The names differ from one another, so at most one builder runs even though the loop goes on
    // after a match.
    constexpr std::pair<std::string_view, Build> BUILDERS[] = {
        {"lands_tank", &RetroOutposts::_tank},           {"lands_silo", &RetroOutposts::_silo},
        {"lands_headframe", &RetroOutposts::_headframe}, {"lands_shed", &RetroOutposts::_shed},
        {"lands_plates", &RetroOutposts::_plates},       {"lands_stall", &RetroOutposts::_stall},
        {"lands_tower", &RetroOutposts::_watchtower},    {"lands_fort_tower", &RetroOutposts::_fort_tower},
        {"lands_barricade", &RetroOutposts::_barricade}, {"lands_gate", &RetroOutposts::_gate},
        {"lands_refinery", &RetroOutposts::_refinery},   {"lands_wall", &RetroOutposts::_wall},
        {"lands_fort_wall", &RetroOutposts::_fort_wall}, {"lands_garland", &RetroOutposts::_garland},
        {"lands_boom", &RetroOutposts::_boom},           {"lands_glasshouse", &RetroOutposts::_glasshouse}};
    const std::string model = item["model"].text(), id = item["id"].text();
    RetroBeams beams;
    // Cutting the id at its last underscore gives things of one site the same paint: "camp_3" and
    // "camp_7" both draw from the map's id plus "/camp". An id without an underscore is used
    // whole, because substr takes npos as the full length.
    const uint32_t lot = RetroKit::draws(_place.map_id + "/" + id.substr(0, id.rfind('_'))).next();
    // Holds references to the caller's arguments and to the local `beams`, so it must not outlive
    // this call.
    const Site site{batch, ground, item, face, beams, PAINTS[lot % std::size(PAINTS)]};
    for (const auto& [name, build] : BUILDERS)
        if (name == model)
            (this->*build)(site);
    // Has to come after the builder, which only adds to the collector; beams added later would
    // miss this call.
    beams.finish(_place);
    const auto* known = std::ranges::find(FORMS, model, &Form::model);
    const Form& form = known == std::end(FORMS) ? OTHER : *known;
    // An item blocks unless it says otherwise. The whole ground is taken, even where the drawn
    // thing covers less of it.
    if (item["solid"].boolean(true))
        _kit.solid(ground, form.height, form.surface);
}

// One metal surface serves for paint, rust and bare iron alike; only the tint differs. Paints may
// go above 1, as in 1.35 for yellow, so they aren't limited to darkening.
Finish RetroOutposts::_sheets(const Colour& paint) const {
    return RetroAssets::surface("sets/kiosk_garage_wall2", paint);
}

// Posts, props and poles share this tint of the log surface.
Finish RetroOutposts::_timber() const {
    return RetroAssets::surface("sets/izba_log_floor", {0.8f, 0.7f, 0.6f});
}

// `foot` is where the wall meets the ground and `out` points away from it. `out` has to be of
// length 1, since it also sets the gap of 0.15 and, turned by a quarter, the 0.22 from the middle
// to each rail.
void RetroOutposts::_ladder(const Site& site, Point foot, Point out, double high) {
    const Finish iron = _sheets({0.6f, 0.6f, 0.6f});
    const Point at = foot + out * 0.15, aside = Point{out.y, -out.x} * 0.22;
    for (const double to : {-1.0, 1.0})
        site.beams.add(raised(at + aside * to), raised(at + aside * to, high), 0.035, iron);
    // Rungs start one step above the ground and stop below the top: a ladder 13 high gets 21, the
    // last at 12.6.
    for (double rung = 0.6; rung < high; rung += 0.6)
        site.beams.add(raised(at - aside, rung), raised(at + aside, rung), 0.025, iron);
}

// What industry left -------------------------------------------------------------------------------------------------

void RetroOutposts::_tank(const Site& site) {
    // The shorter side sets the radius, so the tank stays round on an oblong ground. On 10 by 10
    // it is 4.8, and the hoops reach 4.85, still inside the edge at 5.
    const Point c = site.ground.center();
    const double radius = 0.48 * std::min(site.ground.width, site.ground.height);
    const Finish sheets = _sheets(site.paint), rust = _sheets({0.62f, 0.42f, 0.32f});
    add_round(site.batch, c, {0, 9.4, radius, radius}, sheets, 3);
    site.batch.shade = {};
    for (const double low : {2.9, 6.1, 9.1})
        add_round(site.batch, c, {low, low + 0.35, radius + 0.05, radius + 0.05}, rust, 2);
    // The roof begins exactly where the wall ends, with the same radius, so no gap shows between
    // them.
    add_round(site.batch, c, {9.4, 11, radius, 0.3}, rust, 3);
    _ladder(site, c + site.face.n * radius, site.face.n, 9.6);
    // Where it is filled.
    const Point beside = c + site.face.n * (radius * 0.8) + site.face.t * (radius * 0.72);
    // The pipe starts just outside the wall: 0.8 forward and 0.72 aside make about 1.08 radii from
    // the middle. It runs sideways, and an upright at its far end carries it.
    site.beams.add(raised(beside, 0.5), raised(beside + site.face.t * 1.6, 0.5), 0.16, rust);
    site.beams.add(raised(beside + site.face.t * 1.6, 0), raised(beside + site.face.t * 1.6, 0.66), 0.16, rust);
}

// A column with landings around it, two vessels that it feeds, and the flare that never goes out.
void RetroOutposts::_refinery(const Site& site) {
    // FLARE equals the height in FORMS, so raising the flare means changing the table as well.
    constexpr double TOP = 17, FLARE = 19;
    const Point c = site.ground.center(), n = site.face.n, t = site.face.t;
    const double reach = 0.46 * std::min(site.ground.width, site.ground.height);
    const Finish sheets = _sheets(site.paint), rust = _sheets({0.62f, 0.42f, 0.32f}),
                 grey = _sheets({0.85f, 0.85f, 0.85f});
    add_box(site.batch, site.ground, 0, 0.3, _kit.fences->material("concrete"), 3);
    // The column stands back from the middle, which leaves the front to the two vessels.
    const Point tower = c - n * (reach * 0.25);
    add_round(site.batch, tower, {0, TOP, 0.34 * reach, 0.34 * reach}, grey, 3);
    add_round(site.batch, tower, {TOP, TOP + 0.8, 0.34 * reach, 0.1}, rust, 2);
    site.batch.shade = {};
    // Each landing is a square 1.05 of `reach` wide around a column of 0.68, so it juts out on
    // every side. The ladder's 13 ends just under the highest of them.
    for (const double high : {4.4, 8.8, 13.2})
        add_raised_box(site.batch, around(tower, 1.05 * reach), high, high + 0.14, rust, 2);
    _ladder(site, tower + n * (0.34 * reach), n, 13);
    for (const double side : {-1.0, 1.0}) {
        const Point vessel = c + n * (reach * 0.55) + t * (side * 0.55 * reach);
        add_round(site.batch, vessel, {0, 5.2, 0.3 * reach, 0.3 * reach}, sheets, 2.4);
        site.batch.shade = {};
        add_round(site.batch, vessel, {5.2, 5.9, 0.3 * reach, 0.08}, rust, 2);
        site.beams.add(raised(vessel, 5.8), raised(vessel, 7), 0.12, rust);
        // The pipe runs to the column's axis, not to its wall; the end inside is hidden, and no
        // meeting point has to be worked out.
        site.beams.add(raised(vessel, 7), raised(tower, 7), 0.12, rust);
    }
    const Point flare = c - n * (reach * 0.8) + t * (reach * 0.7);
    site.beams.add(raised(flare), raised(flare, FLARE), 0.16, rust);
    site.beams.add(raised(flare, 9), raised(tower, 9), 0.08, rust);
    // The place may have no fires, hence the test. Fires take their position divided by `mpp`,
    // unlike the geometry, while the height is passed as it is.
    if (_kit.fires)
        _kit.fires->add_fire(flare / _place.mpp, FLARE, 2.2, 0.6);
}

// What is left of a hall: slabs that broke off at different heights.
void RetroOutposts::_wall(const Site& site) {
    const bool along_x = site.ground.width >= site.ground.height;
    const double length = std::max(site.ground.width, site.ground.height);
    // Rounds to slabs of about 1.6 and keeps at least two: a wall 8 long gets 5, each 1.6 wide.
    const int slabs = std::max(2, static_cast<int>(std::lround(length / 1.6)));
    const Finish concrete = _kit.fences->material("concrete"), iron = _sheets({0.62f, 0.42f, 0.32f});
    // The draws depend on the id alone, so a wall breaks off the same way each time it is built.
    // Another draw put in between would change the slabs that follow.
    Random random = RetroKit::draws(site.item["id"].view());
    for (int i = 0; i < slabs; i++) {
        Rect slab = site.ground;
        (along_x ? slab.x : slab.y) += length * i / slabs;
        (along_x ? slab.width : slab.height) = length / slabs;
        // The upper limit is the 4 by which FORMS blocks the way; a lower slab blocks just as
        // high.
        const double top = random.real(2.2, 4);
        add_box(site.batch, slab, 0, top, concrete, 3);
        const Point rod = slab.center();
        // A rod sticks out of the break and ends up to 0.2 off its foot on either axis. Braces
        // evaluate from left to right, so the order of the two draws is fixed.
        site.beams.add(raised(rod, top), raised(rod + Point{random.real(-0.2, 0.2), random.real(-0.2, 0.2)}, top + 0.5),
                       0.02, iron);
    }
}

// Concrete below, sheets above, and a gangway behind them.
void RetroOutposts::_fort_wall(const Site& site) {
    constexpr double BASE = 4.6, WALK = 5.6, TOP = 8;
    const bool along_x = site.ground.width >= site.ground.height;
    const double length = std::max(site.ground.width, site.ground.height);
    const Point way = along_x ? Point{1, 0} : Point{0, 1}, c = site.ground.center();
    add_box(site.batch, site.ground, 0, BASE, _kit.fences->material("concrete"), 3);
    site.batch.shade = {};
    // Rounds down, so sheets are 2 wide or more unless the minimum of two applies: 9 gives 4
    // sheets of 2.25.
    const int sheets = std::max(2, static_cast<int>(length / 2));
    for (int i = 0; i < sheets; i++) {
        const Point from = c + way * (length * (static_cast<double>(i) / sheets - 0.5)),
                    to = c + way * (length * ((i + 1.0) / sheets - 0.5));
        // The tops repeat 8, 7.5 and 7, while rust and paint alternate by twos, so the pattern
        // comes round only after six sheets.
        const double top = TOP - 0.5 * (i % 3);
        const Finish sheet = _sheets(i % 2 ? site.paint : Colour{0.62f, 0.42f, 0.32f});
        // A wall shows on one side only; the second call swaps the ends to cover the back.
        site.batch.wall(sheet, from, to, BASE, top, {2, 2});
        site.batch.wall(sheet, to, from, BASE, top, {2, 2});
    }
    // Drawn as a raised box since people stand below it. The grown ground makes it overhang the
    // concrete.
    add_raised_box(site.batch, site.ground.grown(0.3), WALK, WALK + 0.1, _kit.fences->material("planks"), 1.5);
}

void RetroOutposts::_silo(const Site& site) {
    const Point c = site.ground.center();
    const double radius = 0.46 * std::min(site.ground.width, site.ground.height);
    const Finish sheets = _sheets(site.paint), rust = _sheets({0.62f, 0.42f, 0.32f});
    // The cone starts 0.1 below the top of the wall and is 0.18 wider, which forms an eave and
    // hides the seam.
    add_round(site.batch, c, {0, 11.4, radius, radius}, sheets, 2.4);
    site.batch.shade = {};
    add_round(site.batch, c, {11.3, 13.3, radius + 0.18, 0.25}, rust, 2.4);
    // The pipe that lifts the grain, and where it ends.
    const Point foot = c + site.face.t * (radius + 0.35);
    // The pipe stands clear of the eave, 0.35 from the wall against 0.18, and rises above the
    // roof. From there it slopes down to 13.1, just inside the tip of the cone at 13.3.
    site.beams.add(raised(foot), raised(foot, 13.6), 0.16, rust);
    site.beams.add(raised(foot, 13.6), raised(c, 13.1), 0.14, rust);
    _ladder(site, c + site.face.n * radius, site.face.n, 11.4);
}

void RetroOutposts::_headframe(const Site& site) {
    constexpr double TOP = 13.4, HALF = 0.85;
    const Point c = site.ground.center(), n = site.face.n, t = site.face.t;
    const double reach = 0.46 * std::min(site.ground.width, site.ground.height);
    const Finish iron = _sheets(site.paint);
    // Gives a point on the frame; `side` and `front` are -1 or 1 at the legs. The half width
    // shrinks evenly with height: with a `reach` of 4 it is 4 at the ground, 2.425 halfway up and
    // 0.85 at the top.
    const auto at = [&](double side, double front, double high) {
        const double half = reach + (HALF - reach) * high / TOP;
        return raised(c + t * (side * half) + n * (front * half), high);
    };
    for (const auto& [side, front] : {std::pair{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
        site.beams.add(at(side, front, 0), at(side, front, TOP), 0.15, iron);
        // Each leg is tied to the next one around.
        const int next_side = front, next_front = -side;
        // The rounds begin at 0.2, 3.5, 6.8 and 10.1, and the last tie lies at 13.2, just under
        // the platform. A different TOP or step has to keep it there.
        for (double low = 0.2; low < TOP - 1; low += 3.3) {
            site.beams.add(at(side, front, low + 3.1), at(next_side, next_front, low + 3.1), 0.08, iron);
            site.beams.add(at(side, front, low), at(next_side, next_front, low + 3.1), 0.06, iron);
        }
    }
    add_raised_box(site.batch, around(c, 2 * HALF + 0.5), TOP, TOP + 0.2, iron, 2);
    // The wheels over which the ropes ran.
    for (const double aside : {-0.45, 0.45}) {
        // Twelve points around an upright circle; point 12 falls on point 0, so the last piece
        // closes the rim. The lowest point is 0.25 above TOP, clear of the platform, which is 0.2
        // thick.
        const auto rim = [&](int i) {
            const double turn = i * TAU / 12;
            return raised(c + t * aside + n * (1.15 * std::cos(turn)), TOP + 1.4 + 1.15 * std::sin(turn));
        };
        for (int i = 0; i < 12; i++) {
            site.beams.add(rim(i), rim(i + 1), 0.08, iron);
            // Only points 0, 2 and 4 start a spoke, and each runs right across to the opposite
            // point: three beams look like six spokes.
            if (i < 6 && i % 2 == 0)
                site.beams.add(rim(i), rim(i + 6), 0.04, iron);
        }
        site.beams.add(raised(c + t * aside, TOP + 1.4), raised(c + t * aside + n * (reach * 0.9)), 0.03, iron);
    }
    // Set back from the middle, and small enough to stay between the legs at the ground.
    const Rect hut = around(c - n * (reach * 0.3), reach * 0.9);
    add_box(site.batch, hut, 0, 2.6, RetroAssets::surface("sets/brick_village_wall"), 3);
    retro_roofs::pyramid(site.batch, hut.grown(0.25), 2.6, 0.8, _sheets({0.6f, 0.5f, 0.45f}));
}

void RetroOutposts::_shed(const Site& site) {
    constexpr double EAVE = 2.7;
    const Finish sheets = _sheets(site.paint);
    retro_facade::walls(site.batch, site.ground, 0, EAVE, RetroMeshBatch::sides(sheets, {2.5, 2.5}), {},
                        {.eave = true});
    retro_roofs::gable(site.batch, site.ground, EAVE, 0.38, 0.35, _sheets({0.62f, 0.42f, 0.32f}), sheets);
    site.batch.shade = {};
    // Doors take a point in front of the wall they belong to, here one step out from the face. The
    // shade is cleared first, so that it doesn't carry over from the walls and roof.
    _kit.openings->door(site.batch, site.ground, site.face.c + site.face.n, _kit.facade("kiosk_garage", "door", {}));
    _kit.grow_around(site.ground);
}

// What people put up -------------------------------------------------------------------------------------------------

void RetroOutposts::_plates(const Site& site) {
    // `t` follows the longer side and `n` lies across it. The face of the door plays no part,
    // since plates have no front.
    const Point c = site.ground.center(), t = site.ground.width >= site.ground.height ? Point{1, 0} : Point{0, 1},
                n{-t.y, t.x};
    const double half = 0.46 * std::max(site.ground.width, site.ground.height);
    constexpr int PLATES = 4;
    for (int i = 0; i < PLATES; i++) {
        // Each plate reaches 0.1 into the next, so no gap opens between them. On a ground 10 long
        // the first goes from -4.6 to -2.2 and the second starts at -2.3.
        const double from = half * (2.0 * i / PLATES - 1), to = half * (2.0 * (i + 1) / PLATES - 1) + 0.1;
        // The sign of `lean` alternates, so neighbours tip opposite ways. The top moves by -lean
        // and the foot by +lean, which makes the full tilt twice the value.
        const double top = 2.6 - 0.35 * (i % 3), lean = i % 2 ? 0.25 : -0.15;
        const Finish sheets = _sheets(i % 2 ? site.paint : Colour{0.62f, 0.42f, 0.32f});
        const Point left = c + t * from, right = c + t * to, back = n * lean;
        const RetroMeshBatch::Corners front = {raised(left - back, top), raised(right - back, top),
                                               raised(right + back), raised(left + back)};
        site.batch.quad3(sheets, front, {1.8, 1.8});
        // The same plate with left and right swapped, so that it can be seen from behind.
        site.batch.quad3(sheets, {front[1], front[0], front[3], front[2]}, {1.8, 1.8});
        site.beams.add(raised(left - n * 0.5), raised(left, 2), 0.06, _timber());
    }
}

void RetroOutposts::_stall(const Site& site) {
    constexpr double FRONT = 2.2, BACK = 2.9;
    const Point c = site.ground.center(), n = site.face.n, t = site.face.t;
    // The ground lies along the axes, but the stall faces where its door does. So `half` is
    // measured along the counter and `deep` toward the customers, whichever of width and height
    // that is.
    const bool along_x = std::abs(t.x) > 0.5;
    const double half = (along_x ? site.ground.width : site.ground.height) / 2,
                 deep = (along_x ? site.ground.height : site.ground.width) / 2;
    const auto at = [&](double side, double front, double high) {
        return raised(c + t * (side * half) + n * (front * deep), high);
    };
    for (const double side : {-1.0, 1.0}) {
        site.beams.add(at(side, 1, 0), at(side, 1, FRONT), 0.06, _timber());
        site.beams.add(at(side, -1, 0), at(side, -1, BACK), 0.06, _timber());
    }
    // Neighbours have awnings of different cloth.
    const uint32_t lot = text_hash(site.item["id"].text()) / 16;
    constexpr std::string_view CLOTHS[] = {"furniture/blanket_wool", "furniture/mattress_ticking",
                                           "furniture/quilt_home"};
    const Finish cloth = RetroAssets::surface(CLOTHS[lot % 3], PAINTS[lot / 3 % std::size(PAINTS)]);
    site.batch.shade = {};
    const RetroMeshBatch::Corners awning = {at(-1.08, -1.05, BACK), at(1.08, -1.05, BACK), at(1.08, 1.3, FRONT - 0.1),
                                            at(-1.08, 1.3, FRONT - 0.1)};
    site.batch.quad3(cloth, awning, {1.6, 1.6});
    // The underside is a second quad with its corners swapped, darker and 0.03 lower, so that the
    // two faces don't flicker through each other.
    site.batch.shade = {{0.55f, 0.52f, 0.5f}, {0.55f, 0.52f, 0.5f}};
    const Point3 below{0, 0.03, 0};
    site.batch.quad3(cloth, {awning[1] - below, awning[0] - below, awning[3] - below, awning[2] - below}, {1.6, 1.6});
    // The counter, the back wall and the big crate stand on the ground and need its shade again.
    // What lies on the counter doesn't, so it is cleared before the small crate.
    site.batch.shade = RetroMeshBatch::ON_GROUND;
    const Point counter = c + n * (deep * 0.7), back = c - n * (deep * 0.9);
    const auto along = [&](Point middle, double wide, double thick) {
        return around(middle, along_x ? Size{wide, thick} : Size{thick, wide});
    };
    add_box(site.batch, along(counter, 1.8 * half, 0.5), 0, 0.95, _kit.fences->material("planks"), 1.5);
    add_box(site.batch, along(back, 1.9 * half, 0.08), 0, 2.2, _sheets(site.paint), 2);
    const Finish crate = RetroAssets::surface("crate");
    add_box(site.batch, around(c - t * (half * 0.55), 0.7), 0, 0.7, crate, 0.7);
    site.batch.shade = {};
    add_box(site.batch, around(counter + t * (half * 0.5), 0.36), 0.95, 1.25, crate, 0.36);
    // Jars, loaves, cartridges: from afar it is their colours that count.
    constexpr Colour GOODS[] = {{0.72f, 0.3f, 0.2f}, {0.8f, 0.62f, 0.3f}, {0.35f, 0.5f, 0.3f}, {0.4f, 0.55f, 0.65f}};
    // The goods go from 0.22 to -0.58 of `half`, clear of the crate at 0.5. Colours start at `lot`
    // and wrap after four, so the fifth repeats the first.
    for (int i = 0; i < 5; i++)
        add_box(site.batch, around(counter + t * (half * (0.22 - 0.2 * i)), {0.2, 0.2}), 0.95, 1.08 + 0.05 * (i % 3),
                RetroAssets::color(GOODS[(lot + static_cast<uint32_t>(i)) % 4]), 1);
}

// Coloured bulbs on a wire between two posts.
void RetroOutposts::_garland(const Site& site) {
    constexpr double HIGH = 4.4, SAG = 0.7, APART = 0.75;
    constexpr Colour BULBS[] = {{1, 0.35f, 0.25f}, {1, 0.8f, 0.3f}, {0.4f, 0.9f, 0.5f}, {0.4f, 0.65f, 1}};
    const Point c = site.ground.center(), half = site.ground.width >= site.ground.height
                                                     ? Point{site.ground.width / 2, 0}
                                                     : Point{0, site.ground.height / 2};
    for (const Point post : {c - half, c + half})
        site.beams.add(raised(post), raised(post, HIGH + 0.1), 0.05, _timber());
    // Counts the spans between points, not the bulbs: 6 long gives 8 spans. At least two keeps one
    // point, and so one bulb, between the posts.
    const int count = std::max(2, static_cast<int>(2 * half.length() / APART));
    // The wire hangs as a parabola: `share` runs from -1 to 1, with no sag at the posts and all of
    // it in the middle. With 8 spans, point 2 has a share of -0.5 and hangs at 3.875.
    const auto on = [&](int i) {
        const double share = 2.0 * i / count - 1;
        return raised(c + half * share, HIGH - SAG * (1 - share * share));
    };
    const Finish wire = RetroAssets::color({0.1f, 0.1f, 0.1f});
    for (int i = 0; i < count; i++)
        site.beams.add(on(i), on(i + 1), 0.012, wire);
    site.batch.shade = {};
    // Leaves out both ends, where the posts are. Each bulb hangs from 0.02 to 0.18 below its point
    // on the wire.
    for (int i = 1; i < count; i++) {
        const Point3 bulb = on(i);
        add_box(site.batch, around(bulb.ground(), 0.13), bulb.y - 0.18, bulb.y - 0.02,
                Finish({.tint = BULBS[i % std::size(BULBS)], .lit = false}), 1);
    }
}

// A striped bar that stands open: whoever pays may pass.
void RetroOutposts::_boom(const Site& site) {
    constexpr double AXIS = 1.1, STRIPE = 0.7, RISE = 0.62, BACK = 1.2;
    const bool along_x = site.ground.width >= site.ground.height;
    const double length = std::max(site.ground.width, site.ground.height);
    // The post stands BACK away from one end of the ground, which leaves room for the short arm
    // behind it.
    const Point way = along_x ? Point{1, 0} : Point{0, 1}, foot = site.ground.center() - way * (length / 2 - BACK);
    const Finish iron = _sheets({0.6f, 0.6f, 0.6f}), red = RetroAssets::color({0.72f, 0.13f, 0.1f}),
                 white = RetroAssets::color({0.88f, 0.86f, 0.8f});
    add_box(site.batch, around(foot, 0.2), 0, AXIS + 0.1, iron, 1);
    site.batch.shade = {};
    // `up` is made one long, so that distances along the bar are true lengths although it slants.
    const Point3 axis = raised(foot, AXIS), up = (raised(way) + Point3{0, RISE, 0}).direction();
    int stripe = 0;
    // Starts behind the axis, so the short arm is striped as well. The last stripe is drawn whole
    // and may pass the limit: with a length of 8 there are 10, and the last ends at 5.8 instead of
    // 5.6.
    for (double at = -BACK; at < length - 2 * BACK; at += STRIPE)
        site.beams.add(axis + up * at, axis + up * (at + STRIPE), 0.07, stripe++ % 2 == 0 ? red : white);
    // What it is lifted with.
    const Point3 weight = axis - up * BACK;
    add_box(site.batch, around(weight.ground(), 0.3), weight.y - 0.15, weight.y + 0.15,
            _kit.fences->material("concrete"), 1);
}

// Panes in white frames over green beds.
void RetroOutposts::_glasshouse(const Site& site) {
    constexpr double EAVE = 1.9, RIDGE = 3, FOOT = 0.45, BAY = 1.4;
    const bool along_x = site.ground.width >= site.ground.height;
    // Taking off 0.2 puts the frames 0.1 inside the ground, on top of the concrete foot, which
    // shrinks by only 0.05.
    const double length = std::max(site.ground.width, site.ground.height) - 0.2,
                 wide = std::min(site.ground.width, site.ground.height) - 0.2;
    const Point way = along_x ? Point{1, 0} : Point{0, 1}, aside{-way.y, way.x}, c = site.ground.center();
    // `along` and `across` go from -1 to 1 between the walls; an `across` of 0 is the ridge.
    const auto at = [&](double along, double across, double high) {
        return raised(c + way * (along * length / 2) + aside * (across * wide / 2), high);
    };
    add_box(site.batch, site.ground.grown(-0.05), 0, FOOT, _kit.fences->material("concrete"), 2);
    site.batch.shade = {};
    const Finish white = RetroAssets::color({0.8f, 0.82f, 0.78f}), leaves = RetroAssets::color({0.2f, 0.4f, 0.16f});
    const Finish glass({.tint = {0.62f, 0.78f, 0.76f, 0.42f}, .cover = Cover::blended});
    for (const double across : {-0.55, 0.55}) {
        // Joins two empty rects, one at each corner, since which corner has the smaller
        // coordinates depends on the axis. For a house along y, `aside` points to negative x, and
        // a size from plain subtraction would be negative.
        const Rect bed = Rect(at(-0.95, across - 0.3, 0).ground(), {}).with({at(0.95, across + 0.3, 0).ground(), {}});
        add_box(site.batch, bed, FOOT, FOOT + 0.55, leaves, 1);
    }
    const int bays = std::max(2, static_cast<int>(length / BAY));
    // One frame more than there are bays, so both ends have one: a ground 9 long gives 6 bays and
    // 7 frames.
    for (int i = 0; i <= bays; i++) {
        const double along = 2.0 * i / bays - 1;
        for (const double side : {-1.0, 1.0}) {
            site.beams.add(at(along, side, FOOT), at(along, side, EAVE), 0.035, white);
            site.beams.add(at(along, side, EAVE), at(along, 0, RIDGE), 0.035, white);
        }
    }
    // `side` serves twice: as the long wall and roof slope in the first two panes, and as the end
    // of the house in the third pane and the gable.
    for (const double side : {-1.0, 1.0}) {
        site.beams.add(at(-1, side, EAVE), at(1, side, EAVE), 0.035, white);
        site.batch.quad3(glass, {at(-1, side, EAVE), at(1, side, EAVE), at(1, side, FOOT), at(-1, side, FOOT)}, {1, 1});
        site.batch.quad3(glass, {at(-1, 0, RIDGE), at(1, 0, RIDGE), at(1, side, EAVE), at(-1, side, EAVE)}, {1, 1});
        site.batch.quad3(glass, {at(side, -1, EAVE), at(side, 1, EAVE), at(side, 1, FOOT), at(side, -1, FOOT)}, {1, 1});
        site.batch.gable(glass, at(side, -1, EAVE), at(side, 1, EAVE), at(side, 0, RIDGE), {1, 1});
    }
    site.beams.add(at(-1, 0, RIDGE), at(1, 0, RIDGE), 0.04, white);
}

void RetroOutposts::_watchtower(const Site& site) {
    constexpr double FLOOR = 6, RAIL = 7.1, ROOF = 8.5;
    const Point c = site.ground.center(), n = site.face.n, t = site.face.t;
    const double foot = 0.46 * std::min(site.ground.width, site.ground.height), top = foot * 0.72;
    const Finish wood = _timber(), planks = _kit.fences->material("planks");
    // The legs close in up to the floor and are upright above it. With a `foot` of 2.5 the half
    // width is 2.15 at 3 and stays 1.8 from 6 on.
    const auto at = [&](double side, double front, double high) {
        const double half = high >= FLOOR ? top : foot + (top - foot) * high / FLOOR;
        return raised(c + t * (side * half) + n * (front * half), high);
    };
    for (const auto& [side, front] : {std::pair{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
        // Turns the corner by a quarter: (-1, -1) leads to (-1, 1), then (1, 1), (1, -1) and back.
        // Four rounds thus brace each side once.
        const int next_side = front, next_front = -side;
        site.beams.add(at(side, front, 0), at(side, front, FLOOR), 0.11, wood);
        site.beams.add(at(side, front, FLOOR), at(side, front, ROOF), 0.07, wood);
        // Two storeys of braces; the upper one ends at 5.8, just below the deck.
        for (const double low : {0.3, 3.1}) {
            site.beams.add(at(side, front, low), at(next_side, next_front, low + 2.6), 0.05, wood);
            site.beams.add(at(side, front, low + 2.7), at(next_side, next_front, low + 2.7), 0.06, wood);
        }
    }
    const Rect deck = around(c, 2 * top + 0.5);
    add_raised_box(site.batch, deck, FLOOR, FLOOR + 0.15, planks, 1.5);
    for (const Side side : SIDES) {
        const WallFace rail = retro_facade::face_of(deck, side);
        // Drawn from both sides, because the rail is seen from the ground and from the deck behind
        // it.
        site.batch.wall(planks, rail.left, rail.right, FLOOR + 0.15, RAIL, {1.5, 1.5});
        site.batch.wall(planks, rail.right, rail.left, FLOOR + 0.15, RAIL, {1.5, 1.5});
    }
    const Rect roof = deck.grown(0.3);
    site.batch.shade = UNDERSIDE;
    // The pyramid is given no underside, and one looks up into this roof from below, so a dark one
    // is laid first.
    site.batch.flat(planks, roof, ROOF, 1.5, false);
    site.batch.shade = {};
    retro_roofs::pyramid(site.batch, roof, ROOF, 1.1, _sheets(site.paint));
    _ladder(site, c + n * (foot + 0.05), n, FLOOR);
}

void RetroOutposts::_fort_tower(const Site& site) {
    constexpr double NECK = 8.6, TOP = 11.4;
    const Point c = site.ground.center(), n = site.face.n;
    const Finish concrete = _kit.fences->material("concrete"), sheets = _sheets(site.paint);
    // The head stands out 0.7 past the body on each side, so its lower face shows and it has to be
    // a raised box.
    const Rect body = site.ground.grown(-0.35), head = site.ground.grown(0.35);
    add_box(site.batch, body, 0, NECK, concrete, 3);
    add_raised_box(site.batch, head, NECK, TOP, sheets, 2.4);
    const Finish dark = RetroAssets::color({0.05f, 0.055f, 0.06f});
    for (const Side side : SIDES) {
        // One looks out of slits.
        const WallFace wall = retro_facade::face_of(head, side), low = retro_facade::face_of(body, side);
        // Openings are only dark panels laid 0.02 in front of the wall; flush with it, the two
        // surfaces would flicker.
        const Point middle = (wall.left + wall.right) / 2 + wall.out * 0.02,
                    aside = wall.along() * (wall.length() * 0.36);
        site.batch.wall(dark, middle - aside, middle + aside, TOP - 1.25, TOP - 0.8, {1, 1});
        const Point slit = (low.left + low.right) / 2 + low.out * 0.02, narrow = low.along() * 0.14;
        site.batch.wall(dark, slit - narrow, slit + narrow, 5, 6.1, {1, 1});
    }
    retro_roofs::pyramid(site.batch, head.grown(0.3), TOP, 1, _sheets({0.62f, 0.42f, 0.32f}));
    _kit.openings->door(site.batch, body, c + n * (body.height / 2 + 1), _kit.facade("kiosk_garage", "door", {}));
    // The flag of whoever holds it.
    const Point3 mast = raised(c, 12.2), tip = raised(c, 15);
    site.beams.add(mast, tip, 0.05, _timber());
    const Point3 end = tip + Point3{1.9, -0.15, 0.35};
    const Finish cloth = RetroAssets::surface("furniture/blanket_wool", site.paint);
    const RetroMeshBatch::Corners flag = {tip, end, end - Point3{0, 1.1, 0}, tip - Point3{0, 1.1, 0}};
    site.batch.quad3(cloth, flag, {2, 2});
    // The cloth again with its ends swapped, so that the flag shows from both sides.
    site.batch.quad3(cloth, {flag[1], flag[0], flag[3], flag[2]}, {2, 2});
}

void RetroOutposts::_barricade(const Site& site) {
    const bool along_x = site.ground.width >= site.ground.height;
    const double length = std::max(site.ground.width, site.ground.height);
    const Point way = along_x ? Point{1, 0} : Point{0, 1}, aside{-way.y, way.x}, c = site.ground.center();
    const Finish iron = _sheets({0.62f, 0.42f, 0.32f});
    // Rounds down, but even a short barricade gets one cross. A length of 8 gives 4, with the
    // first 3 before the middle.
    const int count = std::max(1, static_cast<int>(length / 1.9));
    for (int i = 0; i < count; i++) {
        // Three beams that cross, so that no tank rolls over them.
        const Point3 middle = raised(c + way * (length * ((i + 0.5) / count - 0.5)), 0.68);
        // Each beam runs equally far both ways from the middle at 0.68. With a rise of 0.62 or 0.6
        // the lower ends come to 0.06 and 0.08, so the cross rests on the ground; change these
        // heights together.
        for (const Point3 reach : {raised(way * 0.62 + aside * 0.2, 0.62), raised(way * -0.5 + aside * 0.45, 0.6),
                                   raised(way * 0.1 - aside * 0.62, 0.6)})
            site.beams.add(middle - reach, middle + reach, 0.075, iron);
    }
    for (const double high : {0.55, 1.05})
        site.beams.add(raised(c - way * (length / 2), high), raised(c + way * (length / 2), high + 0.1), 0.07,
                       _timber());
}

void RetroOutposts::_gate(const Site& site) {
    constexpr double TOP = 7, BEAM = 5.2, HALF = 0.35;
    const bool along_x = site.ground.width >= site.ground.height;
    const Point way = along_x ? Point{1, 0} : Point{0, 1}, aside{-way.y, way.x}, c = site.ground.center();
    // Posts are set in by HALF, so that their outer sides end with the ground.
    const double reach = std::max(site.ground.width, site.ground.height) / 2 - HALF;
    const Finish iron = _sheets(site.paint);
    for (const double side : {-1.0, 1.0}) {
        const Point post = c + way * (side * reach);
        const auto at = [&](int corner, double high) {
            return raised(post + Point{HALF, HALF}.turned(corner * TAU / 4), high);
        };
        for (int corner = 0; corner < 4; corner++) {
            site.beams.add(at(corner, 0), at(corner, TOP), 0.06, iron);
            // Five rounds, from 0 to 5.6, and the last brace ends at TOP. The limit lies well
            // below 7, so rounding in the sum can't start a sixth.
            for (double low = 0; low < TOP - 0.5; low += 1.4)
                site.beams.add(at(corner, low), at(corner + 1, low + 1.4), 0.035, iron);
        }
        // A fire in a barrel shows the way at night.
        const Point barrel = post + aside * 1.3;
        add_round(site.batch, barrel, {0, 0.9, 0.3, 0.3}, _sheets({0.62f, 0.42f, 0.32f}), 1);
        // The flame starts at the barrel's rim, 0.9 up. The barrel is drawn even where the place
        // keeps no fires.
        if (_kit.fires)
            _kit.fires->add_fire(barrel / _place.mpp, 0.9, 0.8, 0);
    }
    for (const double high : {BEAM, TOP - 0.1})
        for (const double to : {-HALF, HALF})
            site.beams.add(raised(c - way * reach + aside * to, high), raised(c + way * reach + aside * to, high), 0.07,
                           iron);
    const std::string title = text::upper(site.item["name"].text());
    // Without a name there is no board. The posts, beams and fires are done by now; whatever is
    // added below this line appears only on gates that have a name.
    if (title.empty())
        return;
    site.batch.shade = {};
    // The board stays between the posts and is at most 6.8 wide, and the title is fitted to 0.5
    // less. On a ground 10 long `reach` is 4.65, so the limit of 3.4 applies and the text gets
    // 6.3.
    const double half = std::min(reach - HALF, 3.4), scale = RetroSigns::fitting(title, 2 * half - 0.5, 1);
    for (const Point out : {aside, -aside}) {
        // `along` turns with `out`, so left and right swap on the far side and each board faces
        // its own way.
        const Point on = c + out * (HALF + 0.1), along = Point{out.y, -out.x} * half;
        site.batch.panel(_kit.fences->material("planks"), on - along, on + along, BEAM + 0.15, BEAM + 1.45,
                         {0, 0, 3, 1});
        // Halfway up the board, which spans 0.15 to 1.45 above BEAM, and 0.03 in front so that the
        // letters don't sink into the planks.
        _kit.signs->label(raised(on + out * 0.03, BEAM + 0.8), out, title, {0.95f, 0.9f, 0.75f}, scale);
    }
}
