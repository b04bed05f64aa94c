/*
 * Builds the rooms of one map from its data: floor, roof, walls and doors, then furniture, then
 * light, and in the one hall the core as well. build_place runs the steps in order, pausing
 * between them, and _build_shell, piece and _generic all write into the same mesh batch, which is
 * handed to _commit once it is full. Each solid in the map is offered to piece first unless it is
 * thin, and what piece declines goes to _generic, so every solid ends with both a form and a
 * collision body. Door points collected by the shell go on to dress, and light sources gather in
 * _sources on the way.
 */
#include "Systems/Retro/Rooms/retro_lab.h"

#include <algorithm>
#include <cmath>

#include "Platform/Space/sign.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Rooms/retro_core.h"
#include "Systems/Retro/Rooms/retro_furniture.h"
#include "Systems/Retro/Rooms/retro_interior.h"

namespace {

constexpr double ROOM_HEIGHT = 5.4, HALL_HEIGHT = 24;
// Above what a boss needs.
constexpr double ABOVE_BOSS = 4;
constexpr std::string_view HALL = "core_hall";
constexpr double HIGH_AS_DESKS = 2.3;
constexpr Colour DEEP_RED{1, 0.1f, 0.06f};

// A plain, case-sensitive search, so a stem such as "стойк" finds "стойка" and "стойки" alike.
bool tells(std::string_view kind, std::string_view word) {
    return kind.find(word) != std::string_view::npos;
}

double smaller(const Rect& ground) {
    return std::min(ground.width, ground.height);
}

// Toward the middle of the room, along one axis.
Point front_of(const Rect& ground, const Rect& bounds) {
    // The longer way wins. A piece centred at (2, 5) in a room centred at (10, 8) has way (8, 3)
    // and so front (1, 0). Ties go to y, and a piece in the very middle gets (0, 1), so the result
    // is never zero.
    const Point way = bounds.center() - ground.center();
    return std::abs(way.x) > std::abs(way.y) ? Point{way.x > 0 ? 1.0 : -1.0, 0} : Point{0, way.y < 0 ? -1.0 : 1.0};
}

// To the right of whoever looks at a front.
Point right_of(Point front) {
    // With y growing southward, a front of (0, 1) is seen by someone looking north, whose right is
    // (1, 0), east.
    return {front.y, -front.x};
}

}

// A room newly added to this map is built here unless it is named as an exception.
bool retro_lab::applies(std::string_view map, std::string_view room) {
    return map == "uley" && room != "yard" && room != "guardhouse";
}

double retro_lab::height(std::string_view room) {
    return room == HALL ? HALL_HEIGHT : ROOM_HEIGHT;
}

Finish retro_lab::surface(std::string_view part, const Colour& tint) {
    return RetroAssets::surface("sets/uley_lab_" + std::string(part), tint);
}

retro_lab::retro_lab(RetroKit& kit)
    : RetroBuilder(kit), _random(RetroKit::draws(kit.place.map_id + kit.place.room_id)) {
    // Furniture choices come from draws keyed by map and room alone. They are taken in the order
    // of the solids, so an extra or moved draw changes the furniture that follows.
    const std::string path = RetroAssets::model_picture_path("lab_kit");
    _kit_finish = RetroAssets::cutout(path, {0.2f, 0.2f, 0.2f}).copy();
    _glass = RetroAssets::cutout(path, {0.5f, 0.1f, 0.1f}).copy();
    // The look is changed on a copy, so that going unlit stays with this glass and doesn't reach
    // the finish it came from.
    FinishLook look = _glass.look();
    look.lit = false;
    _glass.set_look(std::move(look));
}

bool retro_lab::_is_hall() const {
    return _place.room_id == HALL;
}

Finish retro_lab::_wall(std::string_view part) const {
    return _is_hall() ? surface(part, {0.86f, 0.92f, 1}) : surface(part);
}

// The room -----------------------------------------------------------------------------------------------------------

Task<> retro_lab::build_place(RetroKit& kit) {
    RetroPlace& place = kit.place;
    retro_lab lab(kit);
    place.progress.emit("Пол, стены и потолок", 0.2);
    place.ambient_sound = "amb_industrial.ogg";
    const Rect shell = place.rect(place.room["bounds"]);
    // The usual height is a lower bound. A boss 3 high asks for 7, which lifts an ordinary room
    // from 5.4 but leaves the hall at 24.
    double ceiling = height(place.room_id);
    if (const double boss = place.population->tallest_boss(); boss > 0)
        ceiling = std::max(ceiling, boss + ABOVE_BOSS);
    place.inner_shell = shell;
    place.inner_height = ceiling;
    place.wall_surface = "metal";
    place.floor_surface = "concrete";
    static constexpr std::string_view PARTS[] = {"wall", "wall2", "floor", "roof"};
    // Read before _build_shell, which is a plain call and can't wait for a picture itself. The
    // paths must be put together just as surface() does it.
    for (const std::string_view part : PARTS)
        co_await kit.read(RetroAssets::texture_path("sets/uley_lab_" + std::string(part)));
    RetroMeshBatch room;
    std::vector<Point> doors;
    lab._build_shell(room, shell, ceiling, doors);
    kit.bounds->add_walls(shell, ceiling);
    co_await kit.frame();

    place.progress.emit("Мебель и предметы", 0.45);
    const Value solids = place.room["solids"];
    // Labels and solids are matched by index, so labels() has to keep the order of the map's
    // solids.
    const std::vector<std::string> kinds = kit.interior->labels();
    for (size_t i = 0; i < kinds.size(); i++) {
        co_await kit.slice();
        const Rect ground = place.rect(solids[i]);
        // Thinness is measured on the map's own numbers, before place.rect converts them, whereas
        // piece checks the converted rectangle against its own limit.
        const bool thin = std::min(solids[i][2].real(), solids[i][3].real()) <= THIN;
        if (thin || !lab.piece(room, ground, kinds[i], shell, ceiling))
            lab._generic(room, ground, kinds[i], shell, ceiling);
    }
    co_await kit.frame();

    place.progress.emit("Свет", 0.65);
    lab.dress(shell, ceiling, doors);
    co_await kit.slice();
    co_await lab._commit(room);
    if (!lab._is_hall())
        co_return;
    co_await kit.read(RetroAssets::model_picture_path("uley_core"));
    auto* core = place.add<retro_core>(raised(CORE_POINT * place.mpp));
    // Its life begins when the place is finished, however long that takes.
    core->set_switched_off(true);
    // Every later report decides anew: a share of 0.9 keeps the core off, 1 switches it on. The
    // lambda holds the core and not the lab, which ends with this coroutine.
    place.progress.connect(core, [core](const std::string&, double share) { core->set_switched_off(share < 1); });
    core->owned_parts = powered_parts(place);
}

// The way to the core is the brightest thing in its room.
void retro_lab::_frame_gate(Point at, const Rect& shell) {
    constexpr double HALF = 0.72, HIGH = 2.3;
    const DoorFace face = retro_facade::door_face(shell, at);
    // The door's point is projected onto the wall's line, then shifted half a width along it. With
    // c (5, 0), t (1, 0) and the door at (7, 0.3), the foot is (7, 0), and the posts stand at x
    // 6.28 and 7.72. The 0.02 keeps the tubes clear of the wall's plane.
    const Point in = -face.n, left = face.c + face.t * (at - face.c).dot(face.t) - face.t * HALF + in * 0.02,
                right = left + face.t * (2 * HALF);
    const Tube look{.seed = 0.1, .radius = 0.045, .spill = 0.6};
    tube(raised(left), raised(left, HIGH), raised(in), look);
    tube(raised(right), raised(right, HIGH), raised(in), look);
    tube(raised(left, HIGH), raised(right, HIGH), raised(in), look);
    for (const double radius : {0.34, 0.52}) {
        constexpr int PARTS = 12;
        const Point middle = (left + right) / 2;
        const auto on = [&](int part) {
            const double angle = 2 * M_PI * part / PARTS;
            return raised(middle + face.t * (radius * std::cos(angle)), HIGH + 0.8 + radius * std::sin(angle));
        };
        // The inner ring is closed, since part 12 falls on part 0 again. The outer one leaves out
        // parts 3, 7 and 11, which makes three arcs of three tubes each.
        for (int i = 0; i < PARTS; i++)
            if (i % 4 != 3 || radius < 0.4)
                tube(on(i), on(i + 1), raised(in), {.seed = 0.1, .radius = 0.03, .spill = 0.2});
    }
    _sources.all.push_back({retro_lab_light::NEON, raised((left + right) / 2 + in * 0.6, 2), 1.2});
}

// Cold white leads out, wherever everything else is red.
void retro_lab::_mark_exit(Point at, const Rect& shell) {
    const DoorFace face = retro_facade::door_face(shell, at);
    const Point in = -face.n, middle = face.c + face.t * (at - face.c).dot(face.t) + in * 0.04;
    auto* sign = _place.add<Sign>("ВЫХОД",
                                  SignLook{.font = RetroKit::sign_font(),
                                           .size = 32,
                                           .pixel = _is_hall() ? 0.02 : 0.009,
                                           .colour = {0.85f, 0.95f, 1},
                                           .outline = 6,
                                           .outline_colour = {0.1f, 0.2f, 0.3f}},
                                  raised(middle, _is_hall() ? 3.1 : 2.5));
    sign->turn.y = turn_to_face(in);
    Finish glow({.tint = {0.55f, 0.78f, 1},
                 .cover = Cover::added,
                 .facing = Facing::fully,
                 .lit = false,
                 .shader = "retro_core_glow"});
    glow.set("power", 0.5);
    const double side = _is_hall() ? 7 : 2.6;
    // The glow hangs in front of the sign, but being added to what is behind it, it brightens the
    // letters without covering them.
    _place.add<Model>(shapes::quad({side, side}).with(glow), raised(middle + in * 0.1, _is_hall() ? 3 : 2.4));
    _sources.all.push_back({retro_lab_light::COLD, raised(middle + in * 1.2, 2.8), _is_hall() ? 9.0 : 1.6});
}

void retro_lab::_build_shell(RetroMeshBatch& batch, const Rect& shell, double ceiling, std::vector<Point>& doors) {
    // A copy again, because the slabs and the hall's core point below belong to this room's floor
    // alone.
    Finish floor = surface("floor").copy();
    FinishLook look = floor.look();
    look.cover = Cover::blended;
    look.priority = -20;
    floor.set_look(std::move(look));
    floor.set("slabs", 1.3);
    if (_is_hall()) {
        const Point core = CORE_POINT * _place.mpp;
        // A position carried in a colour: plan x, height, plan y.
        floor.set("core", Colour{static_cast<float>(core.x), static_cast<float>(retro_core::CENTRE),
                                 static_cast<float>(core.y), 1});
    }
    batch.flat(floor, shell, 0, 2);
    batch.flat(surface("roof"), shell, ceiling, 3, false);
    // No holes are given, so the walls have no windows.
    RetroInterior::add_walls(batch, shell, ceiling, {.back = _wall("wall2"), .sides = _wall("wall2")});
    std::vector<RetroOpenings::Leaf> leaves;
    std::vector<Point> drawn;
    for (const Value& object : _place.room["objects"].items()) {
        if (object["kind"].view() != "door" || object["point"].size() < 2)
            continue;
        doors.push_back(_place.m(object["point"]).ground());
        // The leaves placed so far go into each call, and the newest is read back at once to learn
        // whether it was moved from the map's point.
        const Point leaf = RetroOpenings::door_beside(shell, doors.back(), leaves);
        if (leaves.back().moved)
            drawn.push_back(leaf);
        _kit.openings->door(batch, shell, leaf, surface("door"), true);
        // The gate is tested first, so a door into the hall gets its frame even if it is also
        // "door_out".
        if (object["to"].view() == HALL)
            _frame_gate(leaf, shell);
        else if (object["id"].view() == "door_out")
            _mark_exit(leaf, shell);
    }
    // The map's own points come first and in order; the places of moved leaves follow, so both
    // spots are known to dress.
    doors.insert(doors.end(), drawn.begin(), drawn.end());
}

// What nobody here has a form for: walls within the room, and small furniture.
void retro_lab::_generic(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, const Rect& bounds,
                         double ceiling) {
    if (kind.empty() || kind == "wall" || kind == "partition") {
        batch.box(ground, 0, ceiling, RetroMeshBatch::sides(_wall("wall"), {3, 3}));
        return _kit.solid(ground, ceiling, "concrete");
    }
    // One axis of front is zero, so the chain below finds a single side: (0, 1) gives "south".
    const Point front = front_of(ground, bounds);
    const std::string_view side = front.x > 0 ? "east" : front.x < 0 ? "west" : front.y < 0 ? "north" : "south";
    const retro_furniture::Piece made =
        retro_furniture::build(batch, ground, retro_furniture::kind(kind, "clinic", 0), "clinic", ceiling, side);
    _kit.solid(ground, made.height, "metal");
}

// Furniture ----------------------------------------------------------------------------------------------------------

bool retro_lab::piece(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, const Rect& bounds,
                      double ceiling) {
    constexpr double THINNEST = 1, LONGEST_ROW = 5.2, BEHIND_CORE = 4;
    // Declined before anything is added, so that _generic can start afresh on the same ground.
    if (smaller(ground) < THINNEST)
        return false;
    // The pedestal is known by position, not by label: it is the solid that covers the point 4
    // north of the core. If the two drift apart, the solid is built by _big like any other.
    if (_is_hall() && ground.holds(CORE_POINT * _place.mpp - Point{0, BEHIND_CORE})) {
        // The core itself stands there.
        _kit.solid(ground, PEDESTAL, "metal");
        return true;
    }
    // In the hall even small solids go to _big. Elsewhere a length of 5 makes a row and 6
    // something big.
    if (_is_hall() || std::max(ground.width, ground.height) > LONGEST_ROW)
        _big(batch, ground, kind, ceiling);
    else
        _row(batch, ground, kind, bounds);
    return true;
}

void retro_lab::_row(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, const Rect& bounds) {
    const Point front = front_of(ground, bounds);
    const char* name = "lab_desk";
    Size unit{2.1, 1.1};
    // Racks are settled by label and use no draw. Of the rest 30% become consoles, 15% of the
    // remaining 70% transformers, about 10.5% in all, and the others desks. The choice is made
    // once, so a block is all of one model.
    if (tells(kind, "стойк") || tells(kind, "rack")) {
        name = "lab_rack";
        unit = {1.05, 0.85};
    } else if (_random.chance(0.3)) {
        name = "lab_console";
        unit = {1.5, 1.05};
    } else if (_random.chance(0.15)) {
        name = "lab_transformer";
        unit = {1.5, 1.3};
    }
    const bool along_x = std::abs(front.y) >= std::abs(front.x);
    const double width = along_x ? ground.width : ground.height, depth = along_x ? ground.height : ground.width;
    // Desks on 5 by 2.4 give 2 columns and 2 rows. At least one of each is kept, or the divisions
    // below would be by zero.
    const int columns = std::max(1, static_cast<int>(width / unit.x)),
              rows = std::max(1, static_cast<int>(depth / unit.y));
    // Units shrink to fit but never grow. Here 2.1 and 1.1 stay as they are and become 2.016 and
    // 1.012, the rest being the gap between neighbours.
    const Size own{std::min(unit.x, width / columns) * 0.96, std::min(unit.y, depth / rows) * 0.92};
    const Mesh model = RetroAssets::model(name);
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            const Point share{(column + 0.5) / columns, (row + 0.5) / rows};
            // When the row runs along y the shares swap axes, so columns still follow the width.
            const Point at = ground.place() + (along_x ? Point{share.x * ground.width, share.y * ground.height}
                                                       : Point{share.y * ground.width, share.x * ground.height});
            // The first half of the rows turns round, rounded down: one of two, one of three, none
            // of a single row.
            const Point looks = rows > 1 && row < rows / 2 ? -front : front;
            if (!model.empty())
                batch.mesh(_kit_finish, model,
                           Transform3::shift(raised(at)) * Transform3::turn(turn_to_face(looks)) *
                               Transform3::scale({own.x, 1, own.y}));
            if (std::string_view(name) != "lab_desk")
                continue;
            // Both screens sit behind the desk's middle as the desk looks. On a desk 2.016 wide
            // they are 0.484 to either side and 0.847 wide, leaving about 0.12 between them.
            const Point along = right_of(looks), behind = at - looks * (0.3 * own.y - 0.02);
            for (const double aside : {-0.24, 0.24})
                _screen(raised(behind + along * (aside * own.x), 1.47), along, {0.42 * own.x, 0.6});
        }
    // One body covers the whole block, so the gaps between units can't be entered.
    _kit.solid(ground, HIGH_AS_DESKS, "metal");
}

void retro_lab::_big(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, double ceiling) {
    const Point middle = ground.center();
    if (tells(kind, "machine") || tells(kind, "стойк")) {
        // The smaller side sets both widths, which keeps the capsule round and within its ground.
        const double size = smaller(ground);
        if (const Mesh capsule = RetroAssets::model("lab_capsule"); !capsule.empty())
            batch.mesh(_glass, capsule, Transform3::shift(raised(middle)) * Transform3::scale({size, 0.42, size}));
        _lamp(raised(middle, 1.2 * size), DEEP_RED, 3.2, 3.2 * size);
    } else if (tells(kind, "crate") || tells(kind, "ящик")) {
        if (const Mesh transformer = RetroAssets::model("lab_transformer"); !transformer.empty())
            batch.mesh(_kit_finish, transformer,
                       Transform3::shift(raised(middle)) * Transform3::scale({ground.width, 1.6, ground.height}));
    } else {
        // Whatever has no label known here becomes a pillar up to the ceiling, with an upright
        // tube on each side, 0.05 off the face.
        batch.box(ground, 0, ceiling, RetroMeshBatch::sides(_wall("wall"), {3, 3}));
        for (const Side side : SIDES) {
            const WallFace wall = retro_facade::face_of(ground, side);
            const Point at = (wall.left + wall.right) / 2 + wall.out * 0.05;
            tube(raised(at, 0.3), raised(at, ceiling - 0.3), raised(wall.out), {.seed = _random.real()});
        }
    }
    _kit.solid(ground, 4, "metal");
}
