// state.h
// The canvas at work: where and how it draws at this moment, and the ways in which corners are added.
#pragma once
#include <array>
#include <vector>

#include "Platform/Canvas/canvas.h"
#include "Platform/Canvas/drawing.h"
#include "Platform/Canvas/painter.h"
#include "Platform/Device/stretch.h"
#include "Platform/Picture/letters.h"

namespace canvas_parts {

// A corner of a smoothed shape, and the way on which its edge fades: 1 long, more at sharp corners.
struct Rim {
    Point place;
    Point outward;
};
using Rims = std::vector<Rim>;

// Whole pixels: left, top, right, bottom.
struct Bounds {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    Bounds cut(const Bounds& other) const;
    bool misses(const Rect& area) const {
        return area.x >= right || area.y >= bottom || area.right() <= left || area.bottom() <= top;
    }
};

double snapped(double pixels);

// Clockwise from the upper left.
inline std::array<Point, 4> corners(const Rect& r) {
    return {r.place(), {r.right(), r.y}, {r.right(), r.bottom()}, {r.x, r.bottom()}};
}

}

// Only the canvas itself includes this header.
using namespace canvas_parts;

struct Canvas::State {
    struct Present {
        // Into the surface's units, and on into its pixels.
        Transform units;
        Transform pixels;
        Bounds clip;
        Colour tint;
        float saturation = 1;
        Blend blend = Blend::normal;
        Material material;
    };

    Present now;
    std::vector<Present> kept;
    Collected whole;
    // Where corners go: into the whole, or into what is being recorded.
    Collected* drawing = &whole;
    Ground surface;
    Fit fit;
    Colour background;
    bool clears = true;
    Painted painted;
    // An unseen window has no surface of its own.
    std::unique_ptr<Target> unseen;
    std::vector<PlacedLetter> letters;

    bool is_recording() const { return drawing != &whole; }
    void begin(const Ground& onto, const Fit& placed);
    // All of the surface, without the bars beside it.
    Bounds open() const;

    bool upright() const { return now.pixels.b == 0 && now.pixels.c == 0; }
    // Pixels in a unit; the mean where both axes differ.
    double scale() const { return std::sqrt(std::abs(now.pixels.area())); }
    // The pixels that an upright rectangle covers: whole ones, and at least one where it has any extent.
    Rect covered(const Rect& area) const;

    // Starts a batch for shapes without a picture, and gives the corner that they are made of.
    Vertex ink(const Colour& colour);
    Vertex corner(const Colour& colour, uint16_t flags) const;
    void add_paint(Paint paint);

    // Four corners, clockwise from the upper left, that share everything but their places.
    void quad(const Vertex& basis, const std::array<Point, 4>& places, const Rect& spots);
    void flat(const Rect& pixels, const Colour& colour);
    // A frame inside the edges.
    void frame(const Rect& pixels, const Sides& widths, const Colour& colour);

    // Shapes in pixels without dents: smoothed, and without that.
    void fill(const Rims& rims, const Colour& colour);
    void spread(const Rims& rims, const Colour& colour);
    // What lies between two outlines of as many corners: smoothed, and from one colour to another.
    void band(const Rims& outer, const Rims& inner, const Colour& colour);
    void fade(const Rims& outer, const Rims& inner, const Colour& outside, const Colour& inside);
    void stroke(std::span<const Point> points, double width, bool closed, const Colour& colour);
    Rims rims(std::span<const Point> points) const;
};
