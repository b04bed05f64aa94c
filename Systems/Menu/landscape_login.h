// landscape_login.h
// The login screen: logging in, registration and a new password with mailed codes, and the choice of the server.
//
// It never talks to the network: what the player asks for leaves as a signal, and the answer comes back as a call.
// While one is awaited the form is locked.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class Art;
class Column;
class Scroll;

class landscape_login : public Control {
public:
    landscape_login();

    // Before it enters the tree.
    std::string server_address;
    bool server_locked = false;
    // A sentence for newcomers about where the letters of a server are found that sends no real ones.
    std::string letter_box;

    // Login and password.
    Signal<std::string, std::string> login_requested;
    // E-mail, login and password; the last two tell of the consent and of being of age.
    Signal<std::string, std::string, std::string, bool, bool> registration_requested;
    // The request that the code belongs to, and the code.
    Signal<std::string, std::string> code_submitted;
    // The request, and whether it is about a new password.
    Signal<std::string, bool> code_resend_requested;
    // A login or an e-mail address.
    Signal<std::string> reset_requested;
    // The request, the code and the new password.
    Signal<std::string, std::string, std::string> reset_confirm_requested;
    Signal<> restore_requested;
    // As the player typed it.
    Signal<std::string> server_changed;

    // "Запомнить данные для входа"; there once the screen has entered the tree.
    CheckBox* remember = nullptr;

    // A request came to nothing.
    void show_error(std::string message);
    void notice(std::string message);
    // A code was mailed: `request`, `resend_in` and `email` of the answer.
    void show_code(const Value& info, bool reset = false);
    void show_reset_code(const Value& info) { show_code(info, true); }
    void registered(std::string username);
    void reset_done(std::string username);
    // The remembered login is being tried, and may be tried again.
    void restoring();
    void allow_restore(bool available);

    // Lays the picture behind the whole of that control, just below its child `SafeArea`.
    void mount_background(Control& host);

protected:
    void assemble() override;
    void leave() override;
    void update(double seconds) override;
    void arrange() override;

private:
    // What the form asks for.
    enum Mode { LOGIN, REGISTRATION, REGISTER_CODE, RESET_LOGIN, RESET_CODE };
    struct Look {
        const char* intro;
        const char* action;
        const char* waiting;
    };
    static const Look LOOKS[];
    // A part of the form, and the modes in which it is seen.
    struct Part {
        Control* control;
        std::vector<Mode> modes;
    };

    void _build_form(Column& form);
    void _build_footer(Column& footer);
    TextField* _add_field(Column& form, const char* name, const char* caption, const char* placeholder,
                          std::vector<Mode> modes, Held<TextField> made = {});
    CheckBox* _add_check(Column& form, const char* name, const char* caption, std::vector<Mode> modes);
    Button* _add_link(Column& form, const char* name, const char* caption, std::vector<Mode> modes);

    void _change_mode(Mode mode);
    void _set_mode(Mode mode);
    void _check();
    bool _is_complete() const;
    void _press_enter(const TextField* field);
    void _submit();
    std::string _details() const;
    bool _agree(const TextField& first, TextField& again);
    void _send();
    void _resend();
    void _open_consent();
    void _choose_server();

    void _wait(const char* action);
    void _lock();
    void _unlock();
    void _say(std::string message, const Colour& colour);
    void _welcome_back(std::string username, const char* message);
    void _show_focused();
    void _answer_typed_field();

    Mode _mode = LOGIN;
    // The form to which a code leads back.
    Mode _plain = LOGIN;
    bool _submitting = false;
    std::string _code_request;
    double _resend_at = 0;
    // Whom the latest code of a registration is for, what was said of it, and until when it holds.
    std::string _code_for, _code_hint;
    double _code_until = 0;

    std::vector<Part> _parts_of_form;
    std::vector<TextField*> _fields;
    // Where the player was when he sent the form.
    TextField* _typed_in = nullptr;
    TextField* _reset_login = nullptr;
    TextField* _code = nullptr;
    TextField* _new_password = nullptr;
    TextField* _new_password_again = nullptr;
    TextField* _email = nullptr;
    TextField* _username = nullptr;
    TextField* _password = nullptr;
    TextField* _password_again = nullptr;
    CheckBox* _consent = nullptr;
    CheckBox* _adult = nullptr;
    soft_label* _intro = nullptr;
    soft_label* _hint = nullptr;
    soft_label* _message = nullptr;
    Button* _resend_link = nullptr;
    Button* _restore = nullptr;
    Button* _action = nullptr;
    Button* _toggle = nullptr;

    Weak<Art> _artwork;
    Art* _shade = nullptr;
    Panel* _panel = nullptr;
    Scroll* _scroll = nullptr;
    Column* _stack = nullptr;
};
