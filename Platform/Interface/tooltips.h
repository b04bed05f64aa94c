// tooltips.h
// Shows what the control under a resting mouse says of itself.
#pragma once
#include "Platform/Interface/surface.h"

// The words for a place of the window: of the control given, usually `hovered()`, or of the nearest one above it that
// has any. One that takes the pointer ends the search. Blanks at both ends are cut.
std::string tooltip_for(const Control* control, Point place);

class Label;
class Panel;

class Tooltips : public Layer {
public:
    Tooltips();

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _show(const std::string& text, Point place);

    Panel* _panel = nullptr;
    Label* _label = nullptr;
    // What the mouse rests on, since when and where.
    std::string _text;
    double _rested = 0;
    Point _anchor;
};
