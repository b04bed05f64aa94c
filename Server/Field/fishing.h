// fishing.h
// The line in the water: what bites and when, and how it is reeled in.
#pragma once
#include "Server/Field/moment.h"

namespace fishing {

// Lets fish bite and get away, and winds up the line of whoever has left.
void go_on(field_moment& moment);

}
