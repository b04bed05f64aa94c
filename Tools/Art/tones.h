// tones.h
// Colours in few steps, as old screens had them.
#pragma once
#include "Platform/Core/colour.h"
#include "Platform/Core/value.h"

// Some way along a list of colours from dark to light, or from top to bottom: 0 is the first, 1 the last. A single
// colour is the same everywhere.
Colour between(const Value& tones, double share);
// A share in so many steps; from one to the next, dots of both mix.
double dotted(double share, int x, int y, double steps);
