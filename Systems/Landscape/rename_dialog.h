// rename_dialog.h
// Asks for the character's new name. It checks it while the player types, and stays open until the request has ended.
#pragma once
#include "Systems/UI/detail_dialog.h"

class rename_dialog : public detail_dialog {
public:
    explicit rename_dialog(std::string current_name);

    // A name that is allowed.
    Signal<std::string> submitted;
    void show_error(const std::string& message);

protected:
    void close() override { free_later(); }

private:
    void _validate();
    void _submit();

    soft_line_edit* _input;
    soft_label* _status;
    bool _pending = false;
};
