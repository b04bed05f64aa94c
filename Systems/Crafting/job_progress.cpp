/*
 * Turns a job's start and end into a share from 0 to 1 that rises gently while the same job is
 * sampled.
 */
#include "Systems/Crafting/job_progress.h"

#include <algorithm>
#include <utility>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

double job_progress::sample(const Value& job, double now) {
    const double since = Clock::now() - std::exchange(_sampled, Clock::now());
    if (!job.is_record()) {
        _identity.clear();
        return _displayed = 0;
    }
    // At least a second, so equal times can't divide by zero.
    const double start = job["start"].real(), length = std::max(1.0, job["end"].real() - start);
    const double reached = std::clamp((now - start) / length, 0.0, 1.0);
    // With the start in it, a job begun anew under the same id counts as another one and may show
    // less.
    const std::string identity = job["id"].text() + ":" + plain(start);
    // A quarter faster than the job itself: of 10 seconds, a frame of 0.1 may add 0.0125 while the
    // job gains 0.01.
    constexpr double HURRY = 1.25;
    if (std::exchange(_identity, identity) != identity)
        _displayed = reached;
    else
        _displayed = std::max(_displayed, toward(_displayed, reached, since / length * HURRY));
    if (job["phase"].view() == "ready")
        _displayed = 1;
    return _displayed;
}
