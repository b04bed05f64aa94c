#include "Platform/Interface/number_field.h"

#include <algorithm>
#include <charconv>

#include "Platform/Device/keys.h"
#include "Platform/Interface/button.h"

namespace {

// A step that is held down goes on by itself.
constexpr double HOLD = 0.45;
constexpr double REPEAT = 0.07;

// A tap counts when it is lifted: a finger that drags a list may begin here, and changes nothing.
class StepButton : public Button {
public:
    explicit StepButton(const char* sign) : Button(sign) {
        set_kind("StepButton");
        went_down.connect(this, [this] {
            _has_stepped = false;
            // A second finger may come down on it.
            _holding.stop();
            _holding = after(HOLD, [this] {
                _holding = every(REPEAT, [this] {
                    _has_stepped = true;
                    click();
                });
            });
        });
        went_up.connect(this, [this] { _holding.stop(); });
    }

protected:
    // Letting go of one that was held is no further step.
    void release(const Touch& touch) override { _has_stepped ? cancel(touch) : Button::release(touch); }

private:
    Timer _holding;
    bool _has_stepped = false;
};

}

NumberField::NumberField(int64_t from, int64_t to) : _from(from), _to(std::max(from, to)), _value(from) {
    set_keyboard(KeyboardKind::number);
    _show_value();
}

void NumberField::assemble() {
    _less = _add_step("−", -1);
    _more = _add_step("+", 1);
    _show_value();
}

Button* NumberField::_add_step(const char* sign, int way) {
    auto* button = add<StepButton>(sign);
    button->set_least(_step_width, 0);
    button->pressed.connect(this, [this, way] { _step_by(way); });
    return button;
}

void NumberField::set_value(int64_t value) {
    _value = std::clamp(value, _from, _to);
    _show_value();
}

void NumberField::set_range(int64_t from, int64_t to) {
    if (from == _from && to == _to)
        return;
    // What is being typed isn't lost.
    const int64_t now = typed();
    _from = from;
    _to = std::max(from, to);
    set_value(now);
}

void NumberField::_show_value() {
    set_text(std::to_string(_value));
    if (!_less)
        return;
    _less->set_enabled(_value > _from);
    _more->set_enabled(_value < _to);
}

void NumberField::_change(int64_t value) {
    const int64_t before = _value;
    set_value(value);
    if (_value != before)
        value_changed.emit(_value);
}

void NumberField::_step_by(int way) {
    commit();
    _change(way < 0 ? std::max(_value, _from + _step) - _step : std::min(_value, _to - _step) + _step);
}

int64_t NumberField::typed() const {
    const std::string& its = text();
    int64_t number = 0;
    const auto [end, error] = std::from_chars(its.data(), its.data() + its.size(), number);
    if (error == std::errc::result_out_of_range)
        return its[0] == '-' ? _from : _to;
    // Nothing that reads as a number leaves the old one.
    return error == std::errc::invalid_argument ? _value : std::clamp(number, _from, _to);
}

void NumberField::commit() {
    _change(typed());
}

std::string NumberField::accepted(std::string text) const {
    std::erase_if(text, [this](char c) { return !(c >= '0' && c <= '9') && !(c == '-' && _from < 0); });
    return text;
}

bool NumberField::key(const Event& event) {
    if (event.kind == Event::Kind::key_down && (event.key == keys::UP || event.key == keys::DOWN)) {
        _step_by(event.key == keys::UP ? 1 : -1);
        return true;
    }
    return TextField::key(event);
}

bool NumberField::enter_pressed(const Event& event) {
    commit();
    return TextField::enter_pressed(event);
}

// Only where the player already is: else a turning wheel would change numbers on its way down a page.
bool NumberField::wheel(const Touch&, Point notches) {
    if (!has_focus() || notches.y == 0)
        return false;
    _step_by(notches.y > 0 ? 1 : -1);
    return true;
}

// A finger hits no place between two digits: what it types first replaces the whole number.
void NumberField::release(const Touch& touch) {
    const bool comes = !has_focus();
    TextField::release(touch);
    if (comes && has_focus())
        select_all();
}

void NumberField::focus_changed(bool has_it) {
    if (!has_it)
        commit();
    TextField::focus_changed(has_it);
}
