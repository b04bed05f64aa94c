// pencil.h
// Plain hard shapes on a picture.
#pragma once
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Picture/image.h"

namespace pencil {

// With round ends.
void line(Image& picture, Point from, Point to, double width, Pixel pixel);
void path(Image& picture, const std::vector<Point>& points, double width, Pixel pixel);
void polygon(Image& picture, const std::vector<Point>& corners, Pixel pixel);
void oval(Image& picture, Point middle, double across, double down, Pixel pixel);
// A line of single pixels around all that is drawn.
void rim(Image& picture, Pixel pixel);
// Mixes one pixel toward a colour.
void mix(Image& picture, int x, int y, const Colour& with, double share);
// The same for a whole area.
void shade(Image& picture, Area area, const Colour& with, double share);

// From a point to the nearest one between two others.
double distance(Point point, Point from, Point to);
bool inside(const std::vector<Point>& corners, Point point);

}
