#include "Platform/Interface/popup.h"

#include "Platform/Device/keys.h"
#include "Platform/Scene/tree.h"

namespace {

constexpr std::string_view POPUPS = "popups";

}

Popup::Popup(int number) : Layer(number) {
    set_pointer(Pointer::takes);
    join_group(HEARS_FIRST);
    join_group(POPUPS);
}

bool Popup::any_open() {
    for (Node* popup : tree().group(POPUPS))
        if (popup->visible_in_tree())
            return true;
    return false;
}

void Popup::visibility_changed() {
    Layer::visibility_changed();
    _silence_fields();
}

void Popup::_silence_fields() {
    WindowSurface* window = WindowSurface::current();
    if (visible_in_tree() && window && window->focused() && !window->focused()->within(this))
        window->focus(nullptr);
}

void Popup::set_shade(const Colour& shade) {
    if (shade == _shade)
        return;
    _shade = shade;
    redraw();
}

void Popup::dismiss() {
    close();
    dismissed.emit();
}

bool Popup::hear_first(const Event& event) {
    const bool escape = event.kind == Event::Kind::key_down && event.key == keys::ESCAPE;
    if (!visible_in_tree() || !(escape || event.kind == Event::Kind::back))
        return false;
    dismiss();
    return true;
}

bool Popup::press(const Touch&) {
    if (_closes_outside)
        dismiss();
    return true;
}

void Popup::draw(Canvas& canvas) {
    if (_shade.a > 0)
        canvas.rect(inside(), _shade);
}
