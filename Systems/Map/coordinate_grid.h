// coordinate_grid.h
// The lettered rows and numbered columns of the world map.
#pragma once
#include "Platform/Canvas/canvas.h"
#include "Systems/Map/map_view.h"

namespace coordinate_grid {

// `fade` from 0 to 1: how far it has appeared.
void draw(Canvas& canvas, const map_view& view, double fade);

}
