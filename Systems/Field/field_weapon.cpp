#include "Systems/Field/field_weapon.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

constexpr const char* MODES = "fire_modes";

}

field_weapon::field_weapon(::canvas& scene) : _scene(scene), _modes(runtime_settings::setting(MODES)) {}

bool field_weapon::is_firearm() const {
    const std::string_view kind = family();
    return !kind.empty() && kind != "melee" && kind != "unarmed" && kind != "grenade";
}

void field_weapon::take(const Value& field, double at, bool anew) {
    _record = field["weapon"];
    const std::string item = _record["item_id"].text("unarmed");
    _title = item_catalog::peek(item)["name"].text("Учебный автомат");
    _scene.weapon = _record;
    const std::string key = _record["slot"].text() + "/" + item;
    const int64_t counted = field["shot_id"].whole();
    if (key != _key || (anew && !_owed)) {
        _key = key;
        _unconfirmed = 0;
        _until_next = 0;
        _owed = false;
    } else {
        _unconfirmed = std::max<int64_t>(0, _unconfirmed - std::max<int64_t>(0, counted - _last_shot));
    }
    _last_shot = counted;
    if (const double end = _record["reload_end"].real(); end > at && end != _reload_heard) {
        _reload_heard = end;
        field_sounds::reload(_record);
    }
}

bool field_weapon::can_reload(double now) const {
    const int64_t rounds = _record["rounds"].whole(), capacity = _record["capacity"].whole();
    const int64_t ammo = _record["ammo"].whole(-1);
    return capacity > 0 && rounds < capacity && (ammo < 0 || ammo > rounds) && !reloading(now) && !switching(now);
}

std::string field_weapon::state_text(double now) const {
    if (switching(now))
        return worded("Смена · %d с", std::ceil(_record["ready_at"].real() - now));
    if (is_grenade())
        return "Удерживайте для броска";
    if (reloading(now))
        return worded("Перезарядка · %.1f с", std::max(0.0, _record["reload_end"].real() - now));
    if (_record["capacity"].whole() == 0)
        return "Ближний бой";
    if (is_empty())
        return "НЕТ ПАТРОНОВ";
    std::string text = worded("%d / %d", _record["rounds"].whole(), _record["capacity"].whole());
    if (_record["ammo"].whole() > 0)
        text += worded(" · всего %d", _record["ammo"].whole());
    return text;
}

std::string_view field_weapon::mode() const {
    if (!is_firearm())
        return {};
    return _modes[family()].view() == "single" ? "single" : "auto";
}

void field_weapon::toggle_mode() {
    if (mode().empty())
        return;
    _modes.set(family(), mode() == "single" ? "auto" : "single");
    _single = Single::ready;
    runtime_settings::save_setting(MODES, _modes);
}

void field_weapon::_shoot(bool owed) {
    _until_next += _record["interval"].real(0.22);
    _unconfirmed++;
    _owed = owed;
    _scene.fire();
}

bool field_weapon::pull(const Trigger& trigger) {
    if (!trigger.held || !_held)
        _single = Single::ready;
    _held = trigger.held;
    const bool single = mode() == "single";
    const bool firing = trigger.held && trigger.free && !is_grenade() && !(single && _single == Single::told);
    const bool ready = firing && !switching(trigger.now) && !reloading(trigger.now);
    // A frame that came late makes the next shot no later.
    _until_next = std::max(_until_next - trigger.seconds, ready ? -trigger.seconds : 0.0);
    const bool loaded = _record["capacity"].whole() == 0 || _record["rounds"].whole() > _unconfirmed;
    if (ready && loaded && _until_next <= 0 && (single ? _single == Single::ready : trigger.fresh)) {
        _shoot(!trigger.told);
        if (single)
            _single = Single::fired;
    }
    if (!trigger.free)
        _owed = false;
    return (firing && (!single || _single == Single::fired)) || _owed;
}

void field_weapon::told() {
    _owed = false;
    if (_single == Single::fired)
        _single = Single::told;
}

void field_weapon::owe() {
    _owed = _unconfirmed > 0;
}
