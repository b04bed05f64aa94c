#include "Systems/Landscape/view_heading.h"

#include "Platform/Core/format.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

// At least, with a title alone and with a line below it: large letters may need more.
constexpr double HEIGHT = 130, ON_PHONE = 104, HIGHER = 176;
// How much of the view's height is cut off above: its houses stand on the ground.
constexpr double SKY_CUT = 0.7;

}

view_heading::view_heading(std::string title, std::string_view view) : Margin({24, 4, 16, 8}) {
    set_clips(true);
    _view = add<pixel_art>(Picture::load(worded("Data/Art/Retro/ui/views/%s.png", view)), Art::Fit::cover);
    _view->set_cut(SKY_CUT);
    _view->fill_parent();
    add<Drawing>([this](Canvas& canvas, Size size) {
        draw_shade(canvas, size, tools->children().empty() ? 0 : tools->size().x + margins().right);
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

void view_heading::draw_shade(Canvas& canvas, Size size, double tools) {
    constexpr double OPEN = 0.7, BEFORE_TOOLS = 120;
    const auto dark = [](float much) { return rgb(0x14191a, much); };
    // A whole picture instead of a strip: its words lie at its foot.
    if (constexpr double STRIP = 260; size.y > STRIP)
        return canvas.gradient({0, 0.35 * size.y, size.x, 0.65 * size.y}, dark(0), dark(0), dark(0.9f), dark(0.9f));
    // Falls slowly at first, as far as the words reach.
    const double half = OPEN * size.x / 2;
    canvas.gradient({0, 0, half, size.y}, dark(0.96f), dark(0.7f), dark(0.7f), dark(0.96f));
    canvas.gradient({half, 0, half, size.y}, dark(0.7f), dark(0), dark(0), dark(0.7f));
    if (tools <= 0)
        return;
    const double left = size.x - tools - BEFORE_TOOLS;
    canvas.gradient({left, 0, BEFORE_TOOLS, size.y}, dark(0), dark(0.8f), dark(0.8f), dark(0));
    canvas.rect({left + BEFORE_TOOLS, 0, tools, size.y}, dark(0.8f));
}

void view_heading::set_view(const Picture& view) {
    if (!view)
        return;
    _view->set_picture(view);
    _view->set_cut(0.5);
}

void view_heading::set_line(std::string line) {
    _line->set_visible(!line.empty());
    _line->set_text(std::move(line));
}

void view_heading::set_low() {
    _low = true;
    FieldTheme::set_points(*_title, 30);
    relayout();
}

void view_heading::fit(double) {
    const bool phone = safe_layout::phone();
    set_least(0, _low ? 0 : phone ? ON_PHONE : _line->visible() ? HIGHER : HEIGHT);
}
