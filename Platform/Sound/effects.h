// effects.h
// What a bus can do to all that goes through it. These are settings, for `Bus::set`; changed ones glide.
#pragma once
#include <variant>

namespace effects {

// Nothing comes out louder than that, in decibels. Reacts 3 ms ahead, so that no peak is cut.
struct Limiter {
    double ceiling = -0.5;
};

// Takes away what lies above a pitch, or below it.
struct Filter {
    enum Kind { low_pass, high_pass };
    Kind kind = low_pass;
    double cutoff = 2000;
};

struct Reverb {
    // All from 0 to 1.
    double room = 0.8;
    double damping = 0.5;
    double wet = 0.5;
    double dry = 1;
    double spread = 1;
    // How much bass it leaves out.
    double high_pass = 0;
    // Until the first echo, in seconds, and how much of it comes again each time.
    double delay = 0.15;
    double feedback = 0.4;
};

// Two single echoes, and one that comes again and again, ever duller. Times in seconds, levels in decibels.
struct Echoes {
    struct Tap {
        double after;
        double level;
        // From -1, all at the left, to 1.
        double side;
    };
    double dry = 1;
    Tap first = {0.25, -6, 0.2};
    Tap second = {0.5, -12, -0.4};
    double again_after = 0.34;
    double again_level = -6;
    double again_low_pass = 16000;
};

using Settings = std::variant<Limiter, Filter, Reverb, Echoes>;

}
