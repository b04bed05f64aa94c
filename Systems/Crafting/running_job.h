// running_job.h
// A timed job of the profile as its page follows it: how far it is, how long it still takes, and when the page has to
// ask for its end.
//
//     _job.follow(profile, profile["workshop"]["job"]);                  with each profile
//     if (!busy() && _job.take_due())                                    with each frame
//         ask("craft_finish", Value::record({{"job_id", _job.record()["id"]}}));
#pragma once
#include <cstdint>

#include "Systems/Crafting/job_progress.h"

class running_job {
public:
    // The record, or anything else for none.
    void follow(const Value& profile, const Value& job);
    const Value& record() const { return _job; }

    // Somebody works at it. A job without a `phase` is worked at as long as it is there.
    bool working() const;
    // Before its end it can be given up.
    bool cancellable() const { return working() && now() < _job["end"].real(); }
    // The second of two clicks that began it doesn't mean to give it up.
    bool just_begun() const { return now() < _job["start"].real() + 0.5; }
    // Rounded up; 0 from its end on.
    int64_t seconds_left() const;
    // To be asked in each frame.
    double progress() { return _progress.sample(_job, now()); }
    // True once for each job: its end has come. A refusal doesn't change that, the server ends it by itself.
    bool take_due();

    // The server's clock.
    double now() const;

private:
    Value _profile;
    Value _job;
    job_progress _progress;
    std::string _finished;
};
