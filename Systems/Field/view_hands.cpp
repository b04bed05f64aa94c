// What the player does in the field, by buttons or keys: throwing, choosing, using what is within reach.
#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/ordnance_model.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Systems/Field/boss_departure.h"
#include "Systems/Field/desktop_input.h"
#include "Systems/Field/field_activities.h"
#include "Systems/Field/field_motion.h"
#include "Systems/Field/field_notes.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Field/field_weapon.h"
#include "Systems/Field/interaction_chooser.h"
#include "Systems/Field/pad.h"
#include "Systems/Field/view.h"
#include "Systems/Field/vision_control.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// How far up or down he can look.
constexpr double STEEPEST = 55 * PI / 180;
// A press that began a search doesn't end it.
constexpr double SEARCH_TAP_GUARD = 1.2;
constexpr double DOUBLE_CLICK = 0.4;

}

// Throwing -----------------------------------------------------------------------------------------------------------

void view::pull_trigger() {
    if (_activities->waits_for_press()) {
        _pressed_bar = true;
        return _activities->press();
    }
    // A click beside the tackle, or beside a bag's window.
    if (needs_mouse())
        return;
    // The second click of two, the first of which has closed the window with the finds.
    if (_keys && Clock::now() - _loot_closed_at < DOUBLE_CLICK)
        return;
    trigger->held = _clicked = true;
    const Value& held = canvas->weapon;
    if (held["capacity"].whole() > 0 && held["rounds"].whole() == 0 && !canvas->reloading)
        field_sounds::play("click", -6);
    // While one is on its way the server still draws the next: it would refuse, and he would stop where he runs.
    const bool thrown = _commands->waits(field_commands::THROW) || _commands->under_way("cordon_throw");
    const bool free = !hold_fire && !is_held_up() && !thrown && (canvas->encounter.empty() || _in_fight());
    if (!_weapon->is_grenade() || !free || _weapon->switching(_now()))
        return;
    _throw = {true, canvas->aim_angle, _keys ? 0.65 : 0.5};
    _cancel_throw->set_visible(!_keys);
}

void view::_aim_throw() {
    if (!_throw.aiming)
        return;
    if (!trigger->held)
        return _end_throw();
    _throw.angle = canvas->aim_angle;
    if (retro->active())
        _throw.power = std::clamp(0.5 + 0.5 * retro->pitch / STEEPEST, 0.15, 1.0);
    canvas->throw_preview = ordnance_model::trajectory(canvas->point + canvas->visual_offset, _throw.angle,
                                                       _throw.power, canvas->room, canvas->map_id);
}

void view::release_trigger(Point place, bool cancelled) {
    const bool onto_cancel = _cancel_throw->visible_in_tree() && _cancel_throw->window_area().holds(place);
    if (_throw.aiming && !cancelled && !onto_cancel) {
        _commands->ask(field_commands::THROW, "cordon_throw",
                       Value::record({{"angle", _throw.angle}, {"power", _throw.power}}));
        retro->throw_released(canvas->throw_preview);
    }
    _end_throw();
    trigger->reset();
    _clicked = _clicked && !cancelled;
}

void view::_end_throw() {
    _throw.aiming = false;
    _cancel_throw->set_visible(false);
    canvas->throw_preview = {};
}

// What buttons and keys do -------------------------------------------------------------------------------------------

void view::set_running(bool wanted) {
    _motion->set_running(wanted);
}

bool view::hold_tower(bool held) {
    return _activities && !_activities->waits_for_press() && _activities->hold_tower(held);
}

bool view::needs_mouse() const {
    return (_keys && _find) || (_activities && _activities->chooses());
}

void view::let_go_of_controls() {
    if (!_activities)
        return;
    hold_tower(false);
    trigger->reset();
    _clicked = false;
    aim_held = false;
    _devices->let_go();
    _end_throw();
    _motion->steps.drop_waiting();
    _motion->stand();
}

void view::reload() {
    if (_weapon->can_reload(_now()) && !is_held_up())
        _commands->ask(field_commands::RELOAD, "cordon_reload");
}

void view::ride() {
    if (!_ride_button->enabled() || is_held_up())
        return;
    if (!_motion->riding() && transport_model::needs_fuel(transport_model::rules(profile)) &&
        transport_model::fuel(profile) <= 0)
        return _notes->answer("Бак пуст. Бензин доливают в рюкзаке: «Транспорт», «Заправить».", 5);
    _commands->ask(field_commands::RIDE, "cordon_ride", Value::record({{"on", !_motion->riding()}}));
    stick->reset();
    _motion->set_running(false);
}

void view::toggle_fire_mode() {
    if (_weapon->mode().empty())
        return;
    _weapon->toggle_mode();
    _notes->answer(worded("Режим огня: %s", _weapon->mode() == "single" ? "одиночный" : "очередь"), 1.6);
    field_sounds::play("click", 0);
}

void view::choose_quick(const std::string& slot) {
    _end_throw();
    const std::string_view phase = canvas->encounter["phase"].view();
    if (is_held_up() || phase == "search" || phase == "loot")
        return;
    if (slot == "medicine") {
        if (_commands->waits(field_commands::MEDICINE) || _commands->under_way("cordon_medicine"))
            return;
        if (!profile["duel_id"].is_null())
            _notes->answer("В тренировочной дуэли лекарства не расходуются.", 3);
        else if (field_loadout::medicine(profile).empty())
            _notes->answer("Выберите лекарство в слоте аптечки на экране персонажа.", 5);
        else if (field_loadout::cooldown(profile, _now()) <= 0)
            _commands->ask(field_commands::MEDICINE, "cordon_medicine");
        return;
    }
    if (_commands->waits(field_commands::WEAPON) || _commands->under_way("cordon_weapon"))
        return;
    // Nothing lies there: the server would refuse it, and he would stop where he runs.
    const bool empty = !profile["equipment"][slot].is_record(), bare = slot == "melee" && empty;
    if ((empty && !bare) || _motion->riding())
        return;
    _commands->ask(field_commands::WEAPON, "cordon_weapon", Value::record({{"slot", bare ? "unarmed" : slot}}));
}

void view::interact_now() {
    // What was near is left behind.
    if (loading())
        return;
    _end_throw();
    if (_activities->waits_for_press())
        return _activities->press();
    if (!_commands->target.empty() || _commands->halted())
        return;
    if (is_searching()) {
        if (busy() || Clock::now() - _searched_at < SEARCH_TAP_GUARD)
            return;
        action_requested.emit("search_cancel", Value::record({{"encounter_id", canvas->encounter["id"]}}));
        return;
    }
    _searched_at = Clock::now();
    if (_leaves_lair()) {
        _commands->target = "leave";
        return;
    }
    if (_nearby.empty())
        return;
    if (!interact->enabled())
        return _in_fight() ? _notes->answer("Враг слишком близко: оторвитесь от него, чтобы уйти.", 4) : void();
    if (_objects.size() < 2)
        return _select(_nearby);
    if (!_chooser) {
        _chooser = add<interaction_chooser>();
        _chooser->chosen.connect(this, &view::_select);
    }
    _chooser->open(_objects);
    stick->reset();
    trigger->reset();
}

void view::_select(const std::string& object) {
    if (_commands->halted() || !_commands->target.empty())
        return;
    _nearby = object;
    stick->reset();
    trigger->reset();
    // One greets people without asking the server.
    if (!_open_person(object))
        _commands->target = object;
}

bool view::_leaves_lair() const {
    return _keys && _nearby.empty() && boss_departure::applies(profile);
}

bool view::_chooses() const {
    return _chooser && _chooser->visible();
}

void view::_close_chooser() {
    if (_chooser)
        _chooser->set_visible(false);
}

void view::use(const std::string& id) {
    const auto send = [this](const char* action, const char* key, const Value& value) {
        _commands->send_now(action, Value::record({{key, value}}));
    };
    if (id == "leave")
        return _commands->send_now("leave");
    if (id == "corpse")
        return send("cordon_corpse", "encounter_id", canvas->encounter["id"]);
    if (id.starts_with("corpse:"))
        return send("cordon_corpse", "corpse_id", id.substr(7));
    if (_open_find(id))
        return;
    if (id == "shard")
        return _commands->send_now("cordon_capture");
    if (id == "rift") {
        const Value rift = retro->rift_object();
        return rift.is_null() ? void() : send("cordon_anomaly", "anomaly_id", rift["anomaly_id"]);
    }
    Value object;
    for (const Value& one : geometry::objects(canvas->room, canvas->map_id).items())
        if (object.is_null() && one["id"].view() == id)
            object = one;
    const std::string_view kind = object["kind"].view();
    if (kind == "zone_exit")
        return send("cordon_zone", "object", id);
    const Value& lock = object["code_lock"];
    if (_in_fight() && lock.is_text() && !campaign_model::lock_open(profile, lock.view()))
        return _notes->answer("Сначала оторвитесь от врага: в бою код не набрать.", 4);
    if (_in_fight())
        return send("cordon_retreat", "object", id);
    if (_activities->open(object, profile, _now())) {
        stick->reset();
        return trigger->reset();
    }
    if (kind == "shelter_slot" || kind == "shelter_door")
        return shelter_requested.emit(object["slot"].text());
    if (kind == "npc")
        return merchant_requested.emit(object["npc"].text());
    if (kind == "parley")
        return parley_requested.emit(object["npc"].text());
    if (kind == "well")
        return well_requested.emit(object["region"].text());
    if (kind == "campfire")
        return camp_requested.emit(geometry::camp_id(profile));
    if (kind == "search")
        return action_requested.emit("search", Value::record({{"region_id", object["region"]}, {"object_id", id}}));
    send("cordon_interact", "object", id);
}

void view::shot_told() {
    _weapon->told();
}

void view::shot_returned() {
    _weapon->owe();
}
