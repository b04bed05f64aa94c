// limbs.h
// What all bodies of the field are made with: joints, legs and fur. Centimetres; bodies look toward the viewer.
#pragma once
#include "Tools/Art/Solids/look.h"

namespace limbs {

// Where a limb bends between its two ends, toward `bent`; ends too far away are reached for as far as it goes.
Spot3 joint(Spot3 from, Spot3& to, float upper, float lower, Spot3 bent);

// Straight hair all over what was added since so many triangles: so many strips, so long, swept this way.
struct Fur {
    int count = 900;
    float longest = 7;
    Spot3 swept = {0, -0.3f, -1};
    // Longer on top of the body.
    float crest = 0;
    // Above this height only.
    float above = -1000;
};
void fur(Solids& solids, size_t since, const Fur& fur);

// What follows is of this, with old dirt on it.
void of_worn(Solids& solids, std::string_view material);

// The daylight that all figures stand in, `feet` of it taken at the ground, and the dust of the place on them.
Light daylight(const Sight& sight, float feet);
void dust(Solids& solids);
// Instead of the dust: white cloth is white.
void wash(Solids& solids);
// Whatever it does, it stays on the ground.
void lay_down(Solids& solids);

}
