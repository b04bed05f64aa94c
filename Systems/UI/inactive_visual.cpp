/*
 * Greys a control and gives its tint back later; the earlier tint is kept as a mark on the
 * control, so nothing is stored here.
 */
#include "Systems/UI/inactive_visual.h"

#include "Platform/Interface/control.h"

namespace {

// What the control's own tint was: red, green, blue, alpha.
constexpr std::string_view BEFORE = "inactive_tint";

}

void inactive_visual::dim(Control& control, bool inactive, double shade) {
    const Value before = control.mark(BEFORE);
    // The mark is there just while the control is dimmed. Without this stop a second dimming would
    // store the dark tint as the control's own.
    if (inactive != before.empty())
        return;
    const Colour tint = control.tint();
    const auto part = [&before](size_t index) { return static_cast<float>(before[index].real()); };
    const float dark = static_cast<float>(shade);
    control.set_tint(inactive ? tint * Colour{dark, dark, dark} : Colour{part(0), part(1), part(2), part(3)});
    control.set_saturation(inactive ? 0 : 1);
    control.set_mark(BEFORE, inactive ? Value::list({tint.r, tint.g, tint.b, tint.a}) : Value());
}
