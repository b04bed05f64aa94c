#include "Systems/UI/corner_counter.h"

#include <cmath>

#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 24;

}

corner_counter::corner_counter(const char* preference, const char* key)
    : Layer(NUMBER), _preference(preference), _key(key) {
    set_pointer(Pointer::ignores);
    join_group(safe_layout::LISTENERS);
    join_group(control_layout::LISTENERS);
    _frame = add<Control>();
    _frame->set_pointer(Pointer::ignores);
    plate = _frame->add<Panel>();
    plate->set_pointer(Pointer::ignores);
    plate->set_style(FieldTheme::plaque(5));
    caption = plate->add(FieldTheme::label("", 19, FieldTheme::GOLD));
    caption->fill_parent({4, 0, 4, 0});
    resized.connect(this, &corner_counter::apply_control_layout);
    runtime_settings::hear(this, runtime_settings::About::counters, &corner_counter::refresh_preferences);
}

void corner_counter::refresh_preferences() {
    const bool wanted = runtime_settings::setting(_preference).boolean();
    set_visible(wanted);
    set_updating(wanted);
    begin();
    apply_control_layout();
}

void corner_counter::apply_control_layout() {
    const Rect safe = safe_layout::rect();
    const Value layout = control_layout::read();
    _frame->put(safe);
    control_layout::place(*plate, _key, safe.size(), layout);
    fit_content(control_layout::rect(_key, safe.size(), layout).height);
}

void corner_counter::fit_content(double height) {
    caption->override("font_size", std::clamp(std::round(height / 2), 12.0, 31.0));
}
