// hud_text.h
// Letters over the field, which stand out of any sky: of exactly that size, with a dark edge.
#pragma once
#include <string_view>

#include "Platform/Canvas/canvas.h"

namespace hud_text {

// The edge on a plate, and over the open world.
constexpr double ON_PLATE = 1.4, OVER_WORLD = 2.5;

double width(std::string_view text, double points);
// `place` is where the baseline begins.
void write(Canvas& canvas, Point place, std::string_view text, double points, const Colour& colour, double edge = OVER_WORLD);

}
