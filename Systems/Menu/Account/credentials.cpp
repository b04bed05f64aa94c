/*
 * Shows the account's data and sends the commands that confirm the mail, change it or change the
 * password. Each of the three may take two presses of one button: while the account requires codes
 * and none is coming, the first press asks for a code, and the next sends the command with the
 * digits attached. The page's done signal carries the action's name, so the handlers filter by it
 * before they clear fields or report success. Button captions start empty and are written on
 * refreshed, which therefore has to be emitted after construction and whenever a code comes or
 * goes.
 */
#include "Systems/Menu/Account/credentials.h"

#include "Platform/Core/text.h"
#include "Platform/Interface/art.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/Account/mailed_code.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/UI/folding_row.h"

namespace {

constexpr int LONGEST_EMAIL = 254;
// Compared with text::length() of the new password: 7 is refused, 8 passes.
constexpr size_t SHORTEST_PASSWORD = 8;
constexpr Colour UNCONFIRMED = rgb(0xe0a15a);
constexpr double ROOM_FOR_VALUES = 900;

}

account_data::account_data(profile_view& page) : account_panel(page, "") {
    concept_layout::text(*body, "ДАННЫЕ АККАУНТА", 22, AMBER);
    auto* row = body->add<folding_row>(ROOM_FOR_VALUES);
    const auto add_line = [row] { row->add<Shade>(FieldTheme::BORDER, false)->set_least(1, 1); };
    _nickname = _add_value(*row, "Ник");
    add_line();
    _username = _add_value(*row, "Логин");
    add_line();
    _email = _add_value(*row, "Почта");
    // The label returned by _add_value() sits in its own column, so its parent is that column and
    // the state lands right under the address.
    _state = _email->parent()->add(FieldTheme::label("", 18));
    auto* write = add_button(*row, "Написать в поддержку", [&page] { page.show_section("support"); });
    write->set_name("WriteSupport");
    write->set_least(320, 54);
    write->set_icon(FieldTheme::icon("mail"), 34);
    write->set_fill(Fill::whole, Fill::center);

    _verification = body->add<Column>();
    _verification->set_name("VerifyEmail");
    _verification->set_gap(8);
    add_text(*_verification, "Почта не подтверждена. Подтвердите её, чтобы восстановить пароль, если вы его забудете.",
             UNCONFIRMED);
    _code = _verification->add<mailed_code>(page, "verify_email");
    // One button serves both steps. Without a coming code attach() leaves the fields alone and
    // returns false, so the press asks for a code; afterwards the same press sends the digits.
    _verify = add_button(*_verification, "", [this] {
        Value fields = Value::record();
        if (_code->attach(fields))
            this->page.send("verify_email", fields);
        else
            _code->ask();
    });
    page.done.connect(this, [&page](const std::string& action) {
        if (action == "verify_email")
            page.say("Почта подтверждена.");
    });
    page.refreshed.connect(this, &account_data::_refresh);
}

// Returns the empty value label under the caption, and _refresh() fills it later. The stretch lets
// the columns share the row's width.
soft_label* account_data::_add_value(Control& parent, const char* caption) {
    auto* column = parent.add<Column>();
    column->set_gap(0);
    column->set_stretch(1);
    column->add(FieldTheme::label(caption, 18, FieldTheme::MUTED));
    auto* value = column->add(FieldTheme::label("", 20));
    value->set_most_lines(1);
    return value;
}

void account_data::_refresh() {
    const Value& account = page.account();
    const auto show = [&account](soft_label* label, const char* key) {
        label->set_text(account[key].text());
        // The label is held to one line, so the tooltip keeps a long value readable in full.
        label->set_tooltip(account[key].text());
    };
    show(_nickname, "nickname");
    show(_username, "username");
    show(_email, "email");
    // The confirmation is a number, and above zero means confirmed. Where the account requires no
    // codes, neither the state nor the request to confirm is shown.
    const bool confirmed = account["email_verified"].real() > 0, matters = account["codes_required"].boolean();
    _state->set_visible(matters);
    _state->set_text(confirmed ? "подтверждена" : "не подтверждена");
    _state->override("font_color", confirmed ? FieldTheme::GREEN : UNCONFIRMED);
    _verification->set_visible(matters && !confirmed);
    _verify->set_text(_code->is_coming() ? "Подтвердить код" : "Подтвердить почту");
    page.offer(*_verify, !account.empty());
}

email_form::email_form(profile_view& page) : account_panel(page, "СМЕНИТЬ ПОЧТУ") {
    set_name("ChangeEmail");
    _email = add_field(*body, "Новая почта", plain_field("Введите новый адрес", LONGEST_EMAIL));
    _email->set_name("NewEmail");
    _email->set_keyboard(KeyboardKind::email);
    _password = add_field(*body, "Текущий пароль", make<secret_field>("Введите пароль"));
    _password->set_name("EmailPassword");
    _code = body->add<mailed_code>(page, "change_email");
    body->add(FieldTheme::spacer(0, true));
    auto* button = add_button(*body, "", [this] { _send(); });
    FieldTheme::primary(*button);
    // The code is for that address alone.
    _email->changed.connect(this, [this, &page] {
        _code->drop();
        page.refreshed.emit();
    });
    page.done.connect(this, [this, &page](const std::string& action) {
        if (action != "change_email")
            return;
        // After a send with a code the password is still in its field, and it is cleared here once
        // the server has agreed.
        _password->set_text("");
        page.say("Почта изменена.");
    });
    page.refreshed.connect(this, [this, &page, button] {
        button->set_text(_code->is_coming() ? "Подтвердить новую почту" : "Сохранить почту");
        page.offer(*button, !page.account().empty());
    });
}

// The first press sends the address with the request for a code, and the second sends address,
// password and digits. Where no codes are required, a single press goes straight to the command.
void email_form::_send() {
    Value fields = Value::record({{"email", _email->text()}});
    if (_code->needed()) {
        if (text::trim(_email->text()).empty() || _password->text().empty())
            return page.show_error("Введите новую почту и текущий пароль.");
        return _code->ask(fields);
    }
    // The password is put into the fields before the line below may clear it.
    fields.set("password", _password->text());
    // False here means that the account requires no codes, for needed() has already returned
    // false. With a code attached the password stays, so a refused code can be tried again without
    // typing it anew.
    if (!_code->attach(fields))
        _password->set_text("");
    page.send("change_email", fields);
}

password_form::password_form(profile_view& page) : account_panel(page, "СМЕНИТЬ ПАРОЛЬ") {
    set_name("ChangePassword");
    _password = add_field(*body, "Текущий пароль", make<secret_field>("Введите пароль"));
    _next = add_field(*body, "Новый пароль", make<secret_field>("Введите новый пароль"));
    _next->set_tooltip("От 8 символов");
    _again = add_field(*body, "Повторите пароль", make<secret_field>("Повторите новый пароль"));
    _password->set_name("CurrentPassword");
    _next->set_name("NewPassword");
    _again->set_name("NewPasswordRepeat");
    _code = body->add<mailed_code>(page, "change_password");
    body->add(FieldTheme::spacer(0, true));
    auto* button = add_button(*body, "", [this] { _send(); });
    FieldTheme::primary(*button);
    page.done.connect(this, [this, &page](const std::string& action) {
        if (action != "change_password")
            return;
        _clear();
        page.say("Пароль изменён.");
    });
    page.refreshed.connect(this, [this, &page, button] {
        button->set_text(_code->is_coming() ? "Подтвердить смену пароля" : "Сохранить пароль");
        page.offer(*button, !page.account().empty());
    });
}

void password_form::_send() {
    // This stands before the branch for codes, so the two must match both when a code is asked for
    // and when the command is sent.
    if (_next->text() != _again->text())
        return page.show_error("Новые пароли не совпадают.");
    if (_code->needed()) {
        if (_password->text().empty() || text::length(_next->text()) < SHORTEST_PASSWORD)
            return page.show_error("Введите текущий пароль и новый пароль от 8 символов.");
        return _code->ask();
    }
    Value fields = Value::record({{"password", _password->text()}, {"new_password", _next->text()}});
    // The record above already holds both passwords, so clearing the fields doesn't touch what is
    // sent. With a code they stay until done reports success.
    if (!_code->attach(fields))
        _clear();
    page.send("change_password", fields);
}

void password_form::_clear() {
    for (soft_line_edit* field : {_password, _next, _again})
        field->set_text("");
}
