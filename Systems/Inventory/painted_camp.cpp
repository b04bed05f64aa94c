#include "Systems/Inventory/painted_camp.h"

#include <cmath>

#include "Platform/Core/number.h"
#include "Platform/Core/random.h"

namespace {

// Where the fire burns on the painting, and the size that it was drawn for.
constexpr Point FIRE{0.222, 0.825};
constexpr Size DRAWN_FOR{440, 470};

// What burns, in pixels as large as the flame's.
struct Wood {
    Rect place;
    const char* colour;
};
constexpr Wood WOOD[] = {{{-32, 0, 64, 6}, "21150e"}, {{-28, -2, 56, 4}, "3b2416"}, {{-24, -2, 18, 2}, "74431f"},
                         {{6, -2, 16, 2}, "74431f"},  {{-10, -2, 14, 2}, "ff8a2c"}, {{-18, 2, 8, 2}, "c2471a"},
                         {{12, 2, 10, 2}, "c2471a"}};

Colour colour_at(const std::vector<camp_particles::Stop>& stops, double place) {
    for (size_t i = 1; i < stops.size(); i++)
        if (place <= stops[i].at)
            return stops[i - 1].colour.mixed(
                stops[i].colour, static_cast<float>((place - stops[i - 1].at) / (stops[i].at - stops[i - 1].at)));
    return stops.back().colour;
}

}

camp_particles::camp_particles(Kind kind) : _kind(std::move(kind)) {
    Random chance = Random::free();
    for (int i = 0; i < _kind.amount; i++)
        _chances.push_back({chance.real(), chance.real(), chance.real()});
}

void camp_particles::draw(Canvas& canvas, double time, const Picture& picture) const {
    for (int i = 0; i < _kind.amount; i++) {
        const auto& [way, speed, girth] = _chances[static_cast<size_t>(i)];
        const double age = std::fmod(time + i * _kind.lifetime / _kind.amount, _kind.lifetime);
        const double life = age / _kind.lifetime, aside = mix(-_kind.spread, _kind.spread, way) * M_PI / 180;
        const Point velocity = _kind.direction.direction().turned(aside) * mix(_kind.slowest, _kind.fastest, speed);
        const Point place = velocity * age + _kind.gravity * (age * age / 2);
        const double grown = mix(_kind.grows_from, _kind.grows_to, smoothstep(0, 1, life));
        const double scale = mix(_kind.smallest, _kind.largest, girth) * grown;
        const Size size = (picture.exists() ? picture.size() : Size{1, 1}) * scale;
        const Colour tint = colour_at(_kind.colours, life);
        if (picture.exists())
            canvas.picture(picture, {place - size / 2, size}, {.tint = tint});
        else
            canvas.rect({place - size / 2, size}, tint);
    }
}

painted_camp::painted_camp()
    : _ground(Picture::load("Data/Art/Environment/shelter_evening.png")),
      _soft(radial_gradient(32, 32, {{0, {1, 1, 1, 1}}, {0.35, {1, 1, 1, 0.55f}}, {1, {1, 1, 1, 0}}})),
      _smoke({.amount = 8,
              .lifetime = 3.6,
              .direction = {-0.18, -1},
              .spread = 12,
              .gravity = {1.3, -1.5},
              .slowest = 12,
              .fastest = 19,
              .smallest = 0.35,
              .largest = 0.7,
              .grows_from = 0.45,
              .grows_to = 2.5,
              .colours = {{0, {0.24f, 0.23f, 0.22f, 0}},
                          {0.2, {0.35f, 0.34f, 0.31f, 0.22f}},
                          {0.7, {0.37f, 0.39f, 0.4f, 0.12f}},
                          {1, {0.4f, 0.42f, 0.43f, 0}}}}),
      _sparks({.amount = 10,
               .lifetime = 1.8,
               .direction = {0.12, -1},
               .spread = 24,
               .gravity = {2, 5},
               .slowest = 24,
               .fastest = 49,
               .smallest = 0.6,
               .largest = 1.3,
               .grows_from = 1,
               .grows_to = 1,
               .colours = {{0, {1, 0.64f, 0.18f, 0.9f}}, {1, {0.7f, 0.13f, 0.015f, 0}}}}) {}

void painted_camp::draw_ground(Canvas& canvas, Size size) const {
    if (_ground.exists())
        canvas.picture(_ground, {{}, size});
}

void painted_camp::draw_fire(Canvas& canvas, Size size, double time) const {
    const Canvas::Scope scope(canvas);
    const double scale = std::min(size.x / DRAWN_FOR.x, size.y / DRAWN_FOR.y);
    canvas.shift({FIRE.x * size.x, FIRE.y * size.y});
    canvas.scale(scale, scale);
    const double glow = 0.16 + 0.035 * std::sin(7.3 * time) + 0.02 * std::sin(11.1 * time);
    const auto additive = [&canvas](const auto& draw) {
        const Canvas::Scope light(canvas);
        canvas.set_blend(Blend::add);
        draw();
    };
    additive([&] {
        canvas.picture(_soft, {-62, -57, 124, 80}, {.tint = {1, 0.34f, 0.07f, static_cast<float>(glow)}});
    });
    {
        const Canvas::Scope above(canvas);
        canvas.shift({0, -22});
        _smoke.draw(canvas, time, _soft);
    }
    {
        const Canvas::Scope burning(canvas);
        Material flame("campfire");
        flame.set("fire_time", time);
        canvas.set_material(flame);
        canvas.rect({-28, -65, 56, 68}, {1, 1, 1, 1});
    }
    for (const Wood& wood : WOOD)
        canvas.rect(wood.place, Colour::from_hex(wood.colour, {}));
    additive([&] {
        canvas.shift({0, -8});
        _sparks.draw(canvas, time);
    });
}
