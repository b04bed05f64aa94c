// cross_button.h
// The cross that closes a window.
#pragma once
#include "Systems/UI/soft_controls.h"

class cross_button : public soft_button {
public:
    cross_button(std::string name, std::string hint);

protected:
    void draw(Canvas& canvas) override;
};
