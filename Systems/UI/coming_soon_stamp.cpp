#include "Systems/UI/coming_soon_stamp.h"

#include <numbers>

#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/ui_theme.h"

coming_soon_stamp::coming_soon_stamp() {
    set_pointer(Pointer::ignores);
    set_clips(true);
    fill_parent();
}

void coming_soon_stamp::draw(Canvas& canvas) {
    constexpr int POINTS = 12;
    const Font& font = FieldTheme::tier_font(POINTS);
    const double size = FieldTheme::font_size(POINTS);
    const double height = std::max(20.0, font.line_height(size));
    const Rect band{-0.75 * this->size().x, -height / 2, 1.5 * this->size().x, height};
    canvas.clip(inside());
    canvas.shift({this->size().x / 2, 0.38 * this->size().y});
    canvas.turn(-22 * std::numbers::pi / 180);
    canvas.rect(band, chrome_palette::color(rgb(0x171a16)));
    for (const double edge : {band.y, band.bottom()})
        canvas.line({band.x, edge}, {band.right(), edge}, chrome_palette::color(rgb(0x625844)));
    FieldTheme::draw_text(canvas, font, {band.x, (font.ascent(size) - font.descent(size)) / 2}, "Скоро", Align::center,
                          band.width, POINTS, rgb(0xc7af7d));
}
