#include "Systems/Crafting/running_job.h"

#include "Data/Models/server_time.h"

void running_job::follow(const Value& profile, const Value& job) {
    _profile = profile;
    _job = job.is_record() ? job : Value();
}

double running_job::now() const {
    return server_time(_profile);
}

bool running_job::working() const {
    return _job.is_record() && _job["phase"].text("working") == "working";
}

int64_t running_job::seconds_left() const {
    return countdown_seconds(_job["end"].real() - now());
}

bool running_job::take_due() {
    if (!working() || now() < _job["end"].real() || _job["id"].view() == _finished)
        return false;
    _finished = _job["id"].text();
    return true;
}
