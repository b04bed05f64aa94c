// safe_layout.h
// The part of the window that a page may use: without cutouts, rounded corners and the keyboard.
#pragma once
#include <vector>

#include "Platform/Core/plane.h"

namespace safe_layout {

// Who lays out by `rect` himself joins the group and is told when it has changed.
constexpr const char* LISTENERS = "safe_layout_listeners";
class Listener {
public:
    virtual ~Listener() = default;
    virtual void safe_layout_changed() = 0;
};

// `logical` is the window's size in units; all else is in pixels of the screen. Without `safe` the whole window is.
Rect usable_rect(Size logical, const Rect& window, const Rect& safe = {}, const std::vector<Rect>& cutouts = {},
                 double keyboard = 0);

// The usable rectangle of the window in its units, as `refresh` last found it; the whole window before that.
Rect rect();
// How much of the window's height a phone's keyboard takes from it.
double under_keyboard();
// Whoever waits for an answer wants to see it: the phone's keyboard goes.
void end_typing();
// For whoever watches the window: after a change of its size, of the screen or the keyboard.
void refresh();

// Whether pages take their larger form: on a phone with a screen under 8 inches, and on a desktop in a window under 600
// pixels high.
bool phone();

}
