// achievement_frame.h
// Around an achievement, the richer the higher its tier.
#pragma once
#include "Platform/Interface/style_box.h"

class achievement_frame : public StyleBox {
public:
    // Tiers 1 to 4.
    explicit achievement_frame(int tier = 1, bool earned = false);
    void set(int tier, bool earned);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    int _tier;
    bool _earned;
    Style _plate;
};
