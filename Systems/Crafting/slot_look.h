// slot_look.h
// How a place for a thing looks on the pages of fire and well: green once something is there, with a golden edge while
// its choices are open.
#pragma once
#include "Systems/UI/steel_style.h"
#include "Systems/UI/ui_theme.h"

inline void dress_slot(Button& slot, bool filled, bool open) {
    constexpr Colour ON_METAL{0.8f, 1, 0.72f};
    const auto look = [&](float darker) {
        // A light fill gives the plate its golden edge.
        return Style(
            std::make_shared<steel_style>(steel_look{.fill = open ? FieldTheme::ACCENT : FieldTheme::PANEL,
                                                     .border = open ? FieldTheme::GOLD : FieldTheme::BORDER,
                                                     .kit_shade = (filled ? ON_METAL : Colour()).darkened(darker)},
                                          Sides(10)));
    };
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed"})
        slot.override(state, look(0));
    slot.override("disabled", look(0.25f));
}
