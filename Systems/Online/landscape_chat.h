// landscape_chat.h
// What everybody says to everybody.
#pragma once
#include "Systems/Landscape/device_page.h"

class social_service;

class landscape_chat : public device_page {
public:
    landscape_chat() { set_name("LandscapeChat"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
};
