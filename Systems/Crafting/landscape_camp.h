// landscape_camp.h
// A camp: its fire, and what is cooked on it.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_camp : public device_page {
public:
    landscape_camp() { set_name("LandscapeCamp"); }

    std::string camp_id;

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
