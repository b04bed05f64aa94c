// relief.h
// Things as the game shows them: silhouettes of given materials as a height map, lit from the upper left, then reduced
// to few pixels of few tones with a dark outline. Nothing is smoothed.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"
#include "Tools/Art/materials.h"

// A row describes one layer or a list of them, the later over the earlier. Places count in pixels of a picture that is
// 48 wide, whatever size is asked for. Only `shape` and `of` are needed:
//   shape    a drawing of the silhouette package, or an own one as the `d` of an SVG path
//   of       material
//   pieces   instead of both, [[material, drawing], …]: what belongs together and is placed as one
//   at       [x, y, size]: middle and longer side; without it the whole picture is filled
//   turn     degrees, clockwise;  mirror  true;  stretch  wider above 1
//   parts    [[material, x, y], …]: the connected piece there is of another material; with more numbers, all that lies
//            in that polygon
//   inner    material of the gaps inside the drawing (its own in the dark when missing); "none" leaves them open
//   gaps     how wide gaps may be to belong to the thing (2); 0 leaves all open, "all" fills every hole
//   bevel    how far its edges are rounded (3)
//   light    lighter or darker as a whole, about -0.3 to 0.3
Image relief(const Value& layers, int side, Materials& materials);
