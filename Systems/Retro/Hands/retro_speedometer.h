// retro_speedometer.h
// How fast one rides, and how much fuel is left: a dial over the field.
#pragma once
#include <optional>

#include "Platform/Interface/control.h"

class canvas;

class retro_speedometer : public Control {
public:
    // To be set before it enters the tree: it measures how the character moves there.
    const ::canvas* state = nullptr;

    // The end of the scale for a vehicle's rules, in kilometres an hour.
    static double top(const Value& rules);

protected:
    void assemble() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    struct Dial {
        Point center = {};
        double radius = 0;
    };
    void _draw_scale(Canvas& canvas, const Dial& dial, double top) const;
    void _draw_fuel(Canvas& canvas, const Dial& dial, double liters, double tank) const;

    double _speed = 0;
    std::optional<Point> _last;
};
