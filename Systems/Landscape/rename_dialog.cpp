/*
 * Runs a dialog for a new name that is either being edited or waiting for an answer. While it is
 * edited, each change goes through player_profile's check, which decides on the save button and
 * the error line. Submitting sends the checked name and locks the input until show_error opens it
 * again or the dialog is closed.
 */
#include "Systems/Landscape/rename_dialog.h"

#include "Data/Models/player_profile.h"
#include "Systems/Landscape/concept_layout.h"

namespace {

constexpr Colour REFUSED = rgb(0xd79791);
constexpr Size WANTED{560, 480};

}

rename_dialog::rename_dialog(std::string current_name) {
    set_name("RenameDialog");
    concept_layout::text(*body, "Под этим именем вас увидят другие игроки. Будет использована карточка смены ника.", 13,
                         FieldTheme::MUTED);
    _input = body->add<soft_line_edit>();
    _input->set_name("CharacterNameInput");
    _input->set_least(0, 50);
    _input->set_most(64);
    _input->set_placeholder("Имя персонажа");
    _input->set_text(std::move(current_name));
    concept_layout::text(*body, "3–24 символа: буквы, цифры, пробел, _ или -", 11, FieldTheme::MUTED);
    _status = concept_layout::text(*body, "", 12, REFUSED);
    _status->set_name("RenameStatus");
    _input->changed.connect(this, &rename_dialog::_validate);
    _input->submitted.connect(this, &rename_dialog::_submit);

    cancel->set_name("CancelRename");
    ok->set_name("SaveRename");
    ok->set_text("Сохранить");
    FieldTheme::primary(*ok);
    // It closes when the answer has come.
    ok->pressed.only(this, [this] { _submit(); });
    popup("Имя персонажа", WANTED.y, WANTED.x);
    // The text was set before `changed` was connected, so the first check is made by hand.
    _validate();
    defer([this] {
        _input->take_focus();
        _input->select_all();
    });
}

void rename_dialog::_validate() {
    // While a name is being saved, the status line and the button belong to that.
    if (_pending)
        return;
    const Value result = player_profile::validate_display_name(_input->text());
    ok->set_enabled(result["ok"].boolean());
    _status->set_text(result["error"].text());
    _status->override("font_color", REFUSED);
}

// The input's own signal gets here too, past a disabled button, so the name is checked once more.
// `_pending` lets out one request at a time.
void rename_dialog::_submit() {
    const Value result = player_profile::validate_display_name(_input->text());
    if (_pending || !result["ok"].boolean())
        return;
    _pending = true;
    _input->set_enabled(false);
    _input->release_focus();
    ok->set_enabled(false);
    ok->set_text("Сохранение…");
    _status->override("font_color", FieldTheme::MUTED);
    _status->set_text("Сохраняем новое имя…");
    // The name comes from the check's result, not straight from the input.
    submitted.emit(result["name"].text());
}

void rename_dialog::show_error(const std::string& message) {
    // This must come before _validate, which would otherwise return at once and leave the button
    // disabled. The message is written last, since _validate puts its own error into the same
    // line.
    _pending = false;
    _input->set_enabled(true);
    ok->set_text("Сохранить");
    _validate();
    _status->set_text(message);
}
