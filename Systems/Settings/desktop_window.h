// desktop_window.h
// Keys that belong to the whole window: F11 and Alt+Enter for full screen, Escape as the way back, and those that open
// the character's page and the map from anywhere in the world. Only with desktop controls.
#pragma once
#include "Platform/Interface/surface.h"

class TextEntry;
class landscape_screen;

class desktop_window : public Node, public HearsFirst, public HearsLast {
public:
    desktop_window();
    // There is one at most.
    static void install();
    // Full screen or a window, and stores it.
    static void toggle();
    // The cursor stands at once in the field that a page is for: what is typed there presses no key of the game. A
    // phone's keyboard would cover the page.
    static void begin_typing(Control& field);

protected:
    void enter() override;
    bool hear_first(const Event& event) override;
    bool hear_last(const Event& event) override;

private:
    bool _go_back(landscape_screen& screen);
    bool _open_page(landscape_screen& screen, const Event& event);

    // Where the player writes.
    Weak<TextEntry> _field;
};
