// crafts.h
// Work that takes its time and ends by itself (`workshop.job`).
#pragma once
#include "Platform/Core/value.h"

namespace crafts {

// What is done by now lies in the bag.
void go_on(Value& profile, double now);

}
