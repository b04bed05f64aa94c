// The controls over the field, and what they show. Where they stand is told by field_hud.cpp.
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/Field/boss_departure.h"
#include "Systems/Field/desktop_input.h"
#include "Systems/Field/effects_bar.h"
#include "Systems/Field/experience_hud.h"
#include "Systems/Field/field_activities.h"
#include "Systems/Field/field_icons.h"
#include "Systems/Field/field_interactions.h"
#include "Systems/Field/field_motion.h"
#include "Systems/Field/field_notes.h"
#include "Systems/Field/field_weapon.h"
#include "Systems/Field/hud_look.h"
#include "Systems/Field/interaction_chooser.h"
#include "Systems/Field/lands_plate.h"
#include "Systems/Field/minimap.h"
#include "Systems/Field/pad.h"
#include "Systems/Field/quick_bar.h"
#include "Systems/Field/run_toggle.h"
#include "Systems/Field/shelter_hud.h"
#include "Systems/Field/status_lines.h"
#include "Systems/Field/view.h"
#include "Systems/Field/vision_control.h"
#include "Systems/Field/weapon_plate.h"
#include "Systems/Quests/quest_tracker.h"
#include "Systems/Retro/Hands/retro_speedometer.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/survival_hud.h"
#include "Systems/UI/ui_theme.h"

namespace {

std::string first_keys(const desktop_input& keys) {
    std::string ways;
    for (const char* way : {"up", "left", "down", "right"})
        ways += keys.caption(way);
    return worded("%s — ходьба · %s — бег · мышь — обзор · %s — выстрел\n%s — действие · %s — вещи · Esc — терминал",
                  ways, keys.caption("run"), keys.caption("fire"), keys.caption("interact"), keys.caption("character"));
}

}

soft_button* view::_button(field_hud::Place place, std::string caption, std::string name, std::string_view icon) {
    auto* button = _hud->hang<soft_button>(place, std::move(caption));
    button->set_name(std::move(name));
    hud_look::see_through(*button);
    if (const Picture picture = hud_icon(icon))
        button->set_icon(picture, 32);
    return button;
}

soft_label* view::_label(field_hud::Place place, const char* name, int points, const Colour& colour) {
    soft_label* made = _hud->hang(place, FieldTheme::label("", points, colour));
    made->set_name(name);
    made->set_align(Align::left, Fill::start);
    made->override("outline_size", 2.5);
    return made;
}

void view::_build_controls() {
    _hud = add<field_hud>();
    // A duel tells of both fighters above it.
    constexpr double UNDER_PLATES = 26;
    const bool duels = !profile["duel_id"].is_null() && safe_layout::phone();
    _hud->fill_parent({0, duels ? UNDER_PLATES : 0, 0, 0});
    _build_texts();
    _build_pads();
    _build_gauges();
    _build_switches();

    const auto note = [this](const std::string& text, double seconds) { _notes->answer(text, seconds); };
    _activities = std::make_unique<field_activities>(*this, *_commands, *_hud, field_activity{*canvas, *retro, note});

    _shelter = add<shelter_hud>();
    _shelter->fill_parent();
    _shelter->travel.connect(this,
                             [this](const std::string& action) { _commands->ask(field_commands::SHELTER, action); });
    _shelter->work.connect(this, [this](const std::string& action, const Value& payload) {
        _commands->ask(field_commands::SHELTER, action, payload);
    });

    auto dial = make<retro_speedometer>();
    dial->state = canvas;
    _speed = _hud->hang(field_hud::SPEEDOMETER, std::move(dial));

    const bool desktop = key_bindings::enabled();
    if (desktop) {
        _hint = _label(field_hud::HINT, "InteractionHint", 19, FieldTheme::GOLD);
        _hint->set_align(Align::center);
        _keys = add<desktop_input>(*this);
    }
    if (profile["duel_id"].is_null())
        _notes->remind(desktop ? first_keys(*_keys) : "Слева — ходьба · справа — обзор · ОГОНЬ — выстрел", 9);
}

void view::_build_texts() {
    _title = _label(field_hud::TITLE, "FieldTitle", 23, FieldTheme::GOLD);
    _title->set_most_lines(1);
    _quests = _hud->hang<quest_tracker>(field_hud::QUESTS);
    soft_label* told = _label(field_hud::NOTE, "FieldNote", 19, FieldTheme::TEXT);
    soft_label* lasting = _label(field_hud::NOTE, "PveStatus", 17, FieldTheme::GOLD);
    for (soft_label* text : {told, lasting}) {
        text->set_wrapped(true);
        text->set_align(Align::center, Fill::start);
        text->set_visible(false);
    }
    _notes = std::make_unique<field_notes>(*told, *lasting, [this] { return _activities->covers_notes(); });
    _strength = _label(field_hud::STRENGTH, "PveStrength", 17, FieldTheme::GOLD);
    _strength->set_wrapped(true);
    _weapon_plate = _hud->hang<weapon_plate>(field_hud::WEAPON);
}

void view::_build_pads() {
    stick = _hud->hang<pad>(field_hud::STICK, pad::Kind::stick);
    stick->set_name("MoveStick");
    retro->move_touch.connect(this, [this](int finger, Point place) { stick->grab(finger, place); });
    stick->finger_left.connect(this, &view::_take_finger);
    trigger = _hud->hang<pad>(field_hud::FIRE, pad::Kind::fire);
    trigger->set_name("FirePad");
    trigger->set_caption("ОГОНЬ");
    trigger->pressed_at.connect(this, [this] { pull_trigger(); });
    trigger->released_at.connect(this, &view::release_trigger);
    trigger->look_delta.connect(this, [this](Point way) { retro->look(way); });

    _cancel_throw = _button(field_hud::CANCEL_THROW, "ОТМЕНА", "CancelThrow", "cancel");
    _cancel_throw->set_visible(false);
    interact = _button(field_hud::INTERACTION, "Осмотреть", "Interact", "look");
    interact->set_eager(true);
    interact->set_wrapped(true);
    interact->set_visible(false);
    interact->pressed.connect(this, &view::interact_now);
    back = _button(field_hud::LEAVE, "Покинуть логово", "LeaveCordon");
    back->pressed.connect(this, [this] { _commands->target = "leave"; });
}

void view::_build_gauges() {
    _vitals = _hud->hang<survival_hud>(field_hud::VITALS);
    _quick = _hud->hang<quick_bar>(field_hud::QUICKBAR);
    _quick->chosen.connect(this, &view::choose_quick);
    _experience = _hud->hang<experience_hud>(field_hud::EXPERIENCE);
    _effects = _hud->hang<effects_bar>(field_hud::EFFECTS);
    _map = _hud->hang<minimap>(field_hud::MINIMAP, *canvas);
    // No lair lies in the lands of the gangs.
    _departure = _hud->hang<boss_departure>(field_hud::DEPARTURE);
    _hud->hang<lands_plate>(field_hud::DEPARTURE, *canvas);
}

void view::_build_switches() {
    _devices = _hud->hang<vision_control>(field_hud::VISION);
    _devices->action_requested.connect(this, &view::_ask_device);
    _devices->menu_opened.connect(this, [this] {
        _close_chooser();
        stick->reset();
        trigger->reset();
    });
    _reload_button = _hud->hang<reload_button>(field_hud::RELOAD);
    _reload_button->pressed.connect(this, &view::reload);
    _aim_button = _button(field_hud::AIM, "", "AimToggle", "aim");
    _aim_button->set_toggle(true);
    _aim_button->set_tooltip("Прицелиться");
    _mode_button = _button(field_hud::FIRE_MODE, "", "FireMode", "fire_auto");
    _mode_button->pressed.connect(this, &view::toggle_fire_mode);
    _run_button = _hud->hang<run_toggle>(field_hud::RUN);
    _run_button->toggled.connect(this, &view::set_running);
    _ride_button = _button(field_hud::RIDE, "ТРАНСПОРТ", "RideToggle", "ride");
    _ride_button->pressed.connect(this, &view::ride);
}

void view::apply_control_layout() {
    if (_hud)
        _hud->apply_control_layout();
}

void view::apply_key_bindings() {
    if (_keys)
        _keys->apply_bindings();
    if (_quick)
        _quick->refresh_hotkeys();
    if (_activities)
        _activities->show_keys();
}

// The stick is free: another finger that waits may have it.
void view::_take_finger(int finger) {
    retro->forget_move_finger(finger);
    if (const auto next = retro->waiting_move_finger())
        defer([this, next] { stick->grab(next->finger, next->place); });
}

// With each profile --------------------------------------------------------------------------------------------------

void view::_show_controls() {
    const bool touch = !_keys;
    const bool blocked = is_searching() || _loading;
    const bool camping = !geometry::camp_id(profile).empty() && !_in_fight(), riding = _motion->riding();
    const Value vehicle = transport_model::vehicle(profile);
    const bool drinks = transport_model::needs_fuel(transport_model::rules(profile));
    const bool offers_ride = !blocked && !camping && canvas->room == "yard" && !vehicle.is_null();
    stick->set_visible(touch && !blocked);
    trigger->set_visible(touch && !blocked && !camping && !riding);
    _reload_button->set_visible(touch && !blocked && !camping && !riding);
    _run_button->set_visible(touch && !blocked && !camping && !riding && _motion->can_run());
    _ride_button->set_visible(touch && (offers_ride || riding));
    _ride_button->set_enabled(offers_ride || riding);
    const std::string litres = !drinks || vehicle.is_null()
                                   ? ""
                                   : " · " + text::replace(worded("%.1f Л", vehicle["fuel_liters"].real()), ".", ",");
    _ride_button->set_text((riding ? "ПЕШКОМ" : "ТРАНСПОРТ") + litres);
    _ride_button->set_tooltip(riding ? "Слезть с транспорта" : "Сесть на свой транспорт");
    _ride_button->set_on(riding);
    _quick->set_visible(!blocked && !camping);
    _weapon_plate->set_visible(!blocked && !camping);
    _speed->set_visible(!blocked && riding);
    // In the pit there is nothing to find, and nobody shall be found by a map.
    const bool duels = !profile["duel_id"].is_null();
    _map->set_visible(!blocked && !camping && !duels && !retro->shelter_active());
    back->set_visible(touch && !_loading && boss_departure::applies(profile));
    if (blocked) {
        using enum field_commands::Wish;
        _commands->drop({THROW, DEVICE, MEDICINE, RELOAD, WEAPON});
        _close_chooser();
        _devices->close_menu();
        _mode_button->set_visible(false);
        _aim_button->set_visible(false);
    }

    _vitals->update_profile(profile);
    _experience->update_profile(profile);
    _effects->update_profile(profile, profile["travel"]["updated_at"].real());
    _departure->update_profile(profile);
    _shelter->update_profile(profile);
    _devices->update_profile(profile);
    _devices->set_visible(!blocked && !_devices->available().empty());
    _quests->update_profile(profile);
    // What is said there of him stands above it all.
    if (duels)
        for (Control* one : std::initializer_list<Control*>{_quests, _experience, _vitals, _title})
            one->set_visible(false);
    const Value& room = geometry::room_data(canvas->room, canvas->map_id);
    std::string title = text::upper(room["name"].text(geometry::scene(canvas->map_id)["name"].view()));
    for (const Value& region : travel_model::map_definition(canvas->map_id)["regions"].items())
        if (region["id"] == room["region"] && region["name"] != room["name"])
            title += " · " + region["name"].text();
    _title->set_text(_activities->title().empty() ? title : _activities->title());

    _quick->update_profile(profile);
    _quick->set_driving(riding);
}

// Each frame ---------------------------------------------------------------------------------------------------------

void view::_show_state(double seconds) {
    std::string lines;
    for (const std::string& line : status_lines(profile, *canvas, _activities->repairs()))
        lines += (lines.empty() ? "" : "\n") + line;
    _notes->update(seconds, lines);
    _strength->set_text(levelled_strength(profile));
    _strength->set_visible(!_strength->text().empty());
    if (const std::string title = _activities->title(); !title.empty())
        _title->set_text(title);
    const double stamina = _motion->shown_stamina(seconds);
    _vitals->set_stamina(100 * stamina);
    _run_button->show(_motion->running(), stamina, _motion->rested());
    _effects->tick(seconds);
    // They would shine through the bar.
    _effects->set_tint(Colour().with_alpha(_activities->covers_notes() ? 0 : 1));
    _map->forward = retro->active() ? retro->forward2d() : Point{1, 0}.turned(canvas->aim_angle);
    _devices->set_pending(_commands->waits(field_commands::DEVICE) || _commands->under_way("cordon_device") ||
                          _commands->under_way("cordon_battery"));
}

void view::_show_weapon() {
    const double now = _now();
    const double capacity = _weapon->record()["capacity"].real();
    _weapon_plate->show(_weapon->title(), _weapon->state_text(now),
                        capacity > 0 ? _weapon->record()["rounds"].real() / capacity : -1);
    _reload_button->set_enabled(_weapon->can_reload(now));
    _mode_button->set_visible(_weapon_plate->visible() && !_motion->riding() && !_weapon->mode().empty());
    const bool single = _weapon->mode() == "single";
    _mode_button->set_icon(hud_icon(single ? "fire_single" : "fire_auto"), 32);
    _mode_button->set_tooltip(single ? "Одиночный" : "Очередь");
    const bool aims = !_keys && trigger->visible() && _weapon->is_firearm();
    _aim_button->set_visible(aims);
    if (!aims)
        _aim_button->set_on(false);
    const std::string_view item = _weapon->record()["item_id"].view();
    const bool knife = !_weapon->is_firearm() && item.find("knife") != std::string_view::npos;
    const bool presses = _activities->waits_for_press();
    trigger->set_icon(hud_icon(presses ? "grab" : _weapon->is_grenade() ? "throw" : knife ? "knife" : "fire"));
    trigger->set_tint(presses ? Colour{0.6f, 1.15f, 0.6f} : Colour());
}

void view::_show_interaction() {
    bool offered = true;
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
        offered = !object.is_null() && !_throw.aiming;
        const bool stopped =
            retreats && object["kind"].view() != "zone_exit" && field_interactions::is_enemy_near(*canvas);
        interact->set_text(_objects.size() > 1 ? "Выбрать объект" : retreats ? "Отступить" : object["name"].text());
        interact->set_icon(hud_icon(field_interactions::icon(object, *canvas)), 32);
        interact->set_enabled(offered && !stopped && _commands->target.empty());
        interact->set_visible(offered && !_keys && !_activities->waits_for_press());
        const std::string_view kind = object["kind"].view();
        if (kind == "campfire")
            _notes->take_back(TO_THE_FIRE);
        retro->highlight(offered && (kind == "search" || kind == "corpse") ? object : Value());
    }
    if (!_hint)
        return;
    const std::string& caption = _leaves_lair() ? back->text() : interact->text();
    _hint->set_text(worded("[%s] %s", _keys->caption("interact"), caption));
    // Also where an enemy bars the door: pressed, it tells so.
    _hint->set_visible((_leaves_lair() || offered) && !caption.empty() && !_activities->waits_for_press() &&
                       !_activities->repairs());
}

std::vector<Rect> view::boss_status_reservations() const {
    std::vector<Rect> taken;
    const Transform into = canvas->to_window().undone();
    for (Node* node : _hud->children())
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
