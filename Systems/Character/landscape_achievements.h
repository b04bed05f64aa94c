// landscape_achievements.h
// All achievements, a category at a time.
#pragma once
#include <map>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Grid;
class Scroll;

class landscape_achievements : public device_page {
public:
    landscape_achievements() { set_name("LandscapeAchievements"); }

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    void _show(const std::string& category);
    void _count();

    std::map<std::string, soft_button*> _categories;
    soft_label* _summary = nullptr;
    Scroll* _scroll = nullptr;
    Grid* _cards = nullptr;
};
