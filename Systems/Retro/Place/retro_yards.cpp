#include "Systems/Retro/Place/retro_yards.h"

#include "Data/Models/piece_kinds.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/meanwhile.h"
#include "Platform/Core/number.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_roofs.h"
#include "Systems/Retro/Place/retro_trees.h"
#include "Systems/Retro/Place/retro_vehicles.h"
#include "Systems/Retro/Rooms/retro_furniture.h"

namespace {

using Sides = RetroMeshBatch::Sides;

// A body in one finish, with a top.
void add_body(RetroMeshBatch& batch, const Rect& ground, double low, double high, const Finish& finish, Size tile,
              const Finish& top = {}, double top_tile = 0) {
    Sides sides = RetroMeshBatch::sides(finish, tile);
    const double own = top_tile > 0 ? top_tile : tile.x;
    sides.top = {top ? top : finish, {own, own}};
    batch.box(ground, low, high, sides);
}

Rect around(Point middle, Size size) {
    return {middle - size / 2, size};
}

// Between two points of a wall's system: along it, and out of it.
Rect before(const DoorFace& face, double from, double to, double near, double far) {
    const Point a = face.c + face.t * from + face.n * near, b = face.c + face.t * to + face.n * far;
    return Rect(a, {}).with({b, {}});
}

}

Finish RetroYards::_logs() const {
    return _kit.facade("izba_log", "wall", RetroAssets::surface("crate"));
}
Finish RetroYards::_concrete() const {
    return _kit.facade("brick_village", "floor", RetroAssets::surface("plaster"));
}
Finish RetroYards::_steel(const Colour& tint) const {
    return RetroAssets::surface("sets/kiosk_garage_wall2", tint, {0.3f, 0.32f, 0.3f});
}

// At doors
// ---------------------------------------------------------------------------------------------------------------

void RetroYards::porch_step(const DoorFace& face, const Finish& deck) {
    _kit.doorsteps.push_back(face.c + face.n * 0.6);
    RetroMeshBatch& batch = _kit.trims;
    const Meanwhile dirty(batch.shade, RetroMeshBatch::ON_GROUND);
    add_body(batch, before(face, -0.9, 0.9, 0, 0.8), 0, 0.18, deck, {1.5, 1.5});
    add_body(batch, before(face, -0.6, 0.6, 0.8, 1.15), 0, 0.09, deck, {1.5, 1.5});
}

void RetroYards::porch(RetroMeshBatch& batch, const DoorFace& face, const Finish& deck, const Finish& cover,
                       double height, Canopy form) {
    constexpr double HALF = 1, FAR = 1.1, RISE = 0.3, THICK = 0.05;
    porch_step(face, deck);
    if (form == Canopy::portal)
        return _portal(batch, face, _concrete(), height);
    const Point out = face.n * FAR;
    const auto add = [&](const RetroMeshBatch::Corners& top) {
        const auto [a, b, c, d] = top;
        const Point3 down{0, THICK, 0};
        const Meanwhile lit(batch.shade, {});
        batch.quad3(cover, top, {2, 2});
        batch.shade = {{0.45f, 0.45f, 0.48f}, {0.45f, 0.45f, 0.48f}};
        batch.quad3(deck, {b - down, a - down, d - down, c - down}, {2, 2});
    };
    const Point a = face.c - face.t * HALF, b = face.c + face.t * HALF;
    if (form == Canopy::posts) {
        add({raised(a, height + RISE), raised(b, height + RISE), raised(b + out, height), raised(a + out, height)});
    } else {
        const double eave = height - 0.2, ridge = height + 0.12;
        const Point3 back = raised(face.c, ridge), front = raised(face.c + out, ridge);
        add({back, front, raised(a + out, eave), raised(a, eave)});
        add({front, back, raised(b, eave), raised(b + out, eave)});
        const Meanwhile lit(batch.shade, {});
        const Point near = face.n * (FAR - 0.04);
        batch.gable(deck, raised(a + near, eave), raised(b + near, eave), raised(face.c + near, ridge), {2, 2});
    }
    // It rests on two posts where there is a step below.
    if (retro_facade::available())
        for (const Point end : {a, b})
            retro_facade::trim_box(_kit.trims, around(end + face.n * (FAR - 0.08), {0.1, 0.1}), 0, height,
                                   retro_facade::WHITE, false);
}

void RetroYards::_portal(RetroMeshBatch& batch, const DoorFace& face, const Finish& deck, double height) {
    // Nothing stops who walks along the wall, and his eyes come no nearer to it than 0.37 m.
    constexpr double HALF = 1.15, THICK = 0.24, DEEP = 0.28, SLAB = 0.9;
    const double low = height + 0.15, high = low + 0.16;
    {
        const Meanwhile dirty(batch.shade, RetroMeshBatch::ON_GROUND);
        for (const double side : {-1.0, 1.0})
            add_body(batch, before(face, side * HALF, side * (HALF + THICK), 0, DEEP), 0, low, deck, {2, 2});
    }
    const Rect slab = before(face, -HALF - THICK - 0.1, HALF + THICK + 0.1, 0, SLAB);
    const Meanwhile lit(batch.shade, {});
    add_body(batch, slab, low, high, deck, {2, 2});
    batch.shade = {{0.45f, 0.45f, 0.48f}, {0.45f, 0.45f, 0.48f}};
    batch.flat(deck, slab, low, 2, false);
}

void RetroYards::bench_and_urn(const DoorFace& face, Random& random) {
    if (!retro_facade::available())
        return;
    RetroMeshBatch& batch = _kit.trims;
    const double side = random.real() < 0.5 ? 1 : -1;
    const Point middle = face.c + face.t * (side * 2.4) + face.n * 0.3;
    const DoorFace own{face.side, face.n, face.t, middle, 0};
    for (const double leg : {-0.65, 0.65})
        retro_facade::trim_box(batch, before(own, leg - 0.05, leg + 0.05, -0.05, 0.05), 0, 0.415, retro_facade::RUST,
                               false);
    retro_facade::trim_box(batch, before(own, -0.8, 0.8, -0.2, 0.2), 0.42, 0.48, retro_facade::BARE);
    const Point wall = middle - face.n * 0.3;
    retro_facade::plate(batch, wall - face.t * 0.8, wall + face.t * 0.8, face.n, 0.12, 0.52, 0.9, retro_facade::BARE);
    retro_facade::trim_box(batch, around(face.c + face.t * (side * 1.35) + face.n * 0.32, {0.4, 0.4}), 0, 0.62,
                           retro_facade::CONCRETE);
}

// Where a deck looks, and whether a house stands on it.
std::pair<DoorFace, bool> RetroYards::_deck_front(const Rect& ground, const Value& item) const {
    const Value& pixels = item["rect"];
    const Point door = item["door"].size() >= 2
                           ? _place.m(item["door"]).ground()
                           : Point{ground.center().x, (pixels[1].real() + pixels[3].real() + 40) * _place.mpp};
    DoorFace face = retro_facade::door_face(ground, door);
    bool overlaps = false;
    for (const Value& other : _place.room["retro_build"].items()) {
        if (other["kind"].view() != "building")
            continue;
        const Rect house = _place.rect(other["rect"]);
        const Rect shared = house.cut(ground);
        overlaps |= shared.width * shared.height > 0.01;
        const Rect near = house.grown(0.06);
        if (!near.overlaps(ground) || near.holds(ground))
            continue;
        // It looks away from the house.
        const Point off = ground.center() - house.center();
        const bool along_x = std::abs(off.x) / house.width > std::abs(off.y) / house.height;
        const Point way = along_x ? Point{off.x > 0 ? 1.0 : -1.0, 0} : Point{0, off.y > 0 ? 1.0 : -1.0};
        const Point edge = ground.center() + Point{way.x * (ground.width / 2 + 0.5), way.y * (ground.height / 2 + 0.5)};
        face = retro_facade::door_face(ground, edge);
        face.c += face.t * (door - face.c).dot(face.t);
        break;
    }
    return {face, overlaps};
}

// From where to where houses stand in the way of a railing.
std::vector<std::pair<double, double>> RetroYards::_houses_along(Point start, Point way, double along) const {
    std::vector<std::pair<double, double>> gaps;
    for (const Value& other : _place.room["retro_build"].items()) {
        if (!piece_kinds::of(other["kind"].view()).roofed)
            continue;
        const Rect grown = _place.rect(other["rect"]).grown(0.05);
        const Rect line = Rect(start, {}).with({start + way * along, {}}).grown(0.001);
        if (!grown.overlaps(line))
            continue;
        const double a = (grown.place() - start).dot(way), b = (Point{grown.right(), grown.bottom()} - start).dot(way);
        gaps.emplace_back(std::min(a, b), std::max(a, b));
    }
    std::ranges::sort(gaps);
    return gaps;
}

void RetroYards::porch_deck(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    constexpr double LONG = 12;
    const auto [face, overlaps] = _deck_front(ground, item);
    const bool t_is_x = std::abs(face.t.x) > 0.5;
    const double along = t_is_x ? ground.width : ground.height, across = t_is_x ? ground.height : ground.width;
    const double deck = along <= LONG ? 0.4 : overlaps ? 0 : 0.25;
    const Finish planks = _kit.fences->material("planks");
    const Finish rail =
        deck > 0 ? planks : _kit.fences->screen("picket", text_hash(_place.map_id + RetroKit::key(ground.place())));
    if (deck > 0)
        add_body(batch, ground, 0, deck, planks, {1.5, 1.5});
    const double low = deck, high = deck > 0 ? deck + 0.6 : 1;
    const Size tile = RetroFences::has_form(rail) ? RetroFences::tile(rail, high - low) : Size{1.5, 1.5};
    const Point start = ground.center() - face.t * (along / 2) + face.n * (across / 2);
    std::vector<std::pair<double, double>> gaps;
    if (deck > 0) {
        const double gap = std::clamp((face.c - start).dot(face.t), 0.9, std::max(0.9, along - 0.9));
        gaps.emplace_back(gap - 0.8, gap + 0.8);
        const DoorFace entry{face.side, face.n, face.t, start + face.t * gap, along};
        add_body(batch, before(entry, -0.75, 0.75, 0.05, 0.65), 0, 0.2, planks, {1.5, 1.5});
    } else {
        gaps = _houses_along(start, face.t, along);
    }
    double at = 0;
    gaps.emplace_back(along, along);
    for (const auto& [from, to] : gaps) {
        if (from - at > 0.2)
            batch.wall(rail, start + face.t * at, start + face.t * from, low, high, tile);
        at = std::max(at, to);
    }
    const Point stop = start + face.t * along, back = -face.n * across;
    batch.wall(rail, start + back, start, low, high, tile);
    batch.wall(rail, stop, stop + back, low, high, tile);
    _kit.solid(ground, high, piece_kinds::made_of(item));
}

// In yards
// ---------------------------------------------------------------------------------------------------------------

void RetroYards::well(RetroMeshBatch& batch, const Rect& ground) {
    const double side = std::clamp(0.5 * std::min(ground.width, ground.height), 1.2, 1.9);
    const Point c = ground.center();
    const Rect shaft = around(c, {side, side});
    const Finish planks = _kit.fences->material("planks");
    batch.box(shaft, 0, 0.85, RetroMeshBatch::sides(_logs(), {1.6, 1.6}));
    batch.flat(RetroAssets::color({0.04f, 0.05f, 0.06f}), shaft.grown(-0.15), 0.6, 1);
    for (const double to : {-1.0, 1.0})
        add_body(batch, around(c + Point{to * (side / 2 - 0.1), 0}, {0.16, 0.16}), 0, 2.15, planks, {1, 1});
    add_body(batch, around(c, {side - 0.02, 0.1}), 1.5, 1.6, planks, {1, 1});
    retro_roofs::gable(batch, around(c, {side + 0.3, side * 0.9}), 2.15, 0.75, 0.2,
                       _kit.facade("izba_log", "roof", RetroAssets::surface("roof")), planks);
    _kit.solid(ground, 1, piece_kinds::of("well").made_of);
}

void RetroYards::water_tank(const Rect& ground) {
    const double radius = std::min(ground.width, ground.height) * 0.47, height = std::clamp(radius * 1.4, 3.0, 7.0),
                 lid = std::min(1.2, radius * 0.4);
    Finish wall = _kit.facade("kiosk_garage", "wall2", RetroAssets::surface("crate", {0.6f, 0.4f, 0.3f})).copy();
    FinishLook look = wall.look();
    look.repeat = {TAU * radius / 3, height / 3};
    wall.set_look(std::move(look));
    _kit.mesh(shapes::cylinder({.bottom = radius, .top = radius, .height = height, .sides = 16}).with(wall),
              raised(ground.center(), height / 2));
    _kit.mesh(shapes::cylinder({.bottom = radius + 0.1, .top = 0.3, .height = lid, .sides = 16})
                  .with(_kit.facade("kiosk_garage", "roof", RetroAssets::surface("roof"))),
              raised(ground.center(), height + lid / 2));
    _kit.solid(ground, height, "metal");
}

void RetroYards::_upright(std::string_view picture, Point at, double height) {
    const Mesh prop =
        RetroAssets::texture(picture) ? RetroTrees::standing(picture, _place.palette.sprite, height) : Mesh();
    if (prop.empty())
        return;
    auto* copies = _place.add<Copies>(prop);
    copies->set({Transform3::shift(raised(at))});
}

void RetroYards::sprite_props(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, Random& random) {
    const double shorter = std::min(ground.width, ground.height), area = ground.width * ground.height;
    const auto path = [](std::string_view name) { return "Data/Art/Retro/props/" + std::string(name) + ".png"; };
    const auto spot = [&](double margin) {
        const Rect free = ground.grown(-margin);
        const double x = random.real(free.x, free.right());
        return Point{x, random.real(free.y, free.bottom())};
    };
    if (kind == "tractor") {
        if (!_kit.vehicles->model(batch, "tractor", RetroAssets::cutout(RetroAssets::model_picture_path("tractor")),
                                  ground, 1))
            _upright(path("field_5"), ground.center(), std::clamp(0.75 * shorter, 2.2, 3.0));
    } else if (kind == "barrels") {
        for (int i = std::clamp(static_cast<int>(area / 1.2), 1, 4); i > 0; i--)
            _upright(path("forest_9"), spot(0.4), 1);
    } else {
        for (int i = std::clamp(static_cast<int>(area / 3), 1, 3); i > 0; i--) {
            const Point at = spot(0.3);
            _upright(path("field_4"), at, std::clamp(shorter * random.real(0.6, 0.9), 0.5, 1.6));
        }
    }
    _kit.solid(ground, 1.2, piece_kinds::of(kind).made_of);
}

void RetroYards::_cart(RetroMeshBatch& batch, const Rect& ground, const Finish& planks) {
    const bool along_x = ground.width >= ground.height;
    const Rect free = ground.grown(-0.1);
    Rect bed = around(ground.center(), along_x ? Size{3, 1.4} : Size{1.4, 3}).cut(free);
    if (bed.empty())
        bed = free;
    add_body(batch, bed, 0.55, 0.65, planks, {1.5, 1.5});
    batch.box(bed, 0.65, 0.95, RetroMeshBatch::sides(planks, {1.5, 1.5}));
    constexpr double RADIUS = 0.45;
    const Point3 axle = along_x ? Point3{M_PI / 2, 0, 0} : Point3{0, 0, M_PI / 2};
    const auto disc = [&](double off, double radius, double thick, const Colour& colour) {
        const Point at = bed.center() + (along_x ? Point{0, off} : Point{off, 0});
        batch.mesh(RetroAssets::color(colour),
                   shapes::cylinder({.bottom = radius, .top = radius, .height = thick, .sides = 12}),
                   Transform3::shift(raised(at, RADIUS)) * Transform3::turn(axle));
    };
    for (const double to : {-1.0, 1.0}) {
        const double off = to * ((along_x ? bed.height : bed.width) / 2 + 0.06);
        disc(off, RADIUS, 0.08, {0.16f, 0.12f, 0.09f});
        disc(off, RADIUS * 0.8, 0.1, {0.36f, 0.26f, 0.16f});
        disc(off, RADIUS * 0.25, 0.16, {0.16f, 0.12f, 0.09f});
    }
}

void RetroYards::low_prop(RetroMeshBatch& batch, const Rect& ground, std::string_view kind, std::string_view look) {
    const double shorter = std::min(ground.width, ground.height);
    const bool along_x = ground.width >= ground.height;
    const Point c = ground.center();
    const Finish planks = _kit.fences->material("planks");
    if (kind == "cellar") {
        if (look == "bulkhead")
            return _bulkhead(batch, ground);
        const Rect lid = around(c, {1.4, 1});
        add_body(batch, lid.grown(0.15), 0, 0.12, _logs(), {1, 1});
        batch.flat(planks, lid, 0.13, 1.4);
        return;
    }
    double height = 1;
    if (kind == "cart") {
        _cart(batch, ground, planks);
    } else if (kind == "woodpile") {
        height = std::clamp(shorter, 0.9, 1.4);
        // Cut logs lie across the pile: its long sides show their ends.
        const RetroMeshBatch::Face ends{RetroAssets::surface("log_ends"), {0.75, 0.75}};
        Sides sides = RetroMeshBatch::sides(_logs(), {1.2, 1.2});
        (along_x ? sides.south : sides.east) = ends;
        (along_x ? sides.north : sides.west) = ends;
        sides.top = {planks, {1.5, 1.5}};
        batch.box(ground.grown(-0.05), 0, height, sides);
    } else if (kind == "crates") {
        height = retro_furniture::build(batch, ground.grown(-0.05), "crate", "workshop", 3).height;
    } else if (kind == "stump") {
        const double side = std::clamp(shorter, 0.4, 0.7);
        height = 0.45;
        const Rect top = around(c, {side, side});
        batch.box(top, 0, height, RetroMeshBatch::sides(_logs(), {1.2, 1.2}));
        const Point far{top.right(), top.bottom()};
        batch.quad_uv(RetroAssets::surface("props_cut"),
                      {raised(top.place(), height), raised({far.x, top.y}, height), raised(far, height),
                       raised({top.x, far.y}, height)},
                      {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}}, {0, 1, 0});
    } else {
        add_body(batch, around(c, {0.3, 0.3}), 0, 0.9, _concrete(), {1, 1});
    }
    _kit.solid(ground, height, piece_kinds::of(kind).made_of);
}

void RetroYards::_bulkhead(RetroMeshBatch& batch, const Rect& ground) {
    const bool along_x = ground.width >= ground.height;
    const Point c = ground.center(), way = along_x ? Point{1, 0} : Point{0, 1}, side{-way.y, way.x};
    const Rect frame = around(c, along_x ? Size{2.2, 1.5} : Size{1.5, 2.2});
    add_body(batch, frame.grown(0.18), 0, 0.55, _concrete(), {1.5, 1.5});
    const Finish steel = _steel({0.7f, 0.72f, 0.68f});
    const Point a = c - way * 1.1, b = c + way * 1.1;
    for (const double to : {-1.0, 1.0}) {
        const Point edge = side * (to * 0.75);
        const Point left = to > 0 ? a : b, right = to > 0 ? b : a;
        batch.quad3(steel,
                    {raised(left, 0.95), raised(right, 0.95), raised(right + edge, 0.57), raised(left + edge, 0.57)},
                    {2, 1.2});
        const Point end = to > 0 ? b : a, half = Point{way.y, -way.x} * (to * 0.75);
        batch.gable(steel, raised(end - half, 0.57), raised(end + half, 0.57), raised(end, 0.95), {1, 1});
    }
}

void RetroYards::bench(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face) {
    constexpr double DEEP = 0.45;
    const double longer = std::max(ground.width, ground.height),
                 shorter = std::min({ground.width, ground.height, DEEP});
    Finish wood = _kit.set_material("village", "wood", "wall2", {0.8f, 0.7f, 0.55f});
    if (!wood)
        wood = RetroAssets::surface("crate", {0.75f, 0.75f, 0.75f});
    const Finish iron = _steel({0.35f, 0.36f, 0.34f});
    const Point c = ground.center();
    for (const double along : {-0.32, 0.32})
        for (const double out : {-0.28, 0.28})
            add_body(batch, around(c + face.t * (along * longer) + face.n * (out * shorter), {0.1, 0.1}), 0, 0.44, iron,
                     {1, 1});
    const Point seat = face.t * longer + face.n * shorter;
    add_body(batch, around(c, {std::abs(seat.x), std::abs(seat.y)}), 0.43, 0.5, wood, {1, 1});
    const Point back = c - face.n * (shorter / 2), half = face.t * (longer / 2);
    batch.panel(wood, back - half, back + half, 0.45, 0.95);
    _kit.solid(ground, 0.95, piece_kinds::of("bench").made_of);
}

void RetroYards::stump_bench(RetroMeshBatch& batch, const Rect& ground, const DoorFace& face) {
    const double longer = std::max(ground.width, ground.height);
    const Point c = ground.center();
    const Finish bark =
        _kit.facade("izba_log", "floor", RetroAssets::surface("crate", {0.6f, 0.5f, 0.4f}), {0.75f, 0.68f, 0.6f});
    const Mesh model = RetroAssets::model("camp_stump");
    for (const double to : {-1.0, 1.0}) {
        const Point at = c + face.t * (to * 0.33 * longer);
        if (model.empty()) {
            batch.box(around(at, {0.34, 0.34}), 0, 0.42, RetroMeshBatch::sides(bark, {1, 1}));
            continue;
        }
        const Point3 size = model.box().size();
        batch.mesh(RetroAssets::cutout(RetroAssets::model_picture_path("camp_stump")), model,
                   Transform3::shift(raised(at, -model.box().least.y * 0.42 / size.y)) * Transform3::turn(1.3 * to) *
                       Transform3::scale({0.36 / size.x, 0.42 / size.y, 0.36 / size.z}));
    }
    Finish plank = _kit.set_material("village", "wood", "wall2", {0.8f, 0.7f, 0.55f});
    if (!plank)
        plank = RetroAssets::surface("crate", {0.75f, 0.75f, 0.75f});
    const DoorFace own{face.side, face.n, face.t, c, longer};
    add_body(batch, before(own, -0.47 * longer, 0.47 * longer, -0.15, 0.15), 0.42, 0.47, plank, {1, 1});
    _kit.solid(ground, 0.47, piece_kinds::of("bench").made_of);
}

void RetroYards::wicket(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    const Value& way = item["facing"];
    const Point out = (way.size() >= 2 ? Point{way[0].real(), way[1].real()} : Point{0, 1}).direction();
    const Point across{-out.y, out.x};
    const double half = std::max(ground.width, ground.height) / 2, length = std::min(1.0, 0.9 * half);
    const std::string id = item["id"].text();
    const double open = (52 + text_hash(id) % 20) * M_PI / 180;
    const Point hinge = ground.center() + across * half;
    // Inward, away from the lane.
    const Point leaf = (-across * std::cos(open) - out * std::sin(open)) * length;
    const Finish pickets = _kit.fences->screen("picket", text_hash(_place.map_id + id));
    batch.wall(pickets, hinge, hinge + leaf, 0.05, 1.15,
               RetroFences::has_form(pickets) ? RetroFences::tile(pickets, 1.15) : Size{1, 1.15});
}

// In rooms
// ---------------------------------------------------------------------------------------------------------------

void RetroYards::floor_hatch(RetroMeshBatch& batch, const Rect& shell, Point door, bool steel) {
    const Point c{std::clamp(door.x, shell.x + 1, std::max(shell.x + 1, shell.right() - 1)),
                  std::clamp(door.y, shell.y + 0.9, std::max(shell.y + 0.9, shell.bottom() - 0.9))};
    const Rect lid = around(c, {1.1, 0.8});
    hatch = lid.grown(0.35);
    if (!steel) {
        add_body(batch, lid.grown(0.08), 0, 0.03, _logs(), {1, 1});
        batch.flat(_kit.fences->material("planks"), lid, 0.04, 1.1);
        add_body(batch, around(c, {0.18, 0.04}), 0.04, 0.07, RetroAssets::color({0.13f, 0.12f, 0.11f}), {1, 1});
        return;
    }
    add_body(batch, lid.grown(0.1), 0, 0.03, _concrete(), {1, 1});
    add_body(batch, lid, 0.03, 0.06, _steel({0.62f, 0.64f, 0.6f}), {1, 1}, {}, 1.2);
    const Finish dark = RetroAssets::color({0.2f, 0.19f, 0.17f});
    const auto bar = [&](Point off, Size size) { add_body(batch, around(c + off, size), 0.064, 0.094, dark, {1, 1}); };
    bar({}, {0.34, 0.04});
    bar({}, {0.04, 0.34});
    for (const double to : {-1.0, 1.0}) {
        bar({0, to * 0.1525}, {0.34, 0.035});
        bar({to * 0.1525, 0}, {0.035, 0.34});
    }
}

void RetroYards::cellar_ladder(RetroMeshBatch& batch, Point door, double height, bool steel) {
    const Point c = door - Point{0, 0.45};
    const Finish wood = steel ? _steel({0.55f, 0.56f, 0.52f}) : _logs();
    const auto part = [&](Point off, Size size, double low, double high) {
        add_body(batch, around(c + off, size), low, high, wood, {0.3, 1}, {}, 1);
    };
    for (const double to : {-0.3, 0.3})
        part({to, 0}, {0.08, 0.08}, 0, height + 0.05);
    for (double rung = 0.28; rung < height - 0.1; rung += 0.32)
        part({}, {0.54, 0.05}, rung, rung + 0.05);
    for (const double to : {-1.0, 1.0}) {
        part({0, to * 0.5}, {1.3, 0.1}, height - 0.12, height - 0.004);
        part({to * 0.6, 0}, {0.1, 0.9}, height - 0.12, height - 0.004);
    }
    const Finish day({.tint = {0.86f, 0.76f, 0.58f}, .lit = false});
    batch.flat(day, around(c, {1.1, 0.9}), height - 0.006, 1, false);
    auto* light = _place.add<PointLight>(raised(c, height - 0.35));
    light->colour = {1, 0.88f, 0.68f};
    light->energy = 1.1;
    light->range = 4.5;
}

bool RetroYards::leads_underground(const Value& door) const {
    const Value behind = _place.scenes["maps"][_place.map_id]["rooms"][door["to"].text()];
    return behind["underground"].boolean() || behind["environment"].text().starts_with("underground");
}
