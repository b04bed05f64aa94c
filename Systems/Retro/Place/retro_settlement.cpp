#include "Systems/Retro/Place/retro_settlement.h"

#include "Data/Models/geometry.h"
#include "Data/Models/piece_kinds.h"
#include "Data/Models/told_by_names.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/meanwhile.h"
#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_burn.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_finds.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_houses.h"
#include "Systems/Retro/Place/retro_landmarks.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_outposts.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/Place/retro_shadows.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/Place/retro_town.h"
#include "Systems/Retro/Place/retro_trees.h"
#include "Systems/Retro/Place/retro_utilities.h"
#include "Systems/Retro/Place/retro_vehicles.h"
#include "Systems/Retro/Place/retro_yards.h"
#include "Systems/Retro/Rooms/retro_furnishing.h"

namespace {

void add_box(RetroMeshBatch& batch, const Rect& ground, double low, double high, const Finish& finish, Size tile) {
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(finish, tile);
    sides.top = {finish, {tile.x, tile.x}};
    batch.box(ground, low, high, sides);
}

}

struct RetroSettlement::Piece {
    const Value& item;
    std::string kind;
    Rect ground;
    // In scene pixels, as the builders' owners have it.
    Value door;
    Value owner;
    DoorFace face;
    Random& random;
};

Rect RetroSettlement::_clear_of_bodies(const Rect& ground) {
    constexpr double BACK = 0.08, SAME = 0.01;
    const auto same = [](double a, double b) { return std::abs(a - b) < SAME; };
    double left = ground.x, top = ground.y, right = ground.right(), bottom = ground.bottom();
    for (const Rect& body : _bodies) {
        if (same(body.x, ground.x) && same(body.y, ground.y) && same(body.right(), ground.right()) &&
            same(body.bottom(), ground.bottom()))
            return ground;
        if (!body.overlaps(ground))
            continue;
        // Walls in one plane would flicker.
        left += same(body.x, left) ? BACK : 0;
        right -= same(body.right(), right) ? BACK : 0;
        top += same(body.y, top) ? BACK : 0;
        bottom -= same(body.bottom(), bottom) ? BACK : 0;
    }
    _bodies.push_back({left, top, right - left, bottom - top});
    return _bodies.back();
}

void RetroSettlement::plan(RetroMeshBatch& batch, const Rect& ground, const Value& item) {
    const std::string name = item["kind"].text();
    const piece_kind& kind = piece_kinds::of(name);
    const Rect clear = kind.walled ? _clear_of_bodies(ground) : ground;
    if (kind.holds_water)
        _drawn_water.push_back(clear);
    else if (kind.vehicle)
        _drawn_vehicles.push_back(clear);
    if (_kit.burned_place && kind.burns)
        _kit.fences->smoulder(clear);
    const Value& rect = item["rect"];
    Value door = item["door"];
    if (door.size() < 2)
        door = Value::list({rect[0].real() + rect[2].real() / 2, rect[1].real() + rect[3].real() + 40});
    // Some boards say something else than the house is called.
    const std::string name_on_board = item["sign"].text(item["name"].text());
    Value owner = Value::record({{"id", item["id"]}, {"name", name_on_board}, {"point", door}});
    if (name == "building") {
        if (item["door_id"].is_text())
            owner.set("id", item["door_id"]);
        owner.merge(Value::record(
            {{"kind", "door"}, {"to", item["to"].text()}, {"doors", item["doors"]}, {"look", item["look"].text()}}));
    }
    Random random = RetroKit::draws(_place.map_id + "/" + item["id"].text());
    const Piece piece{item, name, clear, door, owner, retro_facade::door_face(clear, _place.m(door).ground()), random};
    const Meanwhile dirty(batch.shade, RetroMeshBatch::ON_GROUND);
    const auto builder = _builders().find(kind.builder);
    (this->*(builder == _builders().end() ? &RetroSettlement::_house : builder->second))(batch, piece);
}

const std::map<std::string_view, RetroSettlement::Build>& RetroSettlement::_builders() {
    using Plan = RetroSettlement;
    static const std::map<std::string_view, Build> all = {{"house", &Plan::_house},
                                                          {"building", &Plan::_building},
                                                          {"block", &Plan::_block},
                                                          {"kiosk", &Plan::_kiosk},
                                                          {"guard_post", &Plan::_guard_post},
                                                          {"barn", &Plan::_barn},
                                                          {"garage", &Plan::_garage},
                                                          {"shed", &Plan::_shed},
                                                          {"burned_house", &Plan::_burned_house},
                                                          {"porch", &Plan::_porch},
                                                          {"covered", &Plan::_covered},
                                                          {"plot", &Plan::_plot},
                                                          {"fence", &Plan::_fence},
                                                          {"well", &Plan::_well},
                                                          {"sprites", &Plan::_sprites},
                                                          {"model", &Plan::_model},
                                                          {"guide_van", &Plan::_guide_van},
                                                          {"mark", &Plan::_mark},
                                                          {"cars", &Plan::_cars},
                                                          {"bus", &Plan::_bus},
                                                          {"wreck", &Plan::_wreck},
                                                          {"aircraft", &Plan::_aircraft},
                                                          {"low_prop", &Plan::_low_prop},
                                                          {"landmark", &Plan::_landmark},
                                                          {"utility", &Plan::_utility},
                                                          {"stop_sign", &Plan::_stop_sign},
                                                          {"road_sign", &Plan::_road_sign},
                                                          {"sign", &Plan::_sign},
                                                          {"park", &Plan::_park},
                                                          {"grove", &Plan::_grove},
                                                          {"bench", &Plan::_bench},
                                                          {"wicket", &Plan::_wicket},
                                                          {"foundation", &Plan::_foundation},
                                                          {"post", &Plan::_post},
                                                          {"find", &Plan::_find},
                                                          {"outpost", &Plan::_outpost}};
    return all;
}

bool RetroSettlement::builds(std::string_view builder) {
    return _builders().contains(builder);
}

// Buildings ----------------------------------------------------------------------------------------------------------

void RetroSettlement::_path_to_road(const DoorFace& face) {
    constexpr double STEP = 0.5, FARTHEST = 30, NEAREST = 1.5;
    if (!_place.ground->has_mask())
        return;
    const Point start = face.c + face.n * 0.6;
    double length = 0;
    for (; length < FARTHEST; length += STEP) {
        const Point at = start + face.n * length;
        if (_place.ground->road_at(at) > 0.5)
            break;
        if (length > STEP && _place.ground->near_solid(at, 0.3))
            return;
    }
    if (length < NEAREST || length >= FARTHEST)
        return;
    _kit.shadows->add_path(start, start + face.n * length);
}

void RetroSettlement::_house(RetroMeshBatch& batch, const Piece& piece) {
    _kit.houses->house(batch, piece.ground, piece.owner, piece.random, piece.face);
    _kit.shadows->add_path(piece.face.c, piece.face.c + piece.face.n * 6.8);
}

void RetroSettlement::_burned_house(RetroMeshBatch& batch, const Piece& piece) {
    const auto charring = [this](const Finish& finish) { return _kit.fences->charred(finish); };
    {
        const Meanwhile burned(batch.charred, charring), trims_burned(_kit.trims.charred, charring);
        _kit.houses->house(batch, piece.ground, piece.owner, piece.random, piece.face);
    }
    if (!_kit.fires)
        return;
    // No two burn alike.
    constexpr struct {
        Point share;
        double low, flame, smoke;
    } FIRES[] = {{{-0.22, -0.2}, 2.2, 3.1, 3.4}, {{0.2, 0.12}, 2.3, 1.7, 0}, {{0, 0.3}, 1.6, 1, 0}};
    for (const auto& fire : FIRES) {
        const Point aside{fire.share.x * piece.ground.width, fire.share.y * piece.ground.height};
        _kit.fires->add_fire((piece.ground.center() + aside) / _place.mpp, fire.low, fire.flame, fire.smoke);
    }
}

void RetroSettlement::_building(RetroMeshBatch& batch, const Piece& piece) {
    // Whichever builds it: a village house takes only a part of its plot.
    Rect body = piece.ground;
    const std::string to = piece.item["to"].text();
    const bool known = _place.scenes["maps"][_place.map_id]["rooms"].has(to);
    const Value behind = known ? RetroPlace::resolve(_place.scenes, _place.map_id, to) : Value();
    const std::string form = behind["template"].text(to);
    // Some have a storey that nobody enters.
    const int floors = std::max(_kit.floors(to), static_cast<int>(piece.item["floors"].whole()));
    if (floors >= 3) {
        _kit.town->block(batch, piece.ground, piece.owner, floors);
    } else if (text::holds(form, "garage") || text::holds(to, "garage")) {
        Value garage = Value::record({{"id", piece.owner["id"]}, {"kind", "garage"}, {"rect", piece.item["rect"]}});
        garage.set("door", piece.door);
        plan(batch, piece.ground, garage);
    } else if (const auto built = _by_archetype(batch, piece, floors)) {
        body = *built;
    } else {
        _kit.town->townhouse(batch, piece.ground, piece.owner, piece.random, piece.face, 1, {});
    }
    const Finish leaf =
        _kit.set_material(behind["environment"].text("residential"), behind["surface"].text("concrete"), "door");
    for (const Value& other : piece.item["doors"].items()) {
        const Point at = _place.m(other).ground();
        const DoorFace face = retro_facade::door_face(body, at);
        const double before = (at - face.c).dot(face.n);
        if (std::abs((at - face.c).dot(face.t)) >= 0.6 || before < 0 || before >= 3)
            continue;
        _kit.openings->door(batch, body, at, leaf);
        _kit.yards->porch_step(face, _kit.fences->material("planks"));
    }
}

std::optional<Rect> RetroSettlement::_by_archetype(RetroMeshBatch& batch, const Piece& piece, int floors) {
    constexpr double LEAST = 2.5, LARGE = 10;
    const double shorter = std::min(piece.ground.width, piece.ground.height);
    if (shorter < LEAST)
        return {};
    const std::string name = piece.owner["name"].text();
    const std::string title(text::trim(name.substr(0, name.find("·"))));
    const std::string kind =
        told_by_names::building(title, floors, RetroKit::rural(_place.room["environment"].text("village")));
    Random random = RetroKit::draws(_place.map_id + "/" + piece.owner["id"].text());
    _path_to_road(piece.face);
    const auto townhouse = [&](int storeys, std::string_view sign) {
        _kit.town->townhouse(batch, piece.ground, piece.owner, random, piece.face, std::max(storeys, 1), sign);
    };
    if (kind == "barn")
        _kit.town->barn(batch, piece.ground, piece.owner, random, piece.face);
    else if (kind == "church")
        _kit.town->church(batch, piece.ground, piece.owner, random, piece.face);
    else if (kind == "shop")
        townhouse(floors, title);
    else if (kind == "public")
        townhouse(shorter > LARGE ? std::max(floors, 2) : floors, title);
    else if (kind == "townhouse")
        townhouse(floors, {});
    else
        return _kit.houses->house(batch, piece.ground, piece.owner, random, piece.face, kind == "house" ? "" : title);
    return piece.ground;
}

void RetroSettlement::_block(RetroMeshBatch& batch, const Piece& piece) {
    _kit.town->block(batch, piece.ground, piece.owner, static_cast<int>(piece.item["floors"].whole(5)));
}

void RetroSettlement::_kiosk(RetroMeshBatch& batch, const Piece& piece) {
    _kit.town->townhouse(batch, piece.ground, piece.owner, piece.random, piece.face, 1, piece.item["name"].text());
}

void RetroSettlement::_guard_post(RetroMeshBatch& batch, const Piece& piece) {
    _kit.town->townhouse(batch, piece.ground, piece.owner, piece.random, piece.face, 2, piece.item["name"].text("КПП"));
}

void RetroSettlement::_barn(RetroMeshBatch& batch, const Piece& piece) {
    _kit.town->barn(batch, piece.ground, piece.owner, piece.random, piece.face);
}

void RetroSettlement::_garage(RetroMeshBatch& batch, const Piece& piece) {
    constexpr double WIDE = 8, HIGH = 2.8;
    if (std::min(piece.ground.width, piece.ground.height) >= WIDE)
        return _barn(batch, piece);
    const Finish brick = RetroAssets::surface("brick_wall", RetroAssets::WHITE, {0.5f, 0.28f, 0.2f});
    // Each owner had his own paint.
    constexpr Colour PAINTS[] = {{1, 1, 1}, {1.55f, 0.78f, 0.62f}, {0.82f, 0.9f, 1.35f}, {1.4f, 1.22f, 0.95f}};
    const Colour& paint = PAINTS[text_hash(_place.map_id + RetroKit::key(piece.ground.place())) / 16 % 4];
    const Finish gate = _kit.facade("kiosk_garage", "door", {}, paint);
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(brick, {2, 2});
    sides.of(piece.face.side) =
        gate ? RetroMeshBatch::Face{gate, {3, 2.8}}
             : RetroMeshBatch::Face{RetroAssets::surface("garage_row", RetroAssets::WHITE, {0.42f, 0.36f, 0.32f}),
                                    {6, 3}};
    retro_facade::walls(batch, piece.ground, 0, HIGH, sides, {}, {.eave = true});
    // A roof of tin that reaches over the gate.
    const Finish tin = _kit.facade("kiosk_garage", "roof", RetroAssets::surface("roof"));
    batch.shade = {};
    RetroMeshBatch::Sides slab = RetroMeshBatch::sides(tin, {3, 3});
    slab.top = {tin, {3, 3}};
    batch.box(piece.ground.grown(0.12), HIGH, HIGH + 0.14, slab);
    _kit.solid(piece.ground, HIGH, piece_kinds::made_of(piece.item));
    _kit.grow_around(piece.ground);
}

void RetroSettlement::_shed(RetroMeshBatch& batch, const Piece& piece) {
    _kit.houses->shed(batch, piece.ground);
}

void RetroSettlement::_covered(RetroMeshBatch&, const Piece& piece) {
    _kit.solid(piece.ground, 2.5, piece_kinds::made_of(piece.item));
}

void RetroSettlement::_foundation(RetroMeshBatch& batch, const Piece& piece) {
    add_box(batch, piece.ground, 0, 1.2,
            _kit.facade("brick_village", "floor", RetroAssets::surface("plaster", {0.75f, 0.75f, 0.75f}),
                        {0.85f, 0.85f, 0.85f}),
            {1.5, 1.5});
    _kit.solid(piece.ground, 1.2, piece_kinds::made_of(piece.item));
}

void RetroSettlement::_outpost(RetroMeshBatch& batch, const Piece& piece) {
    _kit.outposts->plan(batch, piece.ground, piece.item, piece.face);
}

// Yards --------------------------------------------------------------------------------------------------------------

void RetroSettlement::_porch(RetroMeshBatch& batch, const Piece& piece) {
    _kit.yards->porch_deck(batch, piece.ground, piece.item);
}

void RetroSettlement::_plot(RetroMeshBatch& batch, const Piece& piece) {
    _kit.fences->plot(batch, piece.ground, piece.item, piece.random);
}

void RetroSettlement::_fence(RetroMeshBatch& batch, const Piece& piece) {
    _kit.fences->fence(batch, piece.ground, piece.item, piece.random);
}

void RetroSettlement::_well(RetroMeshBatch& batch, const Piece& piece) {
    if (std::min(piece.ground.width, piece.ground.height) > 3.5)
        _kit.yards->water_tank(piece.ground);
    else
        _kit.yards->well(batch, piece.ground);
}

void RetroSettlement::_sprites(RetroMeshBatch& batch, const Piece& piece) {
    _kit.yards->sprite_props(batch, piece.ground, piece.kind, piece.random);
}

void RetroSettlement::_low_prop(RetroMeshBatch& batch, const Piece& piece) {
    _kit.yards->low_prop(batch, piece.ground, piece.kind, piece.item["look"].view());
}

void RetroSettlement::_bench(RetroMeshBatch& batch, const Piece& piece) {
    if (piece.item["style"].view() == "stumps")
        _kit.yards->stump_bench(batch, piece.ground, piece.face);
    else
        _kit.yards->bench(batch, piece.ground, piece.face);
}

void RetroSettlement::_find(RetroMeshBatch& batch, const Piece& piece) {
    retro_finds::add(_kit, batch, piece.ground, piece.kind, piece.item["look"].view());
}

void RetroSettlement::_wicket(RetroMeshBatch& batch, const Piece& piece) {
    _kit.yards->wicket(batch, piece.ground, piece.item);
}

void RetroSettlement::_mark(RetroMeshBatch& batch, const Piece& piece) {
    batch.shade = {};
    _kit.fences->ground_mark(batch, piece.ground, piece.kind, piece.random);
}

void RetroSettlement::_grove(RetroMeshBatch&, const Piece& piece) {
    const RetroTrees::Grove trees = {.count = static_cast<int>(piece.item["tree_count"].whole(-1)),
                                     .height = piece.item["tree_height"].real(-1),
                                     .apple = piece.item["apple"].boolean(),
                                     .trees = piece.item["trees"]};
    if (piece.item["trees"].empty() && piece.item["solid"].boolean(true))
        _kit.trees->thicket(piece.ground, trees);
    else
        _kit.trees->grove(piece.ground, trees);
}

void RetroSettlement::_park(RetroMeshBatch& batch, const Piece& piece) {
    batch.shade = {};
    _kit.shadows->add_lawn(piece.ground);
    const Finish walk = piece.item["natural"].boolean()
                            ? RetroAssets::surface("ground_dirt", {0.8f, 0.78f, 0.7f})
                            : _kit.facade("brick_village", "floor", RetroAssets::surface("plaster", {0.7f, 0.7f, 0.7f}),
                                          {0.75f, 0.75f, 0.75f});
    constexpr double WIDE = 1.4;
    const Point c = piece.ground.center();
    batch.flat(walk, {piece.ground.x, c.y - WIDE / 2, piece.ground.width, WIDE}, 0.03, 2);
    batch.flat(walk, {c.x - WIDE / 2, piece.ground.y, WIDE, piece.ground.height}, 0.031, 2);
}

// Vehicles -----------------------------------------------------------------------------------------------------------

void RetroSettlement::_model(RetroMeshBatch& batch, const Piece& piece) {
    const std::string& kind = piece.kind;
    if (!_kit.vehicles->model(batch, kind, RetroAssets::cutout(RetroAssets::model_picture_path(kind)), piece.ground))
        add_box(batch, piece.ground, 0, 1.6, RetroAssets::color({0.22f, 0.24f, 0.17f}), {1, 1});
    _kit.solid(piece.ground, 1.4, kind == "hay_cart" ? "wood" : "metal");
}

void RetroSettlement::_guide_van(RetroMeshBatch& batch, const Piece& piece) {
    const Mesh van = RetroAssets::model("vehicle_bukhanka");
    if (van.empty())
        add_box(batch, piece.ground, 0, 2, RetroAssets::color({0.36f, 0.4f, 0.22f}), {1, 1});
    else
        batch.mesh(RetroAssets::cutout(RetroAssets::model_picture_path("vehicle_bukhanka")), van,
                   Transform3::shift(raised(piece.ground.center())) * Transform3::turn(-piece.item["heading"].real()));
    _kit.solid(piece.ground, 2, "metal");
}

void RetroSettlement::_cars(RetroMeshBatch& batch, const Piece& piece) {
    _kit.vehicles->parked(batch, piece.ground, piece.random);
    _kit.solid(piece.ground, 1, "hull");
}

void RetroSettlement::_bus(RetroMeshBatch& batch, const Piece& piece) {
    _kit.vehicles->vehicle(batch, piece.ground, "trolleybus_side",
                           std::min({piece.ground.width, piece.ground.height, 2.6}), 3.4, 0.8);
}

void RetroSettlement::_wreck(RetroMeshBatch& batch, const Piece& piece) {
    _kit.vehicles->vehicle(batch, piece.ground, "car_wreck", std::min(piece.ground.width, piece.ground.height), 1.5,
                           0.55);
}

void RetroSettlement::_aircraft(RetroMeshBatch& batch, const Piece& piece) {
    _kit.solid(piece.ground, RetroFurnishing(_kit).aircraft(batch, piece.ground), "metal");
}

// Tall things, posts and plates --------------------------------------------------------------------------------------

void RetroSettlement::_landmark(RetroMeshBatch& batch, const Piece& piece) {
    _kit.landmarks->plan(batch, piece.ground, piece.item, piece.face);
}

void RetroSettlement::_utility(RetroMeshBatch& batch, const Piece& piece) {
    _place.utilities->plan(batch, piece.ground, piece.item);
}

void RetroSettlement::_stop_sign(RetroMeshBatch& batch, const Piece& piece) {
    _kit.signs->stop_sign(batch, piece.item);
}

void RetroSettlement::_road_sign(RetroMeshBatch& batch, const Piece& piece) {
    const std::string name = text::upper(piece.item["name"].text());
    for (const std::string_view half : text::split(name, "\n")) {
        const bool left = text::holds(half, "←");
        const std::string bare = text::replace(text::replace(half, "←", ""), "→", "");
        const std::string words = RetroSigns::wrap_words(text::trim(bare));
        const Point facing = left ? piece.face.t : -piece.face.t;
        _kit.signs->road_plate(batch, piece.ground.center() + facing * 0.05, facing,
                               words + (text::length(words) <= 10 ? " ↑" : "\n↑"));
    }
    _kit.solid(piece.ground, 2.4, piece_kinds::made_of(piece.item));
}

void RetroSettlement::_sign(RetroMeshBatch& batch, const Piece& piece) {
    std::string words = RetroSigns::wrap_words(text::upper(piece.item["name"].text()));
    const std::string way = _kit.signs->pointer_line(piece.item, piece.ground.center() / _place.mpp, piece.face);
    if (!way.empty())
        words += "\n" + way;
    _kit.signs->road_plate(batch, piece.ground.center(), piece.face.n, words);
    _kit.solid(piece.ground, 2.6, piece_kinds::made_of(piece.item));
}

void RetroSettlement::_post(RetroMeshBatch& batch, const Piece& piece) {
    const Point at = piece.ground.center();
    const Value& item = piece.item;
    const bool has_next = item["next"].size() >= 2, is_lamp = piece.kind == "lamp";
    const Point next = has_next ? _place.m(item["next"]).ground() : at + Point{1, 0};
    if (is_lamp) {
        _place.lighting->add_lamp(at, batch);
    } else if (const Mesh pole = RetroAssets::model("power_pole"); !pole.empty()) {
        const Point way = (next - at).direction();
        batch.mesh(RetroAssets::surface("sets/izba_log_floor"), pole,
                   Transform3::shift(raised(at)) * Transform3::turn(std::atan2(-way.y, way.x)));
    } else {
        const Finish wood =
            _kit.facade("izba_log", "floor", RetroAssets::surface("crate", {0.6f, 0.5f, 0.4f}), {0.7f, 0.65f, 0.6f});
        add_box(batch, Rect(at, {}).grown(0.11), 0, 7, wood, {1, 2});
        add_box(batch, {at - Point{0.06, 0.6}, {0.12, 1.2}}, 6.5, 6.65, wood, {1, 1});
    }
    if (has_next)
        _place.lighting->add_wire(at, next);
    _kit.solid(piece.ground, is_lamp ? 6 : 7, is_lamp ? "metal" : "wood");
}
