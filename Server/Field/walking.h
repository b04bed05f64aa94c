// walking.h
// Moving through a room, on foot or not: what the client has done already is done again by the same rules.
#pragma once
#include "Data/Models/geometry.h"
#include "Server/Frame/commands.h"

namespace walking {

// Seconds of steps in one command.
constexpr double MOST_SECONDS = 2.5;

// `seconds_at` is the place of the seconds in a step.
bool valid_steps(const Value& steps, bool (*is_step)(const Value& step));
double seconds_of(const Value& steps, size_t seconds_at);
// Nobody moves faster than time goes by, but for what a delay has saved up.
bool is_too_soon(turn& now, double seconds);
// The character's pace as the client knows it, without the part of running.
double pace(const Value& profile);
// He was at this point after so many of all the seconds that the steps took.
void note(turn& now, Point point, double after, double all);
// There he is now, after a way of so many metres, which counts among his deeds.
void arrive(turn& now, Point point, double metres);

// Tells the client how fast the character moves from now on.
void keep_pace(Value& profile, double now);

}
