// wells.h
// Filling a bottle or a canteen at a well (`workshop.well_job`).
#pragma once
#include "Platform/Core/value.h"

namespace wells {

// What is full by now lies in the bag.
void go_on(Value& profile, double now);

}
