// passing_time.h
// What goes on by itself while the server isn't asked: needs, rest, and every timed job.
#pragma once
#include "Platform/Core/value.h"

// Brings a profile forward to `now`, which is its `travel.updated_at` afterwards.
void pass_time(Value& profile, double now);
