// server_time.h
// The server's time now, in seconds since 1970: what countdowns run on. It goes on from the profile's stamp and never
// back.
#pragma once
#include "Platform/Core/value.h"

double server_time(const Value& profile);
