// wanderers.h
// A dozen people of the world that nobody plays: they walk the yards, warm themselves, ride, and shoot at tins. Where
// each of them is follows from the time alone, so that everybody meets them in the same place.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace wanderers {

// Those who are on a map, as rows of the social snapshot.
Value on(std::string_view map, double now);

}
