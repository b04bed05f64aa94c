// gang_hours.h
// What goes on by itself in the gangs of a world: every hour their territories bring something in, at midnight a new
// day begins, taxes are due, flags change hands.
#pragma once
#include <string_view>

#include "Server/Frame/game.h"

namespace gang_hours {

// Brings all gangs of a world up to the present. May change the profiles of its members: whoever is about to change one
// calls this first.
void go_on(game& all, std::string_view world);

}
