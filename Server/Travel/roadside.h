// roadside.h
// What lies beside the roads, anomalies and camps, is a room of the map "world" at a point of it. People step aside
// there from a road or a yard, and come back to where they stood.
#pragma once
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

namespace roadside {

void step_aside(Value& profile, std::string_view room, Point world, double now);
void come_back(Value& profile, double now);
// An anomaly that closes leads out whoever is inside.
void go_on(Value& profile, double now);

}
