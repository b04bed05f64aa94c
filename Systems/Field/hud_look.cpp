#include "Systems/Field/hud_look.h"

#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/kit_style.h"
#include "Systems/UI/ui_theme.h"

namespace {

const Font& font() {
    return FieldTheme::tier_font(FieldTheme::TIERS[0]);
}

}

double hud_look::width(std::string_view text, double points) {
    return font().width(text, points);
}

void hud_look::write(Canvas& canvas, Point place, std::string_view text, double points, const Colour& colour,
                     double edge) {
    if (!text.empty())
        canvas.text(font(), points, place, text,
                    {.colour = chrome_palette::color(colour), .outline = edge, .outline_colour = rgb(0x0b0d0c, 0.82f)});
}

void hud_look::see_through(Button& button) {
    constexpr float GROUND = 0.72f;
    constexpr double PADDING = 8;
    constexpr std::pair<const char*, const char*> STATES[] = {{"normal", "button_normal"},
                                                              {"hover", "button_hover"},
                                                              {"pressed", "button_pressed"},
                                                              {"hover_pressed", "button_selected"},
                                                              {"disabled", "button_disabled"}};
    for (const auto& [state, piece] : STATES)
        if (const auto style = kit_style::style(piece, kit_style::SCALE, false, PADDING)) {
            style->set_tint({1, 1, 1, GROUND});
            button.override(state, style);
        }
}
