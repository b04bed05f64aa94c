// button.h
// Something to press: a caption, an icon, or whatever children it is given. A click never takes the keyboard's focus,
// Tab does.
//
// Where the theme has a "most_width", a short caption isn't stretched over a wider column: the button then stands in
// the middle, "around_caption" wider than its letters and at least "least_width".
#pragma once
#include "Platform/Interface/panel.h"
#include "Platform/Interface/text_look.h"

class Button : public Panel {
public:
    explicit Button(std::string text = {});

    // A finger came down on it; it was lifted; the press was meant: lifted over the button.
    Signal<> went_down;
    Signal<> went_up;
    Signal<> pressed;
    // Of a toggle, by the player.
    Signal<bool> toggled;
    // As if the player had pressed it.
    void click();

    const std::string& text() const { return _text; }
    // What the caption's letters cover, in its own units.
    Rect letters() const;
    void set_text(std::string text);
    // Writes the caption in capitals.
    void set_capitals(bool capitals);
    void set_wrapped(bool wrapped);
    void set_align(Align align);
    // Beside the caption, before it or behind. `most` is the largest width and height; 0 takes the picture's own.
    void set_icon(Picture icon, double most = 0);
    void set_icon_behind(bool behind);

    // Stays down until it is pressed again. Setting `on` tells nobody.
    void set_toggle(bool toggle) { _toggle = toggle; }
    bool on() const { return _on; }
    void set_on(bool on);
    // Meant as soon as the finger comes down.
    void set_eager(bool eager) { _eager = eager; }

    bool down() const { return _finger_down; }
    bool hovered() const { return _hovered; }

protected:
    enum State { NORMAL, HOVER, PRESSED, HOVER_PRESSED, DISABLED, STATES };
    State state() const;
    const Style& state_style() const { return _styles[state()]; }

    Sides margins() const override { return _margins; }
    void restyle() override;
    double least_width() override;
    double least_height(double width) override;
    double wanted_width() override;
    double filled_width(double slot) override;
    void fit(double width) override;
    void arrange() override;
    void draw(Canvas& canvas) override;

    // What stands beside the caption: the icon, unless a kind of button draws something else there.
    virtual Size mark_size() const;
    virtual void draw_mark(Canvas& canvas, const Rect& area) const;
    // At the far end, whatever the caption's width.
    virtual bool mark_at_end() const { return false; }
    // What the button needs for a caption on one line.
    double caption_width(std::string_view text) const;

    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch& touch) override;
    void cancel(const Touch& touch) override;
    void hover(bool over) override;
    bool key(const Event& event) override;
    void focus_changed(bool) override { redraw(); }

private:
    // What margins and mark leave of the width, and the caption's lines in it.
    double _text_room(double width) const;
    std::vector<std::string> _broken(double width) const;
    struct Caption;
    Caption _caption() const;
    void _lift();
    void _write();

    std::string _text;
    // What is drawn of it.
    std::string _written;
    bool _capitals = false;
    Picture _icon;
    double _most_icon = 0;
    bool _icon_behind = false;
    bool _wrapped = false;
    Align _align = Align::center;
    bool _toggle = false;
    bool _on = false;
    bool _eager = false;
    bool _finger_down = false;
    bool _finger_over = false;
    bool _hovered = false;

    Style _styles[STATES];
    Colour _colours[STATES];
    Style _focus;
    Sides _margins;
    double _gap = 0;
    double _most_width = 0;
    TextLook _look;
    std::vector<std::string> _lines;
};
