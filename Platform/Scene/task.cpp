#include "Platform/Scene/task.h"

#include "Platform/Core/clock.h"
#include "Platform/Scene/tree.h"

void TaskRun::start(std::shared_ptr<TaskRun> run) {
    if (!run->_owner->closing()) {
        run->_first = run->_next = run->_begin();
        run->_proceed();
    } else {
        run->end();
    }
    if (run->over())
        run->_let_go();
    else
        tree()._tasks.add(std::move(run));
}

void TaskRun::_go_on() {
    if (_wait->_over())
        _proceed();
}

// A task that calls another, or returns to its caller, says where to go on and comes back here: however many do so in
// a row, the stack stays low.
void TaskRun::_proceed() {
    _wait = nullptr;
    while (_next && !_wait)
        std::exchange(_next, nullptr).resume();
    if (!_wait)
        _finish();
}

void TaskRun::_let_go() {
    _wait = nullptr;
    if (_first)
        std::exchange(_first, nullptr).destroy();
}

Frames::Frames(int count) : _left(count), _asked(tree().frames()) {}

bool Frames::_over() {
    return tree().frames() != _asked && --_left <= 0;
}

Seconds::Seconds(double seconds) : _left(seconds), _began(Clock::now()) {}

bool Seconds::_over() {
    _left -= tree().seconds_since(_began);
    return _left <= HAIR;
}
