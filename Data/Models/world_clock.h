// world_clock.h
// The running world time of the played character, and the time of day that follows from it.
//
// The server's stamps are the only source of time: each profile anchors the clock, the device's own clock carries it
// on.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace world_clock {

// Feeds a profile to the clock and gives the new anchor. For one character time never runs backwards.
double observe(const Value& profile);
// The world time now; 0 for any character but the observed one.
double current(std::string_view character);

// `day_cycle` of the world definitions.
const Value& rules();
// Seconds since sunrise.
double phase(double time);
bool night(double time);
// 0 by day, 1 by night, smooth between.
double darkness(double time);
// What light and dark do to the radius that clears fog.
double multiplier(double time);
// The light factor of the worn device, at least 1.
double lamp(const Value& profile);
double visibility(const Value& profile, double time);

// The hour on the clocks, from 0 up to 24.
double hour(double time);
// "07:05"
std::string caption(double time);

}
