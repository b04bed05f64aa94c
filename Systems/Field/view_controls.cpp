// view_controls.cpp
// The controls over the field: plain ones, until each has a place that the player can choose.
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/series.h"
#include "Systems/Field/desktop_input.h"
#include "Systems/Field/field_icons.h"
#include "Systems/Field/field_interactions.h"
#include "Systems/Field/field_motion.h"
#include "Systems/Field/field_weapon.h"
#include "Systems/Field/interaction_chooser.h"
#include "Systems/Field/pad.h"
#include "Systems/Field/status_lines.h"
#include "Systems/Field/view.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Menu/key_bindings.h"
#include "Systems/Quests/quest_tracker.h"
#include "Systems/Retro/retro_field.h"
#include "Systems/UI/survival_hud.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr std::array SLOTS = {"primary_weapon", "secondary_weapon", "melee", "grenade", "medicine"};
constexpr double SLOT = 72;
// The world shines through what lies over it.
constexpr float GROUND = 0.72f;

// A rectangle by its size and how far its nearest edges are from a corner or edge of the parent: below 0 from the right
// or from below.
Anchor corner(double x, double y, double width, double height) {
    const double right = x < 0 ? 1 : 0, below = y < 0 ? 1 : 0;
    const double left = x < 0 ? x - width : x, top = y < 0 ? y - height : y;
    return {{right, below, right, below}, {left, top, left + width, top + height}};
}

Anchor middle(double y, double width, double height, double shift = 0) {
    Anchor place = corner(0, y, width, height);
    place.share.left = place.share.right = 0.5;
    place.offset.left = shift - width / 2;
    place.offset.right = shift + width / 2;
    return place;
}

std::string first_keys(const desktop_input& keys) {
    std::string ways;
    for (const char* way : {"up", "left", "down", "right"})
        ways += keys.caption(way);
    return format("%s — ходьба · мышь — обзор · %s — выстрел\n%s — действие · %s — вещи · Esc — терминал", ways,
                  keys.caption("fire"), keys.caption("interact"), keys.caption("character"));
}

}

soft_button* view::_button(Control& parent, std::string caption, std::string name, std::string_view icon) {
    auto* button = parent.add<soft_button>(std::move(caption));
    button->set_name(std::move(name));
    FieldTheme::button_box(*button, FieldTheme::PANEL.with_alpha(GROUND), FieldTheme::BORDER, 7, 8);
    if (const Picture picture = hud_icon(icon)) {
        button->set_icon(picture, 32);
    }
    return button;
}

void view::_build_controls() {
    const bool desktop = key_bindings::enabled();
    _hands = add<Control>();
    _hands->set_name("FieldControls");
    _hands->fill_parent();
    _hands->set_pointer(Pointer::ignores);

    const auto label = [this](const char* name, int points, const Colour& colour, const Anchor& place) {
        soft_label* made = _hands->add(FieldTheme::label("", points, colour));
        made->set_name(name);
        made->set_wrapped(true);
        made->set_align(Align::left, Fill::start);
        made->anchor(place);
        return made;
    };
    _title = label("FieldTitle", 23, FieldTheme::GOLD, corner(20, 14, 760, 32));
    _quests = _hands->add<quest_tracker>();
    _quests->anchor(corner(18, 64, 260, 0));
    _note_label = label("FieldNote", 19, FieldTheme::TEXT, {{0, 0, 1, 0}, {300, 62, -330, 134}});
    _status = label("PveStatus", 17, FieldTheme::GOLD, corner(300, 54, 540, 120));
    _weapon_label = label("WeaponLabel", 23, FieldTheme::GOLD, corner(-18, 62, 300, 64));
    _weapon_label->set_align(Align::right, Fill::start);

    stick = _hands->add<pad>(pad::Kind::stick);
    stick->set_name("MoveStick");
    stick->anchor(corner(44, -44, 160, 160));
    retro->move_touch.connect(this, [this](int finger, Point place) { stick->grab(finger, place); });
    stick->finger_left.connect(this, &view::_take_finger);
    trigger = _hands->add<pad>(pad::Kind::fire);
    trigger->set_name("FirePad");
    trigger->set_caption("ОГОНЬ");
    trigger->anchor(corner(-36, -160, 150, 150));
    trigger->pressed_at.connect(this, [this] { pull_trigger(); });
    trigger->released_at.connect(this, &view::release_trigger);
    trigger->look_delta.connect(this, [this](Point way) { retro->look(way); });

    _cancel_throw = _button(*_hands, "ОТМЕНА", "CancelThrow", "cancel");
    _cancel_throw->anchor(middle(-190, 218, 48));
    _cancel_throw->set_visible(false);
    interact = _button(*_hands, "Осмотреть", "Interact", "look");
    interact->set_eager(true);
    interact->anchor(middle(-128, 340, 52));
    interact->pressed.connect(this, &view::interact_now);
    back = _button(*_hands, "Покинуть логово", "LeaveCordon");
    back->anchor(corner(-18, 14, 240, 44));
    back->pressed.connect(this, [this] { _commands->target = "leave"; });

    _vitals = _hands->add<survival_hud>();
    _vitals->anchor(middle(-8, survival_hud::DESIGN.x, survival_hud::DESIGN.y));
    _quick = _hands->add<Row>();
    _quick->set_name("QuickBar");
    _quick->set_gap(6);
    _quick->set_align(Fill::center);
    _quick->anchor(middle(-46, SLOTS.size() * SLOT + 24, SLOT));
    for (const char* slot : SLOTS) {
        soft_button* button = _button(*_quick, "", slot);
        button->set_least(SLOT, SLOT);
        button->pressed.connect(this, [this, slot] { choose_quick(slot); });
    }
    _reload_button = _button(*_hands, "", "Reload", "reload");
    _reload_button->anchor(corner(-200, -170, 72, 72));
    _reload_button->pressed.connect(this, &view::reload);
    _aim_button = _button(*_hands, "", "AimToggle", "aim");
    _aim_button->set_toggle(true);
    _aim_button->anchor(corner(-200, -256, 72, 72));
    _mode_button = _button(*_hands, "", "FireMode", "fire_auto");
    _mode_button->anchor(corner(-18, 152, 52, 52));
    _mode_button->pressed.connect(this, &view::toggle_fire_mode);
    _run_button = _button(*_hands, "", "RunToggle", "run");
    _run_button->set_toggle(true);
    _run_button->set_tooltip("Бег");
    _run_button->anchor(corner(226, -44, 72, 72));
    _run_button->toggled.connect(this, &view::set_running);
    _ride_button = _button(*_hands, "ТРАНСПОРТ", "RideToggle", "ride");
    _ride_button->anchor(corner(310, -44, 190, 56));
    _ride_button->pressed.connect(this, &view::ride);

    if (desktop) {
        _hint = label("InteractionHint", 19, FieldTheme::GOLD, middle(-128, 500, 44));
        _hint->set_align(Align::center);
        _hint->override("outline_size", 3.0);
        _keys = add<desktop_input>(*this);
    }
    _note(desktop ? first_keys(*_keys) : "Слева — ходьба · справа — обзор · ОГОНЬ — выстрел", 9);
}

void view::apply_key_bindings() {
    if (_keys)
        _keys->apply_bindings();
}

// The stick is free: another finger that waits may have it.
void view::_take_finger(int finger) {
    retro->forget_move_finger(finger);
    if (const auto next = retro->waiting_move_finger())
        defer([this, next] { stick->grab(next->finger, next->place); });
}

// With each profile -------------------------------------------------------------------------------------------------------

void view::_show_controls() {
    const bool touch = !_keys;
    const bool blocked = is_searching() || _loading;
    const bool camping = !geometry::camp_id(profile).empty(), riding = _motion->riding();
    const Value vehicle = transport_model::vehicle(profile);
    const bool drinks = transport_model::needs_fuel(transport_model::rules(profile));
    const bool offers_ride = !blocked && !camping && canvas->room == "yard" && !vehicle.is_null() &&
                             (!drinks || transport_model::fuel(profile) > 0);
    stick->set_visible(touch && !blocked);
    trigger->set_visible(touch && !blocked && !camping && !riding);
    _reload_button->set_visible(touch && !blocked && !camping && !riding);
    _run_button->set_visible(touch && !blocked && !camping && !riding && _motion->can_run());
    _ride_button->set_visible(touch && (offers_ride || riding));
    _ride_button->set_enabled(offers_ride || riding);
    const std::string litres = !drinks || vehicle.is_null() ? "" : " · " + text::replace(format("%.1f Л", vehicle["fuel_liters"].real()), ".", ",");
    _ride_button->set_text((riding ? "ПЕШКОМ" : "ТРАНСПОРТ") + litres);
    _quick->set_visible(!blocked && !camping);
    _weapon_label->set_visible(!blocked && !camping);

    const Value& departure = profile["travel"]["boss_departure"];
    back->set_visible(!_loading && !departure.empty() && !departure["departed"].boolean() &&
                      departure["map_id"].view() == canvas->map_id && departure["room"].view() == canvas->room &&
                      !_in_fight());

    _vitals->update_profile(profile);
    _quests->update_profile(profile);
    const Value& room = geometry::room_data(canvas->room, canvas->map_id);
    std::string title = text::upper(room["name"].text(geometry::scene(canvas->map_id)["name"].view()));
    for (const Value& region : travel_model::map_definition(canvas->map_id)["regions"].items())
        if (region["id"] == room["region"])
            title += " · " + region["name"].text();
    _title->set_text(title);

    for (const char* slot : SLOTS) {
        auto* button = _quick->child<soft_button>(slot);
        const Value item = slot == std::string_view("medicine") ? field_loadout::medicine(profile)
                                                                : profile["equipment"][slot];
        button->set_icon(item.empty() ? Picture() : item_icon::texture_for(item_catalog::definition_of(item)), SLOT - 28);
        button->set_enabled(!item.empty() || slot == std::string_view("melee"));
        button->set_visible(!riding || (slot == std::string_view("medicine") && !item.empty()));
        FieldTheme::selection(*button, _weapon->record()["slot"].view() == slot, 8);
    }
}

// Each frame --------------------------------------------------------------------------------------------------------------

void view::_note(const std::string& text, double seconds) {
    _note_label->set_text(text);
    _note_seconds = text.empty() ? 0 : seconds;
}

void view::_show_notes(double seconds) {
    _note_seconds = std::max(0.0, _note_seconds - seconds);
    std::string lines;
    for (const std::string& line : status_lines(profile, *canvas, false))
        lines += (lines.empty() ? "" : "\n") + line;
    _status->set_text(lines);
    _status->set_visible(!lines.empty());
    _note_label->set_visible(_note_seconds > 0 && lines.empty());
    _vitals->set_stamina(100 * _motion->shown_stamina(seconds));
    _run_button->set_on(_motion->running());
}

void view::_show_weapon() {
    const double now = _now();
    _weapon_label->set_text(_weapon->title() + "\n" + _weapon->state_text(now));
    _reload_button->set_enabled(_weapon->can_reload(now));
    const bool armed = _weapon_label->visible() && !_motion->riding();
    _mode_button->set_visible(armed && !_weapon->mode().empty());
    _mode_button->set_icon(hud_icon(_weapon->mode() == "single" ? "fire_single" : "fire_auto"), 32);
    _aim_button->set_visible(!_keys && trigger->visible() && _weapon->is_firearm());
    const std::string_view item = _weapon->record()["item_id"].view();
    const bool knife = !_weapon->is_firearm() && item.find("knife") != std::string_view::npos;
    trigger->set_icon(hud_icon(_weapon->is_grenade() ? "throw" : knife ? "knife" : "fire"));
}

Value view::_usable() const {
    if (!retro->shelter_active())
        return field_interactions::nearby(*canvas, profile, _nearby);
    // At home it is what one looks at.
    const Value seen = retro->shelter_object(profile);
    return seen.empty() ? Value::list() : Value::list({seen});
}

void view::_show_interaction() {
    if (is_searching()) {
        interact->set_text("Обыск · отменить");
        interact->set_icon(hud_icon("cancel"), 32);
        interact->set_enabled(!busy());
        interact->set_visible(!_keys);
    } else {
        _objects = _usable();
        const Value object = field_interactions::chosen(*canvas, _objects, _nearby);
        _nearby = object["id"].text();
        if (_chooses())
            _chooser->update_objects(_objects);
        const bool retreats = _in_fight() && field_interactions::leads_out(object);
        const bool offered = !object.is_null() && !_throw.aiming &&
                             (!_motion->riding() || object["kind"].view() == "zone_exit");
        const bool stopped = retreats && object["kind"].view() != "zone_exit" && field_interactions::is_enemy_near(*canvas);
        interact->set_text(_objects.size() > 1 ? "Выбрать объект" : retreats ? "Отступить" : object["name"].text());
        interact->set_icon(hud_icon(field_interactions::icon(object, *canvas)), 32);
        interact->set_enabled(offered && !stopped && _commands->target.empty());
        interact->set_visible(offered && !_keys);
        const std::string_view kind = object["kind"].view();
        retro->highlight(offered && (kind == "search" || kind == "corpse") ? object : Value());
    }
    if (!_hint)
        return;
    _hint->set_text(format("[%s] %s", _keys->caption("interact"), interact->text()));
    _hint->set_visible(interact->enabled() && !interact->text().empty());
}

std::vector<Rect> view::boss_status_reservations() const {
    std::vector<Rect> taken;
    const Transform into = canvas->to_window().undone();
    for (Node* node : _hands->children())
        if (auto* control = dynamic_cast<Control*>(node); control && control->visible_in_tree()) {
            auto* text = dynamic_cast<soft_label*>(control);
            Rect area = control->window_area();
            if (text && text->text().empty())
                continue;
            if (text)
                area.height = std::min(area.height, text->line_count() * text->line_height());
            if (area = into.around(area); !area.empty())
                taken.push_back(area);
        }
    return taken;
}
