// landscape_craft.h
// Work by hand: the recipes that the character knows, what each takes, and the one under way. It goes on without the
// page.
#pragma once
#include "Systems/Crafting/running_job.h"
#include "Systems/Landscape/device_page.h"

class item_facts;
class ShownList;
class soft_label;

class landscape_craft : public device_page {
public:
    landscape_craft() { set_name("LandscapeCraft"); }

    // Off where the page around it has a heading.
    bool heading_visible = true;

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;
    void set_busy(bool busy) override;
    void request_ended(const std::string& action, int number, const request_failure* refusal) override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _add_details(Control& parent);
    void _show();
    void _show_details();
    void _refresh();
    void _press(const std::string& recipe);

    running_job _job;
    std::string _selected;
    ShownList* _rows = nullptr;
    Control* _picture = nullptr;
    Control* _details = nullptr;
    item_facts* _facts = nullptr;
    soft_label* _name = nullptr;
    soft_label* _time = nullptr;
    soft_label* _status = nullptr;
};
