// landscape_well.h
// A well, where bottles are filled.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_well : public device_page {
public:
    landscape_well() { set_name("LandscapeWell"); }

    std::string region_id;

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
