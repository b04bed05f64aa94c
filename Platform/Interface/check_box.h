// check_box.h
// A box to tick, with a caption, and the same as a switch. `toggled` tells what the player did; `set_on` tells nobody.
//
// Looks: the pictures "checked" and "unchecked", or else the styles "box" and "box_on" and "mark_color"; of a switch
// "track", "track_on" and "knob".
#pragma once
#include "Platform/Interface/button.h"

class CheckBox : public Button {
public:
    explicit CheckBox(std::string text = {});

    // The box stands at the far end of the caption.
    void set_box_at_end(bool at_end);
    // Of its own, in place of the theme's.
    void set_pictures(Picture on, Picture off);

protected:
    void restyle() override;
    Size mark_size() const override;
    void draw_mark(Canvas& canvas, const Rect& area) const override;
    bool mark_at_end() const override { return _at_end; }
    virtual void draw_box(Canvas& canvas, const Rect& area) const;

    bool has_pictures() const { return _checked.exists(); }
    double box_size() const { return _box_size; }

private:
    Picture _own_checked;
    Picture _own_unchecked;
    bool _at_end = false;

    Picture _checked;
    Picture _unchecked;
    double _box_size = 24;
    Style _box;
    Style _box_on;
    Colour _mark_colour;
};

class Switch : public CheckBox {
public:
    explicit Switch(std::string text = {});

protected:
    void restyle() override;
    Size mark_size() const override;
    void draw_box(Canvas& canvas, const Rect& area) const override;

private:
    Style _track;
    Style _track_on;
    Style _knob;
};
