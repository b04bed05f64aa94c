#include "Systems/Field/awareness_indicator.h"

#include "Systems/UI/ui_theme.h"

std::string awareness_indicator::state(const Value& body) {
    const std::string mode = body["mode"].text();
    if (body["health"].real() <= 0 || body["dormant"].boolean() || body["preparing"].boolean() || mode == "return")
        return "idle";
    return mode == "chase" ? "aggressive" : body["awareness"].text("idle");
}

void awareness_indicator::paint(Canvas& canvas, Point at, const Value& body, double now) {
    const std::string its = state(body);
    const bool hunts = its == "aggressive";
    if (!hunts && its != "suspicious")
        return;
    const Colour colour = hunts ? rgb(0xec443f) : rgb(0xf09e37);
    const auto pulse = static_cast<float>(0.8 + 0.2 * std::sin(4 * now));
    for (int i = 3; i > 0; i--)
        canvas.disc(at, 6 + 2.5 * i, colour.with_alpha(0.035f * pulse));
    if (hunts) {
        canvas.disc(at, 6, {0.1f, 0.02f, 0.01f, 0.9f});
        canvas.disc(at, 4.5, colour.with_alpha(pulse));
        canvas.ring(at, 6, colour.with_alpha(0.7f), 1);
        return;
    }
    const Font& font = FieldTheme::tier_font(24);
    FieldTheme::draw_outlined(canvas, font, at + Point{-FieldTheme::text_width(font, "?", 24) / 2, 8}, "?", 24,
                              colour.with_alpha(pulse), 3, rgb(0, 0.9f));
}
