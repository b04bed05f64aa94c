// track.h
// Sound at work: samples, 48000 a second, and what can be done to them.
#pragma once
#include <array>
#include <vector>

#include "Platform/Core/random.h"
#include "Platform/Core/value.h"

namespace sound {

constexpr int RATE = 48000;
constexpr double TURN = 6.283185307179586;

using Samples = std::vector<float>;
// Left and right, equally long.
using Track = std::array<Samples, 2>;

// From one value to another over a sound, evenly to the ear: a number, or [from, to].
struct Glide {
    double from;
    double to;
    Glide(const Value& ends, double otherwise);
    double at(double share) const;
};

// Two poles that can take away what lies above a pitch, what lies below it, or both.
class Filter {
public:
    enum Kind { low, high, band };
    Filter(Kind kind, double sharpness = 0.7) : _kind(kind), _damping(static_cast<float>(1 / sharpness)) {}
    void tune(double pitch);
    float passed(float sample);

private:
    Kind _kind;
    float _damping;
    float _g = 0;
    float _a = 0;
    float _band = 0;
    float _low = 0;
};

void filter(Samples& samples, Filter::Kind kind, const Glide& pitch, double sharpness = 0.7);

// A curve that wanders between 0 and 1, that many times a second.
class Wander {
public:
    Wander(double rate, Random& random);
    double next();

private:
    Random& _random;
    double _step;
    double _place = 0;
    double _from;
    double _to;
};

// Another speed, and so another pitch; both may glide.
Samples stretched(const Samples& samples, const Glide& pitch);

}
