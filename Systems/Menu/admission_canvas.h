// admission_canvas.h
// Lays a screen of the terminal out in the safe area, in units of its own: a pixel of the window each, and an interface
// unit in large windows; larger ones where the window is small or a phone's. So letters and frames made of squares stay
// sharp, and there are always about 600 units across and down.
//
// It fills what covers the window, and its child fills it.
#pragma once
#include "Platform/Interface/control.h"
#include "Systems/UI/safe_layout.h"

class admission_canvas : public Control, public safe_layout::Listener {
public:
    // Below this width, in its units, screens put side by side what else stands one below the other.
    static constexpr double NARROW = 950;

    admission_canvas();
    void safe_layout_changed() override { relayout(); }

protected:
    void arrange() override;
};
