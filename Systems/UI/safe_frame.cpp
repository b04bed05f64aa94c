#include "Systems/UI/safe_frame.h"

safe_frame::safe_frame(Size wanted, double margin) : _wanted(wanted), _margin(margin) {
    fill_parent();
    join_group(safe_layout::LISTENERS);
}

void safe_frame::set_wanted(Size wanted) {
    if (wanted == _wanted)
        return;
    _wanted = wanted;
    relayout();
}

void safe_frame::arrange() {
    const Rect safe = safe_layout::rect().grown(-_margin);
    const double factor = safe_layout::phone() ? LARGER : 1;
    for (Control* part : parts()) {
        const double width = std::max(part->width_needed(), std::min(_wanted.x, safe.width / factor));
        const double height = std::max(part->height_needed(width), std::min(_wanted.y, safe.height / factor));
        // What is too large all the same shows its beginning.
        const Size left_over = safe.size() - Size{width, height} * factor;
        const Point place = safe.place() + Point{std::max(0.0, left_over.x), std::max(0.0, left_over.y)} / 2;
        part->set_pivot({0, 0});
        part->set_scale({factor, factor});
        this->place(*part, {{std::round(place.x), std::round(place.y)}, {width, height}});
    }
}
