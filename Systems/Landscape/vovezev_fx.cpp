/*
 * Plays the glass's effects by sliding two values of its material, `reveal` on waking and `wipe`
 * on a change of page, and lets an icon fly to the middle while it grows and fades. Both entry
 * points first stop what still runs and set the other value to rest, so one effect can cut off
 * another halfway.
 */
#include "Systems/Landscape/vovezev_fx.h"

#include "Systems/UI/pixel_art.h"

namespace {

// Light on the glass.
class glowing_icon : public Art {
public:
    explicit glowing_icon(const Picture& icon) : Art(icon) { set_material(even_pixels()); }

protected:
    void draw(Canvas& canvas) override {
        // Keeps the additive blend from reaching what is drawn afterwards.
        const Canvas::Scope scope(canvas);
        canvas.set_blend(Blend::add);
        Art::draw(canvas);
    }
};

}

vovezev_fx::vovezev_fx() : Shade(Colour(), false) {
    set_name("VovezevGlass");
    set_pointer(Pointer::ignores);
    set_material(Material("vovezev_screen"));
    resized.connect(this, [this] { material().set("screen", size()); });
}

void vovezev_fx::_stop() {
    _motion.stop();
    // Empty if the icon has already freed itself at the end of its flight.
    if (_flying)
        _flying->free_later();
}

void vovezev_fx::wake() {
    _stop();
    material().set("wipe", -1);
    _motion = tween().slide(
        0.0, 1.0, 0.24, [this](double on) { material().set("reveal", on); }, Curve::quad_out);
}

void vovezev_fx::page(const Picture& icon, const Rect& from) {
    _stop();
    material().set("reveal", 1);
    // The wipe runs slightly past 1 and only then drops to -1, its value at rest.
    _motion = tween()
                  .slide(
                      0.0, 1.02, 0.26, [this](double on) { material().set("wipe", on); }, Curve::sine_in_out)
                  .call([this] { material().set("wipe", -1); });
    if (icon && !from.empty())
        _launch(icon, from);
}

void vovezev_fx::_launch(const Picture& icon, const Rect& from) {
    constexpr double TIME = 0.26, LARGE = 3.2;
    auto* flying = add<glowing_icon>(icon);
    flying->set_name("LaunchIcon");
    _flying = flying;
    // `from` counts in the window; undoing the way there turns it into this control's units, in
    // which the icon is placed and moved.
    const Rect tile = to_window().undone().around(from);
    flying->put(tile);
    flying->tween()
        .to(flying, Control::SHIFT, size() / 2 - tile.center(), TIME, Curve::quad_out)
        .with()
        .to(flying, Control::SCALE, Point{LARGE, LARGE}, TIME, Curve::quad_out)
        .with()
        .to(flying, Control::OPACITY, 0.0, TIME)
        .call([flying] { flying->free_later(); });
}
