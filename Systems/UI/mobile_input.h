// mobile_input.h
// Fingers on lists, for every page at once: a finger drags the list beneath it, hands on to the list around it what
// this one can't take, and lets it go with a swing. Such a drag presses nothing.
//
// A finger on a slider in a list waits until it is clear which of the two is meant. One that comes down beside a small
// button means it, wherever nothing else is pressed: on the glass each button takes seven millimetres. The node stands
// at the root as `MobileInput`; there a phone's "back" that nobody wanted sends the game to the background.
#pragma once
#include <map>
#include <optional>

#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"

class mobile_input : public Node, public HearsFirst {
public:
    // Controls that drag something themselves join one of these groups; while they are enabled, no list takes a finger
    // from them.
    static constexpr const char* SLIDERS = "quantity_sliders";
    static constexpr const char* MAPS = "map_touch_surfaces";
    static constexpr const char* HOLDS = "craft_hold_controls";
    // A mark: a drag on this list presses nothing even when all of it is seen.
    static constexpr const char* SWIPE_GUARD = "swipe_guard";

    mobile_input();
    // The one that stands, or null.
    static mobile_input* current();

    // What lists and the like leave of it, in the window.
    static Rect seen_area(const Control& control);
    // How wide one is, in units.
    static double fingertip();
    // Where a finger that comes down there means to press.
    static Point meant(Point place);

    // Before a page sets a list's place itself.
    void stop_inertia();

protected:
    void enter() override;
    void update(double seconds) override;
    bool hear_first(const Event& event) override;

private:
    using Lists = std::vector<Weak<Scroll>>;

    bool _aim(const Event& event);
    bool _press(const Event& event);
    bool _drag(const Event& event);
    bool _begin_drag(const Event& event);
    bool _release(const Event& event);
    // The controls hear of a press that was kept from them.
    void _pass_on(const Event& press);
    void _forget();
    // Moves the lists, the inner ones first; false when none could move.
    bool _scroll(const Lists& lists, double way);

    // How far from what they mean fingers came down.
    std::map<int, Point> _beside;
    bool _aimed = false;

    // The finger, and the lists beneath it from the inside out; none when no list wants it.
    std::optional<int> _finger;
    Lists _lists;
    Point _origin;
    Point _last;
    bool _dragging = false;
    bool _down = true;
    // A press on a slider that hasn't heard of it yet.
    std::optional<Event> _held_back;
    bool _passing_on = false;

    // Units a second, and what has been moved since it was last measured.
    double _speed = 0;
    double _measured = 0;
    double _unmeasured = 0;
    // Lists move by whole units.
    double _remainder = 0;
    Lists _coasting;
};
