// landscape_stats.h
// Where the character stands: level, health and stamina, and what protects him, with the parts that make it up.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"
#include "Systems/UI/soft_controls.h"

class Column;
class Progress;

class landscape_stats : public device_page {
public:
    landscape_stats() { set_name("LandscapeStats"); }

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    struct Stat {
        Value definition;
        soft_label* value;
        soft_label* parts;
        Progress* bar;
    };

    void _add_experience(Control& parent);
    void _add_stat(Control& parent, const Value& definition);
    void _refresh();
    void _show(const Stat& stat, const Value& totals, const Value& worn);

    std::vector<Stat> _stats;
    soft_label* _level = nullptr;
    soft_label* _next = nullptr;
    Column* _way = nullptr;
    Progress* _xp = nullptr;
    soft_label* _xp_line = nullptr;
    soft_label* _poison = nullptr;
    // Why health doesn't come back.
    soft_label* _ails = nullptr;
};
