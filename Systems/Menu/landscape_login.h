// landscape_login.h
// The login screen: logging in, registration and a new password with mailed codes, and the choice of the server.
//
// It never talks to the network: what the player asks for leaves as a signal, and the answer comes back as a call. While
// one is awaited the form is locked.
#pragma once
#include <string>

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
};
