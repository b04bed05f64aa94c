#include "Data/Models/boss_motion.h"

#include <algorithm>

#include "Data/Models/points.h"
#include "Platform/Core/number.h"

namespace {

constexpr double SPINS_A_SECOND = 14;

// How much of the time between two moments of the move has passed, 0 to 1.
double share(const Value& motion, const char* from, const char* to, double time) {
    const double start = motion[from].real();
    return std::clamp((time - start) / std::max(0.01, motion[to].real() - start), 0.0, 1.0);
}

Point between(Point from, Point to, double share) {
    return from + (to - from) * share;
}

bool under_way(const Value& motion, std::string_view kind, double time) {
    return boss_motion::active(motion, time) && motion["kind"].view() == kind && time >= motion["start"].real();
}

// How far the roll has turned. It starts slowly and speeds up.
double rolled(const Value& motion, double time) {
    const double v = share(motion, "start", "end", time);
    return motion["spin"].real() * motion["turns"].real() * TAU * (0.35 * v + 0.65 * v * v);
}

}

bool boss_motion::active(const Value& motion, double time) {
    return motion.has("kind") && motion["started"].real() <= time && time < motion["end"].real();
}

Point boss_motion::point(const Value& motion, double time) {
    const std::string_view kind = motion["kind"].view();
    const Point origin = to_point(motion["origin"]);
    const bool begun = time >= motion["start"].real();
    if (kind == "spin")
        return origin;
    if (kind == "blink")
        return begun ? to_point(motion["point"]) : origin;
    if (kind == "leap")
        return between(origin, to_point(motion["point"]), share(motion, "start", "end", time));
    if (!begun)
        return between(origin, to_point(motion["entry"]), share(motion, "started", "start", time));
    const double angle = motion["angle"].real() + rolled(motion, time);
    return to_point(motion["center"]) + Point{std::cos(angle), std::sin(angle)} * motion["radius"].real();
}

int boss_motion::facing(const Value& motion, double time) {
    if (!under_way(motion, "spin", time))
        return -1;
    return static_cast<int>(cut((time - motion["start"].real()) * SPINS_A_SECOND) % 8);
}

double boss_motion::lift(const Value& motion, double time) {
    return under_way(motion, "leap", time)
               ? std::sin(share(motion, "start", "end", time) * PI) * motion["height"].real(LEAP_HEIGHT)
               : 0;
}

double boss_motion::tumble(const Value& motion, double time, double body_radius) {
    if (!under_way(motion, "roll", time))
        return 0;
    return rolled(motion, time) * motion["radius"].real() / std::max(1.0, body_radius);
}
