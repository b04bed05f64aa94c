// player_menu.h
// What one can do with somebody whom one looks at: bring him into the group, make friends, look him over, trade, fight.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/popup.h"

class social_service;

class player_menu : public Popup {
public:
    // The group of all windows about somebody else.
    static constexpr const char* WINDOWS = "windows_about_others";

    // `person` is a row of the snapshot's `players`.
    player_menu(const Value& person, social_service& service);
};
