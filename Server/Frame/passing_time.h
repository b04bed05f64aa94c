// passing_time.h
// What goes on by itself while the server isn't asked: needs, rest, and every timed job.
#pragma once
#include "Platform/Core/value.h"

// Brings a profile forward to `now`, which is its `travel.updated_at` afterwards.
void pass_time(Value& profile, double now);
// The same for a fighter in a duel: he gets his breath back, and nothing else happens to him.
void pass_breath(Value& profile, double now);
