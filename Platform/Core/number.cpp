#include "Platform/Core/number.h"

#include <limits>

int64_t cut(double number) {
    if (std::isnan(number))
        return 0;
    if (number >= 9223372036854775808.0)
        return std::numeric_limits<int64_t>::max();
    if (number <= -9223372036854775808.0)
        return std::numeric_limits<int64_t>::min();
    return static_cast<int64_t>(number);
}

int64_t rounded(double number) {
    return cut(std::round(number));
}

double smoothstep(double from, double to, double value) {
    if (from == to)
        return value < from ? 0 : 1;
    const double t = std::clamp((value - from) / (to - from), 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

double toward(double value, double goal, double step) {
    return std::abs(goal - value) <= step ? goal : value + std::copysign(step, goal - value);
}

double wrapped(double angle) {
    return std::remainder(angle, TAU);
}

int64_t modulo(int64_t number, int64_t divisor) {
    if (divisor == 0 || divisor == -1)
        return 0;
    const int64_t rest = number % divisor;
    return rest < 0 ? rest + std::abs(divisor) : rest;
}
