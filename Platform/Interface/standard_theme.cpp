// standard_theme.cpp
#include "Platform/Interface/standard_theme.h"

namespace {

Style flat(unsigned fill, unsigned border, const Sides& margins) {
    Box box;
    box.fill = rgb(fill);
    box.border = rgb(border);
    box.border_width = 1;
    box.radius = 4;
    return std::make_shared<FlatStyle>(box, margins);
}

}

std::shared_ptr<Theme> standard_theme(const Font& font) {
    auto theme = std::make_shared<Theme>();
    theme->set("", "font", font);
    theme->set("", "font_size", 24.0);
    theme->set("", "font_color", rgb(0xd6d2c4));

    theme->set("Panel", "panel", flat(0x23252a, 0x3c4048, 12));

    const Sides button{18, 10, 18, 10};
    theme->set("Button", "normal", flat(0x343941, 0x565d68, button));
    theme->set("Button", "hover", flat(0x3f4650, 0x7d8694, button));
    theme->set("Button", "pressed", flat(0x6b5a32, 0xc29a45, button));
    theme->set("Button", "disabled", flat(0x2a2c30, 0x36393f, button));
    theme->set("Button", "font_disabled_color", rgb(0x77756d));
    return theme;
}
