// slot_look.h
// How a place for a thing looks on the pages of fire and well: green once something is there, with a golden edge while
// its choices are open.
#pragma once
#include "Systems/UI/ui_theme.h"

inline void dress_slot(Button& slot, bool filled, bool open) {
    const Colour fill = filled ? rgb(0x30452f) : FieldTheme::PANEL;
    const Colour edge = open ? FieldTheme::GOLD : filled ? FieldTheme::GREEN : FieldTheme::BORDER;
    const auto look = [&](float darker) {
        return FieldTheme::box(fill.darkened(darker), edge.darkened(darker), 4, 10);
    };
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed"})
        slot.override(state, look(0));
    slot.override("disabled", look(0.25f));
}
