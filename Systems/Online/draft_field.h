// draft_field.h
// A line that the player writes to others, with the button that sends it. What is on its way stays there, selected: if
// it is refused, it can be mended, and whoever writes on begins anew.
#pragma once
#include "Systems/UI/soft_controls.h"

class draft_field : public soft_line_edit {
public:
    draft_field(std::string placeholder, int most);
    Held<soft_button> button(const char* caption);

    // What the player sends, as he wrote it; never a text in which there is nothing to see.
    Signal<std::string> sent;
    // That text has arrived. What was written since stays: then false.
    bool delivered(std::string_view text);

protected:
    void enter() override;

private:
    void _send();
};
