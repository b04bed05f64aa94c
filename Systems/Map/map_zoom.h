// map_zoom.h
// The slider that zooms the world map: up is closer.
#pragma once
#include <optional>

#include "Platform/Interface/control.h"

class map_zoom : public Control {
public:
    static constexpr Size SIZE{44, 190};

    map_zoom();

    // By the player.
    Signal<double> value_changed;

    double value() const { return _value; }
    // Keeps it within the limits; tells nobody.
    void set_value(double value);
    void set_minimum(double minimum);
    double maximum = 6;

protected:
    void restyle() override;
    void draw(Canvas& canvas) override;
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch& touch) override { _lift(touch); }
    void cancel(const Touch& touch) override { _lift(touch); }
    bool key(const Event& event) override;

private:
    void _choose(double value);
    void _follow(double height);
    void _lift(const Touch& touch);

    double _value = 1;
    double _minimum = 1;
    // The finger or the mouse that holds the thumb.
    std::optional<int> _holder;
    Style _track;
    Style _thumb;
};
