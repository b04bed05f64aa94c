#include "Platform/Scene/activity.h"

#include <algorithm>

#include "Platform/Core/clock.h"
#include "Platform/Scene/tree.h"

Activity::Activity(Node* owner) : _owner(owner), _began(Clock::now()) {}

void Activity::_finish() {
    _over = true;
    _finished = true;
}

double Activity::_seconds() const {
    return tree().seconds_since(_began);
}

void Activities::go_on() {
    // What begins meanwhile has its first turn in the next frame.
    const size_t count = _all.size();
    for (size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Activity> activity = _all[i];
        if (!activity->_over && activity->_owner->running())
            activity->_go_on();
    }
    sweep();
}

bool Activities::sweep() {
    for (const std::shared_ptr<Activity>& activity : _all)
        if (activity->_owner->closing())
            activity->_over = true;
    const auto goes_on = [](const std::shared_ptr<Activity>& activity) { return !activity->_over; };
    if (std::all_of(_all.begin(), _all.end(), goes_on))
        return false;
    // Letting go runs destructors, and these may begin something new: only when the list is in order again.
    const auto middle = std::stable_partition(_all.begin(), _all.end(), goes_on);
    const std::vector<std::shared_ptr<Activity>> over(middle, _all.end());
    _all.erase(middle, _all.end());
    for (const std::shared_ptr<Activity>& activity : over)
        activity->_let_go();
    return true;
}

void Activities::end() {
    for (const std::shared_ptr<Activity>& activity : _all)
        activity->_over = true;
    sweep();
}
