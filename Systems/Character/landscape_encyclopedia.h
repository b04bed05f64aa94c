// landscape_encyclopedia.h
// The articles that the character knows.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_encyclopedia : public device_page {
public:
    landscape_encyclopedia() { set_name("LandscapeEncyclopedia"); }

protected:
    void assemble() override;
};
