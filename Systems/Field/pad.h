// pad.h
// A thumb's control over the field: the floating stick, whose middle is where the finger landed, or the fire pad, on
// which dragging turns the view.
#pragma once
#include "Platform/Interface/control.h"

class pad : public Control {
public:
    enum class Kind { stick, fire };
    explicit pad(Kind kind);

    // How far the stick's knob goes, and how little of it means nothing.
    static constexpr double FLOAT_TRAVEL = 110, FLOAT_DEAD = 8;
    static constexpr int NOBODY = -2;

    bool held = false;
    // Where the stick is pushed, of length 0 to 1.
    Point vector;
    int finger() const { return _finger; }

    void set_caption(std::string caption);
    // Wins over the caption.
    void set_icon(Picture icon);

    // Takes over a finger that is down elsewhere; the place is the window's. Ignored while it has one, or is hidden,
    // and when the finger has been lifted.
    void grab(int finger, Point place);
    // Lets go without a word, though the finger may still be down.
    void reset();

    // Places in the window. A cancelled press was not meant.
    Signal<Point> pressed_at;
    Signal<Point, bool> released_at;
    Signal<Point> look_delta;
    // A finger that was on it is gone, even if it was let go of before.
    Signal<int> finger_left;

protected:
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch& touch) override { _end(touch, false); }
    void cancel(const Touch& touch) override { _end(touch, true); }
    void visibility_changed() override;
    void draw(Canvas& canvas) override;

private:
    void _take(int finger, Point place);
    void _push(Point place);
    void _end(const Touch& touch, bool cancelled);
    void _draw_stick(Canvas& canvas) const;
    void _draw_button(Canvas& canvas) const;

    const Kind _kind;
    int _finger = NOBODY;
    Point _origin;
    Point _knob;
    std::string _caption;
    Picture _icon;
};
