// day_clock.h
// The world's time of day in the corner of the map: a sun that turns into a moon.
#pragma once
#include "Platform/Interface/control.h"

class day_clock : public Control {
public:
    static constexpr double SIDE = 112;

    day_clock();
    // The world time, every frame.
    void set_time(double at);

protected:
    void draw(Canvas& canvas) override;

private:
    double _time = 0;
    double _painted = -1;
};
