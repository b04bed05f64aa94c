// vehicles.h
// What one rides: from the bicycle to the armoured car. They look toward the viewer.
#pragma once
#include <string_view>

#include "Tools/Art/Solids/solids.h"

// By its id in the game; `paint` is what another colour may take the place of.
void build_vehicle(Solids& solids, std::string_view name, const Colour& paint);
