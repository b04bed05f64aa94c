// number.h
// Small sums on numbers that the whole program agrees on.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

constexpr double PI = std::numbers::pi;
constexpr double TAU = 2 * PI;

// Halves away from zero, clamped to 64 bits; 0 for what isn't a number.
int64_t rounded(double number);
// Cut toward zero, clamped likewise.
int64_t cut(double number);

inline double mix(double from, double to, double share) {
    return from + (to - from) * share;
}
// Where `value` lies between `from` and `to`, 0 to 1, eased at both ends.
double smoothstep(double from, double to, double value);
// The part of the way that is covered in `seconds` by an approach of the given rate.
inline double approach(double rate, double seconds) {
    return 1 - std::exp(-rate * seconds);
}
// `value` moved toward `goal` by at most `step`.
double toward(double value, double goal, double step);
// An angle brought to -pi..pi.
double wrapped(double angle);
// The remainder that is never negative.
int64_t modulo(int64_t number, int64_t divisor);
