// painted_camp.h
// The evening at the fire as a painting, with flame, smoke and sparks: it stands in where the pixel pictures are
// missing.
#pragma once
#include <array>
#include <vector>

#include "Platform/Canvas/canvas.h"

// What rises from a fire. Each particle goes the same way again and again, so that none is remembered.
class camp_particles {
public:
    struct Stop {
        double at;
        Colour colour;
    };
    struct Kind {
        int amount;
        double lifetime;
        Point direction;
        // To either side, in degrees.
        double spread;
        Point gravity;
        double slowest, fastest;
        double smallest, largest;
        // What its size becomes over its life.
        double grows_from, grows_to;
        std::vector<Stop> colours;
    };

    explicit camp_particles(Kind kind);
    // Squares, or a picture of its own size.
    void draw(Canvas& canvas, double time, const Picture& picture = {}) const;

private:
    const Kind _kind;
    std::vector<std::array<double, 3>> _chances;
};

class painted_camp {
public:
    painted_camp();
    void draw_ground(Canvas& canvas, Size size) const;
    // So many seconds after the page was opened.
    void draw_fire(Canvas& canvas, Size size, double time) const;

private:
    const Picture _ground;
    const Picture _soft;
    const camp_particles _smoke;
    const camp_particles _sparks;
};
