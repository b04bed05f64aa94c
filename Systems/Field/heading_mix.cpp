#include "Systems/Field/heading_mix.h"

#include "Data/Models/geometry.h"
#include "Platform/Core/number.h"

namespace {

// A direction is kept at least so long.
constexpr double SEGMENT = 0.05;
// What is left of the straight pace halfway between two directions, and so in all of them.
const double PACE = std::cos(PI / 8);

}

void heading_mix::plan(Point way, double push, std::string_view room, std::string_view map, bool eyes) {
    const double heading = std::atan2(-way.x, way.y) / (PI / 4), lower = std::floor(heading);
    const double angle = (heading - lower) * PI / 4;
    const auto index = static_cast<int64_t>(lower);
    const std::array pair = {static_cast<int>(modulo(index, 8)), static_cast<int>(modulo(index + 1, 8))};
    if (pair != _pair)
        _debt = 0;
    _pair = pair;
    const double first = std::sin(PI / 4 - angle) / std::sin(PI / 4) / geometry::walk_speed(room, pair[0], map, eyes);
    const double second = std::sin(angle) / std::sin(PI / 4) / geometry::walk_speed(room, pair[1], map, eyes);
    const double sum = std::max(1e-6, first + second);
    _share = second / sum;
    _rate = push * std::min(1.0, PACE * sum);
}

void heading_mix::stop() {
    _last = -1;
    _debt = 0;
}

int heading_mix::choose(double seconds, bool crowded) const {
    const bool goes_on = _last == _pair[0] || _last == _pair[1];
    if (goes_on && (_segment < SEGMENT || crowded))
        return _last;
    const double second = std::abs(_debt + (_share - 1) * seconds), first = std::abs(_debt + _share * seconds);
    return second < first || (second == first && _share >= 0.5) ? _pair[1] : _pair[0];
}

void heading_mix::walked(int direction, double seconds) {
    _debt += (direction == _pair[1] ? _share - 1 : _share) * seconds;
    _segment = direction == _last ? _segment + seconds : seconds;
    _last = direction;
}
