#include "Systems/Networking/field_timing.h"

#include <algorithm>
#include <numeric>

#include "Platform/Core/clock.h"
#include "Platform/Core/number.h"

namespace {

constexpr int64_t STALL = 120;
constexpr int64_t LEAST_LOSS = 3000;
constexpr int64_t COMMANDED_LATELY = 1500;
constexpr int64_t PING_HOLDS = 5000;
constexpr int64_t LOSSES_COUNT = 60000;
constexpr size_t MOST_ROUND_TRIPS = 5;

}

void field_timing::note_frame() {
    const int64_t now = Clock::milliseconds();
    if (now - _last_frame > STALL)
        _stalled = now;
    _last_frame = now;
}

void field_timing::note_sent(bool is_command) {
    const int64_t now = Clock::milliseconds();
    _sent = _last_sent = now;
    if (is_command)
        _last_command = now;
}

void field_timing::note_answer(bool arrived, bool in_order) {
    if (!_sent)
        return;
    const int64_t now = Clock::milliseconds();
    int64_t elapsed = now - *_sent;
    if (in_order) {
        _last_heard = now;
    } else {
        _losses.push_back(now);
        elapsed = std::max(elapsed, LEAST_LOSS);
    }
    if (!arrived || _stalled < *_sent)
        _round_trips.push_back(elapsed);
    if (_round_trips.size() > MOST_ROUND_TRIPS)
        _round_trips.pop_front();
    _sent.reset();
}

int field_timing::wait_ms() const {
    return _sent ? static_cast<int>(Clock::milliseconds() - *_sent) : 0;
}

bool field_timing::commanded_lately() const {
    return Clock::milliseconds() - _last_command <= COMMANDED_LATELY;
}

int field_timing::ping_ms() const {
    if (!_sent && (_round_trips.empty() || Clock::milliseconds() - _last_sent > PING_HOLDS))
        return -1;
    const int64_t sum = std::accumulate(_round_trips.begin(), _round_trips.end(), int64_t{0});
    const int64_t mean = _round_trips.empty() ? 0 : rounded(static_cast<double>(sum) / _round_trips.size());
    return std::max(static_cast<int>(mean), wait_ms());
}

int field_timing::losses() const {
    const int64_t since = Clock::milliseconds() - LOSSES_COUNT;
    return static_cast<int>(std::ranges::count_if(_losses, [since](int64_t moment) { return moment > since; }));
}

int field_timing::heard_ms() const {
    return static_cast<int>(std::min(Clock::milliseconds() - _last_heard, -NEVER));
}
