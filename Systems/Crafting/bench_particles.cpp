/*
 * Particles live in three lists that share no code path but the frame: work, burst and gain only
 * append, move ages, shifts and erases, and draw only reads. The caller gives elapsed seconds, so
 * speeds are per second, and y grows downwards, which makes upward speeds negative. Sparks fall,
 * puffs drift and swell, and motes wait out a delay before they home in on a target. Since move
 * removes what has outlived its time, draw can rely on an age below the life.
 */
#include "Systems/Crafting/bench_particles.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/number.h"

namespace {

// Added to the downward speed of sparks alone, per second; puffs keep their speed.
constexpr double FALL = 520;
// Counted from the end of a mote's own delay, not from its birth.
constexpr double FLIGHT = 0.6;
constexpr int64_t MOST_DUST = 28;

Point direction(double angle) {
    return {std::cos(angle), std::sin(angle)};
}

// The transparent rest of what grows old.
Colour faded(const Colour& colour, double age, double life) {
    // Needs age below life, or the alpha would turn negative. A spark at 0.1 of 0.4 seconds keeps
    // 75% of its alpha.
    return colour.with_alpha(colour.a * static_cast<float>(1 - age / life));
}

// For sparks and puffs. Motes have no life of their own and are aged in move.
template <class Things>
void age(Things& things, double seconds) {
    for (auto& one : things)
        one.age += seconds;
    std::erase_if(things, [](const auto& one) { return one.age >= one.life; });
}

}

void bench_particles::clear() {
    _sparks.clear();
    _puffs.clear();
    _motes.clear();
}

void bench_particles::_spark(Point from, double from_angle, double to_angle, double slow, double fast,
                             double short_life, double long_life, const Colour& colour) {
    const Point way = direction(_random.real(from_angle, to_angle)) * _random.real(slow, fast);
    _sparks.push_back({from, way, _random.real(short_life, long_life), colour});
}

Point bench_particles::_around(Point place, double across, double down) {
    return place + Point{_random.real(-across, across), _random.real(-down, down)};
}

// The adders share one signature so that they fit in this table, even where they ignore the speed.
// An unknown effect adds nothing.
void bench_particles::work(std::string_view effect, Point contact, double speed, double seconds) {
    using Add = void (bench_particles::*)(Point, double, double);
    constexpr std::pair<std::string_view, Add> EFFECTS[] = {
        {"sparks", &bench_particles::_add_sparks}, {"smoke", &bench_particles::_add_smoke},
        {"steam", &bench_particles::_add_steam},   {"glint", &bench_particles::_add_glint},
        {"thread", &bench_particles::_add_thread},
    };
    for (const auto& [name, add] : EFFECTS)
        if (name == effect)
            (this->*add)(contact, speed, seconds);
}

void bench_particles::_add_sparks(Point contact, double speed, double seconds) {
    // Counting down to 0 inclusive gives at least one spark a frame. At speed 26 and a frame of
    // 1/60 second the product is 1.3, cut to 1, so two sparks fly. The angles, -2.6 to -0.6, fan
    // out upwards.
    for (int i = static_cast<int>(speed * seconds * 3); i >= 0; i--)
        _spark(contact, -2.6, -0.6, 90, 300, 0.18, 0.45, _random.chance(0.7) ? rgb(0xffd27a) : rgb(0xfff6d8));
}

void bench_particles::_add_smoke(Point contact, double, double seconds) {
    // A chance in proportion to the frame time keeps the rate near nine puffs a second at common
    // frame rates.
    if (_random.chance(seconds * 9))
        _puffs.push_back({Puff::CLOUD,
                          contact,
                          {_random.real(-8, 8), -_random.real(18, 34)},
                          _random.real(4, 7),
                          9,
                          _random.real(1.2, 2),
                          rgb(0x9a9a94)});
    if (_random.chance(seconds * 5))
        _spark(contact, -2.4, -0.7, 40, 110, 0.25, 0.25, rgb(0xfff1a8));
}

void bench_particles::_add_steam(Point contact, double, double seconds) {
    if (_random.chance(seconds * 12))
        _puffs.push_back({Puff::CLOUD,
                          _around(contact, 14, 0),
                          {_random.real(-6, 6), -_random.real(30, 55)},
                          _random.real(5, 9),
                          12,
                          _random.real(1, 1.6),
                          rgb(0xffffff)});
}

void bench_particles::_add_glint(Point contact, double, double seconds) {
    if (_random.chance(seconds * 7))
        _puffs.push_back({Puff::STAR, _around(contact, 30, 20), {}, _random.real(4, 8), 0, 0.45, rgb(0xdff6ff)});
}

void bench_particles::_add_thread(Point contact, double, double seconds) {
    // Threads sink, unlike smoke and steam: their vertical speed is positive.
    if (_random.chance(seconds * 10))
        _puffs.push_back({Puff::MOTE,
                          _around(contact, 4, 0),
                          {_random.real(-30, 30), _random.real(10, 40)},
                          2,
                          0,
                          0.5,
                          rgb(0xf3ecd8)});
}

void bench_particles::burst(Point from, bool ok) {
    for (int i = ok ? 46 : 30; i > 0; i--)
        _spark(from, 0, TAU, 120, 420, 0.35, 0.9, ok ? rgb(0xfff2b0) : rgb(0xff6a3c));
}

void bench_particles::gain(Point from, int64_t dust) {
    // Dust of 5 gives 13 motes and 20 or more gives 28; zero or less gives none. Each starts 0.03
    // seconds after the one before, so the last of 28 leaves after 1.06 seconds.
    for (int64_t i = 0; dust > 0 && i < std::min(MOST_DUST, 8 + dust); i++)
        _motes.push_back(
            {_around(from, 20, 20), 0.25 + 0.03 * static_cast<double>(i), i % 3 == 0 ? rgb(0xd7b8ff) : rgb(0xb9f5c4)});
}

void bench_particles::move(double seconds, Point target) {
    for (Spark& spark : _sparks) {
        // Speed changes before place, so a spark already falls in its first frame.
        spark.speed.y += FALL * seconds;
        spark.at += spark.speed * seconds;
    }
    for (Puff& puff : _puffs) {
        puff.at += puff.speed * seconds;
        puff.radius += puff.growth * seconds;
    }
    age(_sparks, seconds);
    age(_puffs, seconds);
    for (Mote& mote : _motes) {
        mote.age += seconds;
        // The share of the remaining way grows with the time flown and is capped at 1, so a mote
        // can't overshoot. From about 0.31 seconds on it sits on the target, even if that moves,
        // until its flight time is over.
        if (const double flown = mote.age - mote.delay; flown > 0)
            mote.at += (target - mote.at) * std::min(1.0, flown * 3.2);
    }
    std::erase_if(_motes, [](const Mote& mote) { return mote.age >= mote.delay + FLIGHT; });
}

void bench_particles::_draw(Canvas& canvas, const Puff& puff) {
    const Colour colour = faded(puff.colour, puff.age, puff.life);
    if (puff.kind == Puff::CLOUD)
        return canvas.disc(puff.at, puff.radius, colour.with_alpha(colour.a * 0.35f));
    if (puff.kind == Puff::MOTE)
        return canvas.rect({puff.at.x - 1, puff.at.y - 1, 2, 2}, colour);
    // The arms grow from nothing to the full radius at half the life and shrink back again.
    const double arm = puff.radius * std::sin(PI * puff.age / puff.life);
    canvas.line(puff.at - Point{arm, 0}, puff.at + Point{arm, 0}, colour, 2);
    canvas.line(puff.at - Point{0, arm}, puff.at + Point{0, arm}, colour, 2);
}

void bench_particles::draw(Canvas& canvas) const {
    constexpr double STREAK = 0.03;
    for (const Puff& puff : _puffs)
        _draw(canvas, puff);
    for (const Spark& spark : _sparks) {
        // The tail reaches back over the last 0.03 seconds of flight at the present speed, so fast
        // sparks look longer.
        canvas.line(spark.at, spark.at - spark.speed * STREAK, faded(spark.colour, spark.age, spark.life), 3);
        canvas.rect({spark.at.x - 1.5, spark.at.y - 1.5, 3, 3}, faded(rgb(0xfffbea), spark.age, spark.life));
    }
    // Motes still waiting are held in the list but not shown.
    for (const Mote& mote : _motes)
        if (mote.age > mote.delay)
            canvas.rect({mote.at.x - 2, mote.at.y - 2, 4, 4}, mote.colour);
}
