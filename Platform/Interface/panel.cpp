#include "Platform/Interface/panel.h"

#include <algorithm>

Panel::Panel() : _style(style("panel")) {
    set_kind("Panel");
    set_pointer(Pointer::takes);
}

void Panel::restyle() {
    _style = style("panel");
}

double Panel::least_width() {
    double width = 0;
    for (Control* part : parts())
        if (!part->anchored())
            width = std::max(width, part->width_needed());
    return width + margins().left + margins().right;
}

double Panel::wanted_width() {
    double width = 0;
    for (Control* part : parts())
        if (!part->anchored())
            width = std::max(width, part->width_wanted());
    return width + margins().left + margins().right;
}

double Panel::least_height(double width) {
    const Sides sides = margins();
    const double room = width - sides.left - sides.right;
    double height = 0;
    for (Control* part : parts())
        if (!part->anchored())
            height = std::max(height, part->height_needed(part->width_in(room)));
    return height + sides.top + sides.bottom;
}

void Panel::arrange() {
    const Sides sides = margins();
    const Rect room{sides.left, sides.top, size().x - sides.left - sides.right, size().y - sides.top - sides.bottom};
    for (Control* part : parts())
        part->anchored() ? place_by_anchor(*part) : place_grown(*part, room);
}

void Panel::draw(Canvas& canvas) {
    _style->draw(canvas, inside());
}

void Margin::set_margins(const Sides& margins) {
    if (margins == _margins)
        return;
    _margins = margins;
    relayout();
}
