/*
 * Turns `after` and `every` of a node into countdowns, each shared between the tree's timers,
 * which move it on, and the handle the caller gets.
 */
#include "Platform/Scene/timer.h"

#include "Platform/Scene/tree.h"

namespace {

class Countdown final : public Activity {
public:
    Countdown(Node* owner, double seconds, bool repeats, std::function<void()> function)
        : Activity(owner), _length(seconds), _left(seconds), _repeats(repeats), _function(std::move(function)) {}

private:
    void _go_on() override {
        _left -= _seconds();
        if (_left > HAIR)
            return;
        // The overshoot is taken off the next round, so `every` keeps its pace: with a length of
        // 2.5 and -0.01 left, the next call is due after 2.49 s.
        _left += _length;
        // Ticks lost to a long frame stay lost.
        if (_left <= HAIR)
            _left = _length;
        if (!_repeats)
            _finish();
        _function();
    }
    void _let_go() override { _function = nullptr; }

    double _length;
    double _left;
    bool _repeats;
    std::function<void()> _function;
};

}

Timer Node::_count_down(double seconds, bool repeats, std::function<void()> function) {
    auto countdown = std::make_shared<Countdown>(this, seconds, repeats, std::move(function));
    // A closing node gets a countdown that is ended at once and never joins the tree's timers.
    if (closing())
        countdown->end();
    else
        tree()._timers.add(countdown);
    return Timer(std::move(countdown));
}

Timer Node::after(double seconds, std::function<void()> function) {
    return _count_down(seconds, false, std::move(function));
}

Timer Node::every(double seconds, std::function<void()> function) {
    return _count_down(seconds, true, std::move(function));
}
