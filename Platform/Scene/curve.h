// curve.h
// How a motion speeds up and slows down.
#pragma once

enum class Curve {
    linear,
    sine_in,
    sine_out,
    sine_in_out,
    quad_in,
    quad_out,
    quad_in_out,
    cubic_in,
    cubic_out,
    cubic_in_out,
    // Swings a tenth beyond its end.
    back_in,
    back_out,
    back_in_out,
};

// The share of the way after a share of the time; exactly 0 and 1 at the ends.
double curved(Curve curve, double share);
