// parchment_style.h
// The paper of a letter.
#pragma once
#include "Platform/Interface/style_box.h"

class parchment_style : public StyleBox {
public:
    explicit parchment_style(const Sides& margins = 22) : StyleBox(margins) {}
    void draw(Canvas& canvas, const Rect& area) override;
};
