// landscape_combat.h
// The encounter outside the field: what is before one, and what can be done about it.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_combat : public device_page {
public:
    landscape_combat() { set_name("LandscapeCombat"); }

    Signal<std::string, Value> action_requested;
    // The player wants to prepare.
    Signal<> equipment_requested;

protected:
    void assemble() override;
};
