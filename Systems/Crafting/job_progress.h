// job_progress.h
// How far a timed job is, for the eye: it never goes back, and catches up calmly when the server's clock was set right.
#pragma once
#include <string>

#include "Platform/Core/value.h"

class job_progress {
public:
    // The share to show now. The job has `id`, `start`, `end` and maybe a `phase`; anything but a record is none.
    double sample(const Value& job, double now);

private:
    std::string _identity;
    double _displayed = 0;
    double _sampled = 0;
};
