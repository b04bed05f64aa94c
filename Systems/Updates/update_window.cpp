#include "Systems/Updates/update_window.h"

#include "Platform/Interface/range.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/music_toggle.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/ui_theme.h"

namespace {

void set_caption(Button& button, const char* caption) {
    button.set_visible(*caption != '\0');
    button.set_text(caption);
    button.set_name(caption);
}

}

update_window::update_window(int number, double width, bool music) : Layer(number), _width(width), _has_music(music) {
    set_pointer(Pointer::takes);
    join_group(safe_layout::LISTENERS);
    set_visible(false);
}

soft_label* update_window::add_text(Control& column, int points, const Colour& colour, std::string text) {
    auto* label = column.add(FieldTheme::label(std::move(text), points, colour));
    label->set_wrapped(true);
    label->set_align(Align::center);
    return label;
}

void update_window::assemble() {
    add<Shade>(rgb(0, 0.8f))->fill_parent();
    auto* panel = add<safe_frame>(Size{_width, 0}, 16)->add<Panel>();
    panel->set_style(FieldTheme::plaque(18));
    floating_panel::attach(*panel);
    auto* column = panel->add<Column>();
    column->set_gap(14);
    _title = add_text(*column, 30, FieldTheme::GOLD);
    _details = add_text(*column, 23, FieldTheme::TEXT);
    _bar = column->add<Progress>();
    _bar->set_least(0, 24);
    _state = add_text(*column, 20, FieldTheme::MUTED);

    auto* answers = column->add<Row>();
    _answers = answers;
    const auto add_answer = [this, answers](bool first) {
        auto* button = answers->add<soft_button>();
        button->set_least(0, 64);
        button->set_stretch(1);
        button->pressed.connect(this, [this, first] { answered.emit(first); });
        return button;
    };
    _first = add_answer(true);
    FieldTheme::primary(*_first);
    _second = add_answer(false);
    set_answers("");
    if (_has_music)
        _music = add<music_toggle>();
}

void update_window::arrange() {
    for (Control* part : parts())
        place_by_anchor(*part);
    if (_music)
        place(*_music, music_toggle::corner());
}

void update_window::say(std::string title, std::string details, std::string state) {
    set_visible(true);
    _title->set_text(std::move(title));
    _details->set_text(std::move(details));
    set_state(std::move(state));
}

void update_window::set_state(std::string state) {
    _state->set_visible(!state.empty());
    _state->set_text(std::move(state));
}

void update_window::set_title(std::string title) {
    _title->set_text(std::move(title));
}

void update_window::set_share(double share) {
    _bar->set_visible(share >= 0);
    _bar->set_value(std::max(share, 0.0));
}

void update_window::set_answers(const char* first, const char* second, bool works) {
    set_caption(*_first, first);
    set_caption(*_second, second);
    _first->set_enabled(!works);
    _answers->set_visible(_first->visible() || _second->visible());
}
