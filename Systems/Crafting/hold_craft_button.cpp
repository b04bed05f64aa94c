/*
 * Turns presses and keys into one hold with a beginning and an end. `press` and `key` lead to
 * `_begin`, and while the hold lasts the button sits in the group `HEARS_FIRST`, so that
 * `hear_first` gets the events that may end it. The endings meet in `stop_hold`, which makes the
 * two signals alternate. `_finger` remembers what holds: a finger, the mouse or the keyboard.
 */
#include "Systems/Crafting/hold_craft_button.h"

#include "Platform/Device/keys.h"
#include "Platform/Scene/tree.h"
#include "Systems/UI/mobile_input.h"

namespace {

// What holds the button when no pointer does.
constexpr int KEYBOARD = -2;

bool holds(int key) {
    return key == keys::SPACE || key == keys::ENTER || key == keys::PAD_ENTER;
}

}

hold_craft_button::hold_craft_button(std::string caption) : soft_button(std::move(caption)) {
    join_group(mobile_input::HOLDS);
}

void hold_craft_button::enter() {
    // Entering the tree again must not leave two connections.
    tree().noticed.cut(this);
    tree().noticed.connect(this, [this](Notice notice) {
        if (notice == Notice::paused || notice == Notice::focus_lost)
            stop_hold();
    });
}

void hold_craft_button::visibility_changed() {
    soft_button::visibility_changed();
    if (!visible_in_tree())
        stop_hold();
}

bool hold_craft_button::press(const Touch& touch) {
    if (!soft_button::press(touch))
        return false;
    _begin(touch.finger);
    return true;
}

void hold_craft_button::cancel(const Touch& touch) {
    soft_button::cancel(touch);
    // A button that is switched off loses its finger, not its hold.
    if (enabled() && touch.finger == _finger)
        stop_hold();
}

bool hold_craft_button::key(const Event& event) {
    if (!holds(event.key) || event.alt)
        return false;
    if (event.kind == Event::Kind::key_down && !event.repeated)
        _begin(KEYBOARD);
    // Repeats and releases of these keys are taken too, though they start nothing.
    return true;
}

void hold_craft_button::focus_changed(bool has_it) {
    soft_button::focus_changed(has_it);
    // A hold by finger or mouse doesn't depend on the focus.
    if (!has_it && _finger == KEYBOARD)
        stop_hold();
}

// The hold is watched wherever the finger goes, also while the button itself hears nothing.
bool hold_craft_button::hear_first(const Event& event) {
    if (_ends_hold(event))
        stop_hold();
    return false;
}

bool hold_craft_button::_ends_hold(const Event& event) const {
    switch (event.kind) {
        case Event::Kind::release:
        case Event::Kind::cancel:
            // Releasing the left mouse button ends the hold even when a finger or a key has it.
            return event.finger == _finger || (event.finger == MOUSE && event.button == LEFT_BUTTON);
        case Event::Kind::move:
            return event.finger == _finger && !window_area().holds(event.place);
        case Event::Kind::key_up:
            return _finger == KEYBOARD && holds(event.key);
        default:
            return false;
    }
}

void hold_craft_button::_begin(int finger) {
    // A further finger takes over, and the hold goes on.
    _finger = finger;
    if (_holding)
        return;
    // Set before the signal, so that a listener may already call `stop_hold`.
    _holding = true;
    join_group(HEARS_FIRST);
    hold_started.emit();
}

void hold_craft_button::stop_hold() {
    // Several endings can come for one hold, such as a release and then hiding; the later ones do
    // nothing.
    if (!_holding)
        return;
    _holding = false;
    _finger = MOUSE;
    leave_group(HEARS_FIRST);
    hold_ended.emit();
}
