/*
 * Lays out controls, moves and colours them without layout, and finds their looks in themes.
 * Needs, fit and arrangement are remembered; relayout forgets them from a control upwards and asks
 * the tree for a sweep, in which place hands each part a slot and _set_area arranges what lies
 * below. Looks are read lazily, before the first measuring that needs them. Shift, scale, turn and
 * tints live in a separate Motion that drawing applies, so animating them costs a redraw and no
 * layout.
 */
#include "Platform/Interface/control.h"

#include <algorithm>

#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"

namespace {

// Whose `fit` runs at this moment. What changes below it was asked for by the very sweep that is under way.
Control* fitting = nullptr;

// In a room of 100 from 0, a size of 60 starts at 20 when centred or whole, at 40 at the end and
// otherwise at 0. With a size of 140, `whole` starts at 0 and sticks out behind, while `center`
// starts at -20 and sticks out on both sides.
double aligned(Fill fill, double start, double room, double size) {
    if (fill == Fill::center || (fill == Fill::whole && size < room))
        return start + (room - size) / 2;
    return fill == Fill::end ? start + room - size : start;
}

Control* control_above(const Node* node) {
    return node->above<Control>();
}

}

// Layout -------------------------------------------------------------------------------------------------------------

double Control::width_needed() {
    // Looks come first, since margins and fonts decide the width. A negative value means not
    // measured yet.
    _style();
    if (_width_needed < 0)
        _width_needed = std::max(_least.x, least_width());
    return _width_needed;
}

double Control::height_needed(double width) {
    _style();
    // The fit must precede the measuring, because the letters it chooses decide the height. One
    // height is remembered, together with the width it holds for.
    _fit(width);
    if (_height_needed < 0 || _height_for != width) {
        _height_for = width;
        _height_needed = std::max(_least.y, least_height(width));
    }
    return _height_needed;
}

double Control::width_wanted() {
    // A width set from outside replaces what the control would like, but can't push it below what
    // it needs.
    return std::max(width_needed(), _wanted > 0 ? _wanted : wanted_width());
}

double Control::width_in(double slot) {
    const double needed = width_needed();
    // With 120 needed and 300 wanted, a control that doesn't fill gets 200 in a slot of 200, and
    // still 120 in a slot of 100: it sticks out sooner than shrink below its need.
    return std::max(needed, _across == Fill::whole ? filled_width(slot) : std::min(slot, width_wanted()));
}

void Control::_fit(double width) {
    if (width == _fitted)
        return;
    // Noted before the call, so that asking for the same width from within fit doesn't start it
    // again.
    _fitted = width;
    // Fits can nest when one measures other controls, so the outer one is put back afterwards.
    Control* outer = std::exchange(fitting, this);
    fit(width);
    fitting = outer;
    // It may have chosen another size of letters.
    _style();
}

double Control::least_width() {
    return 0;
}

double Control::least_height(double) {
    return 0;
}

void Control::arrange() {
    for (Control* part : parts())
        place_by_anchor(*part);
}

void Control::place_by_anchor(Control& part) {
    // Each edge is a share of the room plus an offset. Shares of 0.5 without offsets make, in a
    // room of 200 by 100, an empty slot at (100, 50); a centred part 40 wide then starts at 100 +
    // (0 - 40) / 2 = 80.
    const auto& [share, offset] = part._anchor;
    const Size room = size();
    const double left = share.left * room.x + offset.left, top = share.top * room.y + offset.top;
    const double right = share.right * room.x + offset.right, bottom = share.bottom * room.y + offset.bottom;
    place(part, {left, top, right - left, bottom - top});
}

void Control::place(Control& part, const Rect& slot) {
    // fit may have chosen by the height of the slot, so a new height voids the fit and the
    // measured height. The arrangement goes too, because the area may come out the same and
    // _set_area would then stop early.
    if (slot.height != part._slot_height) {
        part._slot_height = slot.height;
        part._fitted = part._height_needed = -1;
        part._arranged = false;
    }
    place_grown(part, slot);
}

void Control::place_grown(Control& part, const Rect& slot) {
    // The width is settled first, as the height follows from it. A part that needs more height
    // than its slot has grows beyond it. Called directly, this leaves the slot height that fit
    // sees unchanged.
    const double width = part.width_in(slot.width);
    const double needed = part.height_needed(width);
    const double height = part._down == Fill::whole ? std::max(slot.height, needed) : needed;
    part._set_area({aligned(part._across, slot.x, slot.width, width), aligned(part._down, slot.y, slot.height, height),
                    width, height});
}

void Control::slide(Control& part, Point to) {
    // The size stays, so nothing below has to be arranged again.
    if (part._area.place() == to)
        return;
    part._area = {to, part.size()};
    redraw();
}

void Control::_set_area(const Rect& area) {
    const bool sized = area.size() != _area.size();
    if (area != _area)
        redraw();
    _area = area;
    // A mere change of place ends here: parts lie relative to this control and move along.
    if (!sized && _arranged)
        return;
    const Size needs{width_needed(), height_needed(area.width)};
    _fit(area.width);
    arrange();
    _arranged = true;
    // Remembers whether anything below may show outside this rectangle: a moved part, one that
    // itself spreads without clipping, or one that sticks out. Half a unit of slack keeps rounding
    // from counting.
    _spreads = std::any_of(parts().begin(), parts().end(), [room = inside().grown(0.5)](const Control* part) {
        return part->_is_moved() || (part->_spreads && !part->_clips) || !room.holds(part->_area);
    });
    // Listeners are put off until the layout is over, since what they change could disturb the
    // sweep that is running here.
    if (sized)
        Surface::tell_after_layout(*this, &Control::resized);
    if (needs != std::exchange(_needs, needs))
        Surface::tell_after_layout(*this, &Control::needs_changed);
}

void Control::relayout() {
    for (Control* control = this; control; control = control_above(control)) {
        // Above an unmeasured one everything is marked already.
        if (control != this && control->_width_needed < 0 && control->_height_needed < 0 && !control->_arranged)
            break;
        // Marks this one and those above as unmeasured, because their needs may rest on this
        // one's.
        control->_width_needed = control->_height_needed = -1;
        control->_arranged = false;
        // A fit that changes its own control, or something below it, ends here. _fitted stays as
        // it is and no new sweep is asked for; otherwise each fit would call for the next one.
        if (control == fitting)
            return;
        // What it chose for its room may have depended on the content.
        control->_fitted = -1;
        // A control that stands alone isn't among the parts of the one above, so needs don't pass
        // beyond it.
        if (control->_stands_alone())
            break;
    }
    if (in_tree())
        tree().ask_for_layout(this);
    redraw();
}

const std::vector<Control*>& Control::parts() {
    // Kept until children_changed, as layout asks for it often. What is hidden, switched off or
    // standing alone is left out and so takes no room.
    if (!_parts_known) {
        _parts_known = true;
        _parts.clear();
        for (Node* node : children())
            if (auto* control = dynamic_cast<Control*>(node))
                if (control->visible() && !control->switched_off() && !control->_stands_alone())
                    _parts.push_back(control);
    }
    return _parts;
}

void Control::children_changed() {
    _parts_known = false;
    relayout();
}

void Control::set_least(Size least) {
    if (least == _least)
        return;
    _least = least;
    relayout();
}

void Control::set_wanted_width(double width) {
    if (width == _wanted)
        return;
    _wanted = width;
    relayout();
}

void Control::set_fill(Fill across, Fill down) {
    if (across == _across && down == _down)
        return;
    _across = across;
    _down = down;
    relayout();
}

void Control::set_stretch(double across, double down) {
    if (_stretch == Size{across, down})
        return;
    _stretch = {across, down};
    relayout();
}

void Control::anchor(const Anchor& anchor) {
    // The first call counts even if it asks for the default values, since _anchored has to be set.
    if (_anchored && anchor == _anchor)
        return;
    _anchored = true;
    _anchor = anchor;
    relayout();
}

void Control::center_in_parent() {
    // The anchor makes an empty slot in the middle of the parent; centring within it puts half of
    // the control on either side.
    set_fill(Fill::center, Fill::center);
    anchor({{0.5, 0.5, 0.5, 0.5}, {}});
}

// Motion -------------------------------------------------------------------------------------------------------------

template <class Type>
void Control::_move(Type Motion::*part, const Type& value) {
    // Made on the first change, so controls that never move carry just an empty pointer.
    if (!_motion)
        _motion = std::make_unique<Motion>();
    if (_motion.get()->*part == value)
        return;
    _motion.get()->*part = value;
    // Colours and a pivot alone move nothing; shift, scale and turn can bring the control outside
    // the rectangles above it.
    if (_is_moved())
        _note_spread();
    redraw();
}

bool Control::_is_moved() const {
    return _motion && (_motion->shift != Point{} || _motion->scale != Point{1, 1} || _motion->turn != 0);
}

// The next layout finds out anew who spreads.
void Control::_note_spread() {
    // Stops at one that is already marked, since those above it were told then. One that clips is
    // marked itself but hides its content from those further up.
    for (Control* above = control_above(this); above && !above->_spreads; above = control_above(above)) {
        above->_spreads = true;
        if (above->_clips || above->_stands_alone())
            break;
    }
}

void Control::set_shift(Point shift) {
    _move(&Motion::shift, shift);
}

void Control::set_scale(Point scale) {
    _move(&Motion::scale, scale);
}

void Control::set_turn(double angle) {
    _move(&Motion::turn, angle);
}

void Control::set_pivot(Point pivot) {
    _move(&Motion::pivot, pivot);
}

void Control::set_tint(Colour tint) {
    _move(&Motion::tint, tint);
}

void Control::set_opacity(double opacity) {
    _move(&Motion::opacity, opacity);
}

void Control::set_own_tint(Colour tint) {
    _move(&Motion::own_tint, tint);
}

void Control::set_saturation(double saturation) {
    _move(&Motion::saturation, saturation);
}

Transform Control::_transform() const {
    if (!_motion)
        return Transform::shift(_area.place());
    // The pivot is a share of the size: 0.5 and 0.5 on 100 by 40 is the point (50, 20).
    const Point pivot{_motion->pivot.x * _area.width, _motion->pivot.y * _area.height};
    // Read from right to left: the pivot goes to the origin, then come scale and turn, then pivot,
    // shift and place are added. At twice the size around (50, 20) the corner (0, 0) lands at
    // (-50, -20) from the control's place.
    return Transform::shift(_area.place() + _motion->shift + pivot) * Transform::turn(_motion->turn) *
           Transform::scale(_motion->scale.x, _motion->scale.y) * Transform::shift(-pivot);
}

Transform Control::to_surface() const {
    Transform whole = _transform();
    for (const Control* control = this; !control->_stands_alone();) {
        control = control_above(control);
        if (!control)
            break;
        // What lies further out is multiplied on the left, so it applies last. The control that
        // stands alone is still included before the loop ends.
        whole = control->_transform() * whole;
    }
    return whole;
}

Transform Control::to_window() const {
    const Surface* whole = surface();
    return whole ? whole->surface_to_window() * to_surface() : to_surface();
}

Surface* Control::surface() const {
    for (const Node* node = this; node; node = node->parent())
        if (auto* found = dynamic_cast<const Surface*>(node))
            return const_cast<Surface*>(found);
    return nullptr;
}

void Control::set_clips(bool clips) {
    if (clips == _clips)
        return;
    _clips = clips;
    // While it clipped, those above weren't told of what sticks out; now they have to know.
    if (!clips && _spreads)
        _note_spread();
    redraw();
}

void Control::set_behind(bool behind) {
    if (behind == _behind)
        return;
    _behind = behind;
    redraw();
}

void Control::redraw() {
    // A hidden control changes nothing on the screen; showing it again reports the change by
    // itself.
    if (visible_in_tree())
        note_picture_change();
}

void Control::visibility_changed() {
    // Not through redraw, which would stay silent for a control that has just been hidden.
    note_picture_change();
    // What changed on a hidden layer was left for now.
    if (_stands_alone() && visible_in_tree())
        tree().ask_for_layout(this);
}

// Input --------------------------------------------------------------------------------------------------------------

void Control::set_enabled(bool enabled) {
    if (enabled == _enabled)
        return;
    _enabled = enabled;
    redraw();
}

void Control::_hover(bool over) {
    hover(over);
    hover_changed.emit(over);
}

bool Control::has_focus() const {
    const WindowSurface* window = WindowSurface::current();
    return window && window->focused() == this;
}

void Control::take_focus() {
    if (WindowSurface* window = WindowSurface::current())
        window->focus(this);
}

void Control::release_focus() {
    // Checked first, so that a control can't take the focus away from another one.
    if (has_focus())
        WindowSurface::current()->focus(nullptr);
}

// Look ---------------------------------------------------------------------------------------------------------------

void Control::set_kind(std::string kind) {
    if (kind == _kind)
        return;
    _kind = std::move(kind);
    _restyle();
}

void Control::set_theme(std::shared_ptr<Theme> theme) {
    if (theme == _theme)
        return;
    _theme = std::move(theme);
    restyle_all();
}

void Control::restyle_all() {
    _restyle_below(*this);
}

void Control::_restyle_below(Node& node) {
    if (auto* control = dynamic_cast<Control*>(&node))
        control->_restyle();
    // Goes through nodes that aren't controls too, because controls may lie below them.
    for (Node* child : node.children())
        _restyle_below(*child);
}

// Looks are looked up when they are next needed.
void Control::_restyle() {
    // Its looks are still to be read, so nothing old has to be dropped.
    if (!_styled)
        return;
    _styled = false;
    relayout();
    Surface::tell_after_layout(*this, &Control::restyled);
}

void Control::_style() {
    if (_styled)
        return;
    // Set before restyle runs, so a call that comes back here from within it returns at once.
    _styled = true;
    restyle();
}

// It may come from elsewhere, where other themes hold.
void Control::_arrive() {
    _styled = false;
    _width_needed = _height_needed = _fitted = -1;
    // No slot is known here yet. A first slot of another height then makes place start afresh.
    _slot_height = 0;
    _arranged = false;
    // No parent places this one, so it has to ask for its own layout.
    if (_stands_alone())
        tree().ask_for_layout(this);
}

void Control::override(std::string_view item, ThemeItem value) {
    const auto found = _overrides.find(item);
    if (found != _overrides.end() && found->second == value)
        return;
    _overrides.insert_or_assign(std::string(item), std::move(value));
    _restyle();
}

void Control::clear_override(std::string_view item) {
    const auto found = _overrides.find(item);
    if (found == _overrides.end())
        return;
    _overrides.erase(found);
    _restyle();
}

const ThemeItem* Control::_look_up(std::string_view item) const {
    // Overrides hold for this control alone; unlike themes they aren't sought further up.
    const auto own = _overrides.find(item);
    if (own != _overrides.end())
        return &own->second;
    for (const Control* control = this; control; control = control_above(control)) {
        if (!control->_theme)
            continue;
        // The nearest theme is tried with this control's kind and all its bases before a theme
        // further up gets its turn. A general entry nearby thus beats an exact one further out.
        // The empty kind is the last one tried, so each chain of bases has to end in it or the
        // loop doesn't stop.
        for (std::string_view kind = _kind;; kind = control->_theme->base_of(kind)) {
            if (const ThemeItem* found = control->_theme->find(kind, item))
                return found;
            if (kind.empty())
                break;
        }
    }
    return nullptr;
}

Colour Control::colour(std::string_view item, const Colour& otherwise) const {
    const ThemeItem* found = _look_up(item);
    // An entry of another type counts as missing; the search doesn't go on to outer themes for a
    // fitting one.
    return found && std::holds_alternative<Colour>(*found) ? std::get<Colour>(*found) : otherwise;
}

double Control::number(std::string_view item, double otherwise) const {
    const ThemeItem* found = _look_up(item);
    return found && std::holds_alternative<double>(*found) ? std::get<double>(*found) : otherwise;
}

Font Control::font(std::string_view item) const {
    const ThemeItem* found = _look_up(item);
    return found && std::holds_alternative<Font>(*found) ? std::get<Font>(*found) : Font();
}

Picture Control::picture(std::string_view item) const {
    const ThemeItem* found = _look_up(item);
    return found && std::holds_alternative<Picture>(*found) ? std::get<Picture>(*found) : Picture();
}

Style Control::style(std::string_view item) const {
    // One shared style that stands in for a missing or null entry, so callers can use the result
    // without testing it.
    static const Style NOTHING = std::make_shared<EmptyStyle>();
    const ThemeItem* found = _look_up(item);
    return found && std::holds_alternative<Style>(*found) && std::get<Style>(*found) ? std::get<Style>(*found)
                                                                                     : NOTHING;
}
