#include "Systems/UI/scroll_hint.h"

#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/ui_theme.h"

namespace {

// The longest fade, the part of it that covers all, and how far it reaches beyond the list.
constexpr double FADE = 40;
constexpr double SOLID = 0.35;
constexpr double BLEED = 2;

double band(double hidden) {
    return std::clamp(hidden, FADE / 2, FADE);
}

// Four bars, each shorter than the one above.
void draw_arrow(Canvas& canvas, Point tip, const Colour& colour) {
    for (int bar = 0; bar < 4; bar++) {
        const double half = 8 - 2 * bar;
        canvas.rect({tip.x - half, tip.y - 6 + 2 * bar, 2 * half, 2}, colour);
    }
}

}

scroll_hint::scroll_hint(const Scroll& list, const Colour& fill) : _list(&list), _fill(fill) {
    set_pointer(Pointer::ignores);
}

scroll_hint::Hidden scroll_hint::hidden_extent() const {
    if (!_list)
        return {0, 0};
    return {_list->offset().y, _list->most_offset().y - _list->offset().y};
}

void scroll_hint::draw(Canvas& canvas) {
    const auto [above, below] = hidden_extent();
    const double width = _list ? _list->room().x : 0, height = size().y;
    if (width <= 0 || height < 2 * FADE)
        return;
    const Colour clear = _fill.with_alpha(0);
    if (above > 1) {
        const double end = band(above), solid = SOLID * end;
        canvas.rect({0, -BLEED, width, solid + BLEED}, _fill);
        canvas.gradient({0, solid, width, end - solid}, _fill, _fill, clear, clear);
    }
    if (below > 1) {
        const double start = height - band(below), solid = height - SOLID * band(below);
        canvas.gradient({0, start, width, solid - start}, clear, clear, _fill, _fill);
        canvas.rect({0, solid, width, height + BLEED - solid}, _fill);
        const Point tip{std::round(width / 2), height - 9};
        draw_arrow(canvas, tip + Point{0, 2}, rgb(0, 0.6f));
        draw_arrow(canvas, tip, chrome_palette::color(FieldTheme::GOLD));
    }
}
