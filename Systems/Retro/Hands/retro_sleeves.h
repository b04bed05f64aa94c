// retro_sleeves.h
// What the picture of a weapon lacks until somebody holds it: the cloth of his jacket on the arms, and the accents of
// the gear set that it belongs to. Painted once, not in every pixel of every frame.
#pragma once
#include "Platform/Picture/image.h"

namespace retro_sleeves {

// `arms` tells for each pixel of the weapon how light it is (red) and where on the cloth it lies (green, blue).
void dress(Image& weapon, const Image& arms, const Image& cloth);
// What was drawn in the one colour takes the other, as bright as it is.
void set_accent(Image& weapon, const Colour& drawn, const Colour& wanted);

}
