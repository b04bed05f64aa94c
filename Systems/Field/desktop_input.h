// desktop_input.h
// Keyboard and mouse in the field. While nothing lies over it, keys act and the mouse, caught in first person, turns
// the view; whatever opens lets go of all that was held.
#pragma once
#include <set>

#include "Platform/Interface/surface.h"

class view;

class desktop_input : public Node, public HearsFirst {
public:
    explicit desktop_input(::view& screen) : _screen(screen) { set_name("DesktopInput"); }

    // Once a frame, before the way is read.
    void update_controls();
    // Right and back are positive; both keys at once are longer than 1.
    Point movement() const;
    void apply_bindings();
    // Lets go of everything.
    void clear();
    void refresh();
    // What the key is called that does it.
    std::string caption(std::string_view action) const;

    bool hear_first(const Event& event) override;

protected:
    void assemble() override;
    void leave() override;

private:
    bool _holds(std::string_view action) const;
    bool _may_act() const;
    bool _is_for_a_button(const Event& event) const;
    void _press(int code);
    void _release(int code, Point place);
    void _capture(bool captured);

    ::view& _screen;
    Value _bindings;
    std::set<int> _held;
    bool _focused = true;
    bool _engaged = false;
    bool _captured = false;
};
