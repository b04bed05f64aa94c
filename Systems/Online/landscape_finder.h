// landscape_finder.h
// People to fight a boss with.
#pragma once
#include "Systems/Landscape/device_page.h"

class social_service;

class landscape_finder : public device_page {
public:
    landscape_finder() { set_name("LandscapeFinder"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
};
