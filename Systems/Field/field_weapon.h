// field_weapon.h
// The weapon in hand between two words of the server: shots are seen and heard at once, and counted off later.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

class canvas;

class field_weapon {
public:
    explicit field_weapon(::canvas& scene);

    // `family`, `rounds`, `capacity`, `ammo`, `reload_end`, `ready_at` and more, as the server has it.
    const Value& record() const { return _record; }
    std::string_view family() const { return _record["family"].view(); }
    bool is_grenade() const { return family() == "grenade"; }
    bool is_firearm() const;
    const std::string& title() const { return _title; }

    // The field record of a profile from that moment. `anew`: shots that aren't counted never will be.
    void take(const Value& field, double at, bool anew);

    // --- Now, on the server's clock.
    bool reloading(double now) const { return _record["reload_end"].real() > now; }
    bool switching(double now) const { return _record["ready_at"].real() > now; }
    bool can_reload(double now) const;
    // What stands under its name: rounds, reloading.
    std::string state_text(double now) const;
    // Something to load is left.
    bool is_unloaded() const { return is_firearm() && _record["rounds"].whole() == 0 && _record["ammo"].whole() > 0; }
    bool is_empty() const { return _record.has("ammo") && _record["ammo"].whole() == 0; }

    // "auto", "single", or nothing for what has no such choice.
    std::string_view mode() const;
    // Remembered for all weapons of its family.
    void toggle_mode();

    struct Trigger {
        bool held = false;
        // He may shoot at all.
        bool free = false;
        // The server knows that it is pulled.
        bool told = false;
        // The last profile is young enough to go on shooting by it.
        bool fresh = false;
        double now = 0;
        double seconds = 0;
    };
    // One frame. True while the server shall hear that the trigger is pulled.
    bool pull(const Trigger& trigger);
    // It has heard so; or the command never got there.
    void told();
    void owe();
    // The press under way counts no more.
    void let_go() { _single = Single::ready; }
    // Fired here and not counted by the server yet.
    int64_t unconfirmed() const { return _unconfirmed; }

private:
    enum class Single { ready, fired, told };

    void _shoot(bool owed);

    ::canvas& _scene;
    Value _record;
    std::string _key;
    std::string _title;
    Value _modes;
    Single _single = Single::ready;
    bool _held = false;
    // A shot was seen of which the server knows nothing yet, though the trigger may be free again.
    bool _owed = false;
    double _until_next = 0;
    int64_t _unconfirmed = 0;
    int64_t _last_shot = 0;
    double _reload_heard = 0;
};
