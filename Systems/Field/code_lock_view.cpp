#include "Systems/Field/code_lock_view.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/campaign_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/safe_frame.h"

namespace {

constexpr int NUMBER = 90;
constexpr Size PANEL{640, 360};
constexpr Colour WRONG = rgb(0xe0473a), GLASS = rgb(0x0d1410), EDGE = rgb(0x3d4a3c), DIGIT = rgb(0x7fe08a);
constexpr std::string_view ENTER_CODE = "ВВЕДИТЕ КОД";
constexpr const char *ERASE = "⌫", *ENTER = "ВВОД";
constexpr const char* KEYS[] = {"1", "2", "3", "4", "5", "6", "7", "8", "9", ERASE, "0", ENTER};
// Seconds that an open lock is looked at.
constexpr double GRANTED = 0.9;
constexpr size_t SHORT_MESSAGE = 40;

}

code_lock_view::code_lock_view(std::string lock_id) : Popup(NUMBER), _lock_id(std::move(lock_id)) {
    set_name("CodeLock");
    set_visible(false);
    set_updating(true);
    set_shade(rgb(0, 0.72f));
    auto* panel = add<safe_frame>(PANEL)->add<Panel>();
    panel->set_name("CodeLockPanel");
    panel->set_style(FieldTheme::plaque(14));
    floating_panel::attach(*panel);
    auto* halves = panel->add<Row>();
    halves->set_gap(22);
    _build_display(*halves, campaign_model::lock(_lock_id));
    _build_keys(*halves);
}

void code_lock_view::_build_display(Control& parent, const Value& lock) {
    auto* column = parent.add<Column>();
    column->set_gap(12);
    column->set_align(Fill::center);
    column->set_stretch(1);
    soft_label* title =
        column->add(FieldTheme::label(text::upper(lock["name"].text("Электронный замок")), 18, FieldTheme::GOLD));
    title->set_name("CodeLockTitle");
    title->set_wrapped(true);
    title->set_align(Align::center);
    auto* glass = column->add<Panel>();
    glass->set_name("CodeDisplay");
    glass->set_style(FieldTheme::box(GLASS, EDGE, 6, 10));
    auto* digits = glass->add<Row>();
    digits->set_gap(6);
    digits->set_align(Fill::center);
    for (int64_t i = 0; i < lock["length"].whole(8); i++) {
        soft_label* cell = digits->add(FieldTheme::label("_", 30, DIGIT));
        cell->set_name(worded("Digit%d", i));
        cell->set_least(24, 0);
        cell->set_align(Align::center);
        _cells.push_back(cell);
    }
    _status = column->add(FieldTheme::label("", 17));
    _status->set_name("CodeStatus");
    _status->set_wrapped(true);
    _status->set_align(Align::center);
    auto* leave = column->add<soft_button>("Отойти от двери");
    leave->set_name("CodeClose");
    leave->set_least(0, 46);
    leave->pressed.connect(this, [this] { set_visible(false); });
}

void code_lock_view::_build_keys(Control& parent) {
    auto* pad = parent.add<Grid>();
    pad->set_name("Keypad");
    pad->set_columns(3);
    pad->set_gaps(8, 8);
    pad->set_fill(Fill::whole, Fill::center);
    for (const std::string key : KEYS) {
        auto* button = pad->add<soft_button>(key);
        button->set_name("Key_" + (key == ERASE ? "erase" : key == ENTER ? "enter" : key));
        button->set_least(86, 64);
        FieldTheme::set_points(*button, key == ENTER ? 15 : 20);
        if (key == ENTER)
            FieldTheme::primary(*button);
        button->pressed.connect(this, [this, key] { _press(key); });
        _keys.push_back(button);
    }
}

void code_lock_view::open(const Value& profile, const Value& door, double now) {
    _profile = profile;
    _now = now;
    _object_id = door["id"].text();
    _entered.clear();
    _waiting_attempts = -1;
    _granted = campaign_model::lock_open(profile, _lock_id);
    _say(std::string(ENTER_CODE), FieldTheme::MUTED);
    _show_digits();
    set_visible(true);
}

void code_lock_view::_say(std::string text, const Colour& colour) {
    _status->set_text(std::move(text));
    _status->override("font_color", chrome_palette::color(colour));
}

void code_lock_view::_show_digits() {
    for (size_t i = 0; i < _cells.size(); i++)
        _cells[i]->set_text(i < _entered.size() ? _entered.substr(i, 1) : "_");
    for (soft_button* key : _keys)
        key->set_enabled(!_is_locked_up());
}

void code_lock_view::_press(const std::string& key) {
    if (_is_locked_up())
        return;
    field_sounds::play("click", -6);
    if (key == ENTER) {
        _submit();
    } else if (key == ERASE) {
        _entered = _entered.substr(0, _entered.size() - std::min<size_t>(1, _entered.size()));
    } else if (_entered.size() < _cells.size()) {
        _entered += key;
        _say(std::string(ENTER_CODE), FieldTheme::MUTED);
    }
    _show_digits();
}

// The device's clock may be wrong: a lock that rests counts by the server's.
void code_lock_view::_submit() {
    if (_entered.empty())
        return;
    const double rests = std::ceil(campaign_model::code_retry_at(_profile, _lock_id) - _now);
    if (rests > 0)
        return _say(worded("ЗАМОК ПЕРЕЗАГРУЖАЕТСЯ · %d С", static_cast<int64_t>(rests)), WRONG);
    _waiting_attempts = campaign_model::code_attempts(_profile, _lock_id);
    _say("ПРОВЕРКА КОДА…", FieldTheme::GOLD);
    submitted.emit(_entered);
}

void code_lock_view::update_profile(const Value& profile, double now) {
    _profile = profile;
    _now = now;
    if (_granted || !visible())
        return;
    // Also when the answer itself was lost.
    if (campaign_model::lock_open(profile, _lock_id)) {
        _granted = true;
        _waiting_attempts = -1;
        _say("ДОСТУП РАЗРЕШЁН", FieldTheme::GREEN);
        after(GRANTED, [this] {
            if (_granted)
                set_visible(false);
        });
    } else if (_waiting_attempts >= 0 && campaign_model::code_attempts(profile, _lock_id) > _waiting_attempts) {
        _waiting_attempts = -1;
        _entered.clear();
        _say("ДОСТУП ЗАПРЕЩЁН", WRONG);
        field_sounds::play("metal_1", -4);
    }
    _show_digits();
}

void code_lock_view::show_error(const std::string& message) {
    if (_waiting_attempts < 0)
        return;
    _waiting_attempts = -1;
    _say(text::length(message) < SHORT_MESSAGE ? text::upper(message) : message, WRONG);
    _show_digits();
}
