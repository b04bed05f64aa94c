// pet.h
// The animal that comes along: it runs ahead of its master, where he sees it, and bites whoever is after him.
#pragma once
#include "Server/Field/moment.h"

namespace pet {

// One step of a tenth of a second.
void step(field_moment& moment, double now);
void show(field_moment& moment);

}
