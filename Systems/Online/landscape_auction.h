// landscape_auction.h
// What players sell to each other.
#pragma once
#include "Systems/Landscape/device_page.h"

class social_service;

class landscape_auction : public device_page {
public:
    landscape_auction() { set_name("LandscapeAuction"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
};
