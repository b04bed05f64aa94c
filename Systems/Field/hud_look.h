// hud_look.h
// How things look that lie over the field: letters stand out of any sky, and the world shines through the grounds.
#pragma once
#include <string_view>

#include "Platform/Canvas/canvas.h"

class Button;

namespace hud_look {

// The edge on a plate, and over the open world.
constexpr double ON_PLATE = 1.4, OVER_WORLD = 2.5;

// Of exactly that size, with a dark edge.
double width(std::string_view text, double points);
// `place` is where the baseline begins.
void write(Canvas& canvas, Point place, std::string_view text, double points, const Colour& colour,
           double edge = OVER_WORLD);

void see_through(Button& button);

}
