// text_look.h
// How a control writes: font, size, colour, outline and shadow, as the theme says or the control's overrides.
#pragma once
#include "Platform/Interface/control.h"

struct TextLook {
    Font font;
    double size = 24;
    // Between lines.
    double spacing = 0;
    Writing writing;

    void look_up(const Control& control);

    double line() const { return font.line_height(size) + spacing; }
    double height(size_t lines) const { return static_cast<double>(lines) * line() - spacing; }
    double width(std::string_view text) const { return font.width(text, size); }
};
