// landscape_talents.h
// The talents and the points to spend on them.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_talents : public device_page {
public:
    landscape_talents() { set_name("LandscapeTalents"); }

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
