// What every surface does: laying out, drawing and finding controls.
#include "Platform/Interface/surface.h"

#include <algorithm>

#include "Platform/Scene/tree.h"

namespace {

// The control is held weakly, since it may be gone by the time its signal is due.
struct Told {
    Weak<Control> control;
    Signal<> Control::*signal;
};
std::vector<Told> waiting;
// True while `lay_out` runs, for all surfaces alike; signals are then queued instead of emitted.
bool sweeping = false;

}

void Surface::tell_after_layout(Control& control, Signal<> Control::*signal) {
    if (sweeping)
        waiting.push_back({&control, signal});
    else
        (control.*signal).emit();
}

// The queue is taken out before the first signal goes out. A handler that starts another layout
// thus fills a fresh list for the next call and can't disturb this loop. Controls that are gone or
// closing are passed over.
void Surface::tell_now() {
    for (const Told& told : std::exchange(waiting, {}))
        if (told.control && !told.control->closing())
            (told.control.get()->*told.signal).emit();
}

// Handlers must not change the tree in the middle of the sweep, so their signals wait. They aren't
// sent at the end here: the caller has to follow up with `tell_now`.
void Surface::lay_out(Size size) {
    sweeping = true;
    _set_area({{}, size});
    for (Layer* layer : layers())
        layer->_set_area({{}, size});
    sweeping = false;
}

std::vector<Layer*> Surface::layers() {
    std::vector<Layer*> found;
    for (Node* node : tree().group(LAYERS))
        if (auto* layer = static_cast<Layer*>(node); layer->visible_in_tree() && layer->surface() == this)
            found.push_back(layer);
    // Stable, so layers with equal numbers keep the group's order, in drawing as in finding.
    std::stable_sort(found.begin(), found.end(), [](Layer* a, Layer* b) { return a->number() < b->number(); });
    return found;
}

void Surface::paint(Canvas& canvas) {
    const std::vector<Layer*> all = layers();
    bool page_drawn = false;
    for (Layer* layer : all) {
        // The page goes just before the first layer numbered 0 or more: with layers -1, 0 and 5
        // the order is -1, page, 0, 5. The number is tested first, so a lower layer doesn't flip
        // the flag.
        if (layer->number() >= 0 && !std::exchange(page_drawn, true))
            _paint(*this, canvas);
        if (layer->filter())
            canvas.filter(layer->filter(), layer->inside());
        _paint(*layer, canvas);
    }
    // Without layers from 0 on, the page still has to be drawn, above those with negative numbers.
    if (!page_drawn)
        _paint(*this, canvas);
}

// What lies wholly outside isn't drawn: of a long list only a few rows. `seen` is in the parent's units.
bool Surface::_may_be_seen(const Control& part, const Rect& seen) {
    // Its own area doesn't tell how far such a part reaches, so it can't be ruled out by it.
    if (part._spreads && !part._clips)
        return true;
    // Shadows reach a little beyond their control.
    constexpr double SHADOW = 48;
    return seen.overlaps(part._motion ? part._transform().around(part.inside().grown(SHADOW))
                                      : part._area.grown(SHADOW));
}

void Surface::_paint(Control& control, Canvas& canvas) {
    const Control::Motion* motion = control._motion.get();
    // Leaves out the parts too, since they would inherit the opacity.
    if (motion && motion->opacity <= 0)
        return;
    control._style();
    const std::vector<Control*>& parts = control.parts();
    const Canvas::Scope outer(canvas);
    canvas.apply(control._transform());
    if (motion) {
        canvas.tint(motion->tint);
        canvas.tint({1, 1, 1, static_cast<float>(motion->opacity)});
        canvas.saturate(static_cast<float>(motion->saturation));
    }
    const auto paint_parts = [&](bool behind) {
        // Spares the scope and the clip when no part belongs to this pass.
        if (std::none_of(parts.begin(), parts.end(), [behind](Control* part) { return part->_behind == behind; }))
            return;
        const Canvas::Scope inner(canvas);
        if (control._clips)
            canvas.clip(control.inside());
        // Asked after the clip, so a clipping control also narrows which parts are worth drawing.
        const Rect seen = canvas.visible();
        for (Control* part : parts)
            if (part->_behind == behind && _may_be_seen(*part, seen))
                _paint(*part, canvas);
    };
    const auto paint_own = [&](void (Control::*draw)(Canvas&)) {
        const Canvas::Scope own(canvas);
        // Set in a scope of its own, so it colours what the control draws itself but not its
        // parts.
        if (motion)
            canvas.tint(motion->own_tint);
        (control.*draw)(canvas);
    };
    paint_parts(true);
    paint_own(&Control::draw);
    paint_parts(false);
    paint_own(&Control::draw_above);
}

// Goes from front to back, the reverse of `paint`: layers from 0 on, highest first, then the page,
// then the negative ones. It ends at the first whole where the control found, or one above it,
// takes the pointer.
std::vector<Control*> Surface::under(Point place) {
    std::vector<Control*> found;
    const auto look = [&](Control& whole) {
        Control* control = _under(whole, place);
        if (!control)
            return false;
        found.push_back(control);
        // Only where all of them let it pass does the layer beneath hear of it.
        for (; control != &whole; control = control->above<Control>())
            if (control->_pointer == Pointer::takes)
                return true;
        return whole._pointer == Pointer::takes;
    };
    std::vector<Layer*> all = layers();
    const auto page = std::find_if(all.begin(), all.end(), [](Layer* layer) { return layer->number() >= 0; });
    for (auto layer = all.end(); layer != page;)
        if (look(**--layer))
            return found;
    if (look(*this))
        return found;
    for (auto layer = page; layer != all.begin();)
        if (look(**--layer))
            return found;
    return found;
}

// Mirrors `_paint` backwards: parts in front, last one first, then the control itself, then the
// parts behind. Clipping hides parts outside the control but leaves its own `hit` to decide for
// itself.
Control* Surface::_under(Control& control, Point place) {
    const std::vector<Control*> parts = control.parts();
    const auto look = [&](bool behind) -> Control* {
        if (control._clips && !control.inside().holds(place))
            return nullptr;
        for (size_t i = parts.size(); i-- > 0;) {
            const Transform transform = parts[i]->_transform();
            // A transform squeezed to no area can't be undone, and nothing of the part is there to
            // be hit.
            if (parts[i]->_behind != behind || transform.area() == 0)
                continue;
            if (Control* found = _under(*parts[i], transform.undone()(place)))
                return found;
        }
        return nullptr;
    };
    if (Control* found = look(false))
        return found;
    if (control._pointer != Pointer::ignores && control.hit(place))
        return &control;
    return look(true);
}
