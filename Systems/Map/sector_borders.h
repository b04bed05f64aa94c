// sector_borders.h
// The borders between the sectors of the world map, as dashed double lines, and the sectors' names.
#pragma once
#include <utility>
#include <vector>

#include "Platform/Canvas/canvas.h"
#include "Systems/Map/map_view.h"

namespace sector_borders {

using Stroke = std::pair<Point, Point>;

// Each side of a sector once, in map points.
std::vector<Stroke> edges();
// The dashes that are seen. They keep their places along the border while the map is moved.
std::vector<Stroke> strokes(const map_view& view);
// The room that the sectors' names take.
std::vector<Rect> captions(const map_view& view);
// How many roads and signs of places would lie over a caption there.
int hidden_by(const map_view& view, const Rect& caption);
void draw(Canvas& canvas, const map_view& view);
void draw_names(Canvas& canvas, const map_view& view);

}
