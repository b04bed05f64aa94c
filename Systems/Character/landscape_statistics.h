// landscape_statistics.h
// What the character has done so far, in numbers.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_statistics : public device_page {
public:
    landscape_statistics() { set_name("LandscapeStatistics"); }

protected:
    void assemble() override;
};
