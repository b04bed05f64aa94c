// clock.h
// The program's only clock. A test can hold it and move it by hand.
#pragma once
#include <cstdint>

namespace Clock {

// Seconds since the program started; never goes back.
double now();
int64_t milliseconds();
int64_t microseconds();
// Seconds since 1970, UTC.
double epoch();
// What the device's local time is ahead of UTC, in minutes.
int utc_offset();

// For tests: time stands still at its present value until it is moved or let go.
void hold();
void move(double seconds);
void let_go();

}
