// retro_interior.cpp
#include "Systems/Retro/retro_interior.h"

#include "Systems/Retro/retro_assets.h"
#include "Systems/Retro/retro_bounds.h"

namespace {

constexpr double CEILING = 2.8;
constexpr Size TILE{3, 3};

std::shared_ptr<Environment> indoor_environment(bool underground) {
    auto made = std::make_shared<Environment>();
    made->background = {0.03f, 0.03f, 0.03f};
    made->ambient = underground ? Colour{0.4f, 0.37f, 0.33f} : Colour{0.46f, 0.43f, 0.39f};
    made->ambient_energy = underground ? 0.6 : 1;
    made->fog = {0.08f, 0.07f, 0.06f};
    made->fog_density = underground ? 0.04 : 0.022;
    return made;
}

}

// A bare room with its furniture as plain bodies, until rooms are furnished.
Task<> RetroInterior::build() {
    const Value& room = _place.room;
    const bool underground = room["underground"].boolean();
    const Rect shell = _place.rect(room["bounds"]);
    const std::string environment = room["environment"].text("residential"), surface = room["surface"].text("concrete");
    const auto finish = [&](std::string_view part, std::string_view otherwise, const Colour& tint) {
        const Finish found = _kit.set_material(environment, surface, part, tint);
        return found ? found : RetroAssets::surface(otherwise, tint);
    };
    _place.progress.emit("Пол, стены и потолок", 0.2);
    _place.ambient_sound = "amb_underground.wav";
    _place.inner_shell = shell;
    _place.inner_height = CEILING;
    RetroMeshBatch batch;
    batch.flat(finish("floor", "shop_floor", {0.85f, 0.85f, 0.85f}), shell, 0, 2);
    batch.flat(finish("roof", "ceiling", {0.75f, 0.75f, 0.75f}), shell, CEILING, 3, false);
    const Finish wall = finish("wall", "plaster", {});
    const Point corners[] = {
        shell.place(), {shell.right(), shell.y}, {shell.right(), shell.bottom()}, {shell.x, shell.bottom()}};
    for (size_t i = 0; i < 4; i++)
        batch.wall(wall, corners[i], corners[(i + 1) % 4], 0, CEILING, TILE);
    _kit.bounds->add_walls(shell, CEILING);
    co_await _kit.frame();

    _place.progress.emit("Мебель и предметы", 0.45);
    const Finish wood = RetroAssets::surface("crate", {0.75f, 0.7f, 0.65f});
    RetroMeshBatch::Sides sides = RetroMeshBatch::sides(wood, {1, 1});
    sides.top = {wood, {1, 1}};
    _kit.surface = "wood";
    for (const Value& solid : room["solids"].items()) {
        batch.box(_place.rect(solid), 0, 1, sides);
        _kit.solid(_place.rect(solid), 1);
    }
    _kit.mesh(batch.commit("room"));
    co_await _kit.frame();

    _place.progress.emit("Свет", 0.65);
    for (const double share : {0.2, 0.5, 0.8}) {
        auto* lamp = _place.add<PointLight>(raised({shell.x + shell.width * share, shell.center().y}, CEILING - 0.5));
        lamp->colour = {1, 0.72f, 0.42f};
        lamp->energy = 1.4;
        lamp->range = std::clamp(std::max(shell.width, shell.height) / 2, 7.0, 14.0);
    }
    _place.environment = indoor_environment(underground);
}

double RetroInterior::scale(const Value& scenes, const Value& room) {
    const std::string environment = room["environment"].text();
    const Value scales = scenes["movement"]["indoor_scale"];
    return scales[environment.starts_with("underground") ? "underground" : environment].real(1);
}
