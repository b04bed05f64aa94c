// machines.h
// What the war and the Hive left walking: drones, harvesters, houses on legs. Each is built by its name.
#pragma once
#include <string_view>

#include "Tools/Art/Brushes/figure/beast.h"

// `broken`: 0 while it lives, 1 when it lies in the grass with its lights out.
void build_machine(Solids& solids, std::string_view name, const Gait& gait, float broken);
