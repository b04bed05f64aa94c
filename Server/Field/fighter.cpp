#include "Server/Field/fighter.h"

#include <algorithm>

#include "Data/Models/points.h"
#include "Platform/Core/number.h"

namespace {

// Over which a movement is measured.
constexpr double GLANCE = 0.35;
// Nobody goes round a corner by more than that in a glance, unless he means to go elsewhere.
constexpr double CORNER = 0.8;

}

trail::trail(const Value& marks) {
    for (const Value& mark : marks.items())
        _marks.push_back({mark[0].real(), {mark[1].real(), mark[2].real()}});
}

Value trail::to_value() const {
    Value marks = Value::list();
    for (const Mark& mark : _marks)
        marks.add(Value::list({mark.at, mark.point.x, mark.point.y}));
    return marks;
}

void trail::add(double at, Point point) {
    // Where somebody stood still, the first and the last moment tell all.
    const size_t count = _marks.size();
    if (count > 1 && _marks[count - 1].point == point && _marks[count - 2].point == point)
        _marks.pop_back();
    if (at > last() || _marks.empty())
        _marks.push_back({at, point});
    else
        _marks.back().point = point;
}

void trail::forget(double before) {
    while (_marks.size() > 2 && _marks[1].at < before)
        _marks.erase(_marks.begin());
}

Point trail::at(double time) const {
    if (_marks.empty())
        return {};
    const auto next = std::ranges::lower_bound(_marks, time, {}, &Mark::at);
    if (next == _marks.begin() || next == _marks.end())
        return next == _marks.end() ? _marks.back().point : next->point;
    const Mark& before = *(next - 1);
    const double share = (time - before.at) / std::max(1e-9, next->at - before.at);
    return before.point + (next->point - before.point) * share;
}

Point trail::velocity(double time) const {
    return (at(time) - at(time - GLANCE)) / GLANCE;
}

int64_t wounds::soften(int64_t damage, const Value& profile, double now, int64_t level) {
    // Seconds without a hit until the next one begins another fight, and how long nobody can kill him from then on.
    constexpr double PEACE = 10, WARNING = 3;
    // Longer where people begin, for whoever hasn't shot just now: he still wonders what bites him.
    constexpr int64_t FIRST_LEVELS = 2;
    constexpr double WONDERS = 5, SHOOTS = 3;
    // Of all his health the first hits take no more; whoever has just shot was ready for them.
    constexpr double SURPRISED = 0.3, READY = 0.4;
    if (now > last_at + PEACE) {
        first_at = now;
        taken = 0;
    }
    last_at = now;
    const double shot_at = profile["travel"]["cordon"]["shot_at"].real();
    const double warning = level <= FIRST_LEVELS && now > shot_at + SHOOTS ? WONDERS : WARNING;
    if (now > first_at + warning)
        return damage;
    const bool was_ready = shot_at < first_at && shot_at > first_at - PEACE;
    const double passed = (now - first_at) / warning;
    const double most = mix(was_ready ? READY : SURPRISED, 1.0, passed * passed);
    const auto left = static_cast<int64_t>(profile["stats"]["health"].real() * most) - taken;
    const int64_t softened = std::clamp<int64_t>(left, 0, damage);
    taken += softened;
    return softened;
}

bool trail::stands(double time) const {
    constexpr double LATELY = 1.2, SLOW = 20;
    constexpr int PARTS = 4;
    double walked = 0;
    for (int i = 0; i < PARTS; i++)
        walked += at(time - LATELY * i / PARTS).distance(at(time - LATELY * (i + 1) / PARTS));
    return walked < SLOW * LATELY;
}

double trail::bend(double time) const {
    const Point present = velocity(time), before = velocity(time - GLANCE);
    if (present.length() < 40 || before.length() < 40)
        return 0;
    const double turned = wrapped(present.angle() - before.angle());
    return std::abs(turned) < CORNER ? turned / GLANCE : 0;
}
