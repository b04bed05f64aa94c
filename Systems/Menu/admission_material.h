// admission_material.h
// The metal that the terminal's panels and buttons are made of: dark, grained, in a frame of the interface kit.
// `admission_style::metal` makes it.
#pragma once
#include <string>

#include "Platform/Interface/style_box.h"

class admission_material : public StyleBox {
public:
    // The frame is a piece of the kit; without it nothing is drawn.
    explicit admission_material(std::string frame, const Sides& margins = {})
        : StyleBox(margins), _frame(std::move(frame)) {}

    void set_tint(const Colour& tint);
    void set_selected(bool selected);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    std::string _frame;
    Colour _tint;
    bool _selected = false;
};
