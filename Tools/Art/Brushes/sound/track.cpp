/*
 * Basic tools for samples: glides, a filter, a slow random curve and resampling. Filter and Wander
 * carry state from one sample to the next, so each sound needs its own, fed in order.
 */
#include "Tools/Art/Brushes/sound/track.h"

#include <algorithm>
#include <cmath>

namespace sound {

Glide::Glide(const Value& ends, double otherwise)
    : from(ends.is_list() ? ends[0].real() : ends.real(otherwise)),
      to(ends.is_list() ? ends[1].real() : ends.real(otherwise)) {}

double Glide::at(double share) const {
    // Equal ratios in equal times: from 100 to 400, halfway is 200. The ends must share a sign and
    // not be 0, unless they are equal.
    return from == to ? from : from * std::pow(to / from, share);
}

void Filter::tune(double pitch) {
    // The tangent runs off to infinity at half the rate, so the pitch is held to at most 21600.
    _g = static_cast<float>(std::tan(TURN / 2 * std::clamp(pitch, 10.0, 0.45 * RATE) / RATE));
    _a = 1 / (1 + _g * (_g + _damping));
}

float Filter::passed(float sample) {
    const float rest = sample - _low;
    const float band = _a * (_band + _g * rest);
    const float low = _low + _g * band;
    // Both memories step by the trapezoid rule, and must do so after band and low are known.
    _band = 2 * band - _band;
    _low = 2 * low - _low;
    return _kind == Kind::low ? low : _kind == Kind::band ? band * _damping : sample - _damping * band - low;
}

void filter(Samples& samples, Filter::Kind kind, const Glide& pitch, double sharpness) {
    constexpr size_t STEP = 64;
    Filter filter(kind, sharpness);
    for (size_t i = 0; i < samples.size(); i++) {
        // A gliding pitch is tuned anew every 64 samples, a constant one only at the start.
        if (i % STEP == 0 && (i == 0 || pitch.from != pitch.to))
            filter.tune(pitch.at(static_cast<double>(i) / static_cast<double>(samples.size())));
        samples[i] = filter.passed(samples[i]);
    }
}

Wander::Wander(double rate, Random& random)
    : _random(random), _step(rate / RATE), _from(random.real()), _to(random.real()) {}

double Wander::next() {
    _place += _step;
    if (_place >= 1) {
        _place -= 1;
        _from = _to;
        _to = _random.real();
    }
    // The slope is 0 at both ends, so successive pieces join without a kink.
    return _from + (_to - _from) * _place * _place * (3 - 2 * _place);
}

Samples stretched(const Samples& samples, const Glide& pitch) {
    Samples out;
    if (pitch.from == 1 && pitch.to == 1)
        return samples;
    // Stops before the last sample, as each step also reads its neighbour; the size turns double
    // first, so empty input gives -1 and no step.
    for (double place = 0; place < static_cast<double>(samples.size()) - 1;) {
        const auto before = static_cast<size_t>(place);
        const auto share = static_cast<float>(place - static_cast<double>(before));
        out.push_back(samples[before] + (samples[before + 1] - samples[before]) * share);
        place += pitch.at(place / static_cast<double>(samples.size()));
    }
    return out;
}

}
