#include "Systems/Retro/Place/retro_precipitation.h"

namespace {

constexpr double DEGREES = M_PI / 180;
// Less of it isn't seen.
constexpr double LEAST = 0.15;
constexpr int MOST_SPLASHES = 320;
constexpr Colour RAIN{0.7f, 0.76f, 0.85f}, SNOW{0.92f, 0.94f, 1}, SPLASH{0.78f, 0.84f, 0.92f, 0.75f};

// Falls from a layer above the camera, a little ahead, down to the ground.
ParticleLook falling(int count, double speed, Size size, const Colour& colour) {
    const double life = 9 / speed;
    return {.count = count,
            .life = life,
            .room = {36, 2, 36},
            .way = {0.15, -1, 0.05},
            .spread = 6 * DEGREES,
            .slowest = speed * 0.8,
            .fastest = speed * 1.2,
            .pull = {},
            .size = size,
            .colour = colour,
            .facing = Facing::upright,
            .fades_near = 4,
            .ahead = life};
}

// A crown of water that a drop throws up.
Picture crown() {
    constexpr std::string_view ROWS[] = {".#....#.", "..#..#..", "#.###..#", ".######."};
    Image image(8, 4);
    for (int y = 0; y < 4; y++)
        for (int x = 0; x < 8; x++)
            if (ROWS[y][static_cast<size_t>(x)] == '#')
                image.set(x, y, {255, 255, 255, 255});
    return Picture(image);
}

}

RetroPrecipitation::RetroPrecipitation(const Camera* camera) : _camera(camera) {
    _rain = add<Particles>(falling(1100, 14, {0.02, 0.45}, RAIN), Point3{0, 7, -4});
    _snow = add<Particles>(falling(900, 1.2, {0.05, 0.05}, SNOW), Point3{0, 7, -4});
    _splashes = add<Particles>(ParticleLook{.count = MOST_SPLASHES,
                                            .life = 0.28,
                                            .room = {24, 0.02, 24},
                                            .pull = {},
                                            .size = {0.12, 0.06},
                                            .sizes = {0.4f, 1, 0.5f, 0},
                                            .colour = SPLASH,
                                            .picture = crown(),
                                            .facing = Facing::upright});
    set({}, 1);
}

void RetroPrecipitation::assemble() {
    set_late(true);
    set_updating(true);
    _follow();
}

void RetroPrecipitation::set(const WeatherState& weather, double light) {
    const double strength = weather.strength > LEAST ? weather.strength : 0;
    _rain->flowing = _splashes->flowing = weather.kind == "rain" && strength > 0;
    _snow->flowing = weather.kind == "snow" && strength > 0;
    // Even at night, something of it glistens.
    const auto bright = static_cast<float>(std::max(light, 0.3));
    const Colour shine{bright, bright, bright};
    _rain->look.colour = (RAIN * shine).with_alpha(static_cast<float>(std::clamp(strength, 0.3, 0.8)));
    _snow->look.colour = (SNOW * shine).with_alpha(static_cast<float>(std::clamp(strength + 0.2, 0.3, 1.0)));
    _splashes->look.colour = SPLASH * shine;
    const int splashes = static_cast<int>(MOST_SPLASHES * std::clamp(strength, 0.25, 1.0));
    // Each change begins them anew.
    if (std::abs(splashes - _splashes->look.count) > 40)
        _splashes->look.count = splashes;
}

void RetroPrecipitation::update(double) {
    _follow();
}

void RetroPrecipitation::_follow() {
    const Camera* camera = _camera.get();
    if (!camera)
        return;
    const Transform3 eye = camera->to_world();
    place = eye.origin;
    turn = {0, turn_to_look((-eye.z).ground()), 0};
    _splashes->place = {0, 0.03 - place.y, 0};
}
