// safe_frame.h
// Keeps a window in the middle of the safe area, no larger than it, and readable on a phone. It fills the layer that
// the window stands on.
//
//     auto* frame = layer.add<safe_frame>(Size{620, 0}, 16);
//     auto* panel = frame->add<Panel>();
#pragma once
#include "Platform/Interface/control.h"
#include "Systems/UI/safe_layout.h"

class safe_frame : public Control, public safe_layout::Listener {
public:
    // All the room there is.
    static constexpr double ALL = std::numeric_limits<double>::infinity();

    // The size that the window wants; with a height of 0 it is as high as its content. `margin` stays free on every
    // side.
    explicit safe_frame(Size wanted, double margin = 12);
    void set_wanted(Size wanted);
    // On a phone everything in the window is so much larger than on a desktop, as the pages beneath are.
    static constexpr double LARGER = 1.4;
    void safe_layout_changed() override { relayout(); }

protected:
    void arrange() override;

private:
    Size _wanted;
    double _margin;
};
