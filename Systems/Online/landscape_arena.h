// landscape_arena.h
// Fights between players.
#pragma once
#include "Systems/Landscape/device_page.h"

class social_service;

class landscape_arena : public device_page {
public:
    landscape_arena() { set_name("LandscapeArena"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
};
