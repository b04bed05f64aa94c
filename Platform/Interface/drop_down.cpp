/*
 * A button shows the chosen entry, and each opening builds the list anew: a popup holding a scaled
 * panel, with a scroll and a column of one button per entry. The list is measured first, then
 * placed below or above. Pressing an entry frees the list, gives back the focus if it was there at
 * opening, and passes the index to `_choose`, which emits `changed` only for a different entry.
 */
#include "Platform/Interface/drop_down.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Platform/Interface/popup.h"
#include "Platform/Interface/scaled.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"

namespace {

// Kept free between the list and the edges of the screen.
constexpr double EDGE = 8;

}

DropDown::DropDown() {
    set_kind("DropDown");
    set_align(Align::left);
    pressed.connect(this, [this] { open(); });
}

void DropDown::add_entry(std::string text, int id) {
    // The new text may be the widest, so the needed width must be found again.
    _entries.push_back({std::move(text), id});
    relayout();
}

void DropDown::select(int index) {
    // With 3 entries, 3 and -1 alike leave none chosen and an empty caption.
    _selected = index >= 0 && index < count() ? index : -1;
    set_text(_selected < 0 ? "" : _entries[static_cast<size_t>(_selected)].text);
}

void DropDown::_choose(int index) {
    if (index == _selected)
        return;
    select(index);
    // Comes after `select`, so listeners already read the new index and caption.
    changed.emit(index);
}

void DropDown::restyle() {
    Button::restyle();
    _arrow_size = number("arrow_size", 16);
    _arrow_colour = colour("arrow_color", colour("font_color"));
}

// As wide as its widest entry, so that choosing moves nothing.
double DropDown::least_width() {
    double widest = 0;
    for (const Entry& entry : _entries)
        widest = std::max(widest, caption_width(entry.text));
    return std::max(Button::least_width(), widest);
}

void DropDown::draw_mark(Canvas& canvas, const Rect& area) const {
    const Point middle = area.center();
    // y grows downward: with a width of 16 the tip lies 4 below the middle while closed, 4 above
    // while open.
    const double half = area.width / 2, up = is_open() ? -1 : 1;
    canvas.lines(std::array{middle + Point{-half, -half / 2 * up}, middle + Point{0, half / 2 * up},
                            middle + Point{half, -half / 2 * up}},
                 enabled() ? _arrow_colour : _arrow_colour.with_alpha(0.4f), 2);
}

void DropDown::open() {
    if (is_open() || _entries.empty() || !surface())
        return;
    const auto* layer = above<Layer>();
    // Kept from before the list exists, since the chosen entry may take the focus below.
    const bool by_key = has_focus();
    // Whatever lies over the page lies over its list too.
    auto* list = add<Popup>((layer ? layer->number() : 0) + 1);
    _list = list;
    list->set_closes_outside(true);
    list->dismissed.connect(this, [this] { redraw(); });
    // The place is worked out once for this surface size, so another size closes the list.
    surface()->resized.connect(list, [list] { list->dismiss(); });

    // A layer takes no scale from its parents.
    const Rect place = to_surface().around(inside());
    // A button 200 wide that covers 300 on the surface gives 1.5.
    const double scale = size().x > 0 ? place.width / size().x : 1;
    auto* scaled = list->add<Scaled>(scale);
    auto* panel = scaled->add<Panel>();
    panel->set_kind("List");
    auto* scroll = panel->add<Scroll>();
    auto* column = scroll->add<Column>();
    column->set_gap(0);
    Button* chosen = nullptr;
    for (int i = 0; i < count(); i++) {
        auto* entry = column->add<Button>(_entries[static_cast<size_t>(i)].text);
        entry->set_kind("ListEntry");
        entry->set_align(Align::left);
        entry->set_on(i == _selected);
        entry->pressed.connect(this, [this, list, by_key, i] {
            // The pressed entry belongs to the list and is still emitting its signal, so the list
            // can't go at once.
            list->free_later();
            if (by_key)
                take_focus();
            _choose(i);
        });
        if (i == _selected)
            chosen = entry;
    }

    const Size room = surface()->size();
    const double width = std::max(place.width, scaled->width_needed());
    // The column measures in its own units: at scale 1.5 a width of 300 is 200 to it, and its
    // height is scaled back.
    const double wanted = scaled->height_needed(width) + column->height_needed(width / scale) * scale;
    const double below = room.y - EDGE - place.bottom(), above = place.y - EDGE;
    // With 152 below and 392 above, a list of 300 opens upward; one of 500 is cut to 392 and
    // scrolls.
    const bool upward = wanted > below && above > below;
    const double height = std::min(wanted, upward ? above : below);
    scroll->set_bars(Scroll::Bar::off, height < wanted ? Scroll::Bar::always : Scroll::Bar::hidden);
    // The inner maximum keeps the upper bound from falling under 0; a list wider than the screen
    // starts at 0.
    const double left = std::clamp(place.x, 0.0, std::max(0.0, room.x - width));
    scaled->put({left, upward ? place.y - height : place.bottom(), width, height});
    if (!chosen)
        return;
    scroll->show(chosen);
    if (by_key)
        chosen->take_focus();
}
