// tooltips.h
// What a control says of itself to whoever shows it.
#pragma once
#include "Platform/Interface/control.h"

// The words for a place of the window: of the control given, usually `hovered()`, or of the nearest one above it that
// has any. One that takes the pointer ends the search. Blanks at both ends are cut.
std::string tooltip_for(const Control* control, Point place);
