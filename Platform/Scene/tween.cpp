/*
 * Plays a node's tweens as steps on one timeline. The chained calls of `Tween` pass through to a
 * `Motion`, where `add`, `with` and `wait` move the marks that tell when the next step begins. The
 * tree then moves the motion on during its frame: `_go_on` adds to the time, and `_play` calls the
 * steps that are due. On a tween that isn't running, chained calls do nothing.
 */
#include "Platform/Scene/tween.h"

#include <algorithm>
#include <cmath>
#include <list>

#include "Platform/Scene/tree.h"

namespace {

struct Stretch {
    double begin;
    double seconds;
    Curve curve;
    std::function<void(double share, bool begins)> change;
    bool begun = false;
    bool done = false;
};

}

class Motion final : public Activity {
public:
    using Activity::Activity;

    bool opens() const { return _steps.empty() || (_together && _first_group); }
    // For the steps 0.34 s, `with`, 0.2 s, `wait(5.0)`, the first two begin at 0, `_end` is 0.34
    // after both, and what follows the wait begins at 5.34.
    void add(double seconds, Curve curve, std::function<void(double, bool)> change) {
        _first_group = opens();
        _together = false;
        _steps.push_back({_next, seconds, curve, std::move(change)});
        _last_begin = _next;
        _end = std::max(_end, _next + seconds);
        _next = _end;
    }
    void with() {
        _next = _last_begin;
        _together = true;
    }
    void wait(double seconds) {
        _next += seconds;
        _end = std::max(_end, _next);
    }

    bool loops = false;
    bool paused = false;

private:
    void _go_on() override {
        if (paused)
            return;
        _time += std::min(_seconds(), Tree::LONGEST_UPDATE);
        if (!_play() || _time < _end - HAIR)
            return;
        // A loop without length ends after one pass, as `fmod` by 0 gives no number.
        if (!loops || _end <= 0) {
            _finish();
            return;
        }
        // A pass of 2 s that is left at 2.05 goes on at 0.05 in the same frame.
        _time = std::fmod(_time, _end);
        for (Stretch& step : _steps)
            step.begun = step.done = false;
        _play();
    }

    // False if one of the steps has stopped or paused the whole.
    bool _play() {
        for (Stretch& step : _steps) {
            if (step.done || _time < step.begin - HAIR)
                continue;
            const double passed = _time - step.begin;
            // A step of 0 s is done as soon as it is due, so the division below never meets 0. The
            // last call passes exactly 1, whatever the curve or the frame length.
            step.done = passed >= step.seconds - HAIR;
            const bool begins = !std::exchange(step.begun, true);
            step.change(step.done ? 1 : curved(step.curve, passed / step.seconds), begins);
            if (over() || paused)
                return false;
        }
        return true;
    }

    void _let_go() override { _steps.clear(); }

    // A list, since a step may add others while it runs.
    std::list<Stretch> _steps;
    double _time = 0;
    double _end = 0;
    double _next = 0;
    double _last_begin = 0;
    bool _together = false;
    bool _first_group = true;
};

Motion* Tween::_motion() const {
    return static_cast<Motion*>(_activity.get());
}

bool Tween::_opens() const {
    return running() && _motion()->opens();
}

Tween& Tween::_add(double seconds, Curve curve, std::function<void(double, bool)> change) {
    if (running())
        _motion()->add(seconds, curve, std::move(change));
    return *this;
}

Tween& Tween::call(std::function<void()> function) {
    // A step without length: it runs once in each pass.
    return _add(0, Curve::linear, [function = std::move(function)](double, bool) { function(); });
}

Tween& Tween::with() {
    if (running())
        _motion()->with();
    return *this;
}

Tween& Tween::wait(double seconds) {
    if (running())
        _motion()->wait(seconds);
    return *this;
}

Tween& Tween::loop() {
    if (running())
        _motion()->loops = true;
    return *this;
}

void Tween::pause() {
    if (running())
        _motion()->paused = true;
}

void Tween::go_on() {
    if (running())
        _motion()->paused = false;
}

Tween Node::tween() {
    auto motion = std::make_shared<Motion>(this);
    if (closing())
        motion->end();
    else
        tree()._tweens.add(motion);
    return Tween(std::move(motion));
}
