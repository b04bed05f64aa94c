// reward_material.h
// A card of the battle pass.
#pragma once
#include "Platform/Interface/style_box.h"

struct reward_look {
    bool premium = false;
    Colour rarity = rgb(0x929ca1);
    bool available = false;
    bool claimed = false;

    bool operator==(const reward_look&) const = default;
};

class reward_material : public StyleBox {
public:
    explicit reward_material(const reward_look& look = {}) : StyleBox(10), _look(look) {}
    const reward_look& look() const { return _look; }
    void set_look(const reward_look& look);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    reward_look _look;
};
