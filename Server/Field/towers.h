// towers.h
// Radio towers: who still guards one, and the repair for as long as somebody holds on to it.
#pragma once
#include "Server/Field/moment.h"

namespace towers {

// Counts the guards, and ends a repair that was let go.
void go_on(field_moment& moment);

}
