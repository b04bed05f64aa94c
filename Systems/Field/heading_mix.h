// heading_mix.h
// Walking in any direction where the server knows only eight: the two nearest take turns, so that the way comes out as
// the player meant it, and equally fast in every direction.
#pragma once
#include <array>
#include <string_view>

#include "Platform/Core/plane.h"

class heading_mix {
public:
    // For a way on the ground and how hard the stick is pushed, 0 to 1. `eyes`: as walked in first person.
    void plan(Point way, double push, std::string_view room, std::string_view map, bool eyes);
    void stop();
    // Seconds of walking in one second.
    double rate() const { return _rate; }
    // The direction for the next so many seconds. A `crowded` window has no place for another turn.
    int choose(double seconds, bool crowded) const;
    void walked(int direction, double seconds);

private:
    std::array<int, 2> _pair = {-1, -1};
    // Of the second one.
    double _share = 0;
    double _rate = 1;
    // What the second one was walked too long, in seconds.
    double _debt = 0;
    int _last = -1;
    // Seconds since the last turn.
    double _segment = 0;
};
