// art.h
// A picture on the page. It lets the pointer through.
#pragma once
#include "Platform/Interface/control.h"

class Art : public Control {
public:
    // Whole in the middle; cut at the edges so that the room is full; stretched; repeated; at its own size.
    enum class Fit { whole, cover, stretch, tile, own_size };

    explicit Art(Picture picture = {}, Fit fit = Fit::whole);

    const Picture& shown() const { return _shown; }
    void set_picture(Picture picture);
    // What the picture covers, in the control's own units.
    Rect picture_area() const;
    void set_fit(Fit fit);
    // Off: it needs no room because of the picture.
    void set_needs_room(bool needs);
    // The nearest pixel instead of a mean.
    void set_hard(bool hard);
    void set_mirrored(bool mirrored);
    void set_material(Material material);
    Material& material() { return _material; }

protected:
    double least_width() override;
    double least_height(double width) override;
    void draw(Canvas& canvas) override;

private:
    Picture _shown;
    Fit _fit;
    Look _look;
    Material _material;
    bool _needs_room = false;
};

// One colour over the whole rectangle, or what a shader makes of it. As a shade it takes what is pressed.
class Shade : public Control {
public:
    explicit Shade(const Colour& colour, bool takes_presses = true);
    const Colour& shown() const { return _colour; }
    void set_material(Material material);
    Material& material() { return _material; }
    void set_blend(Blend blend);

protected:
    void draw(Canvas& canvas) override;

private:
    Colour _colour;
    Material _material;
    Blend _blend = Blend::normal;
};

// Drawn by whoever owns it, in its own units.
class Drawing : public Control {
public:
    explicit Drawing(std::function<void(Canvas&, Size)> paint = {}) : _paint(std::move(paint)) {
        set_pointer(Pointer::ignores);
    }
    void set_paint(std::function<void(Canvas&, Size)> paint);

protected:
    void draw(Canvas& canvas) override;

private:
    std::function<void(Canvas&, Size)> _paint;
};

// A thin line between parts; the theme's "line".
class Separator : public Control {
public:
    explicit Separator(bool down = false);

protected:
    void restyle() override { _line = style("line"); }
    void draw(Canvas& canvas) override { _line->draw(canvas, inside()); }

private:
    Style _line;
};
