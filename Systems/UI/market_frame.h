// market_frame.h
// Around the goods of the black market: a frame over a box that lies beneath it; either may be missing.
#pragma once
#include "Platform/Interface/style_box.h"

class market_frame : public StyleBox {
public:
    explicit market_frame(Picture texture = {}, Style background = {}, double corner = 27, double padding = 16)
        : StyleBox(padding), _texture(std::move(texture)), _background(std::move(background)), _corner(corner) {}
    void set_background(Style background);
    void set_corner(double corner);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Picture _texture;
    Style _background;
    double _corner;
};
