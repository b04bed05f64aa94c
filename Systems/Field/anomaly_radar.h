// anomaly_radar.h
// The screen of the worn detector: a sweep that turns with its scans, what the last one has found, and what the place
// does to whoever looks at it. Everything it knows comes from the server.
#pragma once
#include <string>

#include "Platform/Interface/control.h"

class anomaly_radar : public Control {
public:
    anomaly_radar();

    // The server's time, and where the character is.
    void update_state(const Value& profile, double now, Point player);

protected:
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    struct Scope {
        Point middle;
        // Of the device, and of its screen.
        double outer = 0;
        double radius = 0;
    };

    void _draw_grid(Canvas& canvas, const Scope& scope) const;
    void _draw_sweep(Canvas& canvas, const Scope& scope) const;
    void _draw_blip(Canvas& canvas, const Scope& scope) const;
    void _draw_found(Canvas& canvas, Point at, double radius, float fade) const;
    void _draw_bezel(Canvas& canvas, const Scope& scope) const;
    void _draw_dosimeter(Canvas& canvas, double top) const;

    std::string _style = "signal";
    double _period = 8;
    bool _equipped = false;
    Value _scan = Value::record();
    Point _player;
    double _now = 0;
    // Seconds since the scan that is shown arrived.
    double _ping = 99;
    double _radiation = 0;
    double _dose = 0;
    double _psyche = 0;
};
