// parts.h
// Solids from rows of a table: what brushes share that leave the things themselves to the tables in Recipes/.
//   stuffs  {name: {"of": material, "colour", "shine", "grain", "glows", "print": see Solids/prints.cpp}}
//   parts   [[kind, material, numbers …, {more}], …]:
//             ball  x y z, three radii               box    x y z, three half sides, bevel
//             rod   from x y z, to x y z, thickness at both ends
//             tube  [x, y, z, wide, deep], … smoothly through all of them
//             turned x y z, way x y z, [along, radius], …    a lathe's work
//             board thick, bevel, [x, y], …          an outline cut out
//             sheet four corners, three numbers each
//             group —, the parts in a list           to be moved or repeated as one
//           more: at [x, y, z], turn [right, up, tilt]; many: {"count", "step": [x, y, z]} repeats it
#pragma once
#include "Platform/Core/value.h"
#include "Tools/Art/Solids/solids.h"

// Where the solids stand now. Throws `Fault` for a kind that there isn't.
void build_parts(Solids& solids, const Value& parts, const Value& stuffs);
