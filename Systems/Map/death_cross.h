// death_cross.h
// The cross where a player died, on a map.
#pragma once
#include "Platform/Canvas/canvas.h"

namespace death_cross {

// Its foot stands on the point.
void paint(Canvas& canvas, Point point, double side);

}
