// hold_craft_button.h
// A button that works as long as it is held: with a finger, the mouse, or Space and Enter. Lifting, sliding off, a
// pause and a lost focus end the hold; that the button is switched off meanwhile doesn't.
#pragma once
#include "Platform/Interface/surface.h"
#include "Systems/UI/soft_controls.h"

class hold_craft_button : public soft_button, public HearsFirst {
public:
    explicit hold_craft_button(std::string caption = {});

    // They alternate.
    Signal<> hold_started;
    Signal<> hold_ended;

    bool holding() const { return _holding; }
    // For owners who end it themselves.
    void stop_hold();

protected:
    void enter() override;
    void leave() override { stop_hold(); }
    void visibility_changed() override;
    bool press(const Touch& touch) override;
    void cancel(const Touch& touch) override;
    bool key(const Event& event) override;
    void focus_changed(bool has_it) override;
    bool hear_first(const Event& event) override;

private:
    void _begin(int finger);
    bool _ends_hold(const Event& event) const;

    bool _holding = false;
    int _finger = MOUSE;
};
