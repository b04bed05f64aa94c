#include "Systems/Retro/Place/retro_scatter.h"

#include <array>

#include "Data/Models/area_progress.h"
#include "Data/Models/piece_kinds.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Space/sign.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_terrain.h"
#include "Systems/Retro/Place/retro_trees.h"

namespace {

struct Growth {
    std::string_view picture;
    uint32_t kinds;
    double height;
    // Square metres for each.
    double ground;
    bool is_tree;
};
constexpr Growth GROWTHS[] = {{"tree", 4, 11, 45, true}, {"grass", 6, 0.55, 7, false}};
// Trees stand around the room too, that far out.
constexpr double AROUND = 25;

bool holds(const std::vector<Rect>& lanes, Point at) {
    return std::ranges::any_of(lanes, [at](const Rect& lane) { return lane.holds(at); });
}

}

Task<> RetroScatter::scatter() {
    if (!_place.ground->has_mask())
        co_return;
    Random random = RetroKit::draws(_place.map_id);
    const Rect inner = _place.rect(_place.room["bounds"]), outer = inner.grown(AROUND);
    std::vector<Point> kept = {_place.m(_place.room["spawn"]).ground()};
    for (const Value& object : _place.room["objects"].items())
        if (object["point"].size() >= 2)
            kept.push_back(_place.m(object["point"]).ground());
    const auto is_free = [&](Point at, const Growth& growth) {
        const bool inside = inner.holds(at);
        if (inside && std::ranges::any_of(_kit.doorsteps, [at](Point step) { return step.distance(at) < 1.5; }))
            return false;
        // Within the room trees grow on raised ground only, where nobody walks.
        if (growth.is_tree ? inside && !RetroTerrain::contains(_kit.terrain_polygons, at, 1) : !inside)
            return false;
        if (_place.ground->in_water(at) || _place.ground->planned_ground(at) || holds(_kit.gate_lanes, at))
            return false;
        if (inside && (_place.ground->road_at(at) > 0.25 || _place.ground->near_solid(at, 1.5) ||
                       std::ranges::any_of(kept, [at](Point point) { return point.distance(at) < 4; })))
            return false;
        return !growth.is_tree || _kit.trees->room(at);
    };
    for (const Growth& growth : GROWTHS) {
        const int wanted = static_cast<int>(inner.width * inner.height / growth.ground);
        for (int attempt = 0, placed = 0; attempt < wanted * 12 && placed < wanted; attempt++) {
            if (attempt % 32 == 0)
                co_await _kit.slice();
            const double x = random.real(outer.x, outer.right());
            const Point at{x, random.real(outer.y, outer.bottom())};
            if (!is_free(at, growth))
                continue;
            const std::string key = worded("%s_%d", growth.picture, random.next() % growth.kinds);
            _kit.trees->add(RetroAssets::sprite_path(key), at, growth.height * random.real(0.85, 1.25));
            placed++;
        }
    }
}

Task<> RetroScatter::add_verges() {
    constexpr double BY_FENCE = 0.5, BY_WALL = 0.75, OFF = 0.22;
    if (!_place.ground->has_mask())
        co_return;
    Random random = RetroKit::draws(_place.map_id + "/verges");
    const Rect bounds = _place.rect(_place.room["bounds"]);
    int count = 0;
    for (const RetroKit::Verge& verge : std::vector(_kit.verges)) {
        const Point way = (verge.to - verge.from).direction(), right{-way.y, way.x};
        const double length = verge.from.distance(verge.to), apart = verge.both ? BY_FENCE : BY_WALL;
        for (double at = random.real(0, apart); at < length; at += apart * random.real(0.7, 1.3)) {
            if (count++ % 32 == 0)
                co_await _kit.slice();
            const double side = verge.both && random.next() % 2 == 0 ? -1 : 1;
            const Point spot = verge.from + way * at + right * (side * OFF * random.real(0.6, 1.8));
            const double height = random.real(0.3, 0.7);
            const uint32_t kind = random.next() % 6;
            const auto near = [spot](Point step) { return step.distance(spot) < 1.5; };
            if (!bounds.grown(1).holds(spot) || std::ranges::any_of(_kit.doorsteps, near) ||
                _place.ground->road_at(spot) > 0.25 || _place.ground->in_water(spot) || holds(_kit.gate_lanes, spot))
                continue;
            _kit.trees->add(RetroAssets::sprite_path(worded("grass_%d", kind)), spot, height);
        }
    }
}

void RetroScatter::add_bushes() {
    constexpr std::array HIGHEST = {1.8, 1.6, 1.7, 1.2, 1.1, 2.6, 1.0, 0.9};
    constexpr double WIDEST = 1.2, OFF = 0.5, FROM_DOOR = 2.2;
    const auto path = [](int64_t kind) { return RetroAssets::sprite_path(worded("bush_%d", kind)); };
    if (_kit.burned_place || !Picture::exists(path(0)))
        return;
    Random random = RetroKit::draws(_place.map_id + "/bushes");
    std::vector<int64_t> kinds;
    while (kinds.size() < 3)
        if (const int64_t kind = random.whole(0, 7); std::ranges::find(kinds, kind) == kinds.end())
            kinds.push_back(kind);
    const Rect bounds = _place.rect(_place.room["bounds"]);
    std::array<std::vector<Transform3>, 3> places;
    for (const Value& item : _place.room["retro_build"].items()) {
        if (!piece_kinds::of(item["kind"].view()).planted || !item["solid"].boolean(true))
            continue;
        const Rect house = _place.rect(item["rect"]);
        const Point door = item["door"].size() >= 2 ? _place.m(item["door"]).ground()
                                                    : Point{house.center().x, house.bottom() + 40 * _place.mpp};
        const DoorFace face = retro_facade::door_face(house, door);
        for (const Side side : SIDES) {
            const WallFace wall = retro_facade::face_of(house, side);
            const bool lies = side == Side::south || side == Side::north;
            const Point from = lies ? Point{house.x, wall.left.y} : Point{wall.left.x, house.y},
                        way = lies ? Point{1, 0} : Point{0, 1};
            for (double at = random.real(0.6, 2); at < wall.length() - 0.6;) {
                const Point spot = from + way * at + wall.out * OFF;
                at += random.real(2.2, 4.5);
                if (side == face.side && spot.distance(face.c) < FROM_DOOR)
                    continue;
                if (random.real() > 0.55 || _place.ground->in_water(spot) || _place.ground->road_at(spot) > 0.4 ||
                    !bounds.holds(spot))
                    continue;
                const auto which = static_cast<size_t>(random.whole(0, 2));
                places[which].push_back(Transform3::shift(raised(spot)) * Transform3::scale(random.real(0.8, 1.15)));
            }
        }
    }
    for (size_t i = 0; i < places.size(); i++) {
        const Picture picture = RetroAssets::texture(path(kinds[i]));
        if (places[i].empty() || !picture)
            continue;
        const double aspect = picture.size().x / picture.size().y,
                     height = std::min(HIGHEST[static_cast<size_t>(kinds[i])], WIDEST / aspect);
        _place.add<Copies>(RetroTrees::standing(path(kinds[i]), _place.palette.sprite, height))
            ->set(std::move(places[i]));
    }
}

void RetroScatter::rubble(const Rect& ground, double shrink, RetroMeshBatch* room) {
    const Finish stone = RetroAssets::surface("plaster", {0.75f, 0.75f, 0.72f});
    Random random(text_hash(_place.map_id + _place.room_id) + static_cast<uint32_t>(static_cast<int64_t>(ground.x)));
    const int count = std::clamp(static_cast<int>(ground.width * ground.height / (4 * shrink * shrink)), 3, 12);
    RetroMeshBatch own;
    own.shade = RetroMeshBatch::ON_GROUND;
    RetroMeshBatch& heap = room ? *room : own;
    for (int i = 0; i < count; i++) {
        const double x = random.real(1, 2.6), y = random.real(0.25, 0.6);
        const Point3 size = Point3{x, y, random.real(0.8, 1.8)} * shrink;
        // None lies over the edge, where one walks, and no part of the heap is bare.
        const double half = std::min(size.x, std::min(ground.width, ground.height)) / 2;
        const Rect inner = ground.grown(-half);
        const bool lies = inner.width > inner.height;
        const double along = (i + random.real()) / count, across = random.real(), high = random.real(0.1, 0.8) * shrink;
        const Point3 at{inner.x + (lies ? along : across) * inner.width, high,
                        inner.y + (lies ? across : along) * inner.height};
        const double tilt = random.real(-0.5, 0.5), turn = random.real(0, TAU);
        heap.mesh(stone, shapes::box(size),
                  Transform3::shift(at) * Transform3::turn(Point3{tilt, turn, random.real(-0.4, 0.4)}));
    }
    _kit.mesh(own.commit("rubble"));
    _kit.solid(ground.grown(-0.3 * shrink), 1.3 * shrink, "");
}

// Things to gather ---------------------------------------------------------------------------------------------------

namespace {

struct Forage {
    std::string_view kind, picture, model;
    double width;
    bool vanishes;
};
constexpr Forage FORAGE[] = {{"branches", "", "", 1, true},
                             {"stones", "", "", 1, true},
                             {"mushrooms", "mushrooms", "", 1, true},
                             {"apples", "apples", "apples", 1, true},
                             {"backpack", "stash_backpack", "stash_backpack", 0.8, false},
                             {"box", "stash_box", "stash_box", 1, false}};

using Corners = std::vector<Vertex3>;

Colour grey(double tone, double warm = 0) {
    return {static_cast<float>(tone * (1 + warm)), static_cast<float>(tone), static_cast<float>(tone * (1 - warm * 2))};
}

void add_sticks(Corners& to, Random& random) {
    for (int i = 0; i < 6; i++) {
        const double turn = random.real(0, PI), length = random.real(0.7, 1.05);
        const Point3 along{std::cos(turn), 0, std::sin(turn)}, across{-along.z, 0, along.x};
        const double x = random.real(-0.12, 0.12);
        const Point3 middle{x, 0.045 + 0.06 * (i % 3), random.real(-0.12, 0.12)};
        const double r = random.real(0.03, 0.045);
        const Point3 tilt{0, random.real(-0.03, 0.03), 0}, up{0, r, 0}, side = across * r;
        const Point3 a = middle - along * (length / 2) - tilt, b = middle + along * (length / 2) + tilt;
        const Point3 rim[] = {side + up, -side + up, -side - up, side - up};
        for (int k = 0; k < 4; k++) {
            const Point3 c = rim[k], d = rim[(k + 1) % 4], normal = (c + d).direction();
            const Colour tone = grey(0.55 + 0.45 * std::max(normal.y, 0.0));
            const Vertex3 corners[] = {{a + c, normal, {0, 0}, tone},
                                       {b + c, normal, {2 * length, 0}, tone},
                                       {b + d, normal, {2 * length, 0.25}, tone},
                                       {a + d, normal, {0, 0.25}, tone}};
            for (const int corner : {0, 1, 2, 0, 2, 3})
                to.push_back(corners[corner]);
        }
    }
}

void add_stones(Corners& to, Random& random) {
    constexpr Point3 FORM[] = {{1, 0.35, 0}, {-1, 0.3, 0}, {0, 1, 0}, {0, -0.1, 0}, {0, 0.4, 1}, {0, 0.3, -1}};
    constexpr int FACES[][3] = {{2, 4, 0}, {2, 0, 5}, {2, 5, 1}, {2, 1, 4}, {3, 0, 4}, {3, 5, 0}, {3, 1, 5}, {3, 4, 1}};
    for (int i = 0; i < 4; i++) {
        const Point3 centre =
            i == 0 ? Point3() : Point3{std::cos(2.1 * i), 0, std::sin(2.1 * i)} * random.real(0.5, 0.6);
        const double x = random.real(0.24, 0.32), y = random.real(0.22, 0.3);
        const Point3 size = Point3{x, y, random.real(0.22, 0.3)} * (i == 0 ? 1.25 : 0.8);
        Point3 points[6];
        for (int k = 0; k < 6; k++) {
            const double own_x = FORM[k].x * size.x * random.real(0.8, 1.2);
            points[k] = centre + Point3{own_x, std::max(FORM[k].y, 0.0) * size.y * 1.4 + 0.005,
                                        FORM[k].z * size.z * random.real(0.8, 1.2)};
        }
        for (const auto& [a, b, c] : FACES) {
            Point3 normal = (points[c] - points[a]).cross(points[b] - points[a]).direction();
            if (normal.y < -0.2)
                normal = -normal;
            const double tone =
                0.5 + 0.5 * std::max(normal.y, 0.0) - 0.18 * std::abs(normal.x) + random.real(-0.05, 0.05);
            for (const int corner : {a, b, c}) {
                const Point3 at = points[corner];
                to.emplace_back(at, normal, Point{at.x + at.y, at.z + at.y} * 3, grey(tone, i % 2 == 1 ? 0.02 : -0.02));
            }
        }
    }
}

// The same for all places.
Mesh heap_of(std::string_view kind, const Finish& finish) {
    Random random(text_hash(kind));
    Corners corners;
    if (kind == "branches")
        add_sticks(corners, random);
    else
        add_stones(corners, random);
    return Mesh({{finish, std::move(corners)}});
}

}

void RetroScatter::add_forage() {
    for (const Value& object : _place.room["objects"].items()) {
        const auto* known = std::ranges::find(FORAGE, object["forage"].view(), &Forage::kind);
        if (known == std::end(FORAGE) || object["point"].size() < 2)
            continue;
        const Point px{object["point"][0].real(), object["point"][1].real()};
        const Point3 at = _place.m(object["point"]);
        const double turn = std::fmod(px.x * 0.731 + px.y * 0.317, TAU);
        Thing* shown = nullptr;
        if (known->picture.empty()) {
            const bool wood = known->kind == "branches";
            // Lit like walls and fences, so that a lantern shows it at night, and paler, as its corners are shaded,
            // too.
            const Finish heap = RetroAssets::surface(
                wood ? "crate" : "plaster",
                _place.palette.sprite * (wood ? Colour{1.6f, 1.5f, 1.3f} : Colour{1.15f, 1.12f, 1.06f}));
            shown = _kit.mesh(heap_of(known->kind, heap), at);
        } else if (const Mesh model = known->model.empty() ? Mesh() : RetroAssets::model(known->model);
                   !model.empty()) {
            const std::string skin = known->kind == "apples" ? "apple_tree" : std::string(known->model);
            shown = _kit.mesh(model.with(prop_material(RetroAssets::model_picture_path(skin))), at);
        } else {
            const std::string path = worded("Data/Art/Retro/forage/%s.png", known->picture);
            if (const Picture picture = RetroAssets::texture(path)) {
                const double height = known->width * picture.size().y / picture.size().x;
                auto* copies = _place.add<Copies>(RetroTrees::standing(path, _place.palette.sprite, height));
                copies->set({Transform3()});
                copies->place = at;
                shown = copies;
            }
        }
        if (!shown)
            continue;
        shown->turn.y = turn;
        if (known->vanishes)
            _forage.emplace_back(_place.map_id + "/" + object["region"].text(), shown);
    }
}

void RetroScatter::update_forage(const Value& profile) {
    if (_forage.empty() || profile.empty() || same(profile, _forage_profile))
        return;
    _forage_profile = profile;
    const Value states = area_progress::states(profile);
    for (const auto& [area, heap] : _forage)
        heap->set_visible(!area_progress::emptied(states[area]));
}

Finish RetroScatter::heap_material(std::string_view name, const Finish& like, const Colour& by_day) {
    Heap& heap = _heaps[std::string(name)];
    if (!heap.finish) {
        heap.finish = like.copy();
        FinishLook look = heap.finish.look();
        look.lit = false;
        look.tint = by_day;
        heap.finish.set_look(std::move(look));
        heap.day = by_day;
        _kit.track(heap.finish);
    }
    return heap.finish;
}

void RetroScatter::dim_heaps(const Colour& light) {
    for (auto& [name, heap] : _heaps)
        heap.finish.set_tint(heap.day * light);
}

Finish RetroScatter::prop_material(std::string_view path, const Colour& paint) {
    Finish& known = _prop_materials[std::string(path) + ":" + paint.hex()];
    if (!known) {
        known = RetroAssets::cutout(path, {0.3f, 0.2f, 0.15f}, _place.palette.sprite * paint).copy();
        FinishLook look = known.look();
        look.lit = false;
        known.set_look(std::move(look));
        _kit.track(known);
    }
    return known;
}
