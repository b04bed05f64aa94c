// screen.h
// A window without a display with the standard theme, for tests of controls. Time is held: `pass` moves it.
#pragma once
#include <gtest/gtest.h>

#include "Platform/Core/clock.h"
#include "Platform/Interface/standard_theme.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"

// Gives each test its own window and tree. Input is posted to the window and takes effect in the
// next frame.
class Screened : public testing::Test {
protected:
    Screened() {
        Clock::hold();
        tree.emplace(make<WindowSurface>(Window::unseen({1600, 900})));
        root().set_theme(standard_theme(Font::load("/usr/share/fonts/truetype/paratype/PTS55F.ttf")));
    }
    ~Screened() override {
        // The tree goes before the clock runs on, so the controls are taken down while time is
        // still held.
        tree.reset();
        Clock::let_go();
    }

    WindowSurface& root() { return *WindowSurface::current(); }
    void pass(double seconds = 1.0 / 60) {
        // The clock moves first, so the frame sees the new time. However long the time, it is one
        // frame.
        Clock::move(seconds);
        tree->frame();
    }
    void event(Event::Kind kind, Point place, int finger = MOUSE) {
        Event event;
        event.kind = kind;
        event.place = place;
        event.finger = finger;
        root().window().post(event);
    }
    void click(Point place) {
        event(Event::Kind::press, place);
        event(Event::Kind::release, place);
        pass();
    }

    // Optional, so that it can be made after the clock is held and ended before it is let go.
    std::optional<Tree> tree;
};
