#include "Systems/Field/hud_text.h"

#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/ui_theme.h"

namespace {

const Font& font() {
    return FieldTheme::tier_font(FieldTheme::TIERS[0]);
}

}

double hud_text::width(std::string_view text, double points) {
    return font().width(text, points);
}

void hud_text::write(Canvas& canvas, Point place, std::string_view text, double points, const Colour& colour, double edge) {
    if (!text.empty())
        canvas.text(font(), points, place, text,
                    {.colour = chrome_palette::color(colour), .outline = edge, .outline_colour = rgb(0x0b0d0c, 0.82f)});
}
