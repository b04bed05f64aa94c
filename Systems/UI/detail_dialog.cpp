#include "Systems/UI/detail_dialog.h"

#include "Platform/Core/text.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/text_scale.h"

namespace {

constexpr int NUMBER = 90;
// A dialog wider than this has large buttons in its middle; in others they share the width.
constexpr double NARROW = 360;
constexpr Size LARGE_BUTTON{250, 76};
constexpr double BUTTON_HEIGHT = 48;

}

detail_dialog::detail_dialog() : Popup(NUMBER) {
    set_visible(false);
    set_shade(rgb(0, 0.68f));
    _frame = add<safe_frame>(Size{NARROW, NARROW});
    panel = _frame->add<Panel>();
    panel->set_style(FieldTheme::plaque(12));
    floating_panel::attach(*panel);

    auto* whole = panel->add<Column>();
    whole->set_gap(10);
    heading = whole->add(FieldTheme::label("", 19, FieldTheme::GOLD));
    heading->set_wrapped(true);
    scroll = concept_layout::hinted_scroll(*whole);
    scroll->set_least(0, 100);
    body = scroll->add<Column>();
    body->set_gap(10);
    _actions = whole->add<Row>();
    _actions->set_name("DialogActions");
    cancel = _actions->add(button("Отмена"));
    cancel->pressed.connect(this, [this] { dismiss(); });
    ok = _actions->add(button("Подтвердить"));
    ok->pressed.connect(this, [this] {
        confirmed.emit();
        set_visible(false);
    });
}

Held<soft_button> detail_dialog::button(std::string caption) {
    auto made = make<soft_button>(std::move(caption));
    made->set_least(0, BUTTON_HEIGHT);
    made->set_stretch(1);
    return made;
}

void detail_dialog::write_alike(const soft_button& yes, soft_button& no) {
    no.set_capitals(text::upper(yes.text()) == yes.text());
}

void detail_dialog::popup(std::string title, double height, double width) {
    if (ok->visible())
        write_alike(*ok, *cancel);
    heading->set_text(std::move(title));
    _desired = {width, height};
    _fit();
    const bool large = width > NARROW;
    _actions->set_fill(large ? Fill::center : Fill::whole, Fill::whole);
    for (soft_button* answer : {cancel, ok}) {
        answer->set_least(0, large ? LARGE_BUTTON.y : BUTTON_HEIGHT);
        answer->set_wanted_width(large ? LARGE_BUTTON.x : 0);
        answer->set_wrapped(large);
    }
    set_visible(true);
}

// Larger letters need more room.
void detail_dialog::_fit() {
    _frame->set_wanted(_desired * text_scale::factor());
}
