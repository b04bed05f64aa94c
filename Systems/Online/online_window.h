// online_window.h
// A window that opens because of other people: a trade, a match that was found, somebody who waits for an answer.
//
// What waits for an answer is a `Popup` as well; where the player goes on beneath it, it is a `Layer` that ignores the
// pointer. The online controller makes it when its section of the social snapshot tells something; a row in
// online_controller.cpp says which.
#pragma once
#include "Platform/Core/value.h"

class landscape_screen;
class social_service;

class online_window {
public:
    virtual ~online_window() = default;

    // Set before it enters the tree.
    landscape_screen* screen = nullptr;
    social_service* service = nullptr;

    // Its section, once it has entered and after each change; empty when there is nothing any more.
    virtual void show(const Value& section) = 0;
    // Something has happened that a notice would tell of; true when the window tells it.
    virtual bool hear(const Value&) { return false; }
};
