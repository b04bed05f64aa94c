/*
 * Builds the mark in a scope's middle out of small filled rectangles. draw() bundles canvas,
 * middle and radius into a Pen and passes it to the one routine that the name selects. The
 * routines keep no state between calls, so a mark depends on nothing but those arguments. Most
 * lengths grow with the radius, while stroke widths and a few gaps are fixed in pixels, so a small
 * scope shows a coarser mark rather than a thinner one.
 */
#include "Systems/Retro/Hands/retro_reticles.h"

#include "Platform/Core/number.h"

namespace {

constexpr Colour BLACK{0.03f, 0.03f, 0.03f, 0.95f}, INK{0.04f, 0.04f, 0.04f, 0.95f}, RED{0.86f, 0.16f, 0.1f, 0.95f};

// Pixels around the middle.
struct Pen {
    Canvas& canvas;
    Point center;
    double radius;

    // Rounds the corner down to a whole pixel, but leaves width and height as they come.
    void box(double x, double y, double width, double height, const Colour& colour) const {
        canvas.rect({std::floor(center.x + x), std::floor(center.y + y), width, height}, colour);
    }
    // Opens downward.
    void chevron(double x, double y, double arm, const Colour& colour) const {
        // The tip is painted once, because a second coat of a translucent colour would darken it.
        // An arm of 4 gives 9 pixels in 5 rows.
        for (double j = 0; j <= arm; j++) {
            box(x + j, y + j, 1, 1, colour);
            if (j > 0)
                box(x - j, y + j, 1, 1, colour);
        }
    }
};

void draw_mildot(const Pen& pen) {
    // With a radius of 60 the step is 7 and the marks stand 7 to 35 pixels out; below a radius of
    // 8 the step is 0 and they all fall on the middle.
    const double r = pen.radius, step = std::floor(r / 8);
    pen.box(-r, 0, 2 * r, 1, BLACK);
    pen.box(0, -r, 1, 2 * r, BLACK);
    for (const Point way : {Point{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
        for (int i = 1; i <= 5; i++)
            pen.box(way.x * step * i - 0.5, way.y * step * i - 0.5, 2, 2, BLACK);
}

void draw_duplex(const Pen& pen) {
    // With a radius of 60, inner is 19: the thin lines cover pixels -19 to 19, and the thick posts
    // take over at -20 and 20.
    const double r = pen.radius, inner = std::floor(0.32 * r), post = r - inner;
    pen.box(-inner, 0, 2 * inner + 1, 1, BLACK);
    pen.box(0, -inner, 1, 2 * inner + 1, BLACK);
    pen.box(-r, -1, post, 3, BLACK);
    pen.box(inner + 1, -1, post, 3, BLACK);
    pen.box(-1, inner + 1, 3, post, BLACK);
    pen.box(-1, -r, 3, post, BLACK);
}

// Chevrons for growing distances, and a curve on which a man's height tells how far he is.
void draw_pso(const Pen& pen) {
    const double r = pen.radius, unit = std::max(2.0, std::floor(r / 14));
    for (int k = 0; k < 4; k++)
        pen.chevron(0, 2.2 * unit * k, unit, k == 0 ? RED : INK);
    for (int i = 1; i <= 5; i++)
        for (const int side : {-1, 1}) {
            const double tall = std::max(1.0, std::floor(unit * (i % 2 == 0 ? 1 : 0.6)));
            pen.box(side * 1.6 * unit * i, -tall, 1, tall, INK);
        }
    pen.box(-9 * unit, 0, 7 * unit, 1, INK);
    pen.box(2 * unit, 0, 7 * unit, 1, INK);
    // The curve starts 3.6 units above its base line and ends about 0.8 above it, as the drop
    // grows with the power 1.6.
    for (int i = 0; i < 24; i++)
        pen.box(-0.62 * r + 0.55 * unit * i, 0.3 * r + 3 * unit * std::pow(i / 24.0, 1.6), 1, 1, INK);
    pen.box(-0.62 * r, 0.3 * r + 3.6 * unit, 0.42 * r, 1, INK);
}

void draw_digital(const Pen& pen) {
    constexpr Colour GLOW{0.45f, 1, 0.55f, 0.95f};
    const double r = pen.radius, ring = std::floor(0.16 * r);
    pen.canvas.disc(pen.center, r, {0.3f, 1, 0.45f, 0.06f});
    // Of every 12 dots 9 are drawn, which leaves four arcs with gaps between them.
    for (int i = 0; i < 48; i++)
        if (i % 12 < 9) {
            const Point at = Point{ring, 0}.turned(TAU * i / 48);
            pen.box(at.x, at.y, 1, 1, GLOW);
        }
    pen.box(0, 0, 1, 1, GLOW);
    for (int i = 1; i <= 7; i++)
        for (const int side : {-1, 1})
            pen.box(side * (ring + 4 * i), 0, 1, i % 2 ? 2 : 4, GLOW);
    for (int i = 0; i < 5; i++)
        pen.box(-9 + 4 * i, ring + 6, 3, i % 2 ? 2 : 1, GLOW);
}

void draw_chevron(const Pen& pen) {
    constexpr Colour BRIGHT{0.95f, 0.2f, 0.14f, 0.95f}, THIN{0.04f, 0.04f, 0.04f, 0.9f};
    const double r = pen.radius;
    // Starts 6 pixels down, since the chevron fills rows 0 to 4 and one row stays free between
    // them.
    pen.box(0, 6, 1, 0.4 * r, THIN);
    for (int i = 1; i <= 3; i++)
        pen.box(-2, 6 + i * std::floor(0.1 * r), 5, 1, THIN);
    pen.chevron(0, 0, 4, BRIGHT);
}

}

void retro_reticles::draw(Canvas& canvas, std::string_view name, Point center, double radius) {
    const Pen pen{canvas, center, radius};
    // An unknown or empty name ends at the chevron, so a scope always has a mark.
    if (name == "mildot")
        draw_mildot(pen);
    else if (name == "duplex")
        draw_duplex(pen);
    else if (name == "pso")
        draw_pso(pen);
    else if (name == "digital")
        draw_digital(pen);
    else
        draw_chevron(pen);
}
