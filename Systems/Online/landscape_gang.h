// landscape_gang.h
// The character's gang, with its people and lands.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_gang : public device_page {
public:
    landscape_gang() { set_name("LandscapeGang"); }

    // To the gang's shelf on the black market.
    Signal<> market_requested;
    Signal<std::string, Value> travel_requested;

protected:
    void assemble() override;
};
