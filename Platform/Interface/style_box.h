// style_box.h
// What lies behind a control's content: background, border, and the room that content keeps from the edges.
//
// A box is shared by all who wear it. Its look may change in place, its margins never.
#pragma once
#include <memory>

#include "Platform/Canvas/canvas.h"

class StyleBox {
public:
    explicit StyleBox(const Sides& margins = {}) : _margins(margins) {}
    virtual ~StyleBox() = default;

    const Sides& margins() const { return _margins; }
    virtual void draw(Canvas& canvas, const Rect& area) = 0;

protected:
    // After a change of its look: everybody who wears it is drawn anew.
    void redraw() { note_picture_change(); }

private:
    const Sides _margins;
};

using Style = std::shared_ptr<StyleBox>;

// Margins alone.
class EmptyStyle : public StyleBox {
public:
    using StyleBox::StyleBox;
    void draw(Canvas&, const Rect&) override {}
};

// A rounded rectangle with border and shadow.
class FlatStyle : public StyleBox {
public:
    explicit FlatStyle(const Box& box, const Sides& margins = {}) : StyleBox(margins), _box(box) {}

    const Box& box() const { return _box; }
    // Drawn that much larger than the control.
    void set_growth(const Sides& growth);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Box _box;
    Sides _growth;
};

// A picture whose corners keep their size.
class PictureStyle : public StyleBox {
public:
    PictureStyle(Picture picture, const Nine& nine, const Sides& margins = {}, const Look& look = {})
        : StyleBox(margins), _picture(std::move(picture)), _nine(nine), _look(look) {}

    const Look& look() const { return _look; }
    void set_look(const Look& look);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Picture _picture;
    Nine _nine;
    Look _look;
};

// One line through the middle, across or down.
class LineStyle : public StyleBox {
public:
    LineStyle(const Colour& colour, double width, bool down) : _colour(colour), _width(width), _down(down) {}
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Colour _colour;
    double _width;
    bool _down;
};
