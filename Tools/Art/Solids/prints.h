// prints.h
// What surfaces show: grain, boards, bricks, checks. They see places on the thing itself, in centimetres.
#pragma once
#include <string_view>

#include "Tools/Art/Solids/solids.h"

namespace prints {

// The one that a material has by itself, or none.
Print usual(std::string_view material);
// By its name in a row, with numbers and colours of its own; see prints.cpp. Throws `Fault` where there is none.
Print named(const Value& print);

// Wood that runs along an axis: 0 is x.
Print wood(int along = 0);
// Pieces in rows, so wide and high, each with a tone of its own and a dark joint; every second row is shifted.
Print pieces(float wide, float high, float joint = 0.4f, float depth = 0.3f, float shift = 0.5f);
// Soft spots of another colour over this share.
Print spots(const Colour& colour, float size, float share);
Print knitted(float wide = 1);
// White ones all around what stands upright.
Print flowers(float apart = 5);
// What was outside for years: darker patches.
Print worn();
// One after the other.
Print all(std::initializer_list<Print> prints);

}
