#include "Systems/Field/vision_control.h"

#include <array>
#include <cmath>

#include "Data/Models/vision_model.h"
#include "Platform/Core/format.h"
#include "Systems/Field/hud_look.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/text_scale.h"

namespace {

struct Kind {
    std::string_view id;
    const char* word;
};
constexpr std::array<Kind, 2> KINDS = {{{"nvg", "ПНВ"}, {"flashlight", "СВЕТ"}}};
constexpr std::string_view SECTION = "vision_control", CHOICE = "selected_kind", BATTERY = "battery";
// A finger that moves further didn't mean the press.
constexpr double STEADY = 12;

bool has_battery(const Value& profile) {
    return std::ranges::any_of(profile["inventory"].items(),
                               [](const Value& item) { return item["definition_id"].view() == BATTERY; });
}

}

// Tells when a finger comes down and goes, and when it slides away.
class vision_control::switch_button : public soft_button {
public:
    Signal<> slid;

protected:
    bool press(const Touch& touch) override {
        _start = touch.place;
        return soft_button::press(touch);
    }
    void drag(const Touch& touch) override {
        if (touch.place.distance(_start) > STEADY || !touch.over)
            slid.emit();
        soft_button::drag(touch);
    }

private:
    Point _start;
};

class vision_control::chooser : public detail_dialog {
public:
    std::array<soft_button*, KINDS.size()> rows{};
    soft_button* battery;

    chooser() {
        set_name("DeviceChooser");
        ok->set_visible(false);
        cancel->set_text("Закрыть");
        for (size_t i = 0; i < KINDS.size(); i++) {
            rows[i] = body->add(button(""));
            rows[i]->set_name("Choose_" + std::string(KINDS[i].id));
        }
        battery = body->add(button(""));
        battery->set_name("ChangeBattery");
        // What can be chosen has narrower margins.
        for (soft_button* row : {rows[0], rows[1], battery})
            row->set_least(0, 56);
    }
};

vision_control::vision_control() {
    set_name("VisionControls");
    set_visible(false);
}

void vision_control::assemble() {
    _kind = runtime_settings::setting(CHOICE, "", SECTION).text();
    _switch = add<switch_button>();
    _switch->set_name("DeviceToggle");
    _switch->set_tooltip("Нажать — включить или выключить. Удерживать — выбор устройства и батарейка.");
    join_group(safe_layout::LISTENERS);
    safe_layout_changed();
    hud_look::see_through(*_switch);
    _switch->went_down.connect(this, &vision_control::hold);
    _switch->went_up.connect(this, [this] { _holding.stop(); });
    _switch->slid.connect(this, &vision_control::let_go);
    _switch->pressed.connect(this, &vision_control::_toggle);
    _refresh();
}

void vision_control::safe_layout_changed() {
    _switch->set_least(notification_layout::readable(228, 150), notification_layout::readable(48, 44));
}

bool vision_control::menu_open() const {
    return _menu && _menu->visible();
}

std::vector<std::string_view> vision_control::available() const {
    std::vector<std::string_view> worn;
    for (const Kind& kind : KINDS)
        if (!vision_model::equipped(_profile, kind.id).is_null())
            worn.push_back(kind.id);
    return worn;
}

void vision_control::update_profile(const Value& profile) {
    const Value &before = _profile["travel"], &now = profile["travel"];
    const bool elsewhere = before["map_id"] != now["map_id"] || before["cordon"]["room"] != now["cordon"]["room"];
    _profile = profile;
    if (elsewhere)
        close_menu();
    const std::vector<std::string_view> worn = available();
    if (std::ranges::find(worn, _kind) == worn.end()) {
        const auto on =
            std::ranges::find_if(worn, [&](std::string_view kind) { return vision_model::active(profile, kind); });
        _kind = on != worn.end() ? *on : worn.empty() ? std::string_view() : worn.front();
    }
    if (worn.empty()) {
        close_menu();
        _holding.stop();
    }
    _refresh();
}

// Full when nobody has used it yet.
double vision_control::_charge(std::string_view kind) const {
    const double full = vision_model::spec(_profile, kind)["battery_seconds"].real();
    return full > 0 ? vision_model::equipped(_profile, kind)["charge_seconds"].real(full) / full : 0;
}

std::string vision_control::_caption(std::string_view kind) const {
    const auto* row = std::ranges::find(KINDS, kind, &Kind::id);
    return worded("%s · %s · %d%%", row == KINDS.end() ? "" : row->word,
                  vision_model::active(_profile, kind) ? "ВКЛ" : "ВЫКЛ", std::ceil(100 * _charge(kind)));
}

void vision_control::_refresh() {
    if (!_switch)
        return;
    _switch->set_text(_kind.empty() ? "" : _caption(_kind));
    _switch->set_visible(!_kind.empty());
    _switch->set_enabled(!_pending);
    _switch->override("font_color", vision_model::active(_profile, _kind) ? FieldTheme::GOLD : FieldTheme::TEXT);
    if (!menu_open())
        return;
    for (size_t i = 0; i < KINDS.size(); i++) {
        _menu->rows[i]->set_visible(!vision_model::equipped(_profile, KINDS[i].id).is_null());
        _menu->rows[i]->set_text(_caption(KINDS[i].id));
        FieldTheme::selection(*_menu->rows[i], KINDS[i].id == _kind);
    }
    const bool spare = has_battery(_profile);
    _menu->battery->set_text(spare ? "Заменить батарейку" : "Заменить батарейку · запасной нет");
    _menu->battery->set_enabled(!_pending && !_kind.empty() && _charge(_kind) < 1 && spare);
}

void vision_control::set_pending(bool pending) {
    if (pending == _pending)
        return;
    _pending = pending;
    _refresh();
}

void vision_control::hold() {
    _consumed = false;
    _holding.stop();
    _holding = after(HOLD_SECONDS, [this] {
        if (!visible_in_tree() || _pending)
            return;
        _consumed = true;
        open_menu();
    });
}

void vision_control::lift() {
    _holding.stop();
    _toggle();
}

void vision_control::let_go() {
    _holding.stop();
    _consumed = true;
}

void vision_control::_toggle() {
    if (std::exchange(_consumed, false) || menu_open() || _pending || _kind.empty())
        return;
    if (_charge(_kind) <= 0)
        return open_menu();
    action_requested.emit("cordon_device",
                          Value::record({{"kind", _kind}, {"enabled", !vision_model::active(_profile, _kind)}}));
}

void vision_control::open_menu() {
    if (available().empty())
        return;
    if (!_menu) {
        _menu = add<chooser>();
        for (size_t i = 0; i < KINDS.size(); i++)
            _menu->rows[i]->pressed.connect(this, [this, i] { _choose(KINDS[i].id); });
        _menu->battery->pressed.connect(this, &vision_control::_change_battery);
    }
    // As high as its rows, which are higher on phones. The dialog itself grows with the letters.
    constexpr double WIDTH = 360, GAP = 10, HEADING = 100;
    const double rows = static_cast<double>(available().size()) + 2;
    const double height = rows * (_menu->battery->height_needed(WIDTH) + GAP);
    _menu->popup("Устройства", height / text_scale::factor() + HEADING, WIDTH);
    _refresh();
    menu_opened.emit();
}

void vision_control::close_menu() {
    if (_menu)
        _menu->set_visible(false);
}

void vision_control::_choose(std::string_view kind) {
    if (vision_model::equipped(_profile, kind).is_null())
        return;
    _kind = kind;
    runtime_settings::change_setting(CHOICE, _kind, SECTION);
    runtime_settings::save_changes();
    close_menu();
    _refresh();
}

void vision_control::_change_battery() {
    if (_pending)
        return;
    action_requested.emit("cordon_battery",
                          Value::record({{"kind", _kind}, {"revision", _profile["vision"]["revision"].whole()}}));
    close_menu();
}
