#include "Systems/Retro/Place/retro_place.h"

#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Platform/Core/meanwhile.h"
#include "Platform/Core/text.h"
#include "Platform/Device/memory.h"
#include "Systems/Retro/Place/retro_aloft.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_bounds.h"
#include "Systems/Retro/Place/retro_burn.h"
#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_fences.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_landmarks.h"
#include "Systems/Retro/Place/retro_lighting.h"
#include "Systems/Retro/Place/retro_object_props.h"
#include "Systems/Retro/Place/retro_outdoors.h"
#include "Systems/Retro/Place/retro_population.h"
#include "Systems/Retro/Place/retro_scatter.h"
#include "Systems/Retro/Place/retro_settlement.h"
#include "Systems/Retro/Place/retro_shadows.h"
#include "Systems/Retro/Place/retro_terrain.h"
#include "Systems/Retro/Place/retro_trees.h"
#include "Systems/Retro/Place/retro_utilities.h"
#include "Systems/Retro/Rooms/retro_duel_pit.h"
#include "Systems/Retro/Rooms/retro_gang_hall.h"
#include "Systems/Retro/Rooms/retro_interior.h"
#include "Systems/Retro/Rooms/retro_lab.h"
#include "Systems/Retro/Rooms/retro_shelter.h"
#include "Systems/Retro/View/retro_lands.h"
#include "Systems/Retro/View/retro_quest_marks.h"

namespace {

// The kind of nature around, by a room's environment.
constexpr std::pair<std::string_view, std::string_view> BIOMES[] = {
    {"urban", "ruins"},        {"village", "field"},         {"swamp", "swamp"},       {"military", "military"},
    {"factory", "industrial"}, {"industrial", "industrial"}, {"road", "road"},         {"forest", "forest"},
    {"shore", "river"},        {"river", "river"},           {"burned", "industrial"},
};

std::string biome_of(std::string_view environment) {
    for (const auto& [name, biome] : BIOMES)
        if (name == environment)
            return std::string(biome);
    return "field";
}

constexpr double TALL = 8;

}

RetroPlace::RetroPlace()
    : kit(std::make_unique<RetroKit>(*this)),
      ground(std::make_unique<RetroGround>(*kit)),
      population(std::make_unique<RetroPopulation>(*kit)),
      scatter(std::make_unique<RetroScatter>(*kit)),
      utilities(std::make_unique<RetroUtilities>(*kit)),
      quest_marks(std::make_unique<RetroQuestMarks>(*kit)),
      lighting(std::make_unique<RetroLighting>(*kit)),
      outdoors(std::make_unique<RetroOutdoors>(*kit)) {}

RetroPlace::~RetroPlace() = default;

Value RetroPlace::resolve(const Value& scenes, std::string_view map, std::string_view room) {
    return geometry::joined(scenes, scenes["maps"][map]["rooms"][room]);
}

bool RetroPlace::duel_pit() const {
    return map_id == "world" && room_id == "duel";
}

Point3 RetroPlace::m(const Value& point) const {
    return {point[0].real() * mpp, 0, point[1].real() * mpp};
}

Rect RetroPlace::rect(const Value& pixels) const {
    return {pixels[0].real() * mpp, pixels[1].real() * mpp, pixels[2].real() * mpp, pixels[3].real() * mpp};
}

void RetroPlace::setup(const Value& all, std::string_view map, std::string_view id) {
    scenes = all;
    map_id = map;
    room_id = id;
    room = resolve(all, map, id);
    season = RetroWeather::season(map);
    palette = RetroWeather::palette(map);
    RetroAssets::set_season(season);
    outdoor = !room["template"].is_text() && !room["underground"].boolean() && (id == "yard" || map == "world") &&
              !duel_pit();
    mpp = scenes["meters_per_pixel"].real(0.03125);
    if (!outdoor && !duel_pit())
        mpp *= geometry::room_scale(room, scenes["movement"]);
    if (map == "world")
        room.set("environment", room["anomaly"]["kind"].text(id));
    const std::string name = scenes["maps"][map]["name"].text(map);
    title = text::upper(outdoor ? name : room["name"].text(name));
}

Running<> RetroPlace::build() {
    return run(&RetroPlace::_build, this);
}

Task<> RetroPlace::_build() {
    memory::fetch();
    kit->begin_slice();
    RetroAssets::begin_place(map_id + "/" + room_id + "/" + gang["look"].text());
    if (outdoor)
        co_await _build_outdoor();
    else if (retro_shelter::applies(map_id, room_id))
        co_await retro_shelter::build_place(*kit);
    else if (duel_pit())
        co_await retro_duel_pit::build_place(*kit);
    else if (retro_gang_hall::applies(map_id, room_id))
        co_await retro_gang_hall::build_place(*kit);
    else if (retro_lab::applies(map_id, room_id))
        co_await retro_lab::build_place(*kit);
    else
        co_await kit->interior->build();
    co_await kit->slice();
    co_await kit->trees->flush();
    co_await kit->slice();
    progress.emit("Жители и враги", 0.8);
    co_await population->populate();
    _list_interactables();
    progress.emit("Готово", 1.0);
}

void RetroPlace::_list_interactables() {
    for (const Value& object : room["objects"].items())
        if (object["point"].size() >= 2)
            interactables.push_back({.place = m(object["point"]),
                                     .kind = object["kind"].text(),
                                     .name = object["name"].text(),
                                     .to = object["to"].text(),
                                     .id = object["id"].text(),
                                     .arrival = object["arrival"]});
}

// From the ground up; each pass may rely on those before it.
Task<> RetroPlace::_build_outdoor() {
    ambient_sound = room["environment"].view() == "village" ? "amb_village.ogg" : "amb_wind.ogg";
    kit->biome = biome_of(room["environment"].text("village"));
    kit->burned_place = room_id == "yard" && scenes["maps"][map_id]["spawn_biome"].view() == "burned";
    progress.emit("Земля и дороги", 0.1);
    co_await _lay_ground();
    progress.emit("Здания", 0.3);
    co_await _build_up();
    progress.emit("Деревья и трава", 0.55);
    kit->gate_lanes = kit->bounds->lanes();
    // Whoever fights for a flag tramples what grows under it.
    constexpr double TRAMPLED = 15;
    if (retro_lands::applies(map_id, room_id))
        for (const Value& territory : gang_model::rules()["territories"].items())
            kit->gate_lanes.push_back(Rect(m(territory["point"]).ground(), {}).grown(TRAMPLED));
    co_await scatter->scatter();
    scatter->add_bushes();
    co_await kit->slice();
    progress.emit("Заборы, техника и мелочи", 0.65);
    co_await _fence_and_furnish();
    co_await kit->shadows->paint();
    co_await kit->slice();
    co_await _light_up();
}

Task<> RetroPlace::_lay_ground() {
    for (const std::string& large : {ground->mask_path(), RetroAssets::texture_path("trim")})
        co_await kit->read(large);
    ground->lay();
    ground->add_water();
    co_await kit->frame();
}

// Everything that people built, as one mesh with its shadows on the ground.
Task<> RetroPlace::_build_up() {
    RetroMeshBatch batch;
    kit->terrain->build(batch);
    kit->fires = add<retro_burn>();
    kit->fires->set_name("Fires");
    kit->fires->mpp = mpp;
    kit->object_props->match();
    co_await _build_pieces(batch);
    for (const Value& item : room["retro_decor"].items())
        if (item["forest"].boolean())
            kit->trees->grove(rect(item["rect"]), {.trees = item["trees"]});
    co_await kit->slice();
    const Mesh buildings = batch.commit("buildings");
    co_await kit->slice();
    const Mesh trims = kit->trims.commit("trims");
    kit->shadows->add(buildings);
    // With its panes: no sun shines through a house.
    kit->shadows->add(trims);
    kit->mesh(buildings);
    co_await kit->slice();
    kit->mesh(trims);
    kit->bounds->add_walls(rect(room["bounds"]), TALL);
    co_await kit->frame();
}

// First what blocks the way, then what is only seen.
Task<> RetroPlace::_build_pieces(RetroMeshBatch& batch) {
    std::function<Finish(const Finish&)> charring;
    if (kit->burned_place)
        charring = [this](const Finish& finish) { return kit->fences->charred(finish); };
    const Meanwhile burned(batch.charred, charring), trims_burned(kit->trims.charred, charring);
    for (const Value& solid : room["solids"].items()) {
        co_await kit->slice();
        if (map_id != "world" || !rows::find(room["retro_build"], "rect", solid).is_null()) {
            ground->yard_solid(batch, solid);
        } else if (kit->biome == "forest" || kit->biome == "swamp") {
            kit->trees->thicket(rect(solid), {});
        } else {
            scatter->rubble(rect(solid));
        }
    }
    {
        const Meanwhile seen(kit->visual_only, true);
        for (const Value& item : room["retro_build"].items())
            if (!item["solid"].boolean(true)) {
                co_await kit->slice();
                kit->settlement->plan(batch, rect(item["rect"]), item);
            }
    }
    kit->object_props->add_lone(batch);
}

Task<> RetroPlace::_fence_and_furnish() {
    co_await kit->fences->build();
    co_await scatter->add_verges();
    co_await kit->slice();
    if (room["retro_sections"].empty() && map_id != "world" && !room["retro_core"].boolean()) {
        lighting->add_street_lamps();
        co_await kit->slice();
    }
    co_await outdoors->add_biome_props();
    co_await kit->slice();
    scatter->add_forage();
    kit->object_props->add_anomaly_exit();
    co_await kit->aloft->build();
    co_await kit->slice();
}

Task<> RetroPlace::_light_up() {
    co_await outdoors->read_sky();
    environment = outdoors->make_environment();
    kit->sun = add<Sun>();
    kit->sun->colour = palette.sun;
    kit->sun->energy = palette.sun_energy;
    kit->sun->turn = {-38 * M_PI / 180, -35 * M_PI / 180, 0};
    co_await kit->frame();
}

// Away from the house that one leaves.
std::optional<Point> RetroPlace::_way_out(std::string_view from) const {
    if (outdoor && !from.empty())
        for (const Value& item : room["retro_build"].items())
            if (item["to"].view() == from && item["door"].size() >= 2)
                return retro_facade::door_face(rect(item["rect"]), m(item["door"]).ground()).n;
    return {};
}

ArrivalSpot RetroPlace::arrival(std::string_view from, const Value& arrival_point) const {
    const std::optional<Point> way = _way_out(from);
    if (arrival_point.size() >= 2)
        return {m(arrival_point), way ? turn_to_look(*way) : 0};
    for (const Interactable& thing : interactables)
        if (!from.empty() && thing.to == from)
            return !outdoor ? ArrivalSpot{thing.place + Point3{0, 0, -1.2}, 0}
                   : way    ? ArrivalSpot{thing.place + raised(*way * 1.6), turn_to_look(*way)}
                            : ArrivalSpot{thing.place + Point3{0, 0, 1.6}, M_PI};
    if (room["spawn"].size() >= 2)
        return {m(room["spawn"]), 0};
    return {m(room["size"]) / 2, 0};
}
