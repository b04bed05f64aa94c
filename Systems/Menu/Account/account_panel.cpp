/*
 * Builds the plate that the account page's panels stand on, and the fields they share. The
 * constructor chooses the look, makes the body column and puts a heading into it when there is a
 * title. Derived classes then fill the body through the add helpers, which take the parent as an
 * argument and so serve nested columns and rows as well. Those helpers return widgets already
 * placed in the parent, whereas marked_heading and plain_field hand back a Held widget that the
 * caller still has to add.
 */
#include "Systems/Menu/Account/account_panel.h"

#include "Data/Models/social_limits.h"
#include "Platform/Interface/art.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/folding_row.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double CAPTION = 220;
// Narrower plates have their captions above the fields.
constexpr double ROOM_FOR_CAPTIONS = 440;
constexpr double EYE = 28;

// The eyes of passwords below one another stand a fingertip apart.
double field_height() {
    return safe_layout::phone() ? 62 : 52;
}

}

Held<Row> marked_heading(Held<soft_label> heading) {
    auto row = make<Row>();
    row->set_gap(10);
    auto* bar = row->add<Shade>(AMBER, false);
    bar->set_least(4, 24);
    bar->set_fill(Fill::whole, Fill::center);
    row->add(std::move(heading))->set_stretch(1);
    return row;
}

account_panel::account_panel(profile_view& page, std::string title, Look look) : page(page) {
    const bool dangerous = look == Look::dangerous;
    if (dangerous)
        set_style(FieldTheme::box(rgb(0x35201c), rgb(0x7c4a40), 4, 18));
    else
        set_style(FieldTheme::plaque(10));
    body = add<Column>();
    body->set_gap(10);
    // The body exists by now, so a derived panel may fill it whether or not it has a title.
    if (title.empty())
        return;
    auto heading = FieldTheme::label(std::move(title), 22, dangerous ? rgb(0xe2775c) : AMBER);
    heading->set_wrapped(true);
    if (dangerous)
        body->add(std::move(heading));
    else
        body->add(marked_heading(std::move(heading)));
}

soft_label* account_panel::add_text(Control& parent, std::string text, const Colour& colour) {
    return concept_layout::text(parent, std::move(text), 18, colour);
}

soft_line_edit* account_panel::add_field(Control& parent, std::string caption, Held<soft_line_edit> field) {
    auto* row = parent.add<folding_row>(ROOM_FOR_CAPTIONS);
    row->set_gap(4);
    auto* label = row->add(FieldTheme::label(std::move(caption), 18, FieldTheme::MUTED));
    // With one least width, captions no wider than it let the fields below one another begin at
    // the same place.
    label->set_least(CAPTION, 0);
    soft_line_edit* made = row->add(std::move(field));
    made->set_stretch(1);
    return made;
}

soft_button* account_panel::add_button(Control& parent, std::string caption, std::function<void()> press) {
    soft_button* button = concept_layout::button(parent, std::move(caption), std::move(press));
    button->set_wrapped(true);
    button->set_least(0, 54);
    return button;
}

secret_field::secret_field(std::string placeholder) : soft_line_edit(std::move(placeholder)) {
    set_secret(true);
    set_keyboard(KeyboardKind::password);
    set_most(social_limits::PASSWORD);
    set_least(0, field_height());
    auto* eye = add<soft_button>();
    eye->set_kind("StepButton");
    // Secrecy, icon and tooltip change together here, so they can't disagree; the tooltip names
    // what the next press does.
    const auto show = [this, eye](bool seen) {
        set_secret(!seen);
        eye->set_icon(FieldTheme::icon(seen ? "eye_closed" : "eye_open"), EYE);
        eye->set_tooltip(seen ? "Скрыть пароль" : "Показать пароль");
    };
    show(false);
    // The argument is the present secrecy: while the password is hidden secret() is true, so
    // show(true) reveals it, and the next press calls show(false).
    eye->pressed.connect(this, [this, show] { show(secret()); });
}

Held<soft_line_edit> plain_field(std::string placeholder, int most) {
    auto field = make<soft_line_edit>(std::move(placeholder));
    field->set_most(most);
    field->set_least(0, field_height());
    return field;
}
