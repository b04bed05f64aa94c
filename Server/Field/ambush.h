// ambush.h
// Whoever sits at a fire in the wild is found there, once a fire: the beasts stand at the edge of the light first.
#pragma once
#include "Server/Field/moment.h"

namespace ambush {

// When a fire that catches now brings somebody; it may have gone out by then.
double moment(const Value& profile, const Value& camp, double now);
// The warning, and the fight once its time is over.
void go_on(field_moment& moment);

}
