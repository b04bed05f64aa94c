// hover_hint.h
// What the control under a resting mouse says of itself. Pages only give their controls a tooltip.
#pragma once
#include "Platform/Interface/surface.h"

class Panel;
class soft_label;

class hover_hint : public Layer {
public:
    hover_hint();

protected:
    void update(double seconds) override;

private:
    void _show(const std::string& text, Point place);

    Panel* _panel = nullptr;
    soft_label* _label = nullptr;
    // What the mouse rests on, since when and where.
    std::string _text;
    double _rested = 0;
    Point _anchor;
};
