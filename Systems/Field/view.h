// view.h
// The field's page: the place where the character stands, lived through in real time. What he sees of it is drawn by
// `RetroField`, its 3D view.
//
// Every profile goes through `update_profile` to the scene state; every frame foresees what the player does, shows it,
// and hands it to the commands. What the server counts comes back with the next profile.
#pragma once
#include <memory>

#include "Systems/Field/canvas.h"
#include "Systems/Field/field_commands.h"
#include "Systems/Field/field_host.h"
#include "Systems/Field/field_hud.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class RetroField;
class battle_players;
class boss_departure;
class desktop_input;
class effects_bar;
class experience_hud;
class field_activities;
class field_motion;
class field_notes;
class field_weapon;
class find_window;
class interaction_chooser;
class landscape_combat;
class map_players;
class minimap;
class pad;
class quest_tracker;
class quick_bar;
class run_toggle;
class shelter_hud;
class survival_hud;
class vision_control;
class weapon_plate;

class view : public field_page, public reserves_status, public control_layout::Listener {
public:
    view();
    ~view() override;

    Signal<std::string, Value> travel_requested;
    Signal<std::string, Value> action_requested;
    // Commands for the radio towers.
    Signal<std::string, Value> radio_action_requested;
    Signal<std::string, Value> shelter_work_requested;
    // What the character stands at and wants opened: a camp, a well by its region, somebody to talk to, somebody behind
    // a barrier, a place for furniture.
    Signal<std::string> camp_requested;
    Signal<std::string> well_requested;
    Signal<std::string> merchant_requested;
    Signal<std::string> parley_requested;
    Signal<std::string> shelter_requested;

    // Whoever hears the signals; before its entry.
    field_host* host = &field_host::of_session();

    // From its entry on.
    ::canvas* canvas = nullptr;
    RetroField* retro = nullptr;
    pad* stick = nullptr;
    pad* trigger = nullptr;
    soft_button* interact = nullptr;
    soft_button* back = nullptr;
    // Nobody fires or throws.
    bool hold_fire = false;
    // The key for aiming is held.
    bool aim_held = false;

    void update_profile(const Value& newer) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;
    void show_error(const std::string& message) override;
    void set_busy(bool busy) override;
    void suspend() override;
    void close_windows() override;
    void resume(const Value& newer) override;
    bool handle_back() override { return cancel_action(); }
    bool cancel_action() override;
    bool loading() const override;
    Picture snapshot() override;
    std::vector<Rect> boss_status_reservations() const override;
    void apply_control_layout() override;
    void apply_key_bindings() override;

    // --- What buttons and keys do.
    void set_running(bool wanted);
    void pull_trigger();
    void release_trigger(Point place, bool cancelled);
    void interact_now();
    void reload();
    void ride();
    void toggle_fire_mode();
    // Lamp and goggles: a short press switches, a long one offers a choice.
    void hold_device(bool held);
    // A weapon by its slot, or "medicine".
    void choose_quick(const std::string& slot);
    // By the key in place of the button; false where there is no tower to repair.
    bool hold_tower(bool held);
    // The mouse is needed for what lies over the field.
    bool needs_mouse() const;
    // The keys are free again.
    void let_go_of_controls();
    // Keys do nothing now: something was refused, or lies over the field.
    bool is_held_up() const;
    bool is_searching() const;

    // --- For the commands.
    // Does what using that object means: a command, or somebody else's window.
    void use(const std::string& object);
    // The server hears that the trigger is pulled.
    void shot_told();
    // That never reached it.
    void shot_returned();

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    // Until he stands at it.
    static constexpr const char* TO_THE_FIRE = "Подойдите к костру, чтобы готовить.";

    struct Throw {
        bool aiming = false;
        double angle = 0;
        double power = 0.5;
    };

    // --- view_controls.cpp
    void _build_controls();
    void _build_texts();
    void _build_pads();
    void _build_gauges();
    void _build_switches();
    soft_label* _label(field_hud::Place place, const char* name, int points, const Colour& colour);
    soft_button* _button(field_hud::Place place, std::string caption, std::string name, std::string_view icon = {});
    void _show_controls();
    void _show_weapon();
    void _show_interaction();
    void _show_state(double seconds);

    // --- view_finds.cpp
    void _ask_device(const std::string& action, const Value& payload);
    void _hear_devices();
    // What is within reach, the nearest first.
    Value _usable() const;
    bool _open_find(const std::string& object);
    // Somebody whom he looks at; null for nobody.
    Value _person() const;
    // His camp, where he has left the road to lay it out; null elsewhere.
    Value _way_to_camp() const;
    bool _open_person(const std::string& object);
    void _refresh_find();
    void _close_find();

    double _now() const;
    bool _in_fight() const;
    bool _fights_players() const;
    bool _loot_is_open() const;
    void _fill_canvas(const Value& newer);
    void _tell_who_killed(const Value& before);
    void _enter_room(bool first);
    void _take_shots(const Value& field);
    void _mark_hits(const std::vector<Value>& traces);
    void _sync_loot();
    void _sync_people();
    void _show_attacker(const Value& before);
    bool _still_loading();
    void _watch_target();
    void _search();
    void _act(double seconds);
    void _remark(bool may_fire);
    void _turn();
    void _aim_throw();
    void _end_throw();
    void _select(const std::string& object);
    // With keys, where nothing else is within reach: out of a beaten boss's lair.
    bool _leaves_lair() const;
    bool _chooses() const;
    void _close_chooser();
    void _take_finger(int finger);

    std::unique_ptr<field_motion> _motion;
    std::unique_ptr<field_weapon> _weapon;
    std::unique_ptr<field_commands> _commands;
    std::unique_ptr<field_activities> _activities;
    std::unique_ptr<field_notes> _notes;
    battle_players* _partners = nullptr;
    map_players* _players = nullptr;
    desktop_input* _keys = nullptr;
    landscape_combat* _loot = nullptr;
    interaction_chooser* _chooser = nullptr;
    // A bag or a cross that is open, and the id by which it is offered.
    find_window* _find = nullptr;
    std::string _found;
    // Of the last word on lamps and goggles; -1 before the first.
    int64_t _device_revision = -1;
    // What he wants switched or charged.
    std::string _device_kind;

    // Since the profile's moment, in seconds.
    double _age = 0;
    bool _known = false;
    bool _loading = false;
    Throw _throw;
    // The trigger was pulled for a marker or a fish: no shot falls before it is free again.
    bool _pressed_bar = false;
    // Since the last frame: a tap may be over before the next one.
    bool _clicked = false;
    // What is within reach, and the one that is offered.
    Value _objects;
    std::string _nearby;
    double _target_since = -1;
    double _searched_at = -100;
    double _loot_closed_at = -100;

    // What he had when he last walked, or before the fight.
    double _health_on_the_way = 0;
    int64_t _last_shot = 0;
    // Since when somebody else is on his way into the fight.
    double _joins_since = 0;
    int64_t _hit_seq = -1;
    int64_t _pvp_hit_seq = -1;
    std::string _hit_encounter;

    field_hud* _hud = nullptr;
    quick_bar* _quick = nullptr;
    soft_button* _reload_button = nullptr;
    run_toggle* _run_button = nullptr;
    soft_button* _ride_button = nullptr;
    soft_button* _mode_button = nullptr;
    soft_button* _aim_button = nullptr;
    soft_button* _cancel_throw = nullptr;
    weapon_plate* _weapon_plate = nullptr;
    soft_label* _title = nullptr;
    soft_label* _strength = nullptr;
    soft_label* _hint = nullptr;
    survival_hud* _vitals = nullptr;
    experience_hud* _experience = nullptr;
    effects_bar* _effects = nullptr;
    minimap* _map = nullptr;
    boss_departure* _departure = nullptr;
    shelter_hud* _shelter = nullptr;
    Control* _speed = nullptr;
    vision_control* _devices = nullptr;
    quest_tracker* _quests = nullptr;
};
