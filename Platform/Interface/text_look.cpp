#include "Platform/Interface/text_look.h"

void TextLook::look_up(const Control& control) {
    font = control.font();
    size = control.number("font_size", 24);
    spacing = control.number("line_spacing");
    writing.colour = control.colour("font_color");
    writing.outline = control.number("outline_size");
    writing.outline_colour = control.colour("outline_color", rgb(0));
    writing.shadow = control.colour("shadow_color", rgb(0, 0));
    writing.shadow_offset = {control.number("shadow_x"), control.number("shadow_y")};
}
