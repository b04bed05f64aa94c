// posed_button.h
// A button in a state that only a hand could bring about.
#pragma once
#include "Platform/Interface/button.h"

class PosedButton : public Button {
public:
    using Button::Button;
    PosedButton* hovered() {
        hover(true);
        return this;
    }
    PosedButton* pressed_down() {
        press({});
        return this;
    }
};
