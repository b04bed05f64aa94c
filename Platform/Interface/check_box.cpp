/*
 * Fills the place that Button keeps for a mark with a box or a switch, and leaves toggling, layout
 * and caption to it. restyle gathers the looks, mark_size tells Button how much room to keep, and
 * draw_mark paints a picture if there is one for the state, otherwise calls draw_box, which Switch
 * replaces.
 */
#include "Platform/Interface/check_box.h"

#include <array>

CheckBox::CheckBox(std::string text) : Button(std::move(text)) {
    set_kind("CheckBox");
    set_toggle(true);
    set_align(Align::left);
}

void CheckBox::set_box_at_end(bool at_end) {
    if (at_end == _at_end)
        return;
    _at_end = at_end;
    redraw();
}

void CheckBox::set_pictures(Picture on, Picture off) {
    _own_checked = std::move(on);
    _own_unchecked = std::move(off);
    // Put in use at once, because a relayout alone doesn't run restyle.
    _checked = _own_checked;
    _unchecked = _own_unchecked;
    relayout();
}

void CheckBox::restyle() {
    Button::restyle();
    _checked = _own_checked ? _own_checked : picture("checked");
    _unchecked = _own_unchecked ? _own_unchecked : picture("unchecked");
    _box_size = number("box_size", 24);
    _box = style("box");
    _box_on = has_item("box_on") ? style("box_on") : _box;
    _mark_colour = colour("mark_color");
}

Size CheckBox::mark_size() const {
    // Measured by the ticked picture in both states, so ticking moves nothing. A picture of 48 by
    // 32 in a box size of 24 becomes 36 by 24.
    const Size picture = _checked.size();
    return picture.y > 0 ? picture * (_box_size / picture.y) : Size{_box_size, _box_size};
}

void CheckBox::draw_mark(Canvas& canvas, const Rect& area) const {
    const Canvas::Scope scope(canvas);
    if (!enabled())
        canvas.tint({1, 1, 1, 0.5f});
    const Picture& drawn = on() ? _checked : _unchecked;
    // Sharp pixels where the picture is enlarged or at its own height, a mean where it shrinks.
    if (drawn)
        canvas.picture(drawn, area, {.hard = area.height >= drawn.size().y});
    else
        draw_box(canvas, area);
}

void CheckBox::draw_box(Canvas& canvas, const Rect& area) const {
    (on() ? _box_on : _box)->draw(canvas, area);
    if (!on())
        return;
    // Takes shares of the area, so the tick grows with the box: 24 wide, it starts 5.28 from the
    // left and its line is 3 thick.
    const auto at = [&area](double x, double y) { return Point{area.x + x * area.width, area.y + y * area.height}; };
    canvas.lines(std::array{at(0.22, 0.52), at(0.42, 0.72), at(0.78, 0.28)}, _mark_colour, area.width / 8);
}

Switch::Switch(std::string text) : CheckBox(std::move(text)) {
    set_kind("Switch");
    set_box_at_end(true);
}

void Switch::restyle() {
    CheckBox::restyle();
    _track = style("track");
    _track_on = has_item("track_on") ? style("track_on") : _track;
    _knob = style("knob");
}

Size Switch::mark_size() const {
    return has_pictures() ? CheckBox::mark_size() : Size{2 * box_size(), box_size()};
}

void Switch::draw_box(Canvas& canvas, const Rect& area) const {
    (on() ? _track_on : _track)->draw(canvas, area);
    // The knob is a square as high as the track. On a track of 48 by 24 it moves from 0 to 24.
    _knob->draw(canvas, {on() ? area.right() - area.height : area.x, area.y, area.height, area.height});
}
