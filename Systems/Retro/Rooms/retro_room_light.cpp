#include "Systems/Retro/Rooms/retro_room_light.h"

#include <algorithm>
#include <utility>

#include "Platform/Scene/work.h"
#include "Systems/Retro/Place/retro_lighting.h"

namespace {

// What the shader can look through.
constexpr size_t MOST_PANES = 4;

bool takes_light(const FinishLook& look) {
    return look.lit && look.shader.empty() && (look.cover == Cover::whole || look.cover == Cover::cut) &&
           look.glow_energy == 0 && !look.glow_picture;
}

}

void RetroRoomLight::add_window(Point left, Point right, double low, double high, double strength) {
    const Point along = (right - left).direction();
    _sources.windows.push_back({.middle = raised((left + right) / 2, (low + high) / 2),
                                .along = raised(along),
                                .into = {-along.y, 0, along.x},
                                .half = left.distance(right) / 2,
                                .tall = (high - low) / 2,
                                .strength = strength});
}

void RetroRoomLight::add_skylight(const Rect& ground, double height, double strength) {
    _sources.windows.push_back({.middle = raised(ground.center(), height),
                                .along = {1, 0, 0},
                                .up = {0, 0, 1},
                                .into = {0, -1, 0},
                                .half = ground.width / 2,
                                .tall = ground.height / 2,
                                .strength = strength});
}

void RetroRoomLight::add_lamp(Point3 at, double strength, bool shaded) {
    _sources.lamps.push_back({at, strength, shaded});
}

void RetroRoomLight::add_fire(Point3 at, double strength) {
    _sources.fires.push_back({at, strength});
}

void RetroRoomLight::add_sun() {
    size_t most = 0;
    for (const Point3 into : {Point3{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}}) {
        std::vector<retro_room_rays::Window> wall;
        std::ranges::copy_if(_sources.windows, std::back_inserter(wall),
                             [&](const auto& window) { return window.into.dot(into) > 0.9; });
        if (wall.size() > most) {
            most = wall.size();
            _sunny = wall;
        }
    }
    if (_sunny.empty())
        return;
    if (_sunny.size() > MOST_PANES)
        _sunny.resize(MOST_PANES);
    const Point3 into = _sunny[0].into;
    _sources.sun = (into - _sunny[0].along * 0.45 - Point3{0, 0.8, 0}).direction();
}

Finish RetroRoomLight::_lit(const Finish& plain) const {
    FinishLook look = plain.look();
    look.shader = _sunny.empty() ? "retro_sunless" : "retro_room";
    look.fine = _sunny.empty();
    Finish made(look);
    if (_sunny.empty())
        return made;
    const auto real = [](double value) { return static_cast<float>(value); };
    const retro_room_rays::Window& first = _sunny[0];
    const Point3 along = first.along, into = first.into, sun = _sources.sun;
    made.set("sun_way", Colour{real(sun.x), real(sun.y), real(sun.z), 1});
    made.set("sun_wall", Colour{real(into.x), real(into.z), real(first.middle.dot(into)), 0});
    made.set("sun_along", Point{along.x, along.z});
    for (size_t i = 0; i < _sunny.size(); i++) {
        const retro_room_rays::Window& window = _sunny[i];
        const double middle = window.middle.dot(along), height = window.middle.y;
        made.set("pane_" + std::to_string(i), Colour{real(middle - window.half), real(height - window.tall),
                                                     real(middle + window.half), real(height + window.tall)});
    }
    return made;
}

Task<Mesh> RetroRoomLight::shine(Mesh bare, RetroLighting& lighting) {
    std::vector<retro_room_rays::Triangles> triangles;
    std::vector<Mesh::Part> parts;
    for (const Mesh::Part& part : bare.parts())
        if (takes_light(part.finish.look()))
            triangles.push_back(part.triangles);
    retro_room_rays::Lit lit = co_await work(retro_room_rays::light, std::move(triangles), _sources);
    size_t next = 0;
    for (const Mesh::Part& part : bare.parts()) {
        if (!takes_light(part.finish.look())) {
            parts.push_back(part);
            continue;
        }
        parts.push_back({_lit(part.finish), std::move(lit.parts[next++])});
        lighting.add_room_finish(parts.back().finish);
    }
    lighting.set_air(std::move(lit.air));
    if (_sources.lamps.empty() && _sources.fires.empty())
        lighting.leave_dark();
    co_return Mesh(std::move(parts), bare.name());
}
