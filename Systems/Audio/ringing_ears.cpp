#include "Systems/Audio/ringing_ears.h"

#include <algorithm>
#include <cmath>

#include "Platform/Sound/bus.h"

namespace {

constexpr const char* MUFFLED[] = {"SFX", "Shots", "Ambience", "Music", "UndergroundSFX"};
constexpr const char* MUFFLE = "concussion";
constexpr double DULL = 420;
// Hertz by which it opens over the last second.
constexpr double OPENING = 16000;

void muffle(double cutoff, bool on) {
    for (const char* name : MUFFLED)
        if (Bus* bus = Bus::find(name)) {
            bus->set(MUFFLE, effects::Filter{effects::Filter::low_pass, cutoff});
            bus->switch_on(MUFFLE, on);
        }
}

// A whine that rises at once and dies away to the end.
Sound ring(double seconds) {
    constexpr int RATE = 22050;
    constexpr double PITCH = 3600, LOUD = 9000, TURN = 6.283185307179586;
    std::vector<int16_t> samples(static_cast<size_t>(RATE * seconds));
    for (size_t i = 0; i < samples.size(); i++) {
        const double time = static_cast<double>(i) / RATE;
        const double left = 1 - static_cast<double>(i) / static_cast<double>(samples.size());
        samples[i] =
            static_cast<int16_t>(std::sin(TURN * PITCH * time) * std::pow(left, 1.6) * std::min(1.0, 30 * time) * LOUD);
    }
    return Sound::of(samples, RATE);
}

}

void ringing_ears::begin(double seconds) {
    // At once: whoever stands so near doesn't hear the bang itself clearly either.
    muffle(DULL, true);
    _left = std::max(_left, seconds);
    if (!_ring) {
        _ring = add<Player>(ring(seconds));
        _ring->set_name("ConcussionRing");
        _ring->set_level(-21);
    }
    _ring->play();
    set_updating(true);
}

void ringing_ears::update(double seconds) {
    _left = std::max(0.0, _left - seconds);
    const double open = 1 - std::min(1.0, _left);
    muffle(_left > 0 ? DULL + open * open * OPENING : DULL, _left > 0);
    if (_left == 0)
        set_updating(false);
}
