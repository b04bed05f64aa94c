/*
 * Keeps a list of fires and draws it anew on each update: a flame or an ember for each near one,
 * smoke over some, and two point lights lent to the nearest flames. Adding a fire only stores it
 * and turns updating on. An update then picks the fires near the camera, sorts them by distance
 * and draws them between begin_frame and end_frame. Nearer ones come first because both the lights
 * and the sprites of a frame can run out.
 */
#include "Systems/Retro/Place/retro_burn.h"

#include "Platform/Core/clock.h"
#include "Platform/Core/hash.h"
#include "Platform/Space/space_view.h"
#include "Systems/Retro/Place/retro_assets.h"

namespace {

constexpr double SEEN = 95;
constexpr size_t MOST_LIGHTS = 2;
constexpr Colour FIRELIGHT{1, 0.62f, 0.3f};
constexpr int FLAME_FRAMES = 6;

// The phase shifts where each fire stands in the cycle: at 1.5 s with speed 8 and phase 4 it is
// (12 + 4) % 6 = 4.
int beat(double time, double speed, int phase) {
    return (static_cast<int>(speed * time) + phase) % FLAME_FRAMES;
}

}

void retro_burn::add_fire(Point field, double height, double flame, double smoke) {
    const std::string where = std::to_string(std::lround(field.x)) + "," + std::to_string(std::lround(field.y));
    // Taken from the rounded place, from 0 to 96, so a fire flickers alike each time it is added
    // there.
    _fires.push_back({field, height, flame, smoke, static_cast<int>(text_hash(where) % 97)});
    set_updating(true);
}

void retro_burn::assemble() {
    retro_effect_batch::assemble();
    for (size_t i = 0; i < MOST_LIGHTS; i++) {
        _lights.push_back(add<PointLight>());
        _lights.back()->colour = FIRELIGHT;
        _lights.back()->range = 11;
        _lights.back()->set_visible(false);
    }
}

void retro_burn::update(double) {
    begin_frame();
    size_t lights_used = 0;
    if (const SpaceView* shown_in = view(); shown_in && shown_in->camera()) {
        const Point eye = shown_in->camera()->world_place().ground();
        const auto away = [&](const Fire* fire) { return eye.distance(fire->point * mpp); };
        std::vector<const Fire*> near;
        for (const Fire& fire : _fires)
            if (away(&fire) < SEEN)
                near.push_back(&fire);
        std::ranges::stable_sort(near, {}, away);
        const double time = Clock::now();
        for (const Fire* fire : near) {
            if (fire->flame > 0)
                _show_flame(*fire, time, lights_used);
            else
                _show_ember(*fire, time);
            if (fire->smoke > 0)
                _show_smoke(*fire, time);
        }
    }
    // Without a view or camera none were used, so both go dark.
    for (size_t i = lights_used; i < MOST_LIGHTS; i++)
        _lights[i]->set_visible(false);
    end_frame();
}

void retro_burn::_show_flame(const Fire& fire, double time, size_t& lights_used) {
    effect("fire", beat(time, 8, fire.phase), at(fire.point, fire.height + 0.9 * fire.flame), fire.flame);
    if (lights_used == MOST_LIGHTS)
        return;
    PointLight* light = _lights[lights_used++];
    light->place = at(fire.point, fire.height + 1.2);
    // Stays between 0.73 and 1.47, as the waves add at most 0.37 either way.
    light->energy = 1.1 + 0.25 * std::sin(7.3 * time + fire.phase) + 0.12 * std::sin(11.1 * time + fire.phase);
    light->set_visible(true);
}

void retro_burn::_show_ember(const Fire& fire, double time) {
    const double breath = 0.5 + 0.5 * std::sin(1.7 * time + fire.phase);
    effect("fire", beat(time, 5, fire.phase), at(fire.point, fire.height + 0.16), 0.3 + 0.1 * breath,
           {1, static_cast<float>(0.55 + 0.2 * breath), 0.3f});
}

void retro_burn::_show_smoke(const Fire& fire, double time) {
    constexpr int PUFFS = 3;
    const Picture smoke = RetroAssets::texture("Data/Art/Retro/fx/fx_smoke.png");
    for (int puff = 0; puff < PUFFS; puff++) {
        // Each puff lives seven seconds, a third of a life apart: at 14 s with phase 0 the ages
        // are 0, 0.33 and 0.67. The alpha is 0 at both ends, so its jump back to the ground isn't
        // seen.
        double age = time / 7 + 0.13 * fire.phase + static_cast<double>(puff) / PUFFS;
        age -= std::floor(age);
        const Point3 drift{0.8 * std::sin(3 * age + fire.phase) + 2.4 * age, 1 + 11 * age,
                           0.5 * std::cos(2 * age + fire.phase)};
        const auto alpha = static_cast<float>(0.62 * std::sin(M_PI * age));
        sprite(smoke, at(fire.point, fire.height) + drift, fire.smoke * (0.7 + 1.5 * age), {},
               {0.13f, 0.12f, 0.11f, alpha});
    }
}
