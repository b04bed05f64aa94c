// range.h
// A value between two ends: shown by a `Progress`, set by a `Slider`.
#pragma once
#include "Platform/Interface/control.h"

class Range : public Control {
public:
    double least_value() const { return _from; }
    double most_value() const { return _to; }
    double value() const { return _value; }
    // 0 at one end, 1 at the other; 0 where both are one.
    double share() const { return _to > _from ? (_value - _from) / (_to - _from) : 0; }
    void set_range(double from, double to);
    // 0 leaves every value possible.
    void set_step(double step);
    // One step, or a twentieth of the way where there are none.
    double notch() const { return _step > 0 ? _step : (_to - _from) / 20; }
    // Clamps, goes to the next step, and tells nobody.
    void set_value(double value);

private:
    double _from = 0;
    double _to = 1;
    double _step = 0;
    double _value = 0;
};

// Wears "background" and, as far as the value goes, "fill".
class Progress : public Range {
public:
    Progress();

protected:
    void restyle() override;
    void draw(Canvas& canvas) override;

private:
    Style _background;
    Style _fill;
};

// A finger sets it to where it comes down, and goes on from there. A wheel doesn't: it would change values on its way
// down a page.
class Slider : public Range {
public:
    explicit Slider(bool down = false);
    bool down() const { return _down; }

    // By the player, for values that differ.
    Signal<double> changed;
    bool dragged() const { return _dragged; }

protected:
    void restyle() override;
    double least_width() override { return _down ? _grabber : 4 * _grabber; }
    double least_height(double) override { return _down ? 4 * _grabber : _grabber; }
    void draw(Canvas& canvas) override;
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override { _set(touch.place); }
    void release(const Touch&) override { _end(); }
    void cancel(const Touch&) override { _end(); }
    void hover(bool over) override;

private:
    void _set(Point place);
    void _change(double value);
    void _end();

    bool _down;
    bool _dragged = false;
    bool _hovered = false;
    double _grabber = 24;
    Style _track;
    Style _fill;
    Style _grabber_style;
    Style _grabber_hover;
};
