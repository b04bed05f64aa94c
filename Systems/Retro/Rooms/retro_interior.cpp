#include "Systems/Retro/Rooms/retro_interior.h"

#include <algorithm>
#include <map>

#include "Data/Models/told_by_names.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/text.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_houses.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_openings.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_signs.h"
#include "Systems/Retro/Place/retro_yards.h"
#include "Systems/Retro/Rooms/retro_flicker_light.h"
#include "Systems/Retro/Rooms/retro_hum.h"

namespace {

const std::map<std::string_view, double> CEILINGS = {
    {"residential", 2.7}, {"service", 3.1}, {"storage", 4.2}, {"industrial", 6.5}};
constexpr double CEILING = 3.4, FULL_SIZE_CEILING = 3.6, LOG_CEILING = 2.6, CELLAR_CEILING = 3, ABOVE_BOSS = 4;
// How far the room reaches behind what one walks in: there stands the furniture of the walls.
constexpr double BACK_DEPTH = 0.8, SIDE_DEPTH = 0.45;
// One window for so much of a wall.
constexpr double BAY = 3.4;

std::string yard_environment(const RetroPlace& place) {
    return place.scenes["maps"][place.map_id]["rooms"]["yard"]["environment"].text("village");
}

// From its left to its right end, as seen from within.
struct Side4 {
    Point left, right;
};
std::array<Side4, 4> sides_of(const Rect& shell) {
    const Point nw = shell.place(), ne{shell.right(), shell.y}, se{shell.right(), shell.bottom()},
                sw{shell.x, shell.bottom()};
    return {{{nw, ne}, {se, sw}, {sw, nw}, {ne, se}}};
}

}

std::shared_ptr<Environment> RetroInterior::environment(bool underground) {
    auto made = std::make_shared<Environment>();
    made->background = {0.03f, 0.03f, 0.03f};
    made->ambient = underground ? Colour{0.4f, 0.37f, 0.33f} : Colour{0.46f, 0.43f, 0.39f};
    made->ambient_energy = underground ? 0.6 : 1;
    made->fog = {0.08f, 0.07f, 0.06f};
    made->fog_density = underground ? 0.04 : 0.022;
    return made;
}

void RetroInterior::add_walls(RetroMeshBatch& batch, const Rect& shell, double height, const Walls& walls) {
    const auto sides = sides_of(shell);
    for (size_t i = 0; i < sides.size(); i++)
        retro_facade::wall(batch, i == 0 ? walls.back : walls.sides, sides[i].left, sides[i].right, 0, height,
                           walls.tile, walls.holes[i]);
}

Task<> RetroInterior::build() {
    const Value& data = _place.room;
    const std::string surroundings = data["environment"].text("residential");
    Room room;
    room.underground = data["underground"].boolean() || surroundings.starts_with("underground");
    room.inhabited = RetroKit::lived_in(data);
    room.lived_set = room.underground ? "" : _lived_set();
    room.log_house = room.lived_set.empty() && !room.underground && _is_log_house();
    room.has_recess = !room.underground;
    _place.ambient_sound = "amb_underground.wav";
    const Rect bounds = _place.rect(data["bounds"]);
    const double side = room.has_recess ? SIDE_DEPTH : 0, back = room.has_recess ? BACK_DEPTH : 0;
    const Rect shell{bounds.x - side, bounds.y - back, bounds.width + 2 * side, bounds.height + back};
    const double height = _height(room);
    _place.inner_shell = shell;
    _place.inner_height = height;

    _place.progress.emit("Пол, стены и потолок", 0.2);
    RetroMeshBatch batch;
    if (_place.scenes["maps"][_place.map_id]["spawn_biome"].view() == "burned")
        batch.charred = [this](const Finish& finish) { return _kit.fences->sooty(finish); };
    else if (!room.inhabited && !room.underground)
        batch.charred = [this](const Finish& finish) { return _kit.fences->dusty(finish); };
    _choose_finishes(room);
    batch.flat(room.floor, shell, 0, room.floor_tile);
    batch.flat(room.ceiling, shell, height, room.log_house ? 2.5 : 3, false);
    _place.wall_surface = room.log_house ? "wood" : room.underground ? "concrete" : "plaster";
    _place.floor_surface =
        room.log_house || !room.lived_set.empty() || data["surface"].view() == "wood" ? "wood" : "concrete";
    _kit.bounds->add_walls(bounds, height);
    co_await _kit.frame();

    _place.progress.emit("Мебель и предметы", 0.45);
    co_await _furnish(batch, room, bounds);
    Walls walls{.back = room.back_wall, .sides = room.wall, .tile = room.wall_tile};
    if (room.has_recess) {
        _add_windows(batch, room, walls);
        if (room.inhabited || !room.lived_set.empty() || retro_facade::available())
            _decor.dress(batch, _furnishing, {room.lived_set, !room.inhabited, room.doors});
        co_await _kit.slice();
    }
    add_walls(batch, shell, height, walls);
    if (!room.inhabited)
        _decor.litter(batch, bounds);
    _fill_cages();
    _add_sounds(room);
    co_await _kit.frame();

    _place.progress.emit("Свет", 0.65);
    _place.environment = environment(room.underground);
    // What isn't part of the room's mesh has nothing else; the rest hardly needs it. But one must see without a torch.
    _place.environment->ambient_energy *= room.underground ? 0.45 : room.inhabited ? 0.2 : 0.32;
    if (room.inhabited)
        _add_lamps(room);
    else if (_place.population->tallest_boss() > 0)
        _add_arena_lights();
    else if (room.underground)
        _add_emergency_lamps();
    for (const Point3 fire : _furnishing.fires)
        _light.add_fire(fire, 0.6);
    _light.add_sun();
    _kit.mesh(co_await _light.shine(batch.commit("room"), *_place.lighting));
}

// One solid after the other, then the doors, and what stands along the back wall between them.
Task<> RetroInterior::_furnish(RetroMeshBatch& batch, Room& room, const Rect& bounds) {
    const Value data = _place.room;
    _furnishing.room = {.bounds = bounds,
                        .shell = _place.inner_shell,
                        .height = _place.inner_height,
                        .style = told_by_names::room_style(data),
                        .inhabited = room.inhabited,
                        .wall = {room.wall, room.wall_tile}};
    const std::vector<std::string> labels = this->labels();
    for (size_t i = 0; i < labels.size(); i++) {
        co_await _kit.slice();
        const Value& solid = data["solids"][i];
        const Value* keeper = nullptr;
        for (const Value& object : data["objects"].items())
            if (object["kind"].view() == "npc" && object["cover"] == solid)
                keeper = &object;
        if (keeper)
            _furnishing.counter(batch, solid, *keeper);
        else
            _furnishing.solid(batch, solid, labels[i]);
    }
    _add_doors(batch, room);
    co_await _kit.slice();
    if (!room.has_recess)
        co_return;
    const bool has_stove = std::ranges::find(labels, "stove") != labels.end();
    _furnishing.wall_row(batch, room.doors, has_stove, room.lived_set);
    co_await _kit.slice();
}

// What it is like ----------------------------------------------------------------------------------------------------

std::string RetroInterior::_lived_set() const {
    const Value& data = _place.room;
    if (!data["look"].text().empty() || data["environment"].text("residential") != "residential" ||
        data["surface"].text("concrete") != "wood")
        return {};
    const bool rural =
        _place.scenes["maps"][_place.map_id]["retro_zone"].boolean() || RetroKit::rural(yard_environment(_place));
    const std::string set = rural ? "residential_izba" : "residential_flat";
    return Picture::exists(RetroAssets::texture_path("sets/" + set + "_wall")) ? set : "";
}

bool RetroInterior::_is_log_house() const {
    if (!RetroKit::rural(yard_environment(_place)))
        return false;
    for (const Value& object : _place.scenes["maps"][_place.map_id]["rooms"]["yard"]["objects"].items()) {
        const std::string name = text::lower(object["name"].text());
        if (object["kind"].view() != "door" || object["to"].view() != _place.room_id || !told_by_names::is_house(name))
            continue;
        const RetroHouses::Kind kind = _kit.houses->style(object).kind;
        return kind == RetroHouses::LOGS || kind == RetroHouses::PAINTED;
    }
    return false;
}

double RetroInterior::_height(const Room& room) const {
    const double full = _place.scenes["meters_per_pixel"].real(_place.mpp);
    const auto known = CEILINGS.find(_place.room["environment"].text("residential"));
    double height = room.underground          ? CELLAR_CEILING
                    : _place.mpp >= full      ? FULL_SIZE_CEILING
                    : room.log_house          ? LOG_CEILING
                    : known != CEILINGS.end() ? known->second
                                              : CEILING;
    if (const double boss = _place.population->tallest_boss(); boss > 0)
        height = std::max(height, boss + ABOVE_BOSS);
    return room.lived_set == "residential_izba" ? LOG_CEILING : height;
}

// Rooms that serve for something have pictures of their own, named by their `look`; all others share their kind's.
Finish RetroInterior::_part(std::string_view part, const Colour& tint) const {
    const Value& data = _place.room;
    if (const std::string look = data["look"].text(); !look.empty())
        if (const Finish own = _kit.facade("room_" + look, part, {}, tint))
            return own;
    return _kit.set_material(data["environment"].text("residential"), data["surface"].text("concrete"), part, tint);
}

void RetroInterior::_choose_finishes(Room& room) const {
    constexpr double TALL = 4.5;
    const std::string surroundings = _place.room["environment"].text("residential");
    const Colour grey{0.85f, 0.85f, 0.85f};
    const auto otherwise = [](const Finish& wanted, auto make) { return wanted ? wanted : make(); };
    const Finish own_floor = _part("floor", grey);
    room.floor = otherwise(own_floor, [&] {
        return RetroAssets::surface(room.underground ? "asphalt" : "shop_floor", {0.8f, 0.8f, 0.8f},
                                    {0.4f, 0.33f, 0.27f});
    });
    room.floor_tile = own_floor || room.log_house ? 2 : room.underground ? 3 : 1.2;
    room.ceiling = otherwise(_part("roof"), [] { return RetroAssets::surface("ceiling", {0.75f, 0.75f, 0.75f}); });
    room.wall = otherwise(_part("wall"), [&] {
        const bool papered = surroundings == "service" || surroundings == "residential";
        return RetroAssets::surface(papered ? "shop_wall" : "plaster", {}, {0.6f, 0.6f, 0.5f});
    });
    room.back_wall = room.wall;
    // The picture of a wall holds its paint and panelling from the floor to the ceiling.
    const double height = _place.inner_height;
    room.wall_tile = {height > TALL ? 2 * BAY : 3, height};
    if (room.log_house) {
        room.wall = room.back_wall = _kit.facade("izba_log", "wall2", room.wall);
        room.floor = _kit.facade("izba_log", "floor", RetroAssets::surface("crate"), {0.8f, 0.75f, 0.7f});
        room.ceiling = _kit.facade("izba_log", "floor", room.ceiling, {0.62f, 0.56f, 0.5f});
        room.wall_tile = {2.5, 2.5};
    }
    if (!room.lived_set.empty()) {
        const std::string& set = room.lived_set;
        room.wall = _kit.facade(set, "wall", room.wall);
        const bool kitchen = text::holds(_place.room["template"].view(), "kitchen");
        room.back_wall = set == "residential_izba" || kitchen ? _kit.facade(set, "wall2", room.wall) : room.wall;
        room.floor = _kit.facade(set, "floor", room.floor);
        room.ceiling = _kit.facade(set, "roof", room.ceiling);
        room.floor_tile = 2;
    }
    room.door = otherwise(room.lived_set.empty() ? _part("door") : _kit.facade(room.lived_set, "door", {}), [] {
        return RetroAssets::surface("entrance_door", RetroAssets::WHITE, {0.32f, 0.2f, 0.14f});
    });
}

// What each solid of the room is, as far as its props and what can be searched there tell.
std::vector<std::string> RetroInterior::labels() const {
    constexpr double THIN = 40, NEAR = 140;
    const Value& data = _place.room;
    std::vector<std::string> labels(data["solids"].size());
    for (size_t i = 0; i < labels.size(); i++)
        for (const Value& prop : data["props"].items())
            if (prop["rect"] == data["solids"][i])
                labels[i] = prop["kind"].text();
    for (const Value& object : data["objects"].items()) {
        if (object["kind"].view() != "search" || object["point"].size() < 2)
            continue;
        const Point at{object["point"][0].real(), object["point"][1].real()};
        std::optional<size_t> nearest;
        double least = NEAR;
        for (size_t i = 0; i < labels.size(); i++) {
            const Value& solid = data["solids"][i];
            if (std::min(solid[2].real(), solid[3].real()) <= THIN || data["camp_solids"].contains(solid))
                continue;
            if (const double away = RetroKit::px_distance(solid, at); away < least) {
                least = away;
                nearest = i;
            }
        }
        if (nearest && labels[*nearest].empty())
            labels[*nearest] = text::lower(object["name"].text() + " " + object["id"].text());
    }
    return labels;
}

// Doors and windows --------------------------------------------------------------------------------------------------

void RetroInterior::_add_doors(RetroMeshBatch& batch, Room& room) {
    const Rect& shell = _place.inner_shell;
    std::vector<RetroOpenings::Leaf> leaves;
    std::vector<Point> drawn;
    for (const Value& object : _place.room["objects"].items()) {
        if (object["kind"].view() != "door" || object["point"].size() < 2)
            continue;
        const Point at = _place.m(object["point"]).ground();
        const std::string_view id = object["id"].view();
        if (id == "stairs_down" && !room.underground && _kit.yards->leads_underground(object)) {
            const Value to = RetroPlace::resolve(_place.scenes, _place.map_id, object["to"].view());
            _kit.yards->floor_hatch(batch, shell, at, !RetroYards::wooden_cellar(to["environment"].view()));
            continue;
        }
        if (id == "stairs_up" && room.underground && !_kit.yards->leads_underground(object)) {
            _kit.yards->cellar_ladder(batch, at, _place.inner_height,
                                      !RetroYards::wooden_cellar(_place.room["environment"].view()));
            // Day falls in through the hatch.
            _light.add_skylight({at.x - 0.45, at.y - 0.9, 0.9, 0.9}, _place.inner_height - 0.05, 1.6);
            continue;
        }
        room.doors.push_back(at);
        const Point leaf = RetroOpenings::door_beside(shell, at, leaves);
        if (leaves.back().moved)
            drawn.push_back(leaf);
        _kit.openings->door(batch, shell, leaf, room.door, true);
    }
    room.doors.insert(room.doors.end(), drawn.begin(), drawn.end());
}

// Seen from within: a pale sky by day, black glass at night.
Finish RetroInterior::_window_glass(const RetroMeshBatch& batch, const Room& room) {
    const char* variant = text_hash(_place.map_id + _place.room_id) % 2 == 0 ? "a" : "b";
    const std::string base = worded("windows/interior_%s_", variant);
    if (Picture::exists(RetroAssets::texture_path(base + "day"))) {
        Finish glass = RetroAssets::surface(base + (room.inhabited ? "day" : "broken")).copy();
        FinishLook look = glass.look();
        look.lit = false;
        glass.set_look(std::move(look));
        // Soot and dust lie on it from the start: later the room would show a copy that no hour changes.
        if (batch.charred)
            glass = batch.charred(glass);
        _place.lighting->add_inner_glass(room.inhabited ? base : base + "broken_", glass);
        return glass;
    }
    Finish glass = _part("window");
    glass = (glass ? glass : RetroAssets::surface("window")).copy();
    FinishLook look = glass.look();
    look.glow = {0.62f, 0.7f, 0.82f};
    look.glow_energy = 0.55;
    glass.set_look(std::move(look));
    _place.lighting->add_daylight(glass, 0.55);
    return glass;
}

void RetroInterior::_add_windows(RetroMeshBatch& batch, const Room& room, Walls& walls) {
    constexpr double FROM_DOOR = 2.2, NICHE = 0.3;
    const double height = _place.inner_height, sill = height < 3 ? 0.95 : 1.1,
                 top = std::min(sill + 1.15, height - 0.35);
    const bool izba = room.lived_set == "residential_izba";
    const double half = !retro_facade::available() || izba ? 0.55 : 0.6;
    const Finish glass = _window_glass(batch, room);
    const RetroMeshBatch::Face reveal{
        _kit.facade(room.lived_set, "wall", RetroAssets::surface("plaster", {0.85f, 0.85f, 0.82f}),
                    {0.92f, 0.92f, 0.9f}),
        {1.5, 1.5}};
    const auto sides = sides_of(_place.inner_shell);
    for (const size_t number : {0u, 2u, 3u}) {
        const Point left = sides[number].left, along = (sides[number].right - left).direction(), n{-along.y, along.x};
        const double length = left.distance(sides[number].right);
        const int count = static_cast<int>(length / BAY);
        for (int i = 0; i < count; i++) {
            const double u = (i + 0.5) * length / count;
            const Point c = left + along * u;
            const Rect around = Rect(c, {}).grown(0.7 + 0.6);
            // There hangs the blackboard.
            if (number == 0 && _furnishing.classroom() && std::abs(u - length / 2) < 2)
                continue;
            if (std::ranges::any_of(room.doors, [&](Point door) { return door.distance(c) < FROM_DOOR; }) ||
                std::ranges::any_of(_furnishing.against, [&](const RetroFurnishing::Against& piece) {
                    return piece.height > top - 0.9 && piece.ground.grown(0.35).overlaps(around);
                }))
                continue;
            const Point a = c - along * half, b = c + along * half;
            _light.add_window(a, b, sill, top, room.inhabited ? 1 : 0.9);
            if (!retro_facade::available()) {
                batch.panel(glass, a + n * 0.02, b + n * 0.02, sill, top);
                _kit.openings->pane(a + n * 0.02, b + n * 0.02, sill, top);
                continue;
            }
            const WallOpening hole{.left = left,
                                   .along = along,
                                   .n = n,
                                   .u0 = u - half,
                                   .u1 = u + half,
                                   .v0 = sill,
                                   .v1 = top,
                                   .depth = NICHE,
                                   .c = c};
            walls.holes[number].push_back({hole.u0, hole.u1, hole.v0, hole.v1});
            retro_facade::opening(batch, hole, reveal, glass);
            _kit.openings->pane(a - n * NICHE, b - n * NICHE, sill, top);
            retro_facade::board(batch, a - along * 0.08, b + along * 0.08, n, 0.08, 0.36, sill - 0.06, sill - 0.02,
                                izba ? retro_facade::BLUE : retro_facade::WHITE);
            if (!izba)
                retro_facade::board(batch, c - along * 0.45, c + along * 0.45, n, 0.12, 0.08, 0.18, sill - 0.23,
                                    retro_facade::RADIATOR);
            if (room.inhabited)
                _curtain(batch, hole);
        }
    }
}

// Drawn aside, over a fifth of the window on each side.
void RetroInterior::_curtain(RetroMeshBatch& batch, const WallOpening& hole) {
    const std::string cloth = _place.room["curtains"].text();
    const Finish finish = cloth.empty() ? Finish() : retro_furniture::fabric("curtain_" + cloth, {});
    if (!finish)
        return;
    const double wide = (hole.u1 - hole.u0) * 0.32;
    const Point out = hole.n * 0.05;
    for (const double from : {hole.u0 - 0.12, hole.u1 + 0.12 - wide})
        batch.panel(finish, hole.at(from) + out, hole.at(from + wide) + out, hole.v0 - 0.12, hole.v1 + 0.12);
    batch.panel(finish, hole.at(hole.u0 - 0.16) + out * 1.4, hole.at(hole.u1 + 0.16) + out * 1.4, hole.v1 - 0.06,
                hole.v1 + 0.16, {0, 0, 1, 0.2});
}

// Lamps --------------------------------------------------------------------------------------------------------------

void RetroInterior::hang_lamp(Point at, double ceiling, double drop, bool shaded) {
    static const Finish cable({.tint = {0.05f, 0.05f, 0.05f}, .lit = false}),
        bulb({.tint = {1, 0.94f, 0.78f}, .lit = false});
    // One looks into the shade from below: there it would be a black bar.
    const double cord = drop - (shaded ? 0.15 : 0.08);
    _kit.mesh(shapes::box({0.015, cord, 0.015}).with(cable), raised(at, ceiling - cord / 2));
    _kit.mesh(shapes::sphere(0.06, 8, 4).with(bulb), raised(at, ceiling - drop));
    if (!shaded)
        return;
    const Colour green{0.2f, 0.33f, 0.29f};
    const Finish shade({.tint = Colour::from_hex(_place.room["shade"].text(), green), .lit = false});
    _kit.mesh(
        shapes::cylinder({.bottom = 0.2, .top = 0.04, .height = 0.14, .sides = 10, .lower_end = false}).with(shade),
        raised(at, ceiling - drop + 0.08));
}

void RetroInterior::_add_lamps(const Room& room) {
    const Rect& bounds = _furnishing.room.bounds;
    const double height = _place.inner_height;
    std::vector<Point> spots;
    for (const Value& module : _place.room["modules"].items())
        spots.push_back(_place.m(module["center"]).ground());
    if (spots.empty())
        for (const double share : {0.2, 0.5, 0.8})
            spots.push_back({bounds.x + bounds.width * share, bounds.center().y});
    // Few lamps in a large hall are strong ones.
    constexpr double LIT_BY_ONE = 15, STRONGEST = 12;
    const double strength =
        std::clamp(bounds.width * bounds.height / (LIT_BY_ONE * static_cast<double>(spots.size())), 1.0, STRONGEST);
    for (size_t i = 0; i < spots.size(); i++) {
        const double drop = std::min(0.9, 0.2 * height) + 0.08 * (text_hash(RetroKit::key(spots[i])) % 4);
        hang_lamp(spots[i], height, drop, !room.underground);
        const Point3 at = raised(spots[i], height - drop);
        _light.add_lamp(at, strength, !room.underground);
        if (i % 3 != 1)
            continue;
        // Its light is in the walls already: this is what trembles, near by.
        constexpr double NEAR = 4.5;
        auto* failing = _place.add<RetroFlickerLight>(at);
        failing->colour = {1, 0.72f, 0.42f};
        failing->energy = 0.3;
        failing->range = NEAR;
    }
    // Low enough to light a face, and not to hide what hangs behind it.
    constexpr double LEAST_DROP = 0.55, OVER_COUNTER = 2.25;
    const double drop = std::max(LEAST_DROP, height - OVER_COUNTER);
    for (const Point spot : _furnishing.counter_lamps) {
        hang_lamp(spot, height, drop);
        _light.add_lamp(raised(spot, height - drop), 0.9);
    }
}

// Down there somebody has left a few bulbs on.
void RetroInterior::_add_emergency_lamps() {
    constexpr double APART = 5, DROP = 0.35;
    const Rect& bounds = _furnishing.room.bounds;
    const int count = std::max(1, static_cast<int>(bounds.width / APART));
    for (int i = 0; i < count; i++) {
        const Point at{bounds.x + (i + 0.5) * bounds.width / count, bounds.center().y};
        hang_lamp(at, _place.inner_height, DROP, false);
        _light.add_lamp(raised(at, _place.inner_height - DROP), 1.8, false);
    }
}

// Every other one is taken.
void RetroInterior::_fill_cages() {
    constexpr std::string_view GUESTS[] = {"chap", "zhuchka", "barsik"};
    for (size_t i = 0; i < _furnishing.cages.size(); i += 2)
        if (RetroActor* guest = _place.population->make_pet(GUESTS[i / 2 % std::size(GUESTS)])) {
            guest->place = raised(_furnishing.cages[i].at, 0.15);
            guest->facing = _furnishing.cages[i].facing;
        }
}

// A clock that somebody winds, fires, and what drips where nobody is.
void RetroInterior::_add_sounds(const Room& room) {
    constexpr size_t MOST_FIRES = 2;
    if (room.inhabited && !_decor.clocks.empty())
        add_hum(_place, "amb_clock.wav", _decor.clocks[0], -24, 9);
    for (size_t i = 0; i < std::min(_furnishing.fires.size(), MOST_FIRES); i++)
        add_hum(_place, "camp_fire.ogg", _furnishing.fires[i], -15, 9);
    const Rect& bounds = _furnishing.room.bounds;
    if (room.underground)
        for (const double share : {0.25, 0.8})
            add_hum(_place, "amb_drip.wav", raised({bounds.x + share * bounds.width, bounds.y + 0.5}, 0.1), -16, 14);
}

// Cold light from above and red warnings below, for who fights there.
void RetroInterior::_add_arena_lights() {
    const Rect& bounds = _furnishing.room.bounds;
    const double height = _place.inner_height,
                 range = std::clamp(0.45 * std::max(bounds.width, bounds.height), 12.0, 38.0);
    std::vector<Point> spots;
    for (int i = 0; i < 4; i++)
        for (const double y : {bounds.y + 1, bounds.bottom() - 1})
            spots.push_back({bounds.x + bounds.width * (0.15 + 0.233 * i), y});
    const auto set = [](PointLight* light, const Colour& colour, double energy, double reach) {
        light->colour = colour;
        light->energy = energy;
        light->range = reach;
    };
    for (size_t i = 0; i < spots.size(); i++) {
        const Point3 at = raised(spots[i], height - 1.5);
        PointLight* cold = i % 2 != 0 ? _place.add<RetroFlickerLight>(at) : _place.add<PointLight>(at);
        set(cold, {0.62f, 0.78f, 1}, 2.6, range);
        const Point between = (spots[i] + spots[(i + 2) % spots.size()]) / 2;
        set(_place.add<PointLight>(raised(between, 1.2)), {1, 0.22f, 0.12f}, 1.2, 6);
    }
    for (const Value& patrol : _place.room["patrols"].items())
        if (patrol["boss"].boolean())
            set(_place.add<PointLight>(_place.m(patrol["home"]) + Point3{0, 3, 0}), {1, 0.3f, 0.2f}, 2, 14);
}
