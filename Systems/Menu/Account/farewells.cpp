/*
 * Offers to reset the character or delete the account, and to swap to the second character. The
 * first two share a plate that goes through three states: closed, form open, and scheduled, the
 * last being read from a time in the account and not kept here. A press on the main button opens
 * the form, a further one calls the derived confirm(), and once the account carries the due time
 * the plate shows a countdown and a button to call it off. Captions and visibility are set in
 * refresh(), so whatever changes the state must be followed by the page's refreshed signal.
 */
#include "Systems/Menu/Account/farewells.h"

#include "Platform/Core/format.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/Account/mailed_code.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/UI/folding_row.h"

namespace {

constexpr double SIDE_BY_SIDE = 620;
constexpr double BUTTON = 290;
constexpr int LONGEST_NAME = 24;
constexpr Colour LIGHT_RED = rgb(0xf0b8a8);

}

// The words are kept as pointers, and so are the key and the action, so what they point to must
// outlive the plate; the derived classes pass literals. A derived constructor has to set _first
// and _password, which _press() and forget() use unchecked.
farewell_panel::farewell_panel(profile_view& page, const Words& words, const char* due_key, const char* cancel_action)
    : account_panel(page, words.title, Look::dangerous), _words(words), _due_key(due_key) {
    auto* row = body->add<folding_row>(SIDE_BY_SIDE);
    row->set_gap(20);
    auto* texts = row->add<Column>();
    texts->set_gap(8);
    texts->set_stretch(1);
    add_text(*texts, words.warning, FieldTheme::TEXT);
    _countdown = add_text(*texts, "", FieldTheme::GOLD);
    _form = texts->add<Column>();
    _form->set_gap(8);
    _form->set_visible(false);

    auto* buttons = row->add<Column>();
    buttons->set_gap(8);
    const auto add = [&](const char* caption, std::function<void()> press) {
        soft_button* button = add_button(*buttons, caption, std::move(press));
        button->set_least(BUTTON, 56);
        return button;
    };
    // The caption stays empty for now: caption() is pure virtual and can't be called until the
    // derived object is built. The first refresh fills it.
    _go = add("", [this] { _press(); });
    _go->set_name("Go");
    FieldTheme::button_box(*_go, rgb(0x6a2a22), rgb(0xa85c4c), 4, 12);
    _go->override("font_color", LIGHT_RED);
    _cancel = add("Отмена", [this] { _close(); });
    _call_off = add(words.call_off, [&page, cancel_action] { page.send(cancel_action); });
    // The call is virtual, so a derived override runs on the signal and has to call this one
    // itself.
    page.refreshed.connect(this, &farewell_panel::refresh);
}

// The first press opens the form and sends nothing; with the form open the press confirms. The
// signal between them renames the button and brings up the cancel button before the field takes
// the focus.
void farewell_panel::_press() {
    if (is_open())
        return confirm();
    _form->set_visible(true);
    page.refreshed.emit();
    _first->take_focus();
}

// The form is hidden before the signal, because refresh() and caption() read is_open(). What was
// typed doesn't survive closing.
void farewell_panel::_close() {
    _form->set_visible(false);
    forget();
    page.refreshed.emit();
}

void farewell_panel::refresh() {
    const Value& due = page.account()[_due_key];
    const bool scheduled = due.real() > 0;
    // A form still open when the time is set is closed and cleared. This doesn't go through
    // _close(), which would emit refreshed again from within its own handler.
    if (scheduled && is_open()) {
        _form->set_visible(false);
        forget();
    }
    const int left = page.seconds_until(due);
    // Seconds become minutes and seconds: 3600 gives 60:00 and 125 gives 02:05. At zero or below,
    // while the time still stands in the account, the words for the ended countdown appear.
    concept_layout::say(*_countdown, !scheduled ? ""
                                     : left > 0 ? worded("%s: %02d:%02d", _words.remaining, left / 60, left % 60)
                                                : _words.due);
    _go->set_text(caption());
    // Once it is scheduled, calling it off is the one button left; before that the main button
    // stands alone until the form opens.
    _go->set_visible(!scheduled);
    _cancel->set_visible(!scheduled && is_open());
    _call_off->set_visible(scheduled);
    page.offer(*_go, !page.account().empty());
    page.offer(*_cancel);
    page.offer(*_call_off);
}

reset_panel::reset_panel(profile_view& page)
    : farewell_panel(page,
                     {"НАЧАТЬ ЗАНОВО",
                      "Прогресс и имущество будут удалены через 1 час. До этого сброс можно отменить. Аккаунт, ник и "
                      "переписка сохранятся.",
                      "Отменить сброс", "До сброса", "Срок истёк. Ожидаем подтверждения сервера…"},
                     "reset_at", "cancel_reset") {
    set_name("ResetCharacter");
    add_text(*_form, "Для подтверждения введите ник персонажа и текущий пароль.", FieldTheme::MUTED);
    _first = _nickname = _form->add(plain_field("Ник персонажа", LONGEST_NAME));
    _password = _form->add<secret_field>("Текущий пароль");
    _nickname->set_name("ResetNickname");
    _password->set_name("ResetPassword");
}

void reset_panel::confirm() {
    // The fields are read before the password is cleared, so the command keeps it. The nickname
    // stays for another try, but the password has to be typed again.
    const Value fields = Value::record({{"nickname", _nickname->text()}, {"password", _password->text()}});
    _password->set_text("");
    page.send("reset_character", fields);
}

std::string reset_panel::caption() const {
    return is_open() ? "Подтвердить сброс" : "Сбросить прогресс";
}

void reset_panel::forget() {
    farewell_panel::forget();
    _nickname->set_text("");
}

deletion_panel::deletion_panel(profile_view& page)
    : farewell_panel(page,
                     {"УДАЛИТЬ АККАУНТ",
                      "Аккаунт, персонаж, имущество, друзья, переписка и обращения в поддержку будут удалены через 1 "
                      "час без возможности восстановления. До этого удаление можно отменить.",
                      "Отменить удаление", "До удаления аккаунта", "Срок истёк. Аккаунт удаляется…"},
                     "delete_at", "cancel_delete") {
    set_name("DeleteAccount");
    _note = add_text(*_form, "", FieldTheme::MUTED);
    _first = _password = _form->add<secret_field>("Текущий пароль");
    _password->set_name("DeletePassword");
    _code = _form->add<mailed_code>(page, "delete_account");
    page.done.connect(this, [&page](const std::string& action) {
        if (action == "delete_account")
            page.say("Аккаунт будет удалён через 1 час. До этого удаление можно отменить.");
        if (action == "cancel_delete")
            page.say("Удаление аккаунта отменено.");
    });
}

// An open form may need two presses here: the first asks for a code, the second sends password and
// digits. Without required codes the first press sends the command.
void deletion_panel::confirm() {
    if (_password->text().empty())
        return page.show_error("Введите текущий пароль.");
    if (_code->needed())
        return _code->ask();
    Value fields = Value::record({{"password", _password->text()}});
    // Without a code the password is cleared at once, after it was copied into the fields. With
    // one it stays, so that wrong digits can be corrected alone.
    if (!_code->attach(fields))
        _password->set_text("");
    page.send("delete_account", fields);
}

// Follows the same order as _press() and confirm(), so the caption names what the next press will
// do.
std::string deletion_panel::caption() const {
    return !is_open() ? "Удалить аккаунт" : _code->needed() ? "Получить код" : "Подтвердить удаление";
}

void deletion_panel::forget() {
    farewell_panel::forget();
    // A code asked for before closing is given up with the form, and reopening starts with a new
    // request.
    _code->drop();
}

void deletion_panel::refresh() {
    // The base goes first, since it may close the form and drop the code, and the note has to
    // describe what is left after that.
    farewell_panel::refresh();
    _note->set_text(_code->is_coming() ? "Введите код из письма и нажмите «Подтвердить удаление»."
                    : _code->needed() ? "Введите текущий пароль и нажмите «Получить код»: код придёт на почту аккаунта."
                                      : "Для подтверждения введите текущий пароль.");
}

second_character::second_character(profile_view& page) : account_panel(page, "ВТОРОЙ ПЕРСОНАЖ") {
    set_name("SecondCharacter");
    auto* row = body->add<folding_row>(SIDE_BY_SIDE);
    row->set_gap(20);
    soft_label* who = add_text(*row, "", FieldTheme::TEXT);
    soft_button* swap = add_button(*row, "Сменить персонажа", [&page] { page.send("swap_character"); });
    swap->set_least(BUTTON, 56);
    page.refreshed.connect(this, [this, &page, who, swap] {
        const Value& other = page.account()["second_character"];
        // The plate is hidden unless the account holds a record for the other character; the text
        // is set either way.
        set_visible(other.is_record());
        who->set_text(worded("Второй персонаж: %s, ур. %d. ЗПС и премиум всегда у того, кем вы играете.",
                             other["name"].text(), other["level"].whole()));
        page.offer(*swap);
    });
}
