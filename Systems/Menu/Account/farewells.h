// farewells.h
// What takes a character or the whole account away. The server waits an hour with it, and until then it can be called
// off.
#pragma once
#include "Systems/Menu/Account/account_panel.h"

class mailed_code;

// A plate with words, a form that opens at the first press, and the buttons beside them.
class farewell_panel : public account_panel {
protected:
    struct Words {
        const char* title;
        const char* warning;
        const char* call_off;
        // The countdown, and what stands there when it has ended.
        const char* remaining;
        const char* due;
    };
    farewell_panel(profile_view& page, const Words& words, const char* due_key, const char* cancel_action);

    // The player has seen the form, and means it.
    virtual void confirm() = 0;
    virtual std::string caption() const = 0;
    virtual void forget() { _password->set_text(""); }
    virtual void refresh();

    bool is_open() const { return _form->visible(); }

    Column* _form;
    // Of the form's fields: where the player begins, and the last.
    soft_line_edit* _first;
    soft_line_edit* _password;
    soft_button* _go;

private:
    void _press();
    void _close();

    const Words _words;
    const char* const _due_key;
    soft_label* _countdown;
    soft_button *_cancel, *_call_off;
};

class reset_panel : public farewell_panel {
public:
    explicit reset_panel(profile_view& page);

private:
    void confirm() override;
    std::string caption() const override;
    void forget() override;

    soft_line_edit* _nickname;
};

class deletion_panel : public farewell_panel {
public:
    explicit deletion_panel(profile_view& page);

private:
    void confirm() override;
    std::string caption() const override;
    void forget() override;
    void refresh() override;

    soft_label* _note;
    mailed_code* _code;
};

// The account's other character.
class second_character : public account_panel {
public:
    explicit second_character(profile_view& page);
};
