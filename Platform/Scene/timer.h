// timer.h
// `after(1.8, [this] { … })` and `every(2.5, …)` of a node: calls after real seconds, at most one a frame.
#pragma once
#include "Platform/Scene/activity.h"

// Its timer ends with the node. `stop` and `running` work on an empty one too.
class Timer : public Handle {
public:
    Timer() = default;

private:
    friend class Node;
    using Handle::Handle;
};
