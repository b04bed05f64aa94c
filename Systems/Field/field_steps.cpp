#include "Systems/Field/field_steps.h"

#include <algorithm>
#include <numeric>

namespace {

// A shorter rest of the window isn't worth a step of its own.
constexpr double SHORTEST = 0.001;
// What sums of reals may be off.
constexpr double HAIR = 1e-9;

}

bool FieldStep::alike(const FieldStep& other) const {
    return drives == other.drives && direction == other.direction && running == other.running &&
           throttle == other.throttle && steering == other.steering;
}

Value FieldStep::to_value() const {
    if (drives)
        return Value::list({seconds, throttle, 0.0, steering});
    return Value::list({direction, seconds, running});
}

double field_steps::_seconds(const std::vector<FieldStep>& steps) {
    return std::accumulate(steps.begin(), steps.end(), 0.0,
                           [](double sum, const FieldStep& step) { return sum + step.seconds; });
}

double field_steps::room() const {
    return WINDOW - _seconds(_waiting) - _seconds(_under_way);
}

bool field_steps::takes(const FieldStep& step) const {
    return _waiting.size() < MOST || (_waiting.size() > _again && _waiting.back().alike(step));
}

void field_steps::record(const FieldStep& step) {
    if (empty())
        _age = 0;
    if (_waiting.size() > _again && _waiting.back().alike(step))
        _waiting.back().seconds += step.seconds;
    else
        _waiting.push_back(step);
}

Value field_steps::send() {
    Value window = Value::list();
    double seconds = 0;
    size_t whole = 0;
    const size_t most = _again > 0 ? _again : MOST;
    while (whole < _waiting.size() && whole < most && seconds + _waiting[whole].seconds <= WINDOW + HAIR)
        seconds += _waiting[whole++].seconds;
    _under_way.assign(_waiting.begin(), _waiting.begin() + static_cast<std::ptrdiff_t>(whole));
    _waiting.erase(_waiting.begin(), _waiting.begin() + static_cast<std::ptrdiff_t>(whole));
    // The step that would be too long fills the window, and its rest goes on waiting.
    if (const double left = WINDOW - seconds; whole < most && !_waiting.empty() && left >= SHORTEST) {
        _under_way.push_back(_waiting.front());
        _under_way.back().seconds = left;
        _waiting.front().seconds -= left;
    }
    for (const FieldStep& step : _under_way)
        window.add(step.to_value());
    _again = 0;
    _age = 0;
    return window;
}

void field_steps::give_back(bool may_turn_up) {
    if (_under_way.empty())
        return;
    _again = may_turn_up ? _under_way.size() : 0;
    _waiting.insert(_waiting.begin(), _under_way.begin(), _under_way.end());
    _under_way.clear();
}

void field_steps::drop_waiting() {
    _waiting.clear();
    _again = 0;
}

void field_steps::drop_all() {
    drop_waiting();
    _under_way.clear();
}
