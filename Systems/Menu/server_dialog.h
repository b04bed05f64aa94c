// server_dialog.h
// Asks for the address of the game server. It checks nothing: the session does.
#pragma once
#include <string>

#include "Platform/Interface/popup.h"

class server_dialog : public Popup {
public:
    explicit server_dialog(std::string address);

    // Without blanks at its ends. The dialog is gone then.
    Signal<std::string> applied;
};
