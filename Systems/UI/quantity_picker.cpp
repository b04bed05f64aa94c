#include "Systems/UI/quantity_picker.h"

#include "Platform/Core/format.h"
#include "Systems/UI/mobile_input.h"

namespace {

// Of the two buttons, and the height of the slider.
constexpr double SIDE = 44;
constexpr double LARGE_SIDE = 64;

}

quantity_picker::quantity_picker(int64_t maximum, int64_t initial)
    : _maximum(std::max<int64_t>(1, maximum)), _value(std::clamp<int64_t>(initial, 1, _maximum)) {
    set_gap(2);
}

void quantity_picker::assemble() {
    _caption = add(FieldTheme::label("", _large ? 22 : 14, FieldTheme::GOLD));
    _caption->set_align(Align::center);
    auto* row = add<Row>();
    row->add(step_button(-1));
    _slider = row->add<Slider>();
    _slider->set_name("QuantitySlider");
    _slider->join_group(mobile_input::SLIDERS);
    _slider->set_stretch(1);
    _slider->set_least(80, _large ? LARGE_SIDE : SIDE);
    _slider->set_range(1, static_cast<double>(_maximum));
    _slider->set_step(1);
    _slider->changed.connect(this, [this](double value) { choose(static_cast<int64_t>(value)); });
    row->add(step_button(1));
    show_value();
}

void quantity_picker::choose(int64_t value) {
    value = std::clamp<int64_t>(value, 1, _maximum);
    if (value == _value)
        return;
    _value = value;
    show_value();
    amount_changed.emit(value);
}

void quantity_picker::show_value() {
    _caption->set_text(worded("Количество: %d / %d", _value, _maximum));
    _slider->set_value(static_cast<double>(_value));
}

Held<soft_button> quantity_picker::step_button(int by) {
    auto made = make<soft_button>(by < 0 ? "−" : "+");
    made->set_kind("StepButton");
    const double side = _large ? LARGE_SIDE : SIDE;
    made->set_least(side, side);
    made->override("font_size", side / 2);
    made->pressed.connect(this, [this, by] { choose(_value + by); });
    return made;
}
