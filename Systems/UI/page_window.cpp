#include "Systems/UI/page_window.h"

#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/safe_frame.h"

namespace {

constexpr Colour REFUSED = rgb(0xe0a39c);
constexpr Size CLOSING{150, 56};

}

page_window::page_window(int number, Size wanted, std::string caption) : Popup(number) {
    set_shade(rgb(0, 0.7f));
    auto* panel = add<safe_frame>(wanted)->add<Panel>();
    panel->set_name("PageWindow");
    panel->set_style(FieldTheme::plaque(14));
    floating_panel::attach(*panel);
    auto* column = panel->add<Column>();
    column->set_gap(10);

    heading = column->add<Row>();
    heading->set_gap(16);
    title = heading->add(FieldTheme::label(std::move(caption), 30, FieldTheme::GOLD));
    title->set_most_lines(1);
    title->set_stretch(1);
    closing = heading->add<soft_button>("ЗАКРЫТЬ");
    closing->set_least(CLOSING);
    closing->pressed.connect(this, [this] { dismiss(); });

    body = column->add<Column>();
    body->set_gap(10);
    body->set_stretch(1, 1);
    _status = column->add(FieldTheme::label("", 20, FieldTheme::MUTED));
    _status->set_name("WindowStatus");
    _status->set_wrapped(true);
    _status->set_visible(false);
}

void page_window::request_ended(const std::string&, const request_failure* refusal) {
    if (refusal)
        say(refusal->message, REFUSED);
}

void page_window::say(const std::string& text, const Colour& colour) {
    _status->set_text(text);
    _status->override("font_color", chrome_palette::color(colour));
    _status->set_visible(!text.empty());
}
