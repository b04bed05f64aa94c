// timing_bar.h
// The bar over which a marker runs to and fro until the player presses it in the green: for shards and for fish.
#pragma once
#include "Platform/Core/random.h"
#include "Platform/Core/value.h"

namespace timing_bar {

// What a step is made of: how wide its green is, in shares of the bar, and how many bars the marker runs in a second.
struct Step {
    double width = 0.3;
    double speed = 0.5;
};

// The record of a step, as the client draws it. It is seen for a moment before the marker runs.
Value begin(int64_t step, int64_t steps, const Step& its, double now, Random& chance);

enum class Press {
    hit,
    missed,
    // For a step that is over, or long ago: nothing comes of it.
    stale,
};
// A press counts at the moment that it names, if it doesn't arrive much later: a slow line loses nothing.
Press judge(const Value& bar, const Value& payload, double now, const Value& rules);
// Nobody has pressed in time.
bool is_over(const Value& bar, double now, const Value& rules);

}
