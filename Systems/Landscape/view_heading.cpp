#include "Systems/Landscape/view_heading.h"

#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double HEIGHT = 130, ON_PHONE = 72;

}

view_heading::view_heading(std::string title) {
    set_clips(true);
    add<pixel_art>(Picture::load("Data/Art/Retro/ui/view.png"), Art::Fit::cover)->fill_parent();
    add<Drawing>([](Canvas& canvas, Size size) {
        const Colour dark = rgb(0x14191a, 0.85f), clear = rgb(0x14191a, 0);
        canvas.gradient({0, 0.2 * size.y, size.x, 0.8 * size.y}, clear, clear, dark, dark);
    })->fill_parent();
    _title = add(FieldTheme::label(std::move(title), 45, FieldTheme::GOLD));
    _title->anchor({{0, 1, 1, 1}, {24, -64, -24, -4}});
    _title->set_most_lines(1);
}

void view_heading::fit(double) {
    set_least(0, safe_layout::phone() ? ON_PHONE : HEIGHT);
}
