// landscape_shelter.h
// The character's own house.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_shelter : public device_page {
public:
    landscape_shelter() { set_name("LandscapeShelter"); }

    // What of it opens first.
    std::string panel = "home";

    Signal<std::string> travel_requested;
    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
