// steel_style.h
// The box behind nearly every panel, button, slot, meter and field: a piece of the interface kit, or brushed metal
// where the kit lacks it. `FieldTheme` makes them; change a look with `set_look`, and whoever wears it is drawn anew.
#pragma once
#include <string>

#include "Platform/Interface/style_box.h"

struct steel_look {
    // Gold and accent fills look chosen, red and green ones colour the metal, dark borders make it dull.
    Colour fill = rgb(0x191918);
    Colour border = rgb(0x827652);
    // A line inside the frame of a window's plate: what is chosen, or a rarity.
    Colour edge = rgb(0, 0);
    // A sunken field; the fill of a meter.
    bool inset = false;
    bool meter = false;
    bool button = false;
    // Smaller corners.
    bool flat_edges = false;
    bool slot_surface = false;
    bool slot_occupied = false;
    bool header_surface = false;
    // In place of the piece that would be chosen.
    std::string kit_piece = {};
    Colour kit_shade = {};

    bool operator==(const steel_look&) const = default;
};

class steel_style : public StyleBox {
public:
    explicit steel_style(const steel_look& look = {}, const Sides& margins = {}) : StyleBox(margins), _look(look) {}

    const steel_look& look() const { return _look; }
    void set_look(const steel_look& look);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    steel_look _look;
};
