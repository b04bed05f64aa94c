/*
 * Controls that paint one thing over their rectangle: a picture, a colour, whatever the owner's
 * function draws, or a thin line. Art's setters store what is new and ask for a redraw; a relayout
 * is added where the room it needs may change. Nothing is painted at that moment: draw later turns
 * the stored picture, fit, look and material into one call on the canvas.
 */
#include "Platform/Interface/art.h"

#include <algorithm>

Art::Art(Picture picture, Fit fit) : _shown(std::move(picture)), _fit(fit), _needs_room(fit == Fit::own_size) {
    set_kind("Art");
    set_pointer(Pointer::ignores);
}

void Art::set_picture(Picture picture) {
    if (picture == _shown)
        return;
    // Compared before the move, because _shown is overwritten next. A new picture of the same size
    // costs a redraw and no layout.
    const bool resized = picture.size() != _shown.size();
    _shown = std::move(picture);
    if (resized && _needs_room)
        relayout();
    redraw();
}

void Art::set_fit(Fit fit) {
    if (fit == _fit)
        return;
    // Whether it needs room was settled by the fit given to the constructor; a later fit leaves
    // that alone.
    _fit = fit;
    redraw();
}

void Art::set_needs_room(bool needs) {
    if (needs == _needs_room)
        return;
    _needs_room = needs;
    relayout();
}

void Art::set_hard(bool hard) {
    if (hard == _look.hard)
        return;
    _look.hard = hard;
    redraw();
}

void Art::set_mirrored(bool mirrored) {
    if (mirrored == _look.mirrored)
        return;
    _look.mirrored = mirrored;
    redraw();
}

void Art::set_material(Material material) {
    _material = std::move(material);
    redraw();
}

double Art::least_width() {
    return _needs_room ? _shown.size().x : 0;
}

double Art::least_height(double) {
    return _needs_room ? _shown.size().y : 0;
}

Rect Art::picture_area() const {
    const Size own = _shown.size(), room = size();
    if ((_fit != Fit::whole && _fit != Fit::own_size) || own.x <= 0 || own.y <= 0)
        return inside();
    // The smaller ratio keeps the whole picture inside: 200 by 100 in a room of 100 by 100 takes
    // min(0.5, 1), so 100 by 50 is drawn, 25 below the top.
    const Size drawn = _fit == Fit::own_size ? own : own * std::min(room.x / own.x, room.y / own.y);
    return {(room - drawn) / 2, drawn};
}

void Art::draw(Canvas& canvas) {
    const Size own = _shown.size(), room = size();
    if (own.x <= 0 || own.y <= 0)
        return;
    canvas.set_material(_material);
    if (_fit == Fit::tile)
        return canvas.tiles(_shown, inside(), 1, _look);
    if (_fit != Fit::cover)
        return canvas.picture(_shown, picture_area(), _look);
    // Here the larger ratio counts: the same picture and room give 1, so a part of 100 by 100 is
    // seen, cut out from x = 50.
    const Size seen = room / std::max(room.x / own.x, room.y / own.y);
    canvas.picture(_shown.part({(own - seen) / 2, seen}), inside(), _look);
}

Shade::Shade(const Colour& colour, bool takes_presses) : _colour(colour) {
    set_pointer(takes_presses ? Pointer::takes : Pointer::ignores);
}

void Shade::set_material(Material material) {
    _material = std::move(material);
    redraw();
}

void Shade::set_blend(Blend blend) {
    if (blend == _blend)
        return;
    _blend = blend;
    redraw();
}

void Shade::draw(Canvas& canvas) {
    canvas.set_material(_material);
    canvas.set_blend(_blend);
    canvas.rect(inside(), _colour);
}

void Drawing::set_paint(std::function<void(Canvas&, Size)> paint) {
    _paint = std::move(paint);
    redraw();
}

void Drawing::draw(Canvas& canvas) {
    if (_paint)
        _paint(canvas, size());
}

Separator::Separator(bool down) : _line(style("line")) {
    set_kind("Separator");
    set_pointer(Pointer::ignores);
    down ? set_least(4, 0) : set_least(0, 4);
}
