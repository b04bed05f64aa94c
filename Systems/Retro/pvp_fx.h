// pvp_fx.h
// How the arena's gear sets are seen on whoever wears them.
#pragma once
#include "Platform/Space/particles.h"

namespace pvp_fx {

// Motes that rise around someone who wears a whole set.
Held<Particles> aura(const Colour& colour, double height);

}
