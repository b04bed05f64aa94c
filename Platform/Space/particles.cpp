#include "Platform/Space/particles.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/number.h"
#include "Platform/Space/scene.h"

namespace {

// Steps in which time that went by before the first frame is made up for.
constexpr double STEP = 1.0 / 30;

template <class Type, class Mix>
Type along(const std::vector<Type>& values, double share, const Type& otherwise, Mix mix) {
    if (values.empty())
        return otherwise;
    const double place = share * static_cast<double>(values.size() - 1);
    const size_t before = std::min(static_cast<size_t>(place), values.size() - 1);
    const size_t after = std::min(before + 1, values.size() - 1);
    return mix(values[before], values[after], static_cast<float>(place - static_cast<double>(before)));
}

}

Particles::Particles() : _random(Random::free()) {
    set_updating(true);
}

Particles::Particles(ParticleLook looks, Point3 at) : Particles() {
    look = std::move(looks);
    place = at;
}

void Particles::restart() {
    _specks.clear();
    _time = 0;
}

bool Particles::over() const {
    const bool waits = flowing && (!look.once || _time == 0);
    return !waits && std::none_of(_specks.begin(), _specks.end(), [](const Speck& s) { return s.alive; });
}

void Particles::assemble() {
    for (double left = look.ahead; left > 0; left -= STEP)
        _move(STEP);
}

void Particles::update(double seconds) {
    _move(seconds);
}

void Particles::_begin(Speck& speck, const Transform3& to_world) {
    const auto spot = [&] { return Point3{_random.real(-1, 1), _random.real(-1, 1), _random.real(-1, 1)}; };
    Point3 at = spot();
    while (look.is_round && at.square() > 1)
        at = spot();
    // Turned away from the middle by up to the spread, to any side.
    const Point3 middle = look.way.direction();
    const Point3 aside = middle.cross(std::abs(middle.y) < 0.9 ? Point3{0, 1, 0} : Point3{1, 0, 0}).direction();
    const double angle = _random.real(0, look.spread), side = _random.real(0, TAU);
    const Point3 way =
        middle * std::cos(angle) + (aside * std::cos(side) + middle.cross(aside) * std::sin(side)) * std::sin(angle);
    speck.place = at * look.room / 2;
    speck.speed = way * _random.real(look.slowest, look.fastest);
    if (!look.moves_along) {
        speck.place = to_world(speck.place);
        speck.speed = to_world.along(speck.speed);
    }
    speck.alive = true;
}

void Particles::_move(double seconds) {
    const auto count = static_cast<size_t>(std::max(look.count, 0));
    const double life = std::max(look.life, 0.01);
    const Transform3 to_world = this->to_world();
    // They come one after the other, or all together.
    for (size_t i = _specks.size(); i < count; i++)
        _specks.emplace_back().age =
            look.once ? -1e-9 : -life * (static_cast<double>(i) + 0.5) / static_cast<double>(count);
    _specks.resize(count);
    _time += seconds;
    const double kept = std::exp(-look.braking * seconds);
    for (Speck& speck : _specks) {
        bool has_turn = speck.age < 0 && speck.age + seconds >= 0;
        speck.age += seconds;
        if (speck.age >= life) {
            speck.alive = false;
            has_turn = !look.once;
            speck.age = look.once ? life : std::fmod(speck.age, life);
        }
        if (has_turn && flowing)
            _begin(speck, to_world);
        if (!speck.alive)
            continue;
        speck.speed = (speck.speed + look.pull * seconds) * kept;
        speck.place += speck.speed * seconds;
    }
}

void Particles::show(space_parts::Scene& scene, const Transform3& to_world) {
    using space_parts::Triple;
    if (!_finish)
        _finish = Finish(FinishLook());
    _finish.set_look({.picture = look.picture,
                      .tint = look.colour,
                      .cover = look.cover,
                      .lit = false,
                      .fogged = look.fogged,
                      .priority = look.priority});
    const space_parts::Eye& eye = scene.eye();
    const Triple right = look.facing == Facing::fully ? eye.right : eye.level_right;
    const Triple up = look.facing == Facing::fully ? eye.up : Triple{0, 1, 0};
    const double life = std::max(look.life, 0.01);
    std::vector<space_parts::Scene::Quad> quads;
    quads.reserve(_specks.size());
    for (const Speck& speck : _specks) {
        if (!speck.alive)
            continue;
        const double share = std::clamp(speck.age / life, 0.0, 1.0);
        const float factor = along(look.sizes, share, 1.0f, [](float a, float b, float t) { return a + (b - a) * t; });
        const Triple middle(look.moves_along ? to_world(speck.place) : speck.place);
        Colour colour = colour_at(look.colours, share);
        if (look.fades_near > 0)
            colour.a *= static_cast<float>(smoothstep(0.3, 1, (middle - eye.place).length() / look.fades_near));
        const auto width = static_cast<float>(look.size.x) * factor / 2,
                   height = static_cast<float>(look.size.y) * factor / 2;
        quads.push_back({middle, right * width, up * height, packed(colour)});
    }
    scene.add(_finish, quads);
}
