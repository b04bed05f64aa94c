// map_captions.h
// Words on the world map: over a soft shadow, or on a road sign's plate.
#pragma once
#include <string>

#include "Platform/Canvas/canvas.h"

namespace map_captions {

// Centred; `place` is the middle of its baseline.
void draw(Canvas& canvas, const std::string& text, Point place, int points, const Colour& colour);
// Readable on snow and on yellow fields, too.
void outlined(Canvas& canvas, const Font& font, Point baseline, std::string_view text, int points, const Colour& colour,
              Align align = Align::center);
Rect area(const std::string& text, Point place, int points);
// Minutes and seconds, "125:00" too; "—" for what never ends.
std::string duration(double seconds);

// A road sign around `center`. Its letters have that very size, whatever the player's text scale.
struct Plate {
    Colour fill;
    Colour edge;
    Colour ink;
};
Rect plate_area(Point center, const std::string& text, double letters);
void draw_plate(Canvas& canvas, Point center, const std::string& text, double letters, const Plate& plate);

}
