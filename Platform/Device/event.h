// event.h
// What the player or the system did, as plain records. Places are in the window's units.
//
// Mouse and fingers are told apart by `finger`; neither is ever imitated by the other.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Core/plane.h"

constexpr int MOUSE = -1;

enum MouseButton { LEFT_BUTTON = 1, RIGHT_BUTTON = 2, MIDDLE_BUTTON = 3, EXTRA_BUTTON_1 = 8, EXTRA_BUTTON_2 = 9 };

struct Event {
    enum class Kind : uint8_t {
        press,    // finger, button, place
        move,     // finger, place, way: with a captured mouse only the way counts
        release,  // finger, button, place
        cancel,   // finger: the system took it, nothing was meant by it
        wheel,    // place, notches
        key_down,
        key_up,
        text,         // text typed, or put together by an input method
        composition,  // text that an input method still works on, caret and selected in characters
        resized,
        focus_gained,
        focus_lost,
        paused,  // a phone took the program off the screen
        resumed,
        back,   // a phone's "back"
        close,  // the window's cross; nothing closes by itself
    };

    Kind kind = Kind::move;
    int finger = MOUSE;
    int button = LEFT_BUTTON;
    Point place = {};
    Point way = {};
    // Up and to the right are positive.
    Point notches = {};

    // The key by its place on a US keyboard, and by what stands on it (see keys.h).
    int key = 0;
    int symbol = 0;
    bool repeated = false;
    bool shift = false;
    bool control = false;
    bool alt = false;

    std::string text = {};
    int caret = 0;
    int selected = 0;
};
