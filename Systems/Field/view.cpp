// What happens with each profile and in each frame. What the player does stands in view_hands.cpp, his controls in
// view_controls.cpp.
#include "Systems/Field/view.h"

#include <algorithm>

#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/strike_model.h"
#include "Data/Models/vision_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Scene/tree.h"
#include "Systems/Combat/landscape_combat.h"
#include "Systems/Field/ambient_camps.h"
#include "Systems/Field/battle_players.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/desktop_input.h"
#include "Systems/Field/effects_bar.h"
#include "Systems/Field/field_activities.h"
#include "Systems/Field/field_motion.h"
#include "Systems/Field/field_notes.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Field/field_weapon.h"
#include "Systems/Field/interaction_chooser.h"
#include "Systems/Field/pad.h"
#include "Systems/Field/shelter_hud.h"
#include "Systems/Field/visibility.h"
#include "Systems/Field/vision_control.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/map_players.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// Shots of the last second or so are still shown.
constexpr double TRACE_SECONDS = 1.1;
// On an older profile nobody goes on firing by himself.
constexpr double FRESH_SECONDS = 1.2;
constexpr double CONCUSSION_SECONDS = 3;
// What was chosen to be used and couldn't be for so long, isn't any more.
constexpr double TARGET_SECONDS = 6;
// The eight directions follow the aim once it is that far off.
constexpr double FACING_SLACK = PI / 8 + 0.06;

const Value& field_of(const Value& profile) {
    return profile["travel"]["cordon"];
}

}

view::view() {
    set_name("Field");
    set_least(0, 180);
    set_clips(true);
}

view::~view() = default;

void view::assemble() {
    set_updating(true);
    join_group(control_layout::LISTENERS);
    auto scene = make<::canvas>();
    scene->map_id = profile["travel"]["map_id"].text("razdolye");
    scene->room = field_of(profile)["room"].text("yard");
    scene->clock_owner = profile["id"].text();
    scene->world_time = world_clock::observe(profile);
    canvas = add(std::move(scene));
    canvas->fill_parent();
    if (auto* social = tree().first<social_service>(social_service::GROUP))
        _players = canvas->add<map_players>(*canvas, social);
    _partners = canvas->add<battle_players>(*canvas);

    auto eyes = make<RetroField>();
    eyes->set_name("RetroField");
    eyes->canvas = canvas;
    retro = add(std::move(eyes));
    retro->fill_parent();
    retro->noted.connect(this, [this](const std::string& news, double seconds, bool is_local) {
        _notes->tell(news, seconds, is_local);
    });
    canvas->blast_near.connect(this, [this](double strength) {
        if (strength <= 0)
            return;
        retro->concuss(CONCUSSION_SECONDS);
        _effects->add_client("concussion", CONCUSSION_SECONDS);
        field_sounds::concussion(CONCUSSION_SECONDS);
    });

    _motion = std::make_unique<field_motion>(*canvas, *retro);
    _motion->explain = [this](std::string_view text, double seconds) { _notes->remind(std::string(text), seconds); };
    _weapon = std::make_unique<field_weapon>(*canvas);
    _commands = std::make_unique<field_commands>(*this, _motion->steps);
    _build_controls();
    tree().noticed.connect(this, [this](Notice notice) {
        if (notice != Notice::paused && notice != Notice::focus_lost)
            return;
        let_go_of_controls();
        stick->reset();
        _weapon->let_go();
        _commands->rest(false);
    });
    update_profile(Value(profile));
}

// Profiles -----------------------------------------------------------------------------------------------------------

void view::update_profile(const Value& newer) {
    if (!canvas)
        return device_page::update_profile(newer);
    if (_known && field_commands::is_stale(newer, profile))
        return;
    const Value before = profile;
    const Value &travel = newer["travel"], &field = field_of(newer);
    const std::string room = field["room"].text("yard"), map = travel["map_id"].text("razdolye");
    const bool first = !std::exchange(_known, true);
    const bool elsewhere = first || room != canvas->room || map != canvas->map_id;
    _age = first ? 0 : std::max(0.0, _now() - travel["updated_at"].real());
    device_page::update_profile(newer);
    canvas->night_overlay->profile = newer;
    canvas->world_time = std::max(canvas->world_time, world_clock::observe(newer));
    const bool was_halted = _commands->halted();
    const bool let_go = _commands->sent_without_fire() && !trigger->held;
    _commands->take(newer, elsewhere && !first);
    _notes->forgive_line();
    if (!geometry::active_profile(newer) && !geometry::retro_loot(newer))
        return;
    if (field_of(before)["riding"].boolean() != field["riding"].boolean())
        _motion->steps.drop_waiting();

    canvas->map_id = map;
    canvas->room = room;
    _fill_canvas(newer);
    _sync_people();
    if (!first)
        _show_attacker(before);
    const double joins = canvas->encounter["field"]["reinforcement"]["started"].real();
    if (joins > _joins_since && !first)
        field_sounds::play("notice", -12);
    _joins_since = std::max(_joins_since, joins);

    // What was fired before the page was opened isn't shown again.
    if (first)
        _last_shot = field["shot_id"].whole();
    _take_shots(field);
    _weapon->take(field, travel["updated_at"].real(), was_halted || let_go);
    Value thrown = field["projectiles"];
    for (const Value& one : canvas->encounter["field"]["projectiles"].items())
        thrown.add(one);
    canvas->projectiles = thrown;
    if (!_weapon->is_grenade())
        _end_throw();

    _motion->take(newer);
    if (elsewhere)
        _enter_room(first);
    if (!first)
        _tell_who_killed(before);
    // Whoever searches stays where he is, however far he walked on before he heard of it.
    if (is_searching() || _loot_is_open())
        _motion->steps.drop_waiting();
    _motion->replay(newer, !elsewhere);
    _activities->take(newer, _now(), elsewhere);
    _sync_loot();
    _hear_devices();
    _refresh_find();
    _show_controls();
}

// Who and what is there.
void view::_fill_canvas(const Value& newer) {
    const Value &encounter = newer["adventure"]["encounter"], &field = field_of(newer);
    canvas->encounter = encounter.is_record() ? encounter : Value();
    canvas->population = field["population"];
    canvas->pet = field["pet"];
    canvas->campaign = newer["campaign"];
    const Value own_camp = workshop_model::camp(newer, geometry::camp_id(newer));
    canvas->ambient->own_fire_until = own_camp["phase"].view() == "burning" ? own_camp["burn_end"].real() : 0;
    canvas->prepare_room();
    canvas->prepare_enemy();
    canvas->set_deaths(newer);
}

// Whoever wakes up wants to know what happened.
void view::_tell_who_killed(const Value& before) {
    const Value &now = profile["adventure"], &then = before["adventure"], &fell = now["death_marker"];
    const bool has_woken = fell["id"] != then["death_marker"]["id"] || then["encounter"]["phase"] == "defeat";
    if (const std::string killer = ecology_model::killer(fell);
        has_woken && now["encounter"].empty() && !killer.empty())
        _notes->answer(killer, 10);
}

void view::_enter_room(bool first) {
    const Value& field = field_of(profile);
    const Point way = geometry::direction(static_cast<int>(field["direction"].whole(4)));
    canvas->aim_angle = field["aim"].real(way.angle());
    canvas->facing = geometry::facing(Point{1, 0}.turned(canvas->aim_angle));
    if (!first)
        _notes->leave_place();
    if (!geometry::camp_id(profile).empty())
        _notes->remind(TO_THE_FIRE, 9);
    if (first)
        return;
    let_go_of_controls();
    stick->reset();
    _close_chooser();
    // What was within reach stayed behind.
    interact->set_visible(false);
    field_sounds::play("door_wood", -12);
}

void view::_sync_people() {
    const Value& partners =
        profile["duel_members"].is_list() ? profile["duel_members"] : canvas->encounter["coop_members"];
    _partners->update_players(partners, profile["id"].view());
}

// Whoever is hit by a player learns where to turn.
void view::_show_attacker(const Value& before) {
    const Value& hurt = profile["pvp"]["hurt"];
    const auto& all = canvas->remote_players;
    const auto his = std::ranges::find(all, hurt["id"].view(), &RemotePlayer::id);
    if (hurt["at"].real() > before["pvp"]["hurt"]["at"].real() && his != all.end())
        retro->add_threat(his->point);
}

// The own shots that the server has counted since the last profile.
void view::_take_shots(const Value& field) {
    std::vector<Value> fresh;
    for (const Value& trace : field["shot_traces"].items())
        if (trace["id"].whole() > _last_shot && trace["at"].real() >= field["at"].real() - TRACE_SECONDS)
            fresh.push_back(trace);
    for (const Value& trace : fresh)
        canvas->damage_fx->confirmed_trace(trace);
    _mark_hits(fresh);
    _last_shot = field["shot_id"].whole();
}

void view::_mark_hits(const std::vector<Value>& traces) {
    const Value& encounter = canvas->encounter;
    if (const std::string id = encounter["id"].text(); id != _hit_encounter) {
        _hit_encounter = id;
        _hit_seq = -1;
    }
    const Value& weapon = _weapon->record();
    const bool swings = strike_model::is_blow(weapon["family"].view()) &&
                        (field_of(profile)["shot_id"].whole() > _last_shot || _weapon->unconfirmed() > 0);
    bool hit = false;
    int64_t last = _hit_seq;
    for (const Value& event : encounter["damage_events"].items()) {
        last = std::max(last, event["seq"].whole());
        const bool counts = event["target"].view() == "enemy" && event.has("point") &&
                            (event["damage"].whole() > 0 || event["blocked"].boolean());
        if (event["seq"].whole() <= _hit_seq || !counts)
            continue;
        bool own = swings && !event.has("source") && event["weapon_id"] == weapon["item_id"];
        const Point at = to_point(event["point"]), impact = to_point(event["impact"], at);
        const double reach = std::max(30.0, event["contact_radius"].real(24)) + 8;
        for (const Value& trace : traces) {
            const Point end = to_point(trace["end"]);
            own = own || end.distance(at) <= reach || end.distance(impact) <= reach;
        }
        hit = hit || own;
    }
    _hit_seq = last;
    const int64_t duel = profile["pvp"]["hit"]["seq"].whole();
    // A duel has a list of its own, in which grenades stand, too.
    hit = hit || (profile["duel_id"].is_null() && _pvp_hit_seq >= 0 && duel > _pvp_hit_seq);
    _pvp_hit_seq = duel;
    if (hit)
        retro->confirm_hit();
}

bool view::_loot_is_open() const {
    const std::string_view phase = canvas->encounter["phase"].view();
    const Value& field = canvas->encounter["field"];
    return phase == "search_loot" || phase == "defeat" ||
           (phase == "loot" && (!field["corpse"].boolean() || field["loot_open"].boolean()));
}

void view::_sync_loot() {
    const bool open = _loot_is_open();
    if (!open && _loot) {
        std::exchange(_loot, nullptr)->free_later();
        _loot_closed_at = Clock::now();
    } else if (open && _loot) {
        _loot->update_profile(profile);
    } else if (open) {
        auto page = make<landscape_combat>();
        page->set_name("FieldLoot");
        page->profile = profile;
        page->action_requested.connect(this, [this](const std::string& action, const Value& payload) {
            action_requested.emit(action, payload);
            if (_loot)
                _loot->asked = asked;
        });
        _loot = add(std::move(page));
        _loot->fill_parent(16);
        _commands->drop({field_commands::MEDICINE, field_commands::RELOAD, field_commands::WEAPON});
        let_go_of_controls();
        _close_chooser();
        // It needs the mouse.
        if (_keys)
            _keys->refresh();
    }
    _hud->set_visible(!open);
    retro->set_hears_input(!open);
}

// Answers ------------------------------------------------------------------------------------------------------------

void view::set_busy(bool busy) {
    device_page::set_busy(busy);
    if (_loot)
        _loot->set_busy(busy);
}

void view::show_error(const std::string& message) {
    _notes->answer(message, field_notes::REFUSAL);
}

void view::request_ended(const std::string& action, int number, const request_failure* refusal) {
    if (!_commands)
        return;
    // What never left is asked for again by the plate itself.
    if (refusal && action.starts_with("shelter_") && refusal->kind != request_failure::Kind::not_sent)
        _shelter->refused();
    switch (_commands->ended(number, refusal)) {
        case field_commands::End::not_ours:
            if (_loot)
                _loot->request_ended(action, number, refusal);
            else if (refusal)
                _notes->refuse(*refusal);
            break;
        case field_commands::End::steps_dropped:
            _motion->replay(profile, true);
            break;
        case field_commands::End::halted:
            if (!_activities->failed(action, *refusal) && _commands->first_failure())
                _notes->refuse(*refusal);
            let_go_of_controls();
            _close_chooser();
            _devices->close_menu();
            interact->set_visible(false);
            break;
        case field_commands::End::no_eyes:
            _motion->eyes_count = false;
            break;
        case field_commands::End::in_vain:
            _notes->refuse(*refusal);
            break;
        case field_commands::End::done:
            break;
    }
}

// Each frame ---------------------------------------------------------------------------------------------------------

double view::_now() const {
    return profile["travel"]["updated_at"].real() + _age;
}

bool view::_in_fight() const {
    return canvas->encounter["phase"].view() == "field";
}

// For the line it is a fight like any other.
bool view::_fights_players() const {
    return pvp_model::state(profile)["combat_until"].real() > _now();
}

bool view::is_searching() const {
    return geometry::searching(canvas->encounter);
}

bool view::is_held_up() const {
    return !_commands || _commands->halted() || _loot;
}

void view::update(double seconds) {
    if (!visible_in_tree() || !canvas)
        return;
    _age += seconds;
    _watch_target();
    // Behind the loading card nobody reads them.
    _show_state(loading() ? 0 : seconds);
    if (_loot || _still_loading())
        return;
    if (_keys)
        _keys->update_controls();
    if (is_searching())
        return _search();
    if (_commands->halted())
        return _commands->recover(seconds, _motion->running());
    _act(seconds);
}

void view::_watch_target() {
    std::string& target = _commands->target;
    // Nothing keeps him in a lair.
    if (target == "leave" && !_commands->busy())
        use(std::exchange(target, {}));
    if (target.empty())
        _target_since = -1;
    else if (_target_since < 0)
        _target_since = Clock::now();
    else if (Clock::now() - _target_since > TARGET_SECONDS) {
        std::puts(worded("Durazud182: the field's object %s waited past %d ms (%s); freed", target,
                         TARGET_SECONDS * 1000, _commands->state())
                      .c_str());
        target.clear();
    }
}

// While the place is built nobody moves and nothing is sent.
bool view::_still_loading() {
    const bool now = retro->loading();
    if (now != _loading) {
        _loading = now;
        _show_controls();
        if (!now)
            _commands->wake();
    }
    if (now) {
        _motion->stand();
        stick->reset();
        trigger->reset();
        _clicked = false;
    }
    return now;
}

void view::_search() {
    _motion->stand();
    _end_throw();
    stick->reset();
    trigger->reset();
    _show_interaction();
}

void view::_act(double seconds) {
    const double now = _now();
    canvas->reloading = _weapon->reloading(now);
    const double reload = _weapon->record()["reload_seconds"].real();
    canvas->reload_fraction =
        1 - std::clamp((_weapon->record()["reload_end"].real() - now) / std::max(0.01, reload), 0.0, 1.0);

    const Point push = _chooses() || _devices->menu_open() ? Point{} : _keys ? _keys->movement() : stick->vector;
    const bool held_up = !_commands->target.empty() || _commands->waits(field_commands::RIDE);
    const bool moving =
        _motion->riding() ? _motion->drive(push, seconds, held_up, _keys) : _motion->walk(push, seconds, held_up);
    if (moving || !_in_fight())
        _health_on_the_way = profile["health"].real();
    _turn();
    _aim_throw();

    _pressed_bar = _pressed_bar && trigger->held;
    const bool free = !hold_fire && !_pressed_bar && !_activities->waits_for_press() && !_motion->riding() &&
                      (canvas->encounter.empty() || _in_fight());
    const bool pulls = trigger->held || _clicked;
    _clicked = false;
    const bool fire = _weapon->pull({pulls, free, _commands->fire_told(), _age < FRESH_SECONDS, now, seconds});
    _remark(free);
    _show_interaction();
    _show_weapon();
    const bool hands_full = push.length() > 0.1 || fire || _commands->waits(field_commands::RELOAD) ||
                            _commands->waits(field_commands::MEDICINE) || _commands->waits(field_commands::WEAPON);
    _activities->update({_commands->busy() || !_motion->steps.waiting().empty(), hands_full});

    const bool lively = !canvas->population.empty() || !canvas->projectiles.empty() || _activities->lively() ||
                        vision_model::active(profile, "nvg") || vision_model::active(profile, "flashlight");
    _commands->send({seconds, moving, _motion->riding(), _motion->running(), fire, _in_fight() || _fights_players(),
                     lively, canvas->facing, canvas->aim_angle, retro->active() && _motion->eyes_count, retro->aiming});
}

// What the player should know at this moment, the most urgent first.
void view::_remark(bool may_fire) {
    if (trigger->held && may_fire && _weapon->is_firearm() && _weapon->is_empty()) {
        const std::string none =
            worded("Нет патронов: %s", item_catalog::peek(_weapon->record()["ammo_kind"].view())["name"].text());
        if (!_notes->is_answering(none))
            _notes->answer(none, 1.5);
        return;
    }
    if ((trigger->held || _in_fight()) && _weapon->is_unloaded() && !_weapon->reloading(_now()))
        return _notes->remind(_keys ? "Магазин пуст: " + _keys->caption("reload") : "Магазин пуст: перезарядите", 0.5);
    // Whoever is new stays where he is and shoots until he falls.
    constexpr int64_t LEARNS_UNTIL = 10;
    constexpr double MUCH = 0.1;
    if (_in_fight() && profile["level"].whole(1) < LEARNS_UNTIL &&
        _health_on_the_way - profile["health"].real() > MUCH * profile["stats"]["health"].real())
        return _notes->remind("Не стойте на месте: отойдите в сторону!", 0.5);
    // It isn't worth hiding anything else for.
    constexpr const char* SLOW = "Медленная связь…";
    if (_notes->is_free(SLOW) && _commands->busy() && host->is_slow())
        _notes->remind(SLOW, 0.5);
}

void view::_turn() {
    if (retro->active())
        canvas->aim_angle = wrapped(retro->forward2d().angle());
    else if (canvas->walking && !_motion->riding())
        canvas->aim_angle = geometry::direction(_motion->direction()).angle();
    const double off = wrapped(geometry::direction(canvas->facing).angle() - canvas->aim_angle);
    if (std::abs(off) > FACING_SLACK)
        canvas->facing = geometry::facing(Point{1, 0}.turned(canvas->aim_angle));
    field_sounds::face(Point{1, 0}.turned(canvas->aim_angle));
    retro->aiming = _weapon->is_firearm() && (aim_held || _aim_button->on());
    const double ready = _weapon->record()["ready_at"].real() - _now();
    retro->drawing = std::clamp(ready / 2.0, 0.0, 1.0);
    retro->drive = _motion->vehicle();
}

// The device ---------------------------------------------------------------------------------------------------------

bool view::loading() const {
    return retro && retro->loading();
}

Picture view::snapshot() {
    return retro ? retro->snapshot() : Picture();
}

void view::suspend() {
    if (!_commands)
        return;
    let_go_of_controls();
    close_windows();
    stick->reset();
    _commands->rest(true);
    if (_keys)
        _keys->refresh();
}

void view::close_windows() {
    if (!_commands)
        return;
    _close_chooser();
    _activities->close();
    _devices->close_menu();
    _close_find();
}

void view::resume(const Value& newer) {
    update_profile(newer);
    if (_commands)
        _commands->wake();
}

bool view::cancel_action() {
    if (!_commands)
        return false;
    if (_throw.aiming || _commands->waits(field_commands::THROW)) {
        _commands->drop({field_commands::THROW});
        _end_throw();
        trigger->reset();
        return true;
    }
    if (_activities->cancel())
        return true;
    if (_loot)
        return _loot->handle_back();
    if (_find) {
        _close_find();
        return true;
    }
    if (_shelter->call_off())
        return true;
    if (!is_searching())
        return false;
    interact_now();
    return true;
}
