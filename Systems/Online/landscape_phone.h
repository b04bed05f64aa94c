// landscape_phone.h
// Friends, and messages between them.
#pragma once
#include "Systems/Landscape/device_page.h"

class social_service;

class landscape_phone : public device_page {
public:
    landscape_phone() { set_name("LandscapePhone"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
};
