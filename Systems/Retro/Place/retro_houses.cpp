/*
 * Builds a village house with its yard from a plot, its owner and the side its door faces. house()
 * leads: it picks style, wall pictures and roof, may shrink the body inside the plot, then adds
 * walls, roof, door, windows, porch, sign, beds and chimney. A settlement's shared character and
 * each house's style come from generators seeded by names, so asking again gives the same answer.
 * The rest is drawn from the caller's `random`, passed by reference through the steps, so adding,
 * dropping or moving a draw changes what is drawn after it.
 */
#include "Systems/Retro/Place/retro_houses.h"

#include "Platform/Core/hash.h"
#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_roofs.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/Place/retro_trees.h"
#include "Systems/Retro/Place/retro_yards.h"

using retro_facade::Tile;

namespace {

// Metres that one picture of a wall covers.
constexpr Size LOG_TILE{1.6, 1.6}, PLANK_TILE{1.2, 1.2}, BRICK_TILE{1.2, 1.2}, LIME_TILE{2.4, 2.4};
constexpr std::string_view ROOFINGS[] = {"izba_log", "izba_painted", "brick_village"};
constexpr std::string_view PAINTED_PARTS[] = {"wall", "wall2", "floor"};
// What frames the windows of a house painted so.
constexpr Tile PAINT_TRIM[] = {retro_facade::GREEN, retro_facade::BLUE, retro_facade::BLUE,
                               retro_facade::WHITE, retro_facade::BLUE, retro_facade::BLUE};
// Rows are 1.3 m apart from start to start, so between beds 0.8 m wide a path of 0.5 m remains.
constexpr double EDGE_OF_BEDS = 0.6, BED = 0.8, BEDS_APART = 1.3;

bool exists(std::string_view texture) {
    return Picture::exists(RetroAssets::texture_path(texture));
}

}

std::string RetroHouses::_home_place(const Value& owner) const {
    if (!_place.scenes["maps"][_place.map_id]["retro_zone"].boolean())
        return _place.map_id;
    // Along a road: "<place>_<word>_<number>".
    const std::string id = owner["id"].text();
    // On a zone map a house takes its character from the place its id begins with, so the last two
    // words are cut off: in "mill_house_3" the underscores are at 10 and 4, and the first four
    // letters remain. An id with fewer than two underscores falls back to the map.
    const size_t last = id.rfind('_'), before = last == std::string::npos || last == 0 ? last : id.rfind('_', last - 1);
    return before == std::string::npos || last == before ? _place.map_id : id.substr(0, before);
}

// Seeded by the settlement alone, so its houses agree without sharing any state. Each row of
// weights adds up to 1 and follows the order of Kind, which style() relies on.
RetroHouses::Character RetroHouses::_character(std::string_view settlement) {
    constexpr std::array<double, 4> WEIGHTS[] = {
        {0.7, 0.15, 0.1, 0.05}, {0.15, 0.7, 0.1, 0.05}, {0.1, 0.15, 0.45, 0.3}, {0.3, 0.3, 0.2, 0.2}};
    Random random = RetroKit::draws("character/" + std::string(settlement));
    Character made;
    made.weights = WEIGHTS[random.whole(0, 3)];
    const int64_t first = random.whole(0, 2);
    // A step of 1 or 2 out of 3 can't return to where it began, so the two paints differ: from 2,
    // a step of 1 gives 3 % 3 = 0, which pairs "floor" with "wall".
    made.paints = {std::string(PAINTED_PARTS[first]), std::string(PAINTED_PARTS[(first + random.whole(1, 2)) % 3])};
    made.roofing = ROOFINGS[random.whole(0, 2)];
    return made;
}

RetroHouses::Style RetroHouses::style(const Value& owner) const {
    const Character character = _character(_home_place(owner));
    Random random = RetroKit::draws(_place.map_id + "/" + owner["id"].text() + "/style");
    Style made;
    const double draw = random.real();
    double sum = 0;
    int kind = 0;
    // Adds up weights until the sum passes the draw. With 0.7, 0.15, 0.1, 0.05 and a draw of 0.8,
    // the sum 0.7 is too small and 0.85 is enough, so kind is 1. Stopping at LIME keeps a rounded
    // sum from running past the last weight.
    while (kind < LIME && (sum += character.weights[static_cast<size_t>(kind)]) <= draw)
        kind++;
    made.kind = static_cast<Kind>(kind);
    made.paint = static_cast<size_t>(random.whole(0, 5));
    made.logs = random.real() < 0.6 ? "wall" : "wall2";
    made.painted = character.paints[random.real() < 0.7 ? 0 : 1];
    made.roofing = random.real() < 0.75 ? character.roofing : std::string(ROOFINGS[random.whole(0, 2)]);
    return made;
}

// `along` is the longest front of a house that doesn't fill its plot, measured along the door's
// wall. With 10.5, a plot 11 m wide and 9 deep is filled whole, as 11 <= 12 and 9 <= 10; one of 20
// by 14 gets a body 8 to 10.5 m wide and 6.5 to 8.5 deep.
Rect RetroHouses::_body_in(const Rect& plot, const DoorFace& face, Random& random, double along) const {
    const bool t_is_x = face.side == Side::south || face.side == Side::north;
    const double width = t_is_x ? plot.width : plot.height, depth = t_is_x ? plot.height : plot.width;
    if (width <= along + 1.5 && depth <= 10)
        return plot;
    const double own_width = std::min(width, random.real(along - 2.5, along)),
                 own_depth = std::min(depth, random.real(6.5, 8.5));
    const Point corner = plot.place(), far{plot.right(), plot.bottom()};
    const double middle = t_is_x ? face.c.x : face.c.y, from = t_is_x ? corner.x : corner.y;
    // Centred on the door, then pushed back inside: on a plot from 0 to 20 with the door at 2, a
    // 10 m body would start at -3 and so starts at 0. The cases below set it flush with the plot's
    // edge on the door's side, which _lot counts on.
    const double start = std::clamp(middle - own_width / 2, from, from + width - own_width);
    switch (face.side) {
        case Side::south:
            return {start, far.y - own_depth, own_width, own_depth};
        case Side::north:
            return {start, corner.y, own_width, own_depth};
        case Side::west:
            return {corner.x, start, own_depth, own_width};
        default:
            return {far.x - own_depth, start, own_depth, own_width};
    }
}

// The pictures of its walls, by kind: logs, painted boards, brick or lime.
RetroHouses::Stuff RetroHouses::_stuff(const Style& own, const Finish& plain, Random& random) const {
    const Colour paint = RetroKit::paint()[own.paint];
    Stuff made{.set = "izba_log", .windows = "izba_log", .made_of = "wood", .tile = LOG_TILE};
    std::string part = own.logs;
    Colour tint;
    if (own.kind == PAINTED) {
        made.set = made.windows = "izba_painted";
        part = own.painted;
        made.tile = PLANK_TILE;
        tint = paint;
    } else if (own.kind == LIME && exists("sets/izba_white_wall")) {
        made.lime = true;
        made.set = "izba_white";
        made.windows = "izba_painted";
        // When this is true, house() sets the tile's height to the eave, so one picture spans the
        // wall from bottom to top.
        made.fits_height = random.real() >= 0.5;
        part = made.fits_height ? "wall2" : "wall";
        made.tile = LIME_TILE;
        made.made_of = "plaster";
    } else if (own.kind != LOGS) {
        // Also takes a lime house whose own pictures are absent. It counts as plaster, but `lime`
        // stays false, so _roof and _trim treat it like a brick one.
        made.set = made.windows = "brick_village";
        part = own.kind == BRICK ? "wall" : "wall2";
        made.tile = BRICK_TILE;
        made.made_of = own.kind == BRICK ? "brick" : "plaster";
    }
    made.of_wood = own.kind == LOGS || own.kind == PAINTED;
    made.wall = _kit.facade(made.set, part, plain, tint);
    made.boards = _kit.facade("izba_log", "floor", made.wall, own.kind == PAINTED ? paint : Colour{});
    return made;
}

Finish RetroHouses::_roof(const Style& own, bool lime, bool abandoned, Random& random) const {
    // Draws happen only where the conditions get to them: an abandoned lime house takes none here,
    // a lived-in one takes one. Reordering the conditions would shift the later draws. Lime walls
    // ignore the settlement's roofing.
    std::string roofing = own.roofing;
    if (lime)
        roofing = abandoned || random.real() < 0.25 ? "izba_white" : "izba_painted";
    else if (own.kind == LOGS && abandoned && random.real() < 0.5 && exists("sets/izba_white_roof"))
        roofing = "izba_white";
    return _kit.snow_roof(
        _kit.facade(roofing, "roof", RetroAssets::surface("roof", RetroAssets::WHITE, {0.35f, 0.24f, 0.17f})), random);
}

Rect RetroHouses::house(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random, DoorFace face,
                        std::string_view sign) {
    const Style own = style(owner);
    const std::string around = _place.room["environment"].text("village"), floor = _place.room["surface"].text("dirt");
    Finish plain = _kit.set_material(around, floor, "wall");
    if (!plain)
        plain = RetroAssets::surface("plaster", RetroAssets::WHITE, {0.6f, 0.54f, 0.44f});
    Stuff stuff = _stuff(own, plain, random);
    const double eave = sign.empty() ? random.real(2.7, 3.2) : random.real(4.15, 4.45);
    if (stuff.fits_height)
        stuff.tile.y = eave;
    const RetroLighting::WindowLook look = _place.lighting->window_look(owner);
    const Finish roof = _roof(own, stuff.lime, look.abandoned, random);

    const Rect body = _body_in(ground, face, random, sign.empty() ? 10.5 : 12.5);
    const Point door = _place.m(owner["point"]).ground();
    // The face passed in belongs to the plot. A smaller body needs its own before the porch, light
    // and sign are placed by it.
    if (body != ground) {
        face = retro_facade::door_face(body, door);
        _lot(batch, ground, body, face, random);
    }
    RetroOpenings::Plan plan{.height = eave,
                             .door = door,
                             .depth = retro_facade::depth(retro_facade::Style::village),
                             .size = {1, 1.15},
                             .spacing = 2.6,
                             .first = 1.05};
    for (const Value& other : owner["doors"].items())
        plan.extra_doors.push_back(_place.m(other).ground());
    const std::vector<WallOpening> holes = _walls(batch, body, plan, stuff, plain);
    const double pitch = random.real(0.6, 0.9);
    const retro_roofs::Ridge ridge = retro_roofs::gable(batch, body, eave, pitch, 0.45, roof, stuff.boards);
    _kit.openings->door(batch, body, door, _kit.facade(stuff.set, "door", {}));
    RetroOpenings::Dress dress{.kind = std::string(stuff.windows), .look = look};
    // With facades the walls already have holes, which _trim glazes. Without them `holes` is
    // empty, and the windows are set on unbroken walls.
    if (retro_facade::available()) {
        _trim(body, eave, holes, own, stuff, dress, random);
    } else {
        dress.glass = _kit.set_material(around, floor, "window");
        _kit.openings->windows_on(batch, body, plan, dress);
    }

    // What height is left under the roof's edge; 0.45 is the number also given to gable above, so
    // change both together. Eave 3.2 and pitch 0.6 leave 2.68, capped at 2.55. Eave 2.7 and pitch
    // 0.9 leave 2.045, below 2.35, so there is only a step.
    const double canopy = std::min(2.55, eave - 0.45 * pitch - 0.25);
    if (canopy >= 2.35)
        _kit.yards->porch(batch, face, stuff.boards, roof, canopy);
    else
        _kit.yards->porch_step(face, stuff.boards);
    if (!look.abandoned && look.lit > 0)
        _place.lighting->add_porch_light(raised(face.c + face.n * 1.3 + face.t * 1.2, 1.7));
    if (!sign.empty())
        _kit.signs->shop_sign(batch, face, 2.9, sign, random.real() >= 0.5);
    if (body == ground)
        _garden(batch, body, face, random);
    // Stands over the middle half of the ridge, 0.7 m to its side. Starting at the eave keeps its
    // lower end inside the roof.
    _chimney(batch, ridge.a + (ridge.b - ridge.a) * random.real(0.25, 0.75) + ridge.side * 0.7, eave, ridge.top + 0.7);
    return body;
}

std::vector<WallOpening> RetroHouses::_walls(RetroMeshBatch& batch, const Rect& body, const RetroOpenings::Plan& plan,
                                             const Stuff& stuff, const Finish& plain) {
    const std::vector<WallOpening> holes =
        retro_facade::available() ? RetroOpenings::openings(body, plan) : std::vector<WallOpening>();
    retro_facade::walls(batch, body, 0, plan.height, RetroMeshBatch::sides(stuff.wall, stuff.tile), holes,
                        {.eave = true, .foot = false});
    // The shade belongs to the batch, not to the box, hence the reset once the plinth is in.
    batch.shade = {{0.75f, 0.72f, 0.68f}, {1.15f, 1.15f, 1.15f}};
    batch.box(body.grown(0.06), 0, 0.5,
              RetroMeshBatch::sides(_kit.facade("brick_village", "floor", plain, {0.8f, 0.8f, 0.8f}), {2, 2}));
    // Nothing above stands on the ground.
    batch.shade = {};
    _kit.solid(body, plan.height, stuff.made_of);
    _kit.grow_around(body.grown(0.1));
    return holes;
}

// Panes, frames and shutters, and boards at the corners of wooden walls.
void RetroHouses::_trim(const Rect& body, double eave, const std::vector<WallOpening>& holes, const Style& own,
                        const Stuff& stuff, RetroOpenings::Dress& dress, Random& random) {
    dress.trim = PAINT_TRIM[own.paint];
    if (own.kind == LOGS)
        dress.trim = random.real() < 0.6 ? retro_facade::WHITE : retro_facade::BLUE;
    if (stuff.lime)
        dress.trim = random.real() < 0.75 ? retro_facade::BLUE : retro_facade::GREEN;
    dress.reveal = {stuff.of_wood ? stuff.boards : stuff.wall, stuff.of_wood ? PLANK_TILE : stuff.tile};
    dress.shutters = dress.look.abandoned ? 0 : 0.35;
    _kit.openings->glaze(holes, dress);
    // The corner boards start at 0.5, where the plinth from _walls ends. Walls from the brick set
    // have none.
    if (stuff.of_wood || stuff.lime)
        retro_facade::corners(_kit.trims, body, 0.5, eave, own.kind == LOGS ? retro_facade::BARE : dress.trim);
}

void RetroHouses::_chimney(RetroMeshBatch& batch, Point at, double low, double high) {
    RetroMeshBatch::Sides bricks =
        RetroMeshBatch::sides(RetroAssets::surface("brick_wall", RetroAssets::WHITE, {0.5f, 0.28f, 0.2f}), {1.3, 1.3});
    bricks.top = {RetroAssets::color({0.05f, 0.05f, 0.05f}), {1, 1}};
    batch.box(Rect(at, {}).grown(0.28), low, high, bricks);
}

void RetroHouses::_bed(RetroMeshBatch& batch, const Rect& ground, bool green) {
    const Finish soil = RetroAssets::surface("ground_dirt", {0.72f, 0.6f, 0.5f}, {0.3f, 0.22f, 0.15f});
    const Finish grown = RetroAssets::surface("ground_dirt", {0.45f, 0.62f, 0.35f}, {0.25f, 0.35f, 0.18f});
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(soil, {1.5, 1.5});
    sides.top = {green ? grown : soil, {1.5, 1.5}};
    batch.box(ground, 0, 0.22, sides);
    if (!green)
        return;
    const bool along_x = ground.width >= ground.height;
    // Tufts stand every 0.7 m and keep off the far end: a 3 m bed has them at 0.4, 1.1, 1.8 and
    // 2.5. Across the bed they sit at BED / 2, so its shorter side must be BED wide.
    for (double at = 0.4; at < std::max(ground.width, ground.height) - 0.2; at += 0.7)
        _kit.trees->add(RetroAssets::sprite_path("grass_1"),
                        ground.place() + (along_x ? Point{at, BED / 2} : Point{BED / 2, at}), 0.45);
}

void RetroHouses::_lot(RetroMeshBatch& batch, const Rect& plot, const Rect& body, const DoorFace& face,
                       Random& random) {
    constexpr double FENCE = 1.3;
    const Finish pickets = _kit.fences->screen("picket", text_hash(_place.map_id + RetroKit::key(plot.place())));
    _kit.fences->ring(batch, plot, FENCE, pickets, false, {body.grown(0.3)});
    // One solid over the whole plot, not just along its edge; house and shed add taller ones of
    // their own.
    _kit.solid(plot, FENCE, "wood");

    // Two strips beside the house run the plot's full length, and the third fills what is behind
    // it. The front needs none, as the body touches that edge. A 20 by 14 m plot with a south door
    // and a 10 by 8 m body in the middle leaves 5 by 14 twice and 10 by 6.
    std::array<Rect, 3> strips;
    if (face.side == Side::south || face.side == Side::north) {
        const bool south = face.side == Side::south;
        strips = {Rect{plot.x, plot.y, body.x - plot.x, plot.height},
                  Rect{body.right(), plot.y, plot.right() - body.right(), plot.height},
                  south ? Rect{body.x, plot.y, body.width, body.y - plot.y}
                        : Rect{body.x, body.bottom(), body.width, plot.bottom() - body.bottom()}};
    } else {
        const bool east = face.side == Side::east;
        strips = {Rect{plot.x, plot.y, plot.width, body.y - plot.y},
                  Rect{plot.x, body.bottom(), plot.width, plot.bottom() - body.bottom()},
                  east ? Rect{plot.x, body.y, body.x - plot.x, body.height}
                       : Rect{body.right(), body.y, plot.right() - body.right(), body.height}};
    }
    bool has_shed = false;
    for (const Rect& whole : strips) {
        const Rect strip = whole.grown(-EDGE_OF_BEDS);
        if (strip.width < 1.5 || strip.height < 1.5)
            continue;
        // The first strip with room goes wholly to the shed. Three metres each way exceed its 2.4
        // by 2, so the clamps below keep their bounds in order.
        if (!has_shed && strip.width >= 3 && strip.height >= 3) {
            has_shed = true;
            constexpr Size SHED{2.4, 2};
            Point corner = strip.place();
            for (const Point other :
                 {Point{strip.right(), strip.y}, Point{strip.right(), strip.bottom()}, Point{strip.x, strip.bottom()}})
                if (other.distance(face.c) > corner.distance(face.c))
                    corner = other;
            // Centred on the corner farthest from the door and then clamped, the shed ends up
            // tucked into that corner.
            shed(batch, {std::clamp(corner.x - SHED.x / 2, strip.x, strip.right() - SHED.x),
                         std::clamp(corner.y - SHED.y / 2, strip.y, strip.bottom() - SHED.y), SHED.x, SHED.y});
            continue;
        }
        const bool along_x = strip.width >= strip.height;
        // Rounding down keeps the last bed inside: 3.8 m across gives 2 rows, the second from 1.3
        // to 2.1.
        const int count = static_cast<int>((along_x ? strip.height : strip.width) / BEDS_APART);
        for (int i = 0; i < count; i++)
            _bed(batch,
                 along_x ? Rect{strip.x, strip.y + i * BEDS_APART, strip.width, BED}
                         : Rect{strip.x + i * BEDS_APART, strip.y, BED, strip.height},
                 random.real() < 0.4);
    }
}

void RetroHouses::shed(RetroMeshBatch& batch, const Rect& ground) {
    constexpr double HIGH = 2.2;
    const Finish wall =
        _kit.facade("izba_log", "wall2", RetroAssets::surface("crate", {0.75f, 0.75f, 0.75f}), {0.85f, 0.85f, 0.85f});
    retro_facade::walls(batch, ground, 0, HIGH, RetroMeshBatch::sides(wall, {2.5, 2.5}), {}, {.eave = true});
    _kit.solid(ground, HIGH, "wood");
    _kit.grow_around(ground);
    retro_roofs::gable(batch, ground, HIGH, 0.45, 0.25,
                       _kit.facade("kiosk_garage", "roof", RetroAssets::surface("roof")),
                       _kit.fences->material("planks"));
}

// All or nothing: one failed check and no bed is laid. The depth is drawn before the checks, so a
// refused garden still uses up one draw.
void RetroHouses::_garden(RetroMeshBatch& batch, const Rect& house, const DoorFace& face, Random& random) {
    constexpr double BEHIND = 1.2;
    const double depth = random.real(4, 7.5);
    Rect area;
    switch (face.side) {
        case Side::south:
            area = {house.x, house.y - BEHIND - depth, house.width, depth};
            break;
        case Side::north:
            area = {house.x, house.bottom() + BEHIND, house.width, depth};
            break;
        case Side::west:
            area = {house.right() + BEHIND, house.y, depth, house.height};
            break;
        default:
            area = {house.x - BEHIND - depth, house.y, depth, house.height};
            break;
    }
    if (!_place.rect(_place.room["bounds"]).holds(area))
        return;
    // The house may itself be among the solids. It stands 1.2 m off and the margin is 0.6, so it
    // doesn't refuse its own garden; BEHIND must stay the larger of the two.
    for (const Value& solid : _place.room["solids"].items())
        if (_place.rect(solid).overlaps(area.grown(0.6)))
            return;
    for (const Value& object : _place.room["objects"].items())
        if (object["point"].size() >= 2 && area.grown(1.5).holds(_place.m(object["point"]).ground()))
            return;
    for (const Point at : {area.place(), Point{area.right(), area.y}, Point{area.right(), area.bottom()},
                           Point{area.x, area.bottom()}, area.center()})
        if (_place.ground->road_at(at) > 0.3)
            return;
    const bool t_is_x = face.side == Side::south || face.side == Side::north;
    // From the house on.
    for (int i = 0; i < static_cast<int>(depth / BEDS_APART); i++) {
        // A depth of 5 gives 3 rows, at 0.3, 1.6 and 2.9 m from the edge near the house, the last
        // ending at 3.7. What is left over lies at the far end.
        const double near = 0.3 + i * BEDS_APART;
        const double from = face.side == Side::south   ? area.bottom() - near - BED
                            : face.side == Side::north ? area.y + near
                            : face.side == Side::west  ? area.x + near
                                                       : area.right() - near - BED;
        _bed(batch, t_is_x ? Rect{area.x, from, area.width, BED} : Rect{from, area.y, BED, area.height},
             random.real() < 0.35);
    }
}
