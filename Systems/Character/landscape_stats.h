// landscape_stats.h
// What the character is good at, and where it comes from.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_stats : public device_page {
public:
    landscape_stats() { set_name("LandscapeStats"); }

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
