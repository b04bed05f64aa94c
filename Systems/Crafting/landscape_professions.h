// landscape_professions.h
// The professions with their recipes.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_professions : public device_page {
public:
    landscape_professions() { set_name("LandscapeProfessions"); }

    // The profession that opens first; empty leaves it to the page.
    std::string tab;

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
