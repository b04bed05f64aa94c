// activity.h
// What a node has going on beside its updates: a timer, a tween or a task. It stands still while its node does.
#pragma once
#include <memory>
#include <vector>

class Node;

// A sum of frames may miss a time by so much.
constexpr double HAIR = 1e-9;

class Activity {
public:
    explicit Activity(Node* owner);
    virtual ~Activity() = default;

    // It never goes on again, and what it holds is let go before its node leaves the tree.
    void end() { _over = true; }
    bool over() const { return _over; }
    // Over because all was done, not because somebody ended it.
    bool finished() const { return _finished; }

protected:
    void _finish();
    // The real time of this frame, without the part before it began.
    double _seconds() const;

    Node* _owner;

private:
    friend class Activities;
    // Once a frame while its node runs.
    virtual void _go_on() = 0;
    // Destroys what it holds; never called from inside `_go_on`.
    virtual void _let_go() = 0;

    double _began;
    bool _over = false;
    bool _finished = false;
};

// The activities of one stage of the frame, in the order in which they began.
class Activities {
public:
    ~Activities() { end(); }

    void add(std::shared_ptr<Activity> activity) { _all.push_back(std::move(activity)); }
    void go_on();
    // Lets go of those that are over or whose node is closing. False if there were none.
    bool sweep();
    void end();

private:
    std::vector<std::shared_ptr<Activity>> _all;
};

// For whoever started it. It may be dropped: the activity goes on either way. An empty one never runs.
class Handle {
public:
    Handle() = default;
    bool running() const { return _activity && !_activity->over(); }
    void stop() {
        if (_activity)
            _activity->end();
    }

protected:
    explicit Handle(std::shared_ptr<Activity> activity) : _activity(std::move(activity)) {}

    std::shared_ptr<Activity> _activity;

private:
    friend class Ending;
};
