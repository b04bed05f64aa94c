// camps.h
// Fires in the wild (`workshop.camps`): they burn, cook and go out by themselves, whoever looks.
#pragma once
#include "Platform/Core/value.h"

namespace camps {

// Everything happens at its own moment, however long nobody asked: what is done lies in the bag.
void go_on(Value& profile, double now);

}
