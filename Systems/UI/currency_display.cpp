#include "Systems/UI/currency_display.h"

#include "Platform/Core/format.h"
#include "Platform/Interface/surface.h"
#include "Systems/UI/illustrated_frame.h"
#include "Systems/UI/ui_theme.h"

namespace {

// In pixels of the font, which has 15 to its size.
constexpr double FONT_SIZE = 15;
constexpr double DIGIT_HEIGHT = 9;
constexpr double DIGIT_ADVANCE = 6;
constexpr double BESIDE = 3;
// Pixels of the window for one of the font.
constexpr double LEGIBLE = 2;

struct Lamp {
    const char* unit;
    Colour lit;
    Colour dim;
};
constexpr Lamp LAMPS[] = {
    {" ₽", rgb(0x88ef80), {0.24f, 0.55f, 0.29f, 0.2f}},
    {" ЗПС", rgb(0xffac38), {0.6f, 0.3f, 0.06f, 0.2f}},
    {" Жетонов", rgb(0xff7a5e), {0.62f, 0.16f, 0.08f, 0.2f}},
};

const Lamp& lamp_of(Currency currency) {
    return LAMPS[static_cast<size_t>(currency)];
}

}

currency_display::currency_display(Currency currency, int cells) : _currency(currency), _cells(cells) {
    set_least(320, 48);
    set_value(0);
}

void currency_display::set_value(int64_t value) {
    value = std::max<int64_t>(0, value);
    if (value == _value)
        return;
    _value = value;
    set_tooltip(std::to_string(_value) + lamp_of(_currency).unit);
    redraw();
}

void currency_display::set_cells(int cells) {
    if (cells == _cells)
        return;
    _cells = cells;
    redraw();
}

double currency_display::legible_width(int cells) const {
    // Devices are drawn larger on phones than the window's own units.
    return BESIDE + std::ceil(cells * DIGIT_ADVANCE * LEGIBLE / (to_window().a * surface()->pixel()));
}

void currency_display::draw(Canvas& canvas) {
    const Lamp& lamp = lamp_of(_currency);
    illustrated_frame::draw(canvas, inside().grown(3), Picture::load("Data/Art/UI/Atmosphere/glass.png"), 7, 7, true,
                            rgb(0xffffff, 170 / 255.0f));

    const std::string digits = std::to_string(_value);
    const auto count = std::max(static_cast<size_t>(std::max(0, _cells)), digits.size());
    // A pixel of the font covers whole pixels of the window.
    const double unit = canvas.pixel(), cells = static_cast<double>(count);
    const double pixel = std::max(1.0, std::min(std::floor((size().y - 4) * unit / DIGIT_HEIGHT),
                                                std::floor((size().x - BESIDE) * unit / (cells * DIGIT_ADVANCE)))) /
                         unit;
    const auto whole = [unit](double place) { return std::round(place * unit) / unit; };
    const double width = DIGIT_ADVANCE * pixel;
    Point place{whole((size().x - cells * width + pixel) / 2), whole((size().y + DIGIT_HEIGHT * pixel) / 2)};
    for (size_t cell = 0; cell < count; cell++, place.x += width) {
        const auto write = [&](Point at, std::string_view digit, const Colour& colour) {
            canvas.text(FieldTheme::PIXEL_FONT, FONT_SIZE * pixel, at, digit, colour);
        };
        write(place, "8", lamp.dim);
        if (cell < count - digits.size())
            continue;
        const std::string_view digit = std::string_view(digits).substr(cell + digits.size() - count, 1);
        write(place + Point{pixel, pixel}, digit, rgb(0, 0.42f));
        write(place, digit, lamp.lit);
    }
}
