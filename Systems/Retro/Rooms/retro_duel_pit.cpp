/*
 * Builds a sunken fighting pit with a fenced gallery, a crowd and a hall around it, from the
 * bounds, solids and spawns in the room's data. The steps of _build fill two batches: _batch takes
 * what the lamps will light, _dark the surroundings that go without. Both are committed in _shine,
 * so whatever adds geometry or lamps has to run before it. Heights follow from WALL, which is at
 * once the top of the pit and the floor of the gallery.
 */
#include "Systems/Retro/Rooms/retro_duel_pit.h"

#include <algorithm>
#include <array>

#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Space/sign.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_gang_kit.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Rooms/retro_interior.h"
#include "Systems/Retro/Rooms/retro_room_decor.h"

namespace {

constexpr double WALL = 3.2, GALLERY = 3, CEILING = 8.5, BLOCK = 2.4, NET = 1.9;
constexpr int BEAMS = 7;
constexpr double BEAM_DEPTH = 0.6, LAMP_DROP = 2.3;
constexpr std::array LAMP_BEAMS = {1, 3, 5};
constexpr std::array LAMP_ROWS = {0.27, 0.73};
constexpr double LINE = 0.14, SQUARE = 2.6;

Finish surface(std::string_view name, const Colour& tint = {}) {
    return RetroAssets::surface("sets/" + std::string(name), tint);
}

// Steel and concrete by turns: so both sides are equal.
bool is_barricade(size_t index) {
    // The order of the solids in the room's data matters. With four of them it gives container,
    // barricade, barricade, container, the same from either end.
    return index == 1 || index == 2;
}

}

Task<> retro_duel_pit::build_place(RetroKit& kit) {
    // The builder lives in this coroutine's frame, so _build is awaited here. Handing its task on
    // instead would let it run after the builder is gone.
    retro_duel_pit pit(kit);
    co_await pit._build();
}

// The hall is the pit with the gallery's depth added on each side: a pit 20 metres wide lies in a
// hall of 26.
retro_duel_pit::retro_duel_pit(RetroKit& kit)
    : RetroBuilder(kit), _pit(kit.place.rect(kit.place.room["bounds"])), _hall(_pit.grown(GALLERY)) {}

Task<> retro_duel_pit::_build() {
    _place.progress.emit("Пол, стены и потолок", 0.2);
    _place.ambient_sound = "amb_underground.wav";
    _place.inner_shell = _pit;
    _place.inner_height = WALL;
    _place.wall_surface = _place.floor_surface = "concrete";
    _add_pit();
    co_await _kit.slice();
    _add_gallery();
    co_await _kit.slice();
    _add_hall();
    // The walls that bound the room follow the pit, not the larger hall.
    _kit.bounds->add_walls(_pit, WALL);
    co_await _kit.frame();

    _place.progress.emit("Укрытия и двери", 0.45);
    const Value solids = _place.room["solids"];
    for (size_t i = 0; i < solids.size(); i++)
        _cover(_place.rect(solids[i]), i);
    _doors_and_paint();
    _hang_posters();
    co_await _kit.slice();
    _crowd();
    co_await _kit.slice();
    _dress();
    co_await _kit.frame();

    _place.progress.emit("Свет", 0.65);
    // Only fills _light with lamps; nothing is lit by them before _shine, so these two can't
    // change places.
    _hang_lamps();
    co_await _shine();
}

void retro_duel_pit::_add_pit() {
    _batch.flat(surface("underground_bunker_concrete_floor", {1.05f, 1, 0.94f}), _pit, 0, 3);
    const Finish wall = surface("underground_industrial_concrete_wall", {0.95f, 0.95f, 0.95f});
    for (const Side side : SIDES) {
        // Seen from within.
        const WallFace face = retro_facade::face_of(_pit, side);
        // The right end comes before the left to turn the wall inwards. The hall's walls, the
        // fence and the crowd swap their ends in the same way.
        _batch.wall(wall, face.right, face.left, 0, WALL, {WALL, WALL});
    }
}

// The rim, its steel lip and the fence on it.
void retro_duel_pit::_add_gallery() {
    constexpr double LIP = 0.12;
    const Finish floor = surface("underground_industrial_concrete_floor", {0.35f, 0.34f, 0.33f}),
                 steel = surface("kiosk_garage_wall2", {0.55f, 0.55f, 0.55f});
    // The first two strips run the whole width of the hall and take the corners, the other two
    // only fill in beside the pit. So no corner is laid twice.
    _dark.flat(floor, {_hall.x, _hall.y, _hall.width, GALLERY}, WALL, 2);
    _dark.flat(floor, {_hall.x, _pit.bottom(), _hall.width, GALLERY}, WALL, 2);
    _dark.flat(floor, {_hall.x, _pit.y, GALLERY, _pit.height}, WALL, 2);
    _dark.flat(floor, {_pit.right(), _pit.y, GALLERY, _pit.height}, WALL, 2);
    RetroMeshBatch::Sides lip = RetroMeshBatch::sides(steel, {1, 1});
    lip.top = {steel, {1, 1}};
    // The lip lies outside the edge of the pit and takes nothing from its floor. Here too the
    // first pair covers the corners.
    for (const double z : {_pit.y - LIP, _pit.bottom()})
        _dark.box({_pit.x - LIP, z, _pit.width + 2 * LIP, LIP}, WALL, WALL + LIP, lip);
    for (const double x : {_pit.x - LIP, _pit.right()})
        _dark.box({x, _pit.y, LIP, _pit.height}, WALL, WALL + LIP, lip);
    const std::string net = RetroAssets::texture_path("fences/chain_link");
    // Without its picture the fence is left out. As this leaves the method, anything that doesn't
    // depend on the fence belongs above it.
    if (!Picture::exists(net))
        return;
    for (const Side side : SIDES) {
        const WallFace face = retro_facade::face_of(_pit, side);
        _dark.wall(RetroAssets::cutout(net), face.right, face.left, WALL + LIP, WALL + LIP + NET, {NET, NET});
    }
}

void retro_duel_pit::_add_hall() {
    constexpr double BEAM = 0.5, PILLAR = 0.6;
    const Finish wall = surface("underground_bunker_concrete_wall", {0.5f, 0.48f, 0.46f}),
                 ceiling = surface("underground_industrial_concrete_roof", {0.5f, 0.5f, 0.5f}),
                 steel = surface("kiosk_garage_wall", {0.4f, 0.4f, 0.42f});
    for (const Side side : SIDES) {
        const WallFace face = retro_facade::face_of(_hall, side);
        _dark.wall(wall, face.right, face.left, WALL, CEILING, {3, 3});
    }
    _dark.flat(ceiling, _hall, CEILING, 4, false);
    for (int i = 0; i < BEAMS; i++) {
        // Each beam hangs in the middle of its share of the hall: at 28 metres a share is 4, and
        // the beams are at 2, 6, 10 and so on. _hang_lamps repeats this sum to find the beams
        // again, so both must change together.
        const double x = _hall.x + _hall.width * (i + 0.5) / BEAMS, low = CEILING - BEAM_DEPTH;
        const Rect beam{x - BEAM / 2, _hall.y, BEAM, _hall.height};
        _dark.box(beam, low, CEILING, RetroMeshBatch::sides(steel, {2, 2}));
        // The underside is laid on its own, as the box has only been given its sides, and it is
        // what one sees from the pit.
        _dark.flat(steel, beam, low, 2, false);
        // The pillars stand in the middle of the gallery's depth and end under the beam, at 7.9
        // metres.
        for (const double z : {_hall.y + GALLERY / 2, _hall.bottom() - GALLERY / 2})
            _dark.box({x - PILLAR / 2, z - PILLAR / 2, PILLAR, PILLAR}, WALL, low,
                      RetroMeshBatch::sides(steel, {2, 2}));
    }
}

void retro_duel_pit::_cover(const Rect& ground, size_t index) {
    const bool is_block = is_barricade(index);
    // When the model can't be put there, a plain box takes its place. Either way the same ground
    // becomes solid to the same height, so the fight doesn't depend on the model; only a container
    // then counts as concrete instead of metal.
    if (retro_gang_kit::put(_batch, is_block ? "arena_barricade" : "arena_container", ground))
        return _kit.solid(ground, BLOCK, is_block ? "concrete" : "metal");
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(surface("storage_concrete_wall"), {BLOCK, BLOCK});
    sides.top = {surface("underground_bunker_concrete_floor"), {1.5, 1.5}};
    _batch.box(ground, 0, BLOCK, sides);
    _kit.solid(ground, BLOCK, "concrete");
}

// Where both come in, and what is painted on the floor.
void retro_duel_pit::_doors_and_paint() {
    constexpr double DOOR = 2.4, OVER_FLOOR = 0.018, FROM_WALL = 0.8;
    const Finish white = RetroAssets::color({0.8f, 0.78f, 0.7f}), red = RetroAssets::color({0.66f, 0.17f, 0.13f}),
                 door = surface("underground_industrial_concrete_door");
    // The radius is the outer edge, and the width goes inwards. In a pit 20 metres deep the white
    // ring lies between 6.06 and 6.2, and the thinner red one begins at 5.85.
    _paint_ring(white, 0.31 * _pit.height, LINE);
    _paint_ring(red, 0.31 * _pit.height - 0.35, LINE / 2);
    // Paint lies a little above the floor, since surfaces at the same height would flicker through
    // each other.
    const auto paint = [&](const Finish& colour, const Rect& strip) { _batch.flat(colour, strip, OVER_FLOOR, 1); };
    paint(white, {_pit.center().x - LINE / 2, _pit.y + FROM_WALL, LINE, _pit.height - 2 * FROM_WALL});
    for (const Value& spawn : _place.room["spawns"].items()) {
        const Point at = _place.m(spawn).ground();
        const Rect square = Rect(at, {}).grown(SQUARE / 2);
        // Two strips have the full length and two are shortened by a line at both ends, 2.32 of
        // 2.6 metres, so they meet at the corners without overlapping.
        paint(red, {square.x, square.y, SQUARE, LINE});
        paint(red, {square.x, square.bottom() - LINE, SQUARE, LINE});
        paint(red, {square.x, square.y + LINE, LINE, SQUARE - 2 * LINE});
        paint(red, {square.right() - LINE, square.y + LINE, LINE, SQUARE - 2 * LINE});
        const DoorFace face = retro_facade::door_face(_pit, at);
        // Only the part of the way from the face's point to the spawn that runs along the wall
        // counts. A spawn 1.5 metres along gets its door 1.5 metres along, however far from the
        // wall it is. The last term keeps the door off the wall's own plane.
        const Point along = face.t * (DOOR / 2), middle = face.c + face.t * (at - face.c).dot(face.t) - face.n * 0.03;
        _batch.panel(door, middle + along, middle - along, 0, DOOR);
    }
}

void retro_duel_pit::_paint_ring(const Finish& paint, double radius, double wide) {
    constexpr int SIDES_AROUND = 40;
    // Slightly higher than the other paint, because the white ring crosses the line through the
    // middle.
    constexpr double OVER_FLOOR = 0.02;
    const auto on = [&](int i, double from_middle) {
        return raised(_pit.center() + Point{from_middle, 0}.turned(i * TAU / SIDES_AROUND), OVER_FLOOR);
    };
    // The last piece ends at a full turn, which is where the first began, so the ring closes.
    for (int i = 0; i < SIDES_AROUND; i++)
        _batch.quad3(paint, {on(i, radius), on(i + 1, radius), on(i + 1, radius - wide), on(i, radius - wide)}, {1, 1});
}

// Where the banners leave room.
void retro_duel_pit::_hang_posters() {
    static constexpr std::string_view KINDS[] = {"poster_bear", "poster_tank", "poster_cards", "poster_dog",
                                                 "warning",     "poster_gem",  "poster"};
    constexpr double FROM_BANNER = 2;
    RetroRoomDecor decor(_kit);
    // Posters and crowd draw from separate sources, so another number of posters doesn't move the
    // people.
    Random random = RetroKit::draws("world/duel/decor");
    size_t kind = 0;
    for (const Side side : {Side::north, Side::south}) {
        const WallFace wall = retro_facade::face_of(_pit, side);
        for (double at = 2; at < wall.length() - 1.5; at += random.real(1.6, 3.4)) {
            const double share = at / wall.length();
            // The shares are those at which _dress hangs banners on these two walls and must be
            // kept the same. On a wall of 20 metres the banners are at 5 and 15: a poster at 6.5
            // is left out, one at 8 is hung. A place left out uses up no kind.
            if (std::min(std::abs(share - 0.25), std::abs(share - 0.75)) * wall.length() > FROM_BANNER)
                decor.hang(_batch, KINDS[kind++ % std::size(KINDS)], wall.left + wall.along() * at, -wall.along(),
                           -wall.out, random.real(1.15, 1.4), WALL);
        }
    }
}

// Two rows all around, dark against the light of the floor. Their pictures are those of people whom one knows.
void retro_duel_pit::_crowd() {
    static constexpr std::string_view WHO[] = {"gang_raider",  "marauders", "ragged",
                                               "gang_lookout", "quilted",   "wanderer"};
    // A picture holds five views of three postures.
    constexpr double HIGH = 1.85, WIDE = HIGH * 120 / 168, CELL = 0.2, ROW = 1.0 / 3;
    // Metres behind the edge of the pit. Even with the shift below, both rows stay within the
    // gallery's depth.
    constexpr std::array DEPTHS = {0.65, 1.5};
    std::vector<Finish> people;
    for (const std::string_view one : WHO)
        people.push_back(RetroAssets::cutout(worded("Data/Art/Retro/figures/people/%s.png", one), {0.1f, 0.1f, 0.1f},
                                             {1.7f, 1.5f, 1.4f}));
    Random random = RetroKit::draws("world/duel/crowd");
    for (const Side side : SIDES) {
        const WallFace face = retro_facade::face_of(_pit, side);
        for (const double depth : DEPTHS)
            for (double at = random.real(0.3, 0.9); at < face.length() - 0.3; at += random.real(0.65, 1.25)) {
                const Point foot = face.right - face.along() * at + face.out * (depth + random.real(-0.15, 0.15));
                const Point half = face.along() * (WIDE / 2);
                // Feet are up to 8 centimetres below or 6 above the gallery's floor, so that the
                // heads don't form a straight line.
                const double low = WALL + random.real(-0.08, 0.06);
                // Takes the first view in one of the upper two rows; the third posture isn't used.
                const Rect part{0, static_cast<double>(random.whole(0, 1)) * ROW, CELL, ROW};
                _dark.panel(people[static_cast<size_t>(random.whole(0, std::ssize(people) - 1))], foot + half,
                            foot - half, low, low + HIGH, part);
            }
    }
}

// Banners, masts with floodlights, the board over the middle.
void retro_duel_pit::_dress() {
    constexpr double CLOTH = 2.6, THIN = 0.04, OFF = 0.03, INSET = 1.4;
    const Point middle = _pit.center();
    const auto put = [&](std::string_view model, const Rect& ground, double bottom, double stretch = 1) {
        // The height chooses the batch: what begins below the rim is lit with the pit, what begins
        // at the rim or higher goes with the dark hall. So the banners at 1.2 are lit by the lamps
        // and those at 3.6 are not.
        retro_gang_kit::put(bottom < WALL ? _batch : _dark, model, ground,
                            {.toward = middle, .stretch = stretch, .bottom = bottom});
    };
    for (const double share : {0.25, 0.75}) {
        const double z = _pit.y + _pit.height * share, x = _pit.x + _pit.width * share;
        put("arena_banner", {_hall.x + OFF, z - CLOTH / 2, THIN, CLOTH}, 3.6);
        put("arena_banner", {_hall.right() - OFF - THIN, z - CLOTH / 2, THIN, CLOTH}, 3.6);
        put("arena_banner", {x - CLOTH / 2, _pit.y + OFF, CLOTH, THIN}, 1.2, 0.42);
        put("arena_banner", {x - CLOTH / 2, _pit.bottom() - OFF - THIN, CLOTH, THIN}, 1.2, 0.42);
    }
    // Masts and floodlights share these four points, so the lamps sit on their masts. The inset is
    // less than the gallery's depth, which keeps them off the pit.
    const Rect corners = _hall.grown(-INSET);
    for (const double x : {corners.x, corners.right()})
        for (const double z : {corners.y, corners.bottom()})
            put("arena_mast", Rect({x, z}, {}).grown(0.5), WALL, 0.72);
    // Floodlights in the corners, and crossed axes in neon over both short sides.
    FinishLook shining = retro_gang_kit::material("arena_lamps").look();
    // Changed in a look of its own, from which a new finish is made. Unlit and with a tint above
    // 1, it stays bright within the dark batch.
    shining.lit = false;
    shining.tint = {1.6f, 1.5f, 1.4f};
    const Finish glow(shining);
    const auto shine = [&](std::string_view model, const Rect& ground, double bottom) {
        retro_gang_kit::put(_dark, model, ground, {.toward = middle, .bottom = bottom, .skin = glow});
    };
    for (const double x : {corners.x, corners.right()})
        for (const double z : {corners.y, corners.bottom()})
            shine("arena_lamps", {Point{x, z} - Size{1.1, 0.4}, {2.2, 0.8}}, 6.2);
    shine("arena_neon", {_hall.x + 0.09, middle.y - 1.6, THIN, 3.2}, 3.9);
    shine("arena_neon", {_hall.right() - 0.09 - THIN, middle.y - 1.6, THIN, 3.2}, 3.9);
    put("arena_board", Rect(middle, {}).grown(2.4), 4.3);
    SignLook letters{.font = RetroKit::sign_font(),
                     .size = 60,
                     .pixel = 0.016,
                     .colour = {1.5f, 0.5f, 0.28f},
                     .outline = 0,
                     .both_sides = false,
                     .shader = "retro_sign"};
    // The letters show from one side only, so each of the four directions gets its own sign,
    // turned away from the middle.
    for (const Point out : {Point{0, 1}, {0, -1}, {1, 0}, {-1, 0}})
        _place.add<Sign>("АРЕНА", letters, raised(middle + out * 2.28, 5.85))->turn.y = turn_to_face(out);
}

void retro_duel_pit::_hang_lamps() {
    constexpr double STRENGTH = 13, FLOOD = 17, FLOOD_HIGH = 6;
    for (const int beam : LAMP_BEAMS)
        for (const double row : LAMP_ROWS) {
            // Across the hall the lamps follow the beams, but along them they are placed by the
            // pit's depth, so that they hang over the fight and not over the gallery.
            const Point at{_hall.x + _hall.width * (beam + 0.5) / BEAMS, _pit.y + _pit.height * row};
            const double drop = BEAM_DEPTH + LAMP_DROP;
            _kit.interior->hang_lamp(at, CEILING, drop);
            // The light itself is 20 centimetres below the end of the drop: 8.5 less 2.9 less 0.2,
            // at 5.4 metres.
            _light.add_lamp(raised(at, CEILING - drop - 0.2), STRENGTH);
        }
    // Two stronger lights over the pit's long middle line, with no lamp hung for them here.
    for (const double share : {0.28, 0.72})
        _light.add_lamp({_pit.x + _pit.width * share, FLOOD_HIGH, _pit.center().y}, FLOOD);
}

Task<> retro_duel_pit::_shine() {
    constexpr Colour LAMPS{1, 0.9f, 0.74f};
    _place.environment = RetroInterior::environment(true);
    _place.environment->fog_density = 0.004;
    _place.environment->ambient_energy = 0.5;
    _place.lighting->set_room_colours({Colour{0, 0, 0}, LAMPS, LAMPS, Colour{0, 0, 0}});
    // Only what one fights on and behind is worth the work.
    _kit.mesh(_dark.commit("duel_hall"));
    // The batch is committed first, then lit by the lamps gathered in _light, and only the result
    // becomes a mesh. Whatever is added to the batch or the lamps later would be missing from it.
    _kit.mesh(co_await _light.shine(_batch.commit("duel_pit"), *_place.lighting));
}
