/*
 * Moves content behind a fixed room and draws bars that show and change the offset. `arrange`
 * measures room and content, places the parts at the old offset and then carries out a waiting
 * `to_end` or `show`. The layout, the wheel and dragged bars all end in `set_offset`, which keeps
 * the offset within bounds, slides the parts and has `scrolled` told. The bars are worked out anew
 * from room, content and offset whenever they are drawn or touched.
 */
#include "Platform/Interface/scroll.h"

#include <algorithm>
#include <cmath>

#include "Platform/Interface/surface.h"

namespace {

constexpr double NOTCH = 60;
constexpr double LEAST_GRABBER = 24;

}

Scroll::Scroll() {
    set_kind("Scroll");
    set_clips(true);
}

void Scroll::restyle() {
    _bar_width = number("bar_width", 12);
    _track_style = style("track");
    _grabber_style = style("grabber");
}

void Scroll::set_bars(Bar across, Bar down) {
    if (across == _across && down == _down)
        return;
    _across = across;
    _down = down;
    relayout();
}

Sides Scroll::_bar_room() const {
    // The comparisons here and in `_has_bar` rely on the order of `Bar`: from `needed` on there is
    // a bar that takes room, below it there is none.
    const double bar = _bar_width + number("bar_gap");
    return {0, 0, _down >= Bar::needed ? bar : 0, _across >= Bar::needed ? bar : 0};
}

double Scroll::least_width() {
    double width = 0;
    for (Control* part : parts())
        width = std::max(width, part->width_needed());
    // An axis that scrolls asks for nothing but its bar, since its content may be larger than the
    // room.
    return (_across == Bar::off ? width : 0) + _bar_room().right;
}

double Scroll::least_height(double width) {
    double height = 0;
    for (Control* part : parts())
        height = std::max(height, part->height_needed(std::max(part->width_needed(), width - _bar_room().right)));
    return (_down == Bar::off ? height : 0) + _bar_room().bottom;
}

void Scroll::arrange() {
    _room = {size().x - _bar_room().right, size().y - _bar_room().bottom};
    // Tried at the full width: if every part fits the height there, no bar will show and the
    // content gets the bar's width back.
    if (_down == Bar::needed && std::ranges::all_of(parts(), [this](Control* part) {
            return part->height_needed(part->width_in(size().x)) <= _room.y;
        }))
        _room.x = size().x;
    _content = _room;
    for (Control* part : parts()) {
        // What is higher than the room begins at its top, even if it stands at the foot while it is short.
        const double height = part->height_needed(part->width_in(_room.x));
        place_grown(*part, {-_offset, {_room.x, std::max(_room.y, height)}});
        _content = {std::max(_content.x, part->size().x), std::max(_content.y, part->size().y)};
    }
    Point wanted = _offset;
    if (std::exchange(_to_end, false))
        wanted = most_offset();
    if (const Weak<Control> shown = std::exchange(_shown, {}); shown && shown->within(this)) {
        // Leads from the control's own units to those of this one. Adding the offset then gives a
        // place in the content that doesn't depend on how far it is scrolled.
        const Transform into = to_window().undone() * shown->to_window();
        const auto show = [&](const Rect& part) {
            const Rect area = into.around(part).moved(_offset);
            // Of what is larger than the room, its beginning.
            wanted.x = std::clamp(wanted.x, std::min(area.x, area.right() - _room.x), area.x);
            wanted.y = std::clamp(wanted.y, std::min(area.y, area.bottom() - _room.y), area.y);
        };
        if (!_shown_part)
            show(shown->in_sight());
        // Comes last, so where both can't be had this area wins over the one before.
        show(_shown_part.value_or(shown->inside()));
    }
    set_offset(wanted);
}

Point Scroll::most_offset() const {
    // Rounded up so that a last fraction can be reached: content of 250.4 in a room of 100 scrolls
    // as far as 151.
    return {std::max(0.0, std::ceil(_content.x - _room.x)), std::max(0.0, std::ceil(_content.y - _room.y))};
}

void Scroll::set_offset(Point offset) {
    const Point most = most_offset();
    offset = {std::clamp(std::round(offset.x), 0.0, most.x), std::clamp(std::round(offset.y), 0.0, most.y)};
    if (offset == _offset)
        return;
    const Point way = _offset - offset;
    _offset = offset;
    for (Control* part : parts())
        slide(*part, part->area().place() + way);
    Surface::tell_after_layout(*this, static_cast<Signal<> Control::*>(&Scroll::scrolled));
}

void Scroll::to_end() {
    _to_end = true;
    relayout();
}

void Scroll::show(Control* control) {
    _shown = control;
    _shown_part.reset();
    relayout();
}

void Scroll::show(Control* control, const Rect& part) {
    _shown = control;
    _shown_part = part;
    relayout();
}

// Bars ---------------------------------------------------------------------------------------------------------------

bool Scroll::_has_bar(Axis axis) const {
    const Bar bar = axis == DOWN ? _down : _across;
    const Point most = most_offset();
    return bar == Bar::always || (bar >= Bar::needed && (axis == DOWN ? most.y : most.x) > 0);
}

Rect Scroll::_track(Axis axis) const {
    return axis == DOWN ? Rect{size().x - _bar_width, 0, _bar_width, _room.y}
                        : Rect{0, size().y - _bar_width, _room.x, _bar_width};
}

Rect Scroll::_grabber(Axis axis) const {
    const Rect track = _track(axis);
    const bool down = axis == DOWN;
    const double length = down ? track.height : track.width;
    const double whole = down ? _content.y : _content.x, most = down ? most_offset().y : most_offset().x;
    // A track of 200 with content of 800 gets a grabber of 50; for content of 4000 it would be 10
    // and is raised to 24. It is never longer than its track. At offset 300 of 600 the grabber of
    // 50 begins at 75.
    const double size = std::min(length, std::max(LEAST_GRABBER, whole > 0 ? length * length / whole : length));
    const double at = most > 0 ? (length - size) * (down ? _offset.y : _offset.x) / most : 0;
    return down ? Rect{track.x, at, track.width, size} : Rect{at, track.y, size, track.height};
}

void Scroll::draw_above(Canvas& canvas) {
    for (const Axis axis : {ACROSS, DOWN}) {
        if (!_has_bar(axis))
            continue;
        _track_style->draw(canvas, _track(axis));
        _grabber_style->draw(canvas, _grabber(axis));
    }
}

bool Scroll::press(const Touch& touch) {
    for (const Axis axis : {ACROSS, DOWN}) {
        if (!_has_bar(axis) || !_track(axis).holds(touch.place))
            continue;
        const Rect grabber = _grabber(axis);
        // A press on the grabber keeps hold of the spot that was touched. One beside it takes the
        // grabber by its middle, so `_drag_to` brings it there at once.
        const Point in_grabber = grabber.holds(touch.place) ? touch.place - grabber.place() : grabber.size() / 2;
        _dragged = axis;
        _held_at = axis == DOWN ? in_grabber.y : in_grabber.x;
        _drag_to(touch.place);
        return true;
    }
    return false;
}

void Scroll::drag(const Touch& touch) {
    if (_dragged != NONE)
        _drag_to(touch.place);
}

void Scroll::_drag_to(Point place) {
    const bool down = _dragged == DOWN;
    const Rect track = _track(_dragged), grabber = _grabber(_dragged);
    const double free = down ? track.height - grabber.height : track.width - grabber.width;
    // The grabber fills its track, and the share below would be divided by zero.
    if (free <= 0)
        return;
    // The reverse of `_grabber`: held at 10 and dragged to 85 with 150 free, the share is 0.5.
    // Beyond the ends it leaves 0 to 1, which `set_offset` clamps.
    const double share = ((down ? place.y : place.x) - _held_at) / free;
    set_offset(down ? Point{_offset.x, share * most_offset().y} : Point{share * most_offset().x, _offset.y});
}

// What can't be scrolled any further here scrolls the area around.
bool Scroll::wheel(const Touch&, Point notches) {
    if (_down == Bar::off && notches.x == 0)
        notches = {-notches.y, 0};
    const Point before = _offset;
    set_offset(_offset + Point{notches.x, -notches.y} * NOTCH);
    return _offset != before;
}
