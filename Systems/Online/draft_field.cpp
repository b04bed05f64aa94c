#include "Systems/Online/draft_field.h"

#include "Data/Models/writing.h"
#include "Platform/Core/text.h"
#include "Systems/Settings/desktop_window.h"
#include "Systems/UI/ui_theme.h"

draft_field::draft_field(std::string placeholder, int most) : soft_line_edit(std::move(placeholder)) {
    set_most(most);
    set_stretch(1);
    set_least(0, 52);
    submitted.connect(this, [this] { _send(); });
}

void draft_field::enter() {
    desktop_window::begin_typing(*this);
}

Held<soft_button> draft_field::button(const char* caption) {
    auto made = make<soft_button>(caption);
    made->override("font_size", 22.0);
    made->set_least(0, 46);
    FieldTheme::primary(*made);
    made->pressed.connect(this, [this] { _send(); });
    return made;
}

void draft_field::_send() {
    const std::string written = text();
    if (!writing::shows_anything(written))
        return;
    select_all();
    sent.emit(written);
}

bool draft_field::delivered(std::string_view text) {
    if (this->text() != text)
        return false;
    set_text("");
    return true;
}
