// soft_controls.h
// The game's own names for what its pages are made of. All text has a soft shadow, which the theme sets: 2 units, for
// larger letters a fifteenth of their size, paler on a button that is off. A click never takes the keyboard's focus.
#pragma once
#include "Platform/Interface/button.h"
#include "Platform/Interface/check_box.h"
#include "Platform/Interface/text_field.h"
#include "Systems/UI/soft_label.h"

using soft_button = Button;
using soft_line_edit = TextField;

// A caption with its box at the far end.
class soft_check_button : public CheckBox {
public:
    explicit soft_check_button(std::string text = {}) : CheckBox(std::move(text)) { set_box_at_end(true); }
};
