#include "Systems/Retro/Place/retro_utilities.h"

#include "Data/Models/piece_kinds.h"
#include "Platform/Core/meanwhile.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_beams.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_signs.h"

namespace {

constexpr Colour BROKEN = rgb(0xd75c37), REPAIRED = rgb(0x70ed8a);

}

void RetroUtilities::plan(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    const std::string kind = item["kind"].text();
    if (kind == "radio_tower")
        _tower(batch, ground, item);
    else if (kind == "radio_cabinet")
        _cabinet(batch, ground, item);
    else if (kind == "ferry_boat")
        _boat(ground, item);
    else if (kind == "pier")
        _pier(batch, ground);
}

void RetroUtilities::set_relay_state(bool repaired) {
    if (_lamp)
        _lamp.set_tint(repaired ? REPAIRED : BROKEN);
}

void RetroUtilities::_tower(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    constexpr int LEVELS = 6;
    constexpr double LEVEL = 4, FOOT = 0.35, TOP_HALF = 0.3;
    const Finish metal = RetroAssets::surface("sets/kiosk_garage_wall2", {0.65f, 0.65f, 0.65f});
    const Point c = ground.center();
    const double wide = 0.42 * std::min(ground.width, ground.height);
    constexpr Point CORNERS[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    // Each leg on its own block: one walks between them.
    RetroMeshBatch::Sides block = RetroMeshBatch::sides(RetroAssets::surface("plaster", {0.65f, 0.65f, 0.65f}), {2, 2});
    block.top = block.south;
    for (const Point way : CORNERS)
        batch.box(Rect(c + way * wide, {}).grown(0.45), 0, FOOT, block);
    const auto corner = [&](int level, int number) {
        const double half = wide + (TOP_HALF - wide) * level / LEVELS;
        return raised(c + CORNERS[number % 4] * half, FOOT + level * LEVEL);
    };
    RetroBeams beams;
    for (int level = 0; level < LEVELS; level++)
        for (int face = 0; face < 4; face++) {
            const Point3 a = corner(level, face), b = corner(level, face + 1), over_a = corner(level + 1, face),
                         over_b = corner(level + 1, face + 1);
            beams.add(a, over_a, 0.12, metal);
            beams.add(a, over_b, 0.065, metal);
            beams.add(b, over_a, 0.065, metal);
            beams.add(over_a, over_b, 0.075, metal);
        }
    beams.add(raised(c, 24), raised(c, 29), 0.09, metal);
    for (const double high : {19.0, 22.0, 25.0})
        beams.add(raised(c - Point{1.5, 0}, high), raised(c + Point{1.5, 0}, high), 0.08, metal);
    auto* mast = _place.add<Thing>();
    mast->set_name("RadioMast");
    beams.finish(*mast);
    _kit.solid(ground, 24, piece_kinds::made_of(item));
    const auto& all = _place.room["retro_build"];
    if (std::ranges::any_of(all.items(), [](const Value& other) { return other["kind"].view() == "radio_cabinet"; }))
        return;
    const Rect inner = ground.grown(-1);
    const Point at = item["point"].size() >= 2 ? _place.m(item["point"]).ground() : c;
    const Point own{std::clamp(at.x, inner.x, std::max(inner.x, inner.right())),
                    std::clamp(at.y, inner.y, std::max(inner.y, inner.bottom()))};
    _cabinet(batch, {own - Point{0.6, 0.4}, {1.2, 0.8}}, item, false);
}

void RetroUtilities::_cabinet(RetroMeshBatch& batch, const Rect& ground, const Value& item, bool solid) {
    constexpr double HIGH = 1.65;
    const Finish sheet = RetroAssets::surface("sets/industrial_concrete_door");
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(sheet, {1.4, HIGH});
    sides.top = {sheet, {1.4, 1.4}};
    batch.box(ground, 0, HIGH, sides);
    if (solid)
        _kit.solid(ground, HIGH, piece_kinds::made_of(item));
    const Point at = item["point"].size() >= 2 ? _place.m(item["point"]).ground() : ground.center() + Point{0, 2};
    const DoorFace face = retro_facade::door_face(ground, at);
    _lamp = Finish({.tint = BROKEN, .lit = false});
    auto* lamp = _place.add<Model>(shapes::sphere(0.12, 8, 4).with(_lamp), raised(face.c + face.n * 0.13, 1.35));
    lamp->set_name("RelayIndicator");
    const Point plate = face.c + face.n * 0.03;
    RetroSigns::board(batch, RetroAssets::surface("sign_board", RetroAssets::WHITE, {0.12f, 0.2f, 0.32f}),
                      plate - face.t * 0.6, plate + face.t * 0.6, HIGH, 2.3);
    constexpr std::string_view TEXT = "РЕЛЕЙНЫЙ\nУЗЕЛ";
    _kit.signs->label(raised(plate + face.n * 0.02, 1.975), face.n, TEXT, rgb(0xdfd3ab),
                      RetroSigns::fitting(TEXT, 1.05, 0.55));
}

void RetroUtilities::_boat(const Rect& r, const Value& item) {
    const Finish metal = RetroAssets::surface("sets/kiosk_garage_wall", {0.6f, 0.7f, 0.75f}),
                 wood = RetroAssets::surface("sets/izba_log_floor"),
                 roof = RetroAssets::surface("sets/kiosk_garage_roof");
    const auto at = [&](double x, double y) { return Point{r.x + x * r.width, r.y + y * r.height}; };
    RetroMeshBatch batch;
    const Point hull[] = {at(0, 0.25), at(0.2, 0),  at(0.92, 0), at(1, 0.25),
                          at(1, 0.75), at(0.92, 1), at(0.2, 1),  at(0, 0.75)};
    for (size_t i = 0; i < std::size(hull); i++)
        batch.wall(metal, hull[(i + 1) % std::size(hull)], hull[i], 0.05, 0.9, {2, 1});
    // The deck keeps within the slanting bow.
    Polygon deck;
    for (const Point corner : hull)
        deck.push_back(r.center() + (corner - r.center()) * (1 - 0.9 / std::min(r.width, r.height)));
    batch.polygon(wood, deck, 0.65, 1.8);
    const Rect cabin(at(0.52, 0.23), {0.3 * r.width, 0.54 * r.height});
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(metal, {2, 2});
    sides.top = {roof, {2, 2}};
    batch.box(cabin, 0.65, 2.6, sides);
    const WallFace west = retro_facade::face_of(cabin, Side::west);
    batch.panel(RetroAssets::surface("sets/industrial_concrete_window"), west.left + Point{-0.01, 0.2},
                west.right + Point{-0.01, -0.2}, 1.5, 2.35);
    RetroMeshBatch::Sides bench = RetroMeshBatch::sides(wood, {1, 1});
    bench.top = {wood, {1, 1}};
    for (const double x : {0.28, 0.4})
        batch.box({at(x, 0.17), {0.04 * r.width, 0.66 * r.height}}, 0.65, 1.05, bench);
    auto* boat = _place.add<Thing>();
    boat->set_name("FerryBoat");
    RetroBeams beams;
    beams.add(raised(cabin.center(), 2.6), raised(cabin.center(), 4.3), 0.07, metal);
    beams.finish(*boat);
    boat->add<Model>(batch.commit("ferry"));
    _kit.solid(r, 2.6, piece_kinds::made_of(item));
    if (RetroActor* boatman = _place.population->make_person("npc/khariton")) {
        boatman->set_name("FerryBoatman");
        boatman->puppet = true;
        boatman->place = raised(at(0.32, 0.5), 0.65);
        if (item["point"].size() >= 2)
            boatman->facing = (_place.m(item["point"]).ground() - boatman->place.ground()).direction();
    }
}

// Logs across a soft road, grey from rain, no two of the same length. In winter snow has drifted over them, mostly from
// the edges.
void RetroUtilities::_log_road(RetroMeshBatch& batch, const Rect& ground) {
    // The picture shows six of them.
    constexpr double HIGH = 0.05, TILE = 1.8, LOG = TILE / 6, SHORTEST = 0.3;
    const Finish logs = RetroAssets::surface("sets/izba_log_wall", {0.72f, 0.84f, 0.98f});
    Random random = RetroKit::draws(RetroKit::key(ground.place()));
    std::vector<std::pair<Point, double>> drifts;
    if (_place.season == "winter")
        for (double x = ground.x; x < ground.right(); x += random.real(0.8, 1.9)) {
            const double edges[] = {ground.y, ground.bottom(), ground.y + random.real(0.2, 0.8) * ground.height};
            const auto edge = static_cast<size_t>(random.whole(0, 2));
            drifts.emplace_back(Point{x, edges[edge]}, random.real(0.4, edge == 2 ? 0.9 : 1.7));
        }
    const Meanwhile level(batch.shade, {});
    for (double x = std::ceil(ground.x / LOG) * LOG; x + LOG < ground.right() + 0.01; x += LOG) {
        std::vector<std::pair<double, double>> seen = {
            {ground.y - random.real(-0.2, 0.35), ground.bottom() + random.real(-0.2, 0.35)}};
        for (const auto& [middle, reach] : drifts) {
            const double away = std::abs(x + LOG / 2 - middle.x);
            if (away >= reach)
                continue;
            const double half = std::sqrt(reach * reach - away * away), from = middle.y - half, to = middle.y + half;
            std::vector<std::pair<double, double>> left;
            for (const auto& [near, far] : seen)
                for (const auto& [start, end] :
                     {std::pair{near, std::min(far, from)}, std::pair{std::max(near, to), far}})
                    if (end - start > SHORTEST)
                        left.emplace_back(start, end);
            seen = std::move(left);
        }
        const auto tone = static_cast<float>(random.real(0.82, 1.06));
        batch.shade = {{tone, tone, tone}, {tone, tone, tone}};
        const double high = HIGH + random.real(0, 0.04);
        const auto turned = [](Point at) { return Point{at.y, at.x} / TILE; };
        for (const auto& [start, end] : seen) {
            const Point a{x, start}, b{x + LOG, start}, c{x + LOG, end}, d{x, end};
            batch.quad_uv(logs, {raised(a, high), raised(b, high), raised(c, high), raised(d, high)},
                          {turned(a), turned(b), turned(c), turned(d)}, {0, 1, 0});
        }
    }
}

void RetroUtilities::_pier(RetroMeshBatch& batch, const Rect& ground) {
    constexpr double HIGH = 0.05;
    constexpr std::string_view PLANKS = "sets/izba_log_floor";
    if (!_place.ground->in_water(ground.center())) {
        _log_road(batch, ground);
        return;
    }
    batch.flat(RetroAssets::surface(PLANKS), ground, HIGH, 2.5);
    RetroBeams beams;
    const Finish posts = RetroAssets::surface("crate");
    for (double y = std::ceil(ground.y); y < std::floor(ground.bottom()); y += 3)
        for (const double x : {ground.x - 0.15, ground.right() + 0.15})
            beams.add(raised({x, y}), raised({x, y}, 0.8), 0.12, posts);
    beams.finish(_place);
}
