// scroll.h
// A window onto content that may be larger. An automatic bar always keeps its width free, so that no width depends on a
// height. It turns with the wheel and by its bar; fingers are the business of whoever hears them first.
#pragma once
#include <optional>

#include "Platform/Interface/control.h"

class Scroll : public Control {
public:
    // Off: the content has to fit along that axis. Hidden: it scrolls without a bar. Needed: an automatic one that
    // leaves its width to the content while nothing scrolls.
    enum class Bar { off, hidden, needed, automatic, always };

    Scroll();

    void set_bars(Bar across, Bar down);
    double bar_width() const { return _bar_width; }

    // How far the content is scrolled, in whole units, never beyond its end.
    Point offset() const { return _offset; }
    void set_offset(Point offset);
    // The largest offset, the part that is seen and the whole, as the last layout found them.
    Point most_offset() const;
    Size room() const { return _room; }
    Size content() const { return _content; }
    Signal<> scrolled;

    // Carried out by the next layout, when rows that were just made have their sizes.
    void to_end();
    void show(Control* control);
    // Only that part of it, in its own units.
    void show(Control* control, const Rect& part);

protected:
    void restyle() override;
    double least_width() override;
    double least_height(double width) override;
    void arrange() override;
    void draw_above(Canvas& canvas) override;
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch&) override { _dragged = NONE; }
    void cancel(const Touch&) override { _dragged = NONE; }
    bool wheel(const Touch& touch, Point notches) override;

private:
    enum Axis { NONE, ACROSS, DOWN };

    Sides _bar_room() const;
    Rect _track(Axis axis) const;
    Rect _grabber(Axis axis) const;
    bool _has_bar(Axis axis) const;
    void _drag_to(Point place);

    Bar _across = Bar::off;
    Bar _down = Bar::automatic;
    Point _offset;
    Size _room;
    Size _content;
    bool _to_end = false;
    Weak<Control> _shown;
    std::optional<Rect> _shown_part;
    Axis _dragged = NONE;
    double _held_at = 0;

    double _bar_width = 0;
    Style _track_style;
    Style _grabber_style;
};
