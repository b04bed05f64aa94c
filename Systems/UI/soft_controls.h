// soft_controls.h
// The game's own names for what its pages are made of. All text has a soft shadow, which the theme sets: 2 units, for
// larger letters a fifteenth of their size, paler under a button that is off. A click never takes the keyboard's focus.
#pragma once
#include "Platform/Interface/button.h"
#include "Platform/Interface/check_box.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/text_field.h"

using soft_button = Button;
// A caption with a switch at its end.
using soft_check_button = Switch;
using soft_line_edit = TextField;

class soft_label : public Label {
public:
    using Label::Label;

    // 0 for none, 1 for the usual shadow.
    void set_shadow_strength(double strength);
};
