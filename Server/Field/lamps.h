// lamps.h
// Flashlights and night-vision goggles: switching them, and the batteries that they eat.
#pragma once
#include "Server/Field/moment.h"

namespace lamps {

void go_on(field_moment& moment);

}
