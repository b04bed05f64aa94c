// casino.h
// The cascade machine of «Фортовый».
#pragma once
#include "Platform/Core/random.h"
#include "Platform/Core/value.h"

namespace casino {

// One spin: `frames`, `normal_units` (hundredths of the bet) and `bonus`. Nobody's wish has a part in it.
Value spin(Random& luck);

}
