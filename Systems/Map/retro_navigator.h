// retro_navigator.h
// The map of the Sector: places, roads, goals.
#pragma once
#include "Systems/Landscape/device_page.h"

class retro_navigator : public device_page {
public:
    retro_navigator() { set_name("RetroNavigator"); }

    Signal<std::string, Value> travel_requested;

protected:
    void assemble() override;
};
