// server_dialog.h
// Asks for the address of the game server. It checks nothing: the session does.
#pragma once
#include <string>

#include "Platform/Interface/popup.h"
#include "Systems/UI/safe_layout.h"

class Panel;

class server_dialog : public Popup, public safe_layout::Listener {
public:
    explicit server_dialog(const std::string& address);

    // Without blanks at its ends. The dialog is gone then.
    Signal<std::string> applied;

    void safe_layout_changed() override { relayout(); }

protected:
    void arrange() override;

private:
    Panel* _panel;
};
