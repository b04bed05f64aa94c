// credentials.h
// What a player logs in with: his data, his mail and his password.
#pragma once
#include "Systems/Menu/Account/account_panel.h"

class Separator;
class mailed_code;

// Nickname, login and address; and the address is confirmed here.
class account_data : public account_panel {
public:
    explicit account_data(profile_view& page);

private:
    soft_label* _add_value(Control& parent, const char* caption);
    void _refresh();

    soft_label *_nickname, *_username, *_email, *_state;
    Column* _verification;
    mailed_code* _code;
    soft_button* _verify;
};

class email_form : public account_panel {
public:
    explicit email_form(profile_view& page);

private:
    void _send();

    soft_line_edit *_email, *_password;
    mailed_code* _code;
};

class password_form : public account_panel {
public:
    explicit password_form(profile_view& page);

private:
    void _send();
    void _clear();

    soft_line_edit *_password, *_next, *_again;
    mailed_code* _code;
};
