/*
 * Measures and paints words for the map in two manners: outlined letters over a soft dark
 * gradient, and letters on an edged plate. The area functions tell which rectangle a text will
 * take, and the drawing functions use them too, so a caller can look for room first. Captions take
 * their size from the theme's scaling, plates from a capped one of their own.
 */
#include "Systems/Map/map_captions.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/server_time.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

namespace {

const Picture& shadow() {
    constexpr auto shade = [](float opacity) { return Colour{0.015f, 0.025f, 0.02f, opacity}; };
    static const Picture picture(radial_gradient(
        128, 64, {{0, shade(0.86f)}, {0.25, shade(0.78f)}, {0.55, shade(0.43f)}, {0.9, shade(0.03f)}, {1, shade(0)}}));
    return picture;
}

// For players who want large letters. Names twice as large would hide the map.
double followed(double letters) {
    // Letters of 24 become 30 at a factor of 1.25, and stay 30 at a factor of 2.
    return std::round(letters * std::min(1.25, text_scale::factor()));
}

}

void map_captions::draw(Canvas& canvas, const std::string& text, Point place, int points, const Colour& colour) {
    const Rect around = area(text, place, points);
    canvas.picture(shadow(), {around.x - 18, around.y - 10, around.width + 36, around.height + 20});
    outlined(canvas, FieldTheme::CAPTION_FONT, place, text, points, colour);
}

void map_captions::outlined(Canvas& canvas, const Font& font, Point baseline, std::string_view text, int points,
                            const Colour& colour, Align align) {
    const double width = align == Align::center ? FieldTheme::text_width(font, text, points) : 0;
    FieldTheme::draw_outlined(canvas, font, baseline - Point{std::round(width / 2), 0}, text, points, colour, 3,
                              rgb(0x14100a, 0.8f * colour.a));
}

Rect map_captions::area(const std::string& text, Point place, int points) {
    const double letters = FieldTheme::scaled_size(points),
                 width = FieldTheme::text_width(FieldTheme::CAPTION_FONT, text, points);
    // Reaches 5 to each side, 3 above the letters and 4 below the baseline for their tails.
    return {place.x - width / 2 - 5, place.y - letters - 3, width + 10, letters + 7};
}

std::string map_captions::duration(double seconds) {
    return std::isfinite(seconds) ? countdown_clock(seconds) : "—";
}

Rect map_captions::plate_area(Point center, const std::string& text, double letters) {
    letters = followed(letters);
    const Size size{std::round(FieldTheme::tier_font(24).width(text, letters)) + 16, letters + 10};
    return {(center - size / 2), size};
}

void map_captions::draw_plate(Canvas& canvas, Point center, const std::string& text, double letters,
                              const Plate& plate) {
    // plate_area scales the letters itself, so it must get the unscaled size. Scaled beforehand,
    // letters of 20 at a factor of 1.25 would count as 31 instead of 25.
    const Rect area = plate_area(center, text, letters);
    letters = followed(letters);
    canvas.rect(area.grown(2), rgb(0, 0.55f));
    canvas.rect(area, plate.fill);
    canvas.outline(area.grown(-2), plate.edge, 2);
    canvas.text(FieldTheme::tier_font(24), letters, {area.x + 8, area.y + letters + 1}, text, plate.ink);
}
