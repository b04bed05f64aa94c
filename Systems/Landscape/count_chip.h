// count_chip.h
// A red chip in the upper right corner of what it stands on: so many things wait there, or "!".
#pragma once
#include "Platform/Interface/panel.h"
#include "Systems/UI/soft_controls.h"

class count_chip : public Panel {
public:
    explicit count_chip(std::string text);
    // Without a text it isn't there.
    void set_text(std::string text);

    // "99+" for more than that; empty for none.
    static std::string short_count(int64_t count);

private:
    soft_label* _label;
};
