// popup.h
// A small window over everything beneath its layer: a question, the list of a drop-down. Escape and a phone's "back"
// close it, and until then nothing beneath is pressed.
#pragma once
#include "Platform/Interface/surface.h"

class Popup : public Layer, public HearsFirst {
public:
    explicit Popup(int number);

    // Whether the player has one before him: keys mean it then, not the page.
    static bool any_open();

    // Over what lies beneath.
    void set_shade(const Colour& shade);
    // A press beside its content closes it.
    void set_closes_outside(bool closes) { _closes_outside = closes; }
    // It was closed without a choice.
    Signal<> dismissed;
    // The same as Escape.
    void dismiss();

protected:
    // How it goes when it is dismissed; one that shall open again only hides itself.
    virtual void close() { free_later(); }
    void enter() override { _silence_fields(); }
    void visibility_changed() override;
    bool hear_first(const Event& event) override;
    bool press(const Touch& touch) override;
    bool wheel(const Touch&, Point) override { return true; }
    void draw(Canvas& canvas) override;

private:
    // What the player types no longer goes into a field beneath.
    void _silence_fields();

    Colour _shade = rgb(0, 0);
    bool _closes_outside = false;
};
