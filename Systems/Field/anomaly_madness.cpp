/*
 * Plays a short blackout with two lines of text whenever the event number in the profile grows.
 * observe() decides whether there is something new, and play() runs the chain of fades. Between
 * plays the layer is hidden and lets the pointer through.
 */
#include "Systems/Field/anomaly_madness.h"

#include "Platform/Interface/art.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 40;

}

anomaly_madness::anomaly_madness() : Layer(NUMBER) {
    set_name("AnomalyMadness");
    set_pointer(Pointer::ignores);
    _veil = add<Shade>(rgb(0));
    _veil->fill_parent();
    _veil->set_opacity(0);
    _line = add(FieldTheme::label("", 26, {0.78f, 0.74f, 0.68f}));
    _line->set_wrapped(true);
    _line->set_align(Align::center, Fill::center);
    _line->fill_parent(40);
    _line->set_opacity(0);
    _line->set_pointer(Pointer::ignores);
    set_visible(false);
}

int64_t anomaly_madness::event_seq(const Value& profile) {
    return profile["anomaly"]["event"]["seq"].whole();
}

void anomaly_madness::observe(const Value& previous, const Value& profile) {
    const int64_t now = event_seq(profile);
    // Without a previous profile the present number counts as seen. With one, going from 4 to 5 is
    // played even on the first call.
    if (_seen < 0)
        _seen = previous.empty() ? now : event_seq(previous);
    if (now <= _seen)
        return;
    // Noted before play(), which turns down a second start: an event that comes during the scene
    // is dropped, not queued.
    _seen = now;
    play();
}

void anomaly_madness::play() {
    if (_playing)
        return;
    _playing = true;
    set_visible(true);
    // While the scene runs, presses stop here; the last step of the chain has to undo this, or the
    // page below would stay blocked.
    set_pointer(Pointer::takes);
    _scene = tween();
    _scene.to(_veil, Control::OPACITY, 1.0, 0.8, Curve::sine_in_out)
        .call([this] {
            field_sounds::play("anomaly_laugh", -3);
            _line->set_text("Шёпот становится смехом…");
        })
        .to(_line, Control::OPACITY, 1.0, 0.9)
        .wait(1.6)
        .to(_line, Control::OPACITY, 0.0, 0.7)
        .call([this] { _line->set_text("Вы приходите в себя. Где это вы?"); })
        .to(_line, Control::OPACITY, 1.0, 0.7)
        .wait(0.9)
        .to(_line, Control::OPACITY, 0.0, 0.6)
        .with()
        .to(_veil, Control::OPACITY, 0.0, 1.6, Curve::sine_in_out)
        .call([this] {
            _playing = false;
            set_pointer(Pointer::ignores);
            set_visible(false);
        });
}
