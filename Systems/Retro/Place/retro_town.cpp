#include "Systems/Retro/Place/retro_town.h"

#include "Platform/Core/hash.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_roofs.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/Place/retro_town_marks.h"
#include "Systems/Retro/Place/retro_yards.h"

using retro_facade::Style;

namespace {

constexpr Size LOG_TILE{1.6, 1.6}, PLANK_TILE{1.2, 1.2}, BRICK_TILE{1.2, 1.2}, PANEL_TILE{3, 3}, PLASTER_TILE{2.4, 2.4};
constexpr double STOREY = 3, BALCONY_DOOR = 0.6;

Finish plaster(const Colour& tint = {}) {
    return RetroAssets::surface("plaster", tint, {0.6f, 0.54f, 0.44f});
}
Finish plain_roof() {
    return RetroAssets::surface("roof", RetroAssets::WHITE, {0.35f, 0.24f, 0.17f});
}

RetroOpenings::Plan plan_of(const RetroPlace& place, const Value& owner, double height, int floors, Style style) {
    RetroOpenings::Plan plan{.height = height,
                             .floors = floors,
                             .door = place.m(owner["point"]).ground(),
                             .depth = retro_facade::depth(style)};
    for (const Value& other : owner["doors"].items())
        plan.extra_doors.push_back(place.m(other).ground());
    return plan;
}

}

void RetroTown::barn(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random,
                     const DoorFace& face) {
    const bool metal = random.real() < 0.5;
    const Finish wall = _kit.facade(metal ? "kiosk_garage" : "izba_log", "wall2",
                                    RetroAssets::surface("brick_wall", RetroAssets::WHITE, {0.5f, 0.28f, 0.2f}));
    const Finish roof = _kit.snow_roof(_kit.facade("kiosk_garage", "roof", plain_roof()), random);
    const double eave = random.real(3.4, 4.2);
    RetroOpenings::Plan plan = plan_of(_place, owner, eave, 1, Style::barn);
    plan.gate = 1.6;
    plan.size = {1.1, 0.8};
    plan.spacing = 4.5;
    plan.first = 2.1;
    const bool carved = retro_facade::available();
    const auto holes = carved ? RetroOpenings::openings(ground, plan) : std::vector<WallOpening>();
    retro_facade::walls(batch, ground, 0, eave, RetroMeshBatch::sides(wall, metal ? Size{2, 2} : LOG_TILE), holes,
                        {.eave = true});
    _kit.solid(ground, eave, metal ? "metal" : "wood");
    _kit.grow_around(ground);
    const Finish boards = _kit.facade("izba_log", "floor", wall);
    retro_roofs::gable(batch, ground, eave, random.real(0.3, 0.45), 0.5, roof, boards);
    const Finish gate = _kit.facade("kiosk_garage", "door",
                                    RetroAssets::surface("garage_row", RetroAssets::WHITE, {0.42f, 0.36f, 0.32f}));
    const Point on = face.c + face.n * 0.04;
    batch.panel(gate, on - face.t * 1.6, on + face.t * 1.6, 0, 3.1);
    RetroOpenings::Dress dress{.kind = carved ? "factory" : "military",
                               .look = _place.lighting->window_look(owner),
                               .glass = _kit.facade("kiosk_garage", "window", {}),
                               .reveal = {boards, PLANK_TILE},
                               .style = Style::barn,
                               .trim = retro_facade::BARE};
    if (carved)
        _kit.openings->glaze(holes, dress);
    else
        _kit.openings->windows_on(batch, ground, plan, dress);
}

Colour RetroTown::_paint(Random& random) const {
    constexpr Colour PAINTS[] = {{1.08f, 0.96f, 0.7f},  {0.8f, 0.95f, 1.08f},  {0.86f, 0.98f, 0.82f},
                                 {1.06f, 0.88f, 0.78f}, {1.05f, 1.03f, 0.97f}, {0.95f, 0.9f, 1.03f}};
    // Two for each settlement, and plain walls between them.
    const uint32_t own = text_hash("paint/" + _place.map_id);
    const int64_t choice = random.whole(0, 4);
    return choice < 2 ? PAINTS[own % 6] : choice < 4 ? PAINTS[(own / 6 % 5 + own + 1) % 6] : Colour();
}

RetroTown::Front RetroTown::_front(Point middle, int64_t choices, Random& random) {
    constexpr double NEIGHBOURS = 45;
    constexpr int ATTEMPTS = 12;
    Front front{.middle = middle};
    for (int attempt = 0; attempt < ATTEMPTS; attempt++) {
        front.choice = random.whole(0, choices - 1);
        // White walls were painted, each settlement's in its own colours.
        front.paint = front.choice == 0 ? Colour() : _paint(random);
        if (std::ranges::none_of(_fronts, [&](const Front& other) {
                return other.middle.distance(middle) < NEIGHBOURS && other.choice == front.choice &&
                       other.paint == front.paint;
            }))
            break;
    }
    _fronts.push_back(front);
    return front;
}

void RetroTown::_parapet(RetroMeshBatch& batch, const Rect& ground, double low, double high, double wide,
                         const Finish& finish) {
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, {2, 2});
    sides.top = {finish, {2, 2}};
    const double inner = ground.height - 2 * wide;
    for (const Rect& strip :
         {Rect{ground.x, ground.y, ground.width, wide}, Rect{ground.x, ground.bottom() - wide, ground.width, wide},
          Rect{ground.x, ground.y + wide, wide, inner}, Rect{ground.right() - wide, ground.y + wide, wide, inner}})
        batch.box(strip, low, high, sides);
}

void RetroTown::townhouse(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random,
                          const DoorFace& face, int floors, std::string_view title) {
    const bool carved = retro_facade::available();
    const bool kiosk = std::max(ground.width, ground.height) < 7 && !title.empty();
    Finish wall;
    Size tile{2.5, 2.5};
    std::string_view surface = "metal";
    if (kiosk) {
        wall = _kit.facade("kiosk_garage", "wall", plaster());
    } else {
        const bool panels =
            floors >= 2 && carved && Picture::exists(RetroAssets::texture_path("sets/panel_white_wall"));
        const auto [middle, choice, paint] = _front(ground.center(), panels ? 4 : 2, random);
        const bool of_panels = choice >= 2;
        wall = of_panels     ? _kit.facade("panel_white", choice == 2 ? "wall" : "wall2", {}, paint)
               : choice == 0 ? _kit.facade("brick_village", "wall", {}, paint)
                             : _kit.facade("town_plaster", "wall", {}, paint);
        surface = of_panels ? "concrete" : choice == 0 ? "brick" : "plaster";
        tile = of_panels ? PANEL_TILE : choice == 0 ? BRICK_TILE : PLASTER_TILE;
        if (!wall) {
            wall = plaster();
            surface = "plaster";
            tile = {2.5, 2.5};
        }
    }
    const double height = floors * STOREY + 0.4;
    const std::string kind = _place.lighting->town_window(title, floors);
    RetroOpenings::Plan plan = plan_of(_place, owner, height, floors, Style::town);
    const bool shop = kind == "shop";
    plan.size = shop ? Size{2.2, 1.8} : Size{1.4, 1.6};
    plan.spacing = shop ? 3.4 : 3;
    plan.first = shop ? 0.6 : 1;
    auto holes = carved ? RetroOpenings::openings(ground, plan) : std::vector<WallOpening>();
    const std::string_view look = owner["look"].view();
    RetroTownMarks::make_room(holes, face, look);
    retro_facade::walls(batch, ground, 0, height, RetroMeshBatch::sides(wall, tile), holes);
    _kit.solid(ground, height, surface);
    _kit.grow_around(ground);
    const Finish roof = _kit.snow_roof(_kit.facade("town_block", "roof", plain_roof()), random);
    batch.flat(roof, ground, height, 3);
    const Finish edge = _kit.facade("brick_village", "floor", plaster(), {0.75f, 0.75f, 0.75f});
    _parapet(batch, ground, height, height + 0.45, 0.25, edge);
    _kit.openings->door(batch, ground, plan.door,
                        _kit.facade(surface == "brick" ? "brick_village" : "town_block", "door", {}));
    RetroOpenings::Dress dress{.kind = kind,
                               .look = _place.lighting->window_look(owner),
                               .reveal = {wall, tile},
                               .style = Style::town,
                               .trim = retro_facade::CONCRETE};
    if (carved)
        _kit.openings->glaze(holes, dress);
    else
        _kit.openings->windows_on(batch, ground, plan, dress);
    using Canopy = RetroYards::Canopy;
    constexpr Canopy CANOPIES[] = {Canopy::posts, Canopy::gable, Canopy::portal};
    _kit.yards->porch(batch, face, edge, roof, 2.45, CANOPIES[text_hash(owner["id"].view()) / 8 % 3]);
    if (dress.look.lit > 0)
        _place.lighting->add_porch_light(raised(face.c + face.n * 1.3 + face.t * 1.2, 2));
    if (!title.empty())
        _kit.signs->shop_sign(batch, face, 2.85, title, random.real() >= 0.5);
    RetroTownMarks(_kit).add(batch, face, height, look, holes);
}

void RetroTown::block(RetroMeshBatch& batch, const Rect& ground, const Value& owner, int floors) {
    Random random = RetroKit::draws(_place.map_id + "/" + owner["id"].text());
    const bool carved = retro_facade::available();
    const Finish panel = RetroAssets::surface("facade_panel", RetroAssets::WHITE, {0.6f, 0.56f, 0.5f});
    const double height = floors * STOREY + 0.3;
    const std::string_view part = random.real() < 0.6 ? "wall" : "wall2";
    const Finish wall = _kit.facade("panel_white", part, panel, _paint(random));
    RetroOpenings::Plan plan = plan_of(_place, owner, height, floors, Style::panel);
    plan.gate = 1.4;
    plan.size = {1.6, 1.5};
    plan.spacing = 2.7;
    plan.first = 0.95;
    auto holes = carved ? RetroOpenings::openings(ground, plan) : std::vector<WallOpening>();
    const retro_facade::Tile screen = random.real() < 0.6 ? retro_facade::SCREEN : retro_facade::RAILING;
    const int64_t every = random.whole(2, 3);
    const auto has_balcony = [every](const WallOpening& hole) { return hole.level >= 1 && hole.column % every == 1; };
    // One steps out onto a balcony.
    for (WallOpening& hole : holes)
        hole.v0 -= has_balcony(hole) ? BALCONY_DOOR : 0;
    retro_facade::walls(batch, ground, 0, height, RetroMeshBatch::sides(wall, PANEL_TILE), holes, {.foot = false});
    const RetroLighting::WindowLook look = _place.lighting->window_look(owner);
    if (carved) {
        _kit.openings->glaze(holes, {.kind = "town_block",
                                     .look = look,
                                     .reveal = {wall, PANEL_TILE},
                                     .style = Style::panel,
                                     .trim = retro_facade::TIN});
        for (const WallOpening& hole : holes)
            if (has_balcony(hole))
                retro_facade::balcony(_kit.trims, hole.c, hole.along, hole.n, hole.v0 - 0.05, 2.4, 1, screen);
        if (floors >= 5) {
            RetroMeshBatch::Sides sides = RetroMeshBatch::sides(_kit.facade("panel_white", "wall2", panel), PANEL_TILE);
            sides.top = {_kit.facade("town_block", "roof", panel), {3, 3}};
            batch.box({ground.center() - Point{2, 1.5}, {4, 3}}, height, height + 2.4, sides);
        }
    }
    batch.shade = {{0.75f, 0.72f, 0.68f}, {1.15f, 1.15f, 1.15f}};
    batch.box(ground.grown(0.05), 0, 0.7,
              RetroMeshBatch::sides(_kit.facade("brick_village", "floor", panel, {0.7f, 0.7f, 0.7f}), {2, 2}));
    batch.shade = {};
    _kit.solid(ground, height, "concrete");
    _kit.grow_around(ground);
    batch.flat(_kit.facade("town_block", "roof", RetroAssets::surface("roof", RetroAssets::WHITE, {0.3f, 0.3f, 0.3f})),
               ground, height, 3);
    const Finish edge = _kit.facade("brick_village", "floor", panel, {0.8f, 0.8f, 0.8f});
    _parapet(batch, ground, height, height + 0.6, 0.3, edge);
    const DoorFace face = retro_facade::door_face(ground, plan.door);
    _kit.openings->door(batch, ground, plan.door,
                        _kit.facade("town_block", "door", _kit.set_material("urban", "concrete", "door")));
    _kit.yards->porch(batch, face, edge, edge, 2.7);
    if (look.lit > 0)
        _place.lighting->add_porch_light(raised(face.c + face.n * 1.3 + face.t * 1.2, 2.2));
    _kit.yards->bench_and_urn(face, random);
    _house_number(batch, owner, face);
}

void RetroTown::_house_number(RetroMeshBatch& batch, const Value& owner, const DoorFace& face) {
    const uint32_t number = text_hash(_place.map_id + owner["id"].text()) % 40 + 1;
    const Point at = face.c + face.t * 1.8, on = at + face.n * 0.05;
    RetroSigns::board(batch, RetroAssets::surface("sign_board", RetroAssets::WHITE, {0.12f, 0.2f, 0.32f}),
                      on - face.t * 0.35, on + face.t * 0.35, 2.2, 2.8);
    _kit.signs->label(raised(at + face.n * 0.07, 2.5), face.n, std::to_string(number), {0.95f, 0.95f, 0.9f}, 0.008);
}

void RetroTown::church(RetroMeshBatch& batch, const Rect& ground, const Value& owner, Random& random,
                       const DoorFace& face) {
    constexpr double EAVE = 4.6, TOWER = 9.4, SPIRE = 3.4;
    const Finish white =
        _kit.facade("brick_village", "wall2",
                    RetroAssets::surface("plaster", RetroAssets::WHITE, {0.85f, 0.83f, 0.78f}), {1, 0.98f, 0.94f});
    const bool is_white = random.real() < 0.7;
    const Finish wall = is_white ? white : _kit.facade("brick_village", "wall", white);
    const Finish green =
        _kit.facade("izba_painted", "roof", RetroAssets::surface("roof", RetroAssets::WHITE, {0.3f, 0.4f, 0.3f}),
                    {0.6f, 0.85f, 0.65f});
    const RetroMeshBatch::Sides sides = RetroMeshBatch::sides(wall, {3, 3});
    RetroOpenings::Plan plan = plan_of(_place, owner, EAVE, 1, Style::village);
    retro_facade::walls(batch, ground, 0, EAVE, sides, {}, {.eave = true});
    _kit.solid(ground, EAVE, is_white ? "plaster" : "brick");
    _kit.grow_around(ground);
    retro_roofs::gable(batch, ground, EAVE, 0.95, 0.4, green, wall);
    _kit.openings->door(batch, ground, plan.door, _kit.facade("izba_log", "door", {}));
    _kit.yards->porch_step(face, _kit.fences->material("planks"));
    _kit.openings->windows_on(batch, ground, plan,
                              {.kind = "brick_village", .look = _place.lighting->window_look(owner)});
    const double side = std::min(0.6 * std::min(ground.width, ground.height), 3.6);
    const Point c = face.c - face.n * (side / 2 + 0.05);
    const Rect tower{c - Point{side, side} / 2, {side, side}};
    batch.box(tower, EAVE - 0.5, TOWER, sides);
    // Bells hang in dark arches.
    const Finish dark = RetroAssets::color({0.06f, 0.06f, 0.07f});
    for (const Side to : SIDES) {
        const WallFace its = retro_facade::face_of(tower, to);
        const Point middle = (its.left + its.right) / 2 + its.out * 0.02, half = its.along() * (side * 0.2);
        batch.panel(dark, middle - half, middle + half, TOWER - 2.1, TOWER - 0.6);
    }
    retro_roofs::pyramid(batch, tower.grown(0.3), TOWER, SPIRE, green);
    const Finish gold = RetroAssets::surface("cross_gold", RetroAssets::WHITE, {0.85f, 0.7f, 0.3f});
    const double apex = TOWER + SPIRE;
    batch.box(Rect(c, {}).grown(0.06), apex - 0.1, apex + 1.3, RetroMeshBatch::sides(gold, {1, 1}));
    const Point arm = face.t * 0.46 + face.n * 0.05;
    batch.box(Rect(c - arm, {}).with({c + arm, {}}), apex + 0.75, apex + 0.87, RetroMeshBatch::sides(gold, {1, 1}));
}
