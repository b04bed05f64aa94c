// stretch.h
// How the interface's canvas lies in a window of any size.
#pragma once
#include "Platform/Core/plane.h"

struct Stretch {
    // The least canvas, in units.
    Size canvas{1600, 900};
    // The canvas grows along the window's longer side; else its shape is kept and bars stay free.
    bool expand = true;
    // Only whole multiples of a pixel, and at least one.
    bool whole = false;
    // Enlarges everything, so that less fits.
    double enlarged = 1;

    bool operator==(const Stretch&) const = default;
};

struct Fit {
    // The canvas in units, the window pixels in one unit, and where the canvas begins in the window, in pixels.
    Size size;
    double pixel = 1;
    Point start;

    Point to_units(Point pixels) const { return (pixels - start) / pixel; }
    Point to_pixels(Point units) const { return units * pixel + start; }
};

Fit fit(const Stretch& stretch, Size pixels);
