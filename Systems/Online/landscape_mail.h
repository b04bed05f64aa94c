// landscape_mail.h
// Letters and parcels.
#pragma once
#include "Systems/Landscape/device_page.h"

class social_service;

class landscape_mail : public device_page {
public:
    landscape_mail() { set_name("LandscapeMail"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
};
