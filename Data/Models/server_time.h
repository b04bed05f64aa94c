// server_time.h
// The server's time now, in seconds since 1970: what countdowns run on. It goes on from the profile's stamp and never
// back.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Core/value.h"

double server_time(const Value& profile);

// What a countdown shows of so many seconds: whole ones, and 0 only at its end.
int64_t countdown_seconds(double left);
// The same in minutes and seconds: "02:05", "125:00".
std::string countdown_clock(double left);
