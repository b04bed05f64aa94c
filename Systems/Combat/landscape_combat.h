// landscape_combat.h
// The encounter outside the field: the warning before a fight, a search, what was found, and death.
#pragma once
#include "Systems/Landscape/device_page.h"

class Button;
class loot_window;
class soft_label;

class landscape_combat : public device_page {
public:
    landscape_combat();

    Signal<std::string, Value> action_requested;
    // The player wants to prepare.
    Signal<> equipment_requested;

    void update_profile(const Value& newer) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;
    bool handle_back() override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    const Value& _encounter() const { return profile["adventure"]["encounter"]; }
    // "warning", "search", "loot", "defeat", or "sync" while the fight is on its way to the field.
    std::string _group() const;
    // What the page was built for.
    Value _key() const;
    void _build();
    void _build_warning(Control& parent);
    void _add_enemy(Control& heading);
    void _add_odds(Control& column);
    void _add_attacker(Control& column);
    void _build_search(Control& parent);
    void _build_death(Control& parent);
    // Countdowns, and what becomes possible with time.
    void _tick();
    // Seconds until he may be carried off.
    double _wait() const;
    void _ask(const std::string& action, Value payload = Value::record());

    Value _shown;
    loot_window* _loot = nullptr;
    soft_label* _countdown = nullptr;
    Button* _flee = nullptr;
    Button* _wake = nullptr;
    Control* _seeker = nullptr;
    // By the device's clock: when the page wakes him by itself.
    double _wakes_at = 0;
};
