// landscape_achievements.h
// The achievements, earned and still open.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_achievements : public device_page {
public:
    landscape_achievements() { set_name("LandscapeAchievements"); }

protected:
    void assemble() override;
};
