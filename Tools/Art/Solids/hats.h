// hats.h
// What people wear on their heads, in the field and on portraits. It stands where the skull's middle is 9 cm up and the
// face 9 cm before it.
#pragma once
#include "Platform/Core/value.h"
#include "Tools/Art/Solids/solids.h"

// `hat` [kind, material, trim]; `wide`: half of the head's width; `fine`: centimetres between corners.
void add_hat(Solids& solids, const Value& hat, float wide, float fine);
