// awareness_indicator.h
// The mark over an enemy who has heard something, or who hunts the player.
#pragma once
#include "Platform/Canvas/canvas.h"
#include "Platform/Core/value.h"

namespace awareness_indicator {

// "idle", "suspicious" or "aggressive".
std::string state(const Value& body);
// Pulses by the world's time; nothing over the idle.
void paint(Canvas& canvas, Point at, const Value& body, double now);

}
