// landscape_combat.h
// The encounter outside the field: what is before one, and what can be done about it.
//
// So far it knows what loot and death leave to decide; whatever comes before a fight only has its name.
#pragma once
#include "Systems/Landscape/device_page.h"

class loot_window;

class landscape_combat : public device_page {
public:
    landscape_combat() { set_name("LandscapeCombat"); }

    Signal<std::string, Value> action_requested;
    // The player wants to prepare.
    Signal<> equipment_requested;

    void update_profile(const Value& newer) override;
    bool handle_back() override;
    // Ends the looking through what was found, with all of it or with nothing.
    void take_selection(bool all);

protected:
    void assemble() override;

private:
    const Value& _encounter() const { return profile["adventure"]["encounter"]; }
    // Loot, death, or anything else.
    std::string _group() const;
    void _build();
    void _build_death(Control& column);
    void _ask(const std::string& action, Value payload = Value::record());

    Value _shown;
    loot_window* _loot = nullptr;
};
