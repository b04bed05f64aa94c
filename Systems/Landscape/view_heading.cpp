#include "Systems/Landscape/view_heading.h"

#include "Platform/Core/format.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

// At least, with a title alone and with a line below it: large letters may need more.
constexpr double HEIGHT = 130, ON_PHONE = 72, HIGHER = 176, HIGHER_ON_PHONE = 104;

}

view_heading::view_heading(std::string title, std::string_view view) : Margin({24, 4, 16, 8}) {
    set_clips(true);
    _view = add<pixel_art>(Picture::load(worded("Data/Art/Retro/ui/views/%s.png", view)), Art::Fit::cover);
    _view->fill_parent();
    add<Drawing>([](Canvas& canvas, Size size) {
        const Colour dark = rgb(0x14191a, 0.85f), clear = rgb(0x14191a, 0);
        canvas.gradient({0, 0.2 * size.y, size.x, 0.8 * size.y}, clear, clear, dark, dark);
    })->fill_parent();
    auto* foot = add<Column>();
    foot->set_align(Fill::end);
    auto* row = foot->add<Row>();
    auto* texts = row->add<Column>();
    texts->set_gap(0);
    texts->set_stretch(1);
    _title = texts->add(FieldTheme::label(std::move(title), 45, FieldTheme::GOLD));
    _title->set_wrapped(true);
    _title->set_most_lines(2);
    _line = texts->add(FieldTheme::label("", 20));
    _line->set_most_lines(1);
    _line->set_visible(false);
    tools = row->add<Row>();
    tools->set_gap(8);
    tools->set_fill(Fill::whole, Fill::end);
}

void view_heading::set_view(const Picture& view) {
    if (view)
        _view->set_picture(view);
}

void view_heading::set_line(std::string line) {
    _line->set_visible(!line.empty());
    _line->set_text(std::move(line));
}

void view_heading::fit(double) {
    const bool phone = safe_layout::phone();
    set_least(0, _line->visible() ? (phone ? HIGHER_ON_PHONE : HIGHER) : phone ? ON_PHONE : HEIGHT);
}
