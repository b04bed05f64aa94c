#include "Systems/Retro/Rooms/retro_furnishing.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/Place/retro_vehicles.h"

namespace {

using retro_furniture::Piece;
using Face = RetroMeshBatch::Face;

// How many of a kind a style's rooms may hold; others as many as fit.
constexpr int MANY = 99;
const std::map<std::string_view, std::map<std::string_view, int>> LIMITS = {
    {"home",
     {{"bed", 2},
      {"table", 1},
      {"cabinet", 2},
      {"sofa", 1},
      {"stove", 1},
      {"shelves", 1},
      {"crate", 2},
      {"counter", 0},
      {"machine", 0}}},
    {"office",
     {{"bed", 0},
      {"table", 2},
      {"cabinet", 3},
      {"sofa", 1},
      {"stove", 1},
      {"shelves", 2},
      {"crate", 2},
      {"machine", 0}}},
};
// Longer places are shared with crates.
const std::map<std::string_view, double> LONG = {{"bed", 2.15},    {"sofa", 2.1},  {"cabinet", 1.25},
                                                 {"shelves", 1.7}, {"stove", 1.7}, {"crate", 1.1}};
constexpr std::string_view COMPANION = "crate";

// The strip of a rectangle along one of its sides.
Rect band(const Rect& ground, std::string_view side, double depth) {
    if (side == "north")
        return {ground.x, ground.y, ground.width, depth};
    if (side == "west")
        return {ground.x, ground.y, depth, ground.height};
    if (side == "east")
        return {ground.right() - depth, ground.y, depth, ground.height};
    return {ground.x, ground.bottom() - depth, ground.width, depth};
}

std::string_view opposite(std::string_view side) {
    return side == "north" ? "south" : side == "south" ? "north" : side == "west" ? "east" : "west";
}

std::string_view name_of(Side side) {
    return side == Side::north ? "north" : side == Side::south ? "south" : side == Side::west ? "west" : "east";
}

// Pixels within which a solid stands at the room's edge.
constexpr double AT_EDGE = 12;
struct Touch {
    bool west, north, east, south;

    Touch(const Value& pixels, const Value& bounds)
        : west(pixels[0].real() <= bounds[0].real() + AT_EDGE),
          north(pixels[1].real() <= bounds[1].real() + AT_EDGE),
          east(pixels[0].real() + pixels[2].real() >= bounds[0].real() + bounds[2].real() - AT_EDGE),
          south(pixels[1].real() + pixels[3].real() >= bounds[1].real() + bounds[3].real() - AT_EDGE) {}
};

double distance(const Rect& ground, Point to) {
    return to.distance({std::clamp(to.x, ground.x, ground.right()), std::clamp(to.y, ground.y, ground.bottom())});
}

}

std::string RetroFurnishing::door_title() const {
    for (const Value& object : _place.scenes["maps"][_place.map_id]["rooms"]["yard"]["objects"].items())
        if (object["kind"].view() == "door" && object["to"].view() == _place.room_id)
            return object["name"].text();
    return {};
}

bool RetroFurnishing::classroom() const {
    return text::holds(text::lower(door_title()), "школ") || text::holds(_place.room["template"].view(), "classroom");
}

bool RetroFurnishing::_is_limited() const {
    return LIMITS.contains(room.style);
}

bool RetroFurnishing::_may_hold(std::string_view kind) const {
    const auto known = kinds.find(kind);
    const int count = known == kinds.end() ? 0 : known->second;
    const auto limits = LIMITS.find(room.style);
    if (limits == LIMITS.end() || !limits->second.contains(kind))
        return count < MANY;
    return count < limits->second.at(kind);
}

// The first kind of which the room may hold one more.
std::string RetroFurnishing::_allowed(std::string kind) const {
    if (kind == "table" && classroom())
        return kind;
    if (kind == "cabinet" && _place.room["underground"].boolean())
        kind = "shelves";
    for (const std::string_view one :
         {std::string_view(kind), std::string_view("crate"), std::string_view("shelves"), std::string_view("cabinet"),
          std::string_view("sofa"), std::string_view("table")})
        if (_may_hold(one))
            return std::string(one);
    return "crate";
}

// Solids -------------------------------------------------------------------------------------------------------------

void RetroFurnishing::solid(RetroMeshBatch& batch, const Value& pixels, const std::string& label) {
    constexpr double LOW = 0.8, THIN = 40, LONG_WALL = 250, PARTITION = 2.1;
    const Rect ground = _place.rect(pixels);
    if (_place.room["camp_solids"].contains(pixels)) {
        return _kit.solid(ground, LOW, "");
    }
    const Touch touch(pixels, _place.room["bounds"]);
    const double west = touch.west ? room.shell.x : ground.x, north = touch.north ? room.shell.y : ground.y;
    const Rect reach{west, north, (touch.east ? room.shell.right() : ground.right()) - west,
                     (touch.south ? room.shell.bottom() : ground.bottom()) - north};
    const double longer = std::max(pixels[2].real(), pixels[3].real()),
                 shorter = std::min(pixels[2].real(), pixels[3].real());
    const bool fills_corner = touch.south && (touch.west || touch.east) && longer >= LONG_WALL;
    RetroMeshBatch::Sides walls{.south = room.wall, .north = room.wall, .west = room.wall, .east = room.wall};
    if (label == "wall" || (label.empty() && (shorter <= THIN || fills_corner))) {
        batch.box(reach, 0, room.height, walls);
        return _kit.solid(ground, room.height, _place.wall_surface);
    }
    if (retro_furniture::contains_any(label, {"rubble", "завал"}))
        return _place.scatter->rubble(reach, _place.mpp / _place.scenes["meters_per_pixel"].real(_place.mpp), &batch);
    double height = 0;
    std::string_view made_of = "hull";
    if (label == "partition") {
        height = std::min(PARTITION, room.height - 0.3);
        walls.top = room.wall;
        batch.box(reach, 0, height, walls);
        made_of = _place.wall_surface;
    } else if (label == "truck") {
        height = _parked_car(batch, reach);
        made_of = "metal";
    } else if (label == "plane") {
        height = aircraft(batch, reach);
    } else if (label == "stools") {
        height = _stools(batch, ground);
    } else if (label == "dining") {
        height = _dining(batch, ground, "south").height;
        kinds["table"]++;
        made_of = "wood";
    } else {
        height = _place_furniture(batch, pixels, reach, label);
        made_of = "wood";
    }
    if (touch.west || touch.north || touch.east || touch.south)
        against.push_back({reach, height});
    _kit.solid(ground, height, made_of);
}

double RetroFurnishing::_place_furniture(RetroMeshBatch& batch, const Value& pixels, const Rect& reach,
                                         const std::string& label) {
    const Touch touch(pixels, _place.room["bounds"]);
    const Point middle = _place.rect(pixels).center(), centre = room.bounds.center();
    const bool lies = reach.width >= reach.height;
    std::string_view front;
    if (lies)
        front = touch.north ? "south" : touch.south ? "north" : centre.y > middle.y ? "south" : "north";
    else
        front = touch.west ? "east" : touch.east ? "west" : centre.x > middle.x ? "east" : "west";
    if (const auto point = _search_point_near(_place.rect(pixels)))
        front = lies ? (point->y > middle.y ? "south" : "north") : (point->x > middle.x ? "east" : "west");
    const Rect area = _free_floor(reach);
    _taken.push_back(area);
    const std::string kind = _allowed(retro_furniture::kind(label, room.style, static_cast<int>(furniture.size())));
    Piece piece = _furnish(batch, area, kind, front);
    // Boilers and ovens burn even where nobody is.
    const Point ahead{front == "east"   ? 1.0
                      : front == "west" ? -1.0
                                        : 0,
                      front == "south"   ? 1.0
                      : front == "north" ? -1.0
                                         : 0};
    if (piece.kind == "heater" || piece.kind == "oven" || (piece.kind == "stove" && room.inhabited))
        fires.push_back(raised(area.center() + ahead * (0.25 + (lies ? area.height : area.width) / 2), 0.6));
    for (int i = 0; piece.kind == "cage" && i < piece.count; i++) {
        const double share = (i + 0.5) / piece.count - 0.5;
        cages.push_back({area.center() + (lies ? Point{share * area.width, 0} : Point{0, share * area.height}), ahead});
    }
    piece.ground = _place.rect(pixels);
    furniture.push_back(piece);
    return piece.height;
}

Piece RetroFurnishing::_build(RetroMeshBatch& batch, const Rect& area, const std::string& kind,
                              std::string_view front) {
    // In a room that serves for something, counters have a front of their own.
    if (kind == "counter")
        if (const Finish own = _kit.facade("room_" + _place.room["look"].text(), "counter", {})) {
            const auto side = std::ranges::find(SIDES, front, name_of);
            const WallFace wall = retro_facade::face_of(area.grown(0.01), side == SIDES.end() ? Side::south : *side);
            batch.wall(own, wall.left, wall.right, 0.04, 1.0, {1, 0.96});
        }
    return retro_furniture::build(batch, area, kind, room.style, room.height, front, _place.room["goods"].view());
}

Piece RetroFurnishing::_furnish(RetroMeshBatch& batch, const Rect& area, const std::string& kind,
                                std::string_view front) {
    constexpr double A_LITTLE_LONGER = 1.45, GAP = 0.02;
    kinds[kind]++;
    if (kind == "table" && classroom())
        return _desks(batch, area);
    if (!_is_limited())
        return _build(batch, area, kind, front);
    if (kind == "table")
        return _dining(batch, area, front);
    const bool lies = area.width >= area.height;
    const double longer = lies ? area.width : area.height;
    const auto known = LONG.find(kind);
    if (known == LONG.end() || longer <= A_LITTLE_LONGER * known->second)
        return _build(batch, area, kind, front);
    const double size = known->second, rest = longer - size - GAP;
    const Rect first = lies ? Rect{area.x, area.y, size, area.height} : Rect{area.x, area.y, area.width, size};
    const Rect second = lies ? Rect{area.x + size + GAP, area.y, rest, area.height}
                             : Rect{area.x, area.y + size + GAP, area.width, rest};
    const std::string companion = _allowed(std::string(COMPANION));
    kinds[companion]++;
    Piece piece = _build(batch, first, kind, front);
    piece.height = std::max(piece.height, _build(batch, second, companion, front).height);
    return piece;
}

Piece RetroFurnishing::_dining(RetroMeshBatch& batch, const Rect& area, std::string_view front) {
    constexpr double ROOM_FOR_CHAIRS = 0.8, BESIDE = 0.25;
    const bool lies = area.width >= area.height;
    const double longer = std::max(area.width, area.height), shorter = std::min(area.width, area.height);
    const double length = std::min(longer - 0.2, 1.5), width = std::min(shorter - 0.1, 0.85);
    const Size size = lies ? Size{length, width} : Size{width, length};
    const Point middle = area.center(), along = lies ? Point{1, 0} : Point{0, 1}, across{along.y, along.x};
    Piece piece = _build(batch, {middle - size / 2, size}, "table", front);
    if (shorter >= width + ROOM_FOR_CHAIRS) {
        for (const double side : {-1.0, 1.0})
            for (const double end : {-0.3, 0.3})
                chair(batch, middle + along * (end * length) + across * (side * (width / 2 + BESIDE)), across * -side);
    } else if (longer >= length + ROOM_FOR_CHAIRS) {
        for (const double end : {-1.0, 1.0})
            chair(batch, middle + along * (end * (length / 2 + BESIDE)), along * -end);
    }
    piece.ground = area;
    return piece;
}

Piece RetroFurnishing::_desks(RetroMeshBatch& batch, const Rect& area) {
    constexpr double HEIGHT = 0.98;
    const Point middle = area.center();
    if (middle.y - room.bounds.y < 1.6) {
        const Size size{std::min(area.width - 0.1, 1.4), std::min(area.height - 0.1, 0.65)};
        const Rect desk{{middle.x - size.x / 2, area.bottom() - 0.05 - size.y}, size};
        _build(batch, desk, "table", "south");
        chair(batch, {middle.x, std::max(desk.y - 0.3, area.y + 0.2)}, {0, 1});
        return {"table", room.style, area, HEIGHT, 1};
    }
    const int columns = std::max(1, static_cast<int>((area.width + 0.6) / 1.9)),
              rows = std::max(1, static_cast<int>((area.height + 0.3) / 1.25));
    const Size cell{area.width / columns, area.height / rows};
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            const Point corner = area.place() + Point{column * cell.x, row * cell.y};
            const double x = corner.x + cell.x / 2;
            _build(batch, {x - 0.6, corner.y + 0.05, 1.2, 0.5}, "table", "south");
            for (const double side : {-0.3, 0.3})
                chair(batch, {x + side, corner.y + std::min(0.85, cell.y - 0.21)}, {0, -1});
        }
    return {"table", room.style, area, HEIGHT, rows * columns};
}

void RetroFurnishing::chair(RetroMeshBatch& batch, Point at, Point facing) {
    const Finish wood = RetroAssets::surface("sets/izba_log_floor", Colour::from_hex("#b89c80"));
    for (const double x : {-0.16, 0.14})
        for (const double y : {-0.16, 0.14})
            retro_furniture::box(batch, {at.x + x, at.y + y, 0.03, 0.03}, 0, 0.425, wood);
    retro_furniture::box(batch, {at.x - 0.19, at.y - 0.19, 0.38, 0.38}, 0.43, 0.47, wood);
    const Point back = at - facing * 0.17;
    const Size size = std::abs(facing.x) > 0.5 ? Size{0.03, 0.38} : Size{0.38, 0.03};
    retro_furniture::box(batch, {back - size / 2, size}, 0.5, 0.92, wood);
}

// What is no furniture -----------------------------------------------------------------------------------------------

double RetroFurnishing::_parked_car(RetroMeshBatch& batch, const Rect& ground) {
    constexpr double HEIGHT = 1.5, BODY = 0.55, BESIDE = 0.35;
    const bool lies = ground.width >= ground.height;
    const double longer = std::max(ground.width, ground.height), shorter = std::min(ground.width, ground.height);
    const double width = std::min(shorter, 1.9), length = std::min(longer - 0.3, 4.6);
    const Size size = lies ? Size{length, width} : Size{width, length};
    _kit.vehicles->vehicle(batch, {ground.center() - size / 2, size}, "car_side", width, HEIGHT, BODY);
    const double gap = (shorter - width) / 2 - BESIDE;
    if (gap >= 0.5)
        for (const double side : {-1.0, 1.0}) {
            const double off = side * (width / 2 + BESIDE + gap / 2), strip = 0.8 * longer;
            const Point middle = ground.center() + (lies ? Point{0, off} : Point{off, 0});
            const Size space = lies ? Size{strip, gap} : Size{gap, strip};
            _build(batch, {middle - space / 2, space}, "crate", {});
        }
    return HEIGHT;
}

double RetroFurnishing::aircraft(RetroMeshBatch& batch, const Rect& ground) {
    const bool lies = ground.width >= ground.height;
    const double length = std::max(ground.width, ground.height), span = std::min(ground.width, ground.height);
    const double r = std::clamp(0.09 * span, 0.6, 1.0);
    const Finish metal = RetroAssets::surface("sheet_metal", {0.6f, 0.66f, 0.52f}),
                 steel = RetroAssets::surface("sheet_metal", {0.6f, 0.62f, 0.62f}),
                 dark = RetroAssets::color({0.14f, 0.16f, 0.16f});
    const auto placed = [&](double a, double b, double half, double middle = 0) {
        const Point from{a, middle - half}, size{b - a, 2 * half};
        return lies ? Rect{ground.center() + from, size}
                    : Rect{ground.center() + Point{from.y, from.x}, Size{size.y, size.x}};
    };
    const auto part = [&](double a, double b, double half, double low, double high, const Finish& finish) {
        RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, {2, 2});
        sides.top = {finish, {2, 2}};
        batch.box(placed(a * length, b * length, half), low, high, sides);
    };
    const Point ahead = lies ? Point{-1, 0} : Point{0, -1};
    const auto hull = [&](double a, double b, double front, double back, double height, const Finish& finish) {
        // A sheet is about a metre wide.
        const Size sheets{std::max(1.0, std::round(M_PI * back)), std::max(0.5, (b - a) * length / 2)};
        batch.mesh(finish, shapes::cylinder({.bottom = back, .top = front, .height = (b - a) * length, .sides = 12}),
                   Transform3::shift(raised(ground.center() - ahead * ((a + b) / 2 * length), height)) *
                       Transform3::turn(lies ? Point3{0, 0, M_PI / 2} : Point3{-M_PI / 2, 0, 0}),
                   sheets);
    };
    // It tapers toward its tail.
    const auto radius = [r](int i) { return r * (1 - 0.16 * i); };
    for (int i = 0; i < 5; i++)
        hull(-0.46 + 0.18 * i, -0.46 + 0.18 * (i + 1), radius(i), radius(i + 1), 1.1 + r + (r - radius(i)) * 0.4,
             metal);
    // Cylinders within their ring, and the cap of the propeller.
    hull(-0.475, -0.46, 0.86 * r, r, 1.1 + r, steel);
    hull(-0.478, -0.475, 0.7 * r, 0.7 * r, 1.1 + r, dark);
    hull(-0.5, -0.478, 0.08 * r, 0.3 * r, 1.1 + r, RetroAssets::surface("sheet_metal", {0.75f, 0.3f, 0.24f}));
    // The cockpit's glass, in the frame between its panes.
    const Finish glass = RetroAssets::color({0.1f, 0.15f, 0.19f});
    const double pane = 0.72 * r, back = 1.1 + 1.62 * r;
    hull(-0.3, -0.25, 0.3 * pane, pane, back, glass);
    hull(-0.25, -0.17, pane, pane, back, glass);
    hull(-0.17, -0.12, pane, 0.4 * pane, back, metal);
    for (const double frame : {-0.25, -0.21, -0.17})
        hull(frame - 0.004, frame + 0.004, 1.05 * pane, 1.05 * pane, back, metal);
    // It stopped a little aslant. Each blade is widest in its middle, its tip yellow.
    const Point nose = ground.center() + ahead * (0.49 * length), aside{-ahead.y, ahead.x};
    const Finish tip = RetroAssets::color({0.8f, 0.62f, 0.2f});
    struct Cut {
        double out, half;
    };
    constexpr Cut BLADE[] = {{0.12, 0.06}, {0.5, 0.13}, {0.86, 0.11}, {1, 0.06}};
    for (const double turn : {0.35, 0.35 + M_PI}) {
        const auto at = [&](double out, double half) {
            const double across = out * std::sin(turn) + half * std::cos(turn),
                         up = out * std::cos(turn) - half * std::sin(turn);
            return raised(nose + aside * across, 1.1 + r + up);
        };
        for (size_t i = 0; i + 1 < std::size(BLADE); i++) {
            const auto [near, wide] = BLADE[i];
            const auto [far, narrow] = BLADE[i + 1];
            const double reach = r + 0.75;
            batch.quad3(
                i == 2 ? tip : dark,
                {at(far * reach, -narrow), at(far * reach, narrow), at(near * reach, wide), at(near * reach, -wide)},
                {1, 1});
        }
    }
    part(-0.12, 0.07, 0.47 * span, 1.45, 1.55, metal);
    const double tail = 1.1 + r + (r - radius(4)) * 0.4;
    part(0.34, 0.45, 0.2 * span, tail - 0.04, tail + 0.04, metal);
    const double top = 1.1 + 2 * r + 1.6;
    part(0.33, 0.46, 0.06, 1.1 + r, top, metal);
    constexpr double WHEEL = 0.3;
    struct Leg {
        double along, across, high;
    };
    for (const Leg leg : {Leg{-0.35, 0, 1.15}, {-0.02, -0.2, 1.46}, {-0.02, 0.2, 1.46}}) {
        batch.box(placed(leg.along * length - 0.05, leg.along * length + 0.05, 0.05, leg.across * span), WHEEL,
                  leg.high, RetroMeshBatch::sides(steel, {1, 1}));
        const Point foot = ground.center() - ahead * (leg.along * length) + aside * (leg.across * span + 0.14);
        const Transform3 axle = Transform3::turn(lies ? Point3{M_PI / 2, 0, 0} : Point3{0, 0, M_PI / 2});
        batch.mesh(dark, shapes::cylinder({.bottom = WHEEL, .top = WHEEL, .height = 0.16, .sides = 12}),
                   Transform3::shift(raised(foot, WHEEL)) * axle);
        batch.mesh(steel, shapes::cylinder({.bottom = 0.13, .top = 0.13, .height = 0.2, .sides = 8}),
                   Transform3::shift(raised(foot, WHEEL)) * axle);
    }
    return top;
}

double RetroFurnishing::_stools(RetroMeshBatch& batch, const Rect& ground) {
    const Finish metal = RetroAssets::surface("sets/kiosk_garage_wall2", {0.5f, 0.52f, 0.5f}),
                 wood = RetroAssets::surface("sets/izba_log_floor", {0.75f, 0.6f, 0.48f});
    const bool lies = ground.width >= ground.height;
    const double longer = std::max(ground.width, ground.height);
    const int count = std::max(2, static_cast<int>(longer / 1.1));
    for (int i = 0; i < count; i++) {
        const double along = (i + 0.5) / count * longer - longer / 2;
        const Point at = ground.center() + (lies ? Point{along, 0} : Point{0, along});
        batch.box(Rect(at, {}).grown(0.03), 0, 0.68, RetroMeshBatch::sides(metal, {1, 1}));
        retro_furniture::box(batch, Rect(at, {}).grown(0.19), 0.68, 0.76, wood);
    }
    return 0.76;
}

// Somebody behind his counter ----------------------------------------------------------------------------------------

void RetroFurnishing::counter(RetroMeshBatch& batch, const Value& pixels, const Value& npc) {
    constexpr double DEEPEST = 0.7, STEP = 0.45, FROM_ENDS = 0.5, BACK_SHELF = 0.6, LEAST_SHELF = 0.4;
    const Rect ground = _place.rect(pixels);
    const DoorFace face = retro_facade::door_face(ground, _place.m(npc["point"]).ground());
    const std::string_view side = name_of(face.side);
    const bool lies = face.side == Side::north || face.side == Side::south;
    const double across = lies ? ground.height : ground.width, depth = std::min(DEEPEST, 0.45 * across);
    const Rect strip = band(ground, side, depth);
    Piece piece = _build(batch, strip, "counter", side);
    piece.ground = ground;
    furniture.push_back(piece);
    kinds["counter"]++;
    _kit.solid(ground, piece.height, "wood");

    const Value& actor = npc["actor_point"].size() >= 2 ? npc["actor_point"] : npc["point"];
    const double half = std::max(0.0, face.span / 2 - FROM_ENDS);
    const Point middle = ground.center() + face.n * (across / 2);
    const double along = std::clamp((_place.m(actor).ground() - middle).dot(face.t), -half, half);
    const Point spot = middle + face.t * along - face.n * (depth + STEP);
    _place.population->stand_at(npc["id"].view(), {raised(spot), face.n});
    keepers.push_back({spot, face.n, strip});
    // Beside the sign over his head.
    const bool has_sign = !_place.room["sign"].text().empty();
    counter_lamps.push_back(spot + face.n * 0.35 + face.t * (has_sign ? 1.3 : 0));

    // Beside him, never between him and whoever speaks with him.
    constexpr double TOP = 1.1, FIRST = 0.75, APART = 0.62;
    double off = FIRST;
    for (const Value& things : _place.room["set_out"].items()) {
        const double place = along + off;
        off = off > 0 ? -off : -off + APART;
        if (std::abs(place) < face.span / 2 - 0.35)
            retro_furniture::set_out(batch, things.view(), middle + face.t * place - face.n * (depth * 0.45), TOP);
    }

    const double behind = across - depth - STEP - 0.35;
    if (behind < LEAST_SHELF)
        return;
    // Goods on both sides of him, and a plain wall behind his head.
    constexpr double PLAIN = 0.75;
    const bool open = room.style == "shop" || room.style == "workshop" || room.style == "clinic";
    const std::string kind = _place.room["behind"].text(open ? "shelves" : "cabinet");
    const Rect back = band(ground, opposite(side), std::min(BACK_SHELF, behind));
    const Rect halves[] = {lies ? Rect{back.x, back.y, spot.x - PLAIN - back.x, back.height}
                                : Rect{back.x, back.y, back.width, spot.y - PLAIN - back.y},
                           lies ? Rect{spot.x + PLAIN, back.y, back.right() - spot.x - PLAIN, back.height}
                                : Rect{back.x, spot.y + PLAIN, back.width, back.bottom() - spot.y - PLAIN}};
    for (const Rect& half : halves) {
        if (std::min(half.width, half.height) < LEAST_SHELF)
            continue;
        Piece shelf = _build(batch, half, kind, side);
        against.push_back({half, shelf.height});
        shelf.ground = ground;
        furniture.push_back(shelf);
    }
}

double RetroFurnishing::height_before(Point at) const {
    double height = 0;
    for (const Against& piece : against)
        if (piece.ground.grown(0.5).holds(at))
            height = std::max(height, piece.height);
    return height;
}

// Free places --------------------------------------------------------------------------------------------------------

Rect RetroFurnishing::_free_floor(const Rect& area) const {
    constexpr double LEAST = 0.35, OVERLAP = 0.01;
    Rect free = area;
    for (const Rect& taken : _taken) {
        const Rect common = free.cut(taken);
        if (common.width < OVERLAP || common.height < OVERLAP)
            continue;
        const Rect parts[] = {{free.x, free.y, taken.x - free.x, free.height},
                              {taken.right(), free.y, free.right() - taken.right(), free.height},
                              {free.x, free.y, free.width, taken.y - free.y},
                              {free.x, taken.bottom(), free.width, free.bottom() - taken.bottom()}};
        const Rect* best = nullptr;
        for (const Rect& part : parts)
            if (std::min(part.width, part.height) >= LEAST &&
                (!best || part.width * part.height > best->width * best->height))
                best = &part;
        if (best)
            free = Rect(*best);
    }
    return free.empty() ? area : free;
}

std::optional<Point> RetroFurnishing::_search_point_near(const Rect& ground) const {
    constexpr double NEAR = 1.8;
    std::optional<Point> best;
    double least = NEAR;
    for (const Value& object : _place.room["objects"].items()) {
        if (object["kind"].view() != "search" || object["point"].size() < 2)
            continue;
        const Point at = _place.m(object["point"]).ground();
        if (const double away = distance(ground, at); away < least) {
            least = away;
            best = at;
        }
    }
    return best;
}
