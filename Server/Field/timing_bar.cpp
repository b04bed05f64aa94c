#include "Server/Field/timing_bar.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/anomaly_model.h"

namespace {

// Seconds.
constexpr double SEEN_BEFORE = 1;
// The client's clock may run ahead by so much.
constexpr double AHEAD = 0.25;
// Where the green begins at the earliest, seen from where the marker starts.
constexpr double LEAST_WAY = 0.3;

}

Value timing_bar::begin(int64_t step, int64_t steps, const Step& its, double now, Random& chance) {
    const double width = std::clamp(its.width, 0.05, 0.6);
    const double way = chance.real(LEAST_WAY + width / 2, 0.97 - width / 2);
    const bool from_the_right = chance.chance(0.5);
    return Value::record({{"step", step},
                          {"steps", steps},
                          {"started_at", now + SEEN_BEFORE},
                          {"center", from_the_right ? 1 - way : way},
                          {"width", width},
                          {"phase", from_the_right ? 1.0 : 0.0},
                          {"speed", its.speed}});
}

timing_bar::Press timing_bar::judge(const Value& bar, const Value& payload, double now, const Value& rules) {
    const double at = payload["at"].real(-1), pressed = bar["started_at"].real() + at;
    const bool counts = payload["step"] == bar["step"] && payload["at"].is_number(0, rules["idle_seconds"].real()) &&
                        pressed <= now + AHEAD && now <= pressed + rules["press_window"].real();
    if (!counts)
        return Press::stale;
    const double off = std::abs(anomaly_model::marker(bar, at) - bar["center"].real());
    return off <= bar["width"].real() / 2 ? Press::hit : Press::missed;
}

bool timing_bar::is_over(const Value& bar, double now, const Value& rules) {
    return now > bar["started_at"].real() + rules["idle_seconds"].real();
}
