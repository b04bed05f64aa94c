// kit_picture.h
// A piece of the interface kit as a style box: corners keep their size, edges and centre repeat.
#pragma once
#include <string_view>

#include "Platform/Interface/style_box.h"

class kit_picture : public StyleBox {
public:
    kit_picture(std::string_view piece, int scale, bool rotated, const Sides& margins);

    void set_tint(const Colour& tint);
    // Repeated or stretched along each axis.
    void set_tiled(bool across, bool down);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Picture _picture;
    int _scale;
    Nine _nine;
    Look _look;
};
