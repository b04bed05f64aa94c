/*
 * Smooths reported places by gliding from where the player is shown to the newest target, over
 * about the time that passed between the last two records.
 */
#include "Systems/Field/remote_motion.h"

#include <algorithm>

#include "Data/Models/points.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/number.h"

namespace {

constexpr double SHORTEST_GLIDE = 0.06;
constexpr double LONGEST_GLIDE = 1.4;

}

bool remote_motion::receive(const Value& field) {
    const int64_t seq = field["seq"].whole(-1);
    const double at = field["sample_at"].real();
    // Either value going back rejects the record; equal ones pass.
    if (seq < _seq || at < _at)
        return false;
    _seq = seq;
    _at = at;
    const double now = Clock::now(), since = now - _received;
    _received = now;
    const Point told = to_point(field["point"]);
    if (!_known) {
        _known = true;
        _point = _from = _target = told;
    } else if (told != _target) {
        _from = _point;
        _target = told;
        _elapsed = 0;
        // Records half a second apart give a glide of 0.5; a first move after 5 seconds gets 1.4.
        _span = std::clamp(since, SHORTEST_GLIDE, LONGEST_GLIDE);
    }
    return true;
}

Point remote_motion::advance(double seconds) {
    _elapsed += seconds;
    _point = _from + (_target - _from) * std::clamp(_elapsed / _span, 0.0, 1.0);
    return _point;
}
