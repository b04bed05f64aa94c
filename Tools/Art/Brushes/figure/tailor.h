// tailor.h
// What a coat shows from two metres away: what is worn beneath it, lapels, buttons, pockets and seams.
#pragma once
#include "Platform/Core/value.h"
#include "Tools/Art/Solids/solids.h"

namespace tailor {

// For cloth whose places are told as one sees it from before: x from its middle, y above the hips, z toward the front.
// `coat` is that of a portrait: its kind, and the materials of itself, of what is beneath and of its buttons. `seam`:
// how wide a pixel is, so that seams are as fine as can be.
Print sewn(const Value& coat, const Solids& solids, float seam);

}
