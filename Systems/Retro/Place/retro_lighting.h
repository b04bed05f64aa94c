// retro_lighting.h
// Day and night: street lamps, lit windows, and how sky and weather light the place.
#pragma once
#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Space/sketch.h"
#include "Systems/Retro/Place/retro_kit.h"
#include "Systems/Retro/Place/retro_skies.h"
#include "Systems/Retro/Rooms/retro_room_rays.h"

class RetroLighting : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // --- For builders.
    // Of a building or its door: whether its panes are broken, and what share of them shines at night.
    struct WindowLook {
        bool abandoned = false;
        double lit = 0.45;
    };
    WindowLook window_look(const Value& owner) const;
    // A pane of a kind of window; none where it has no pictures. What shines is shared by all panes alike.
    Finish window_glass(std::string_view kind, uint32_t seed, const WindowLook& look);
    // A copy of any glass that glows at night, like a window unless it has a colour of its own.
    Finish lit(const Finish& glass);
    Finish lit(const Finish& glass, const Colour& glow);
    std::string town_window(std::string_view title, int floors) const;
    // By day, light falls in from outside: windows seen from within, and what shines through them.
    void add_daylight(PointLight* light);
    void add_daylight(const Finish& window, double energy);
    // A window seen from within changes its picture, but doesn't shine.
    void add_inner_glass(std::string_view base, const Finish& window);
    // What takes its light from `RetroRoomLight`, and the light in the middle of the room.
    void add_room_finish(const Finish& finish) { _room_finishes.push_back(finish); }
    // Of windows, lamps, fire and sun, at all hours alike; otherwise they follow the day.
    void set_room_colours(const std::array<Colour, 4>& colours);
    // Nobody's: it has only what the moon sends through its windows.
    void leave_dark() { _moonlit = true; }
    void set_air(retro_room_rays::Air air) { _air = std::move(air); }
    // How a figure is tinted that stands there: white without such light.
    Colour figure_tint(Point at) const;

    // A weak one before a door or a window behind which somebody lives: the porch glows at night.
    void add_porch_light(Point3 at);
    // Beside the roads, with wires between them.
    void add_street_lamps();
    // A post that leans toward the road.
    void add_lamp(Point at, RetroMeshBatch& batch);
    // Between the tops of two posts.
    void add_wire(Point from, Point to);

    // --- For the field.
    // Darkness from 0 to 1. Called four times a second.
    void set(double darkness, const WeatherState& weather);
    // What it found out last: of the sky, and how figures are tinted.
    SkyPlan sky_plan;
    Colour sky_tint;
    double sprite_light = 1;

private:
    // Changes between its pictures of day and night.
    struct NightGlass {
        std::string base = {};
        Finish finish = {};
        Picture day = {}, night = {};
        bool inside = false;
    };
    struct Daylight {
        PointLight* light = nullptr;
        Finish window = {};
        double energy = 1;
    };

    void _set_sky(double darkness, const WeatherState& weather, double murk);
    void _light_room(double darkness);

    // A mesh so thin would fall apart into dots.
    Sketch* _wires = nullptr;
    std::vector<PointLight*> _lamps, _porch_lights;
    std::vector<Finish> _lit_windows;
    std::vector<NightGlass> _night_glass;
    std::vector<Daylight> _daylight;
    std::vector<Finish> _room_finishes;
    retro_room_rays::Air _air;
    // The hour's colours of windows, lamps, fire and sun.
    std::array<Colour, 4> _room_colours{};
    bool _follows_day = true, _moonlit = false;
};
