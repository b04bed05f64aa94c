// profile_view.h
// The account: name, characters, support.
#pragma once
#include "Systems/Landscape/device_page.h"

class auth_service;

class profile_view : public device_page {
public:
    profile_view() { set_name("ProfileView"); }

    auth_service* service = nullptr;

protected:
    void assemble() override;
};
