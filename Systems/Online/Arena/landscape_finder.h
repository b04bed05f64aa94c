// landscape_finder.h
// For who plays alone: chooses a great boss, and the server gathers people for it and takes all of them there.
#pragma once
#include "Systems/Landscape/device_page.h"
#include "Systems/Online/told_time.h"
#include "Systems/UI/soft_controls.h"

class ShownList;
class social_service;

class landscape_finder : public device_page {
public:
    landscape_finder() { set_name("FinderView"); }

    social_service* service = nullptr;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _add_head(Control& parent);
    void _ask();
    void _act(const char* action, const std::string& boss = {});
    void _follow();
    void _show_board();
    void _tick();

    Value _finder;
    Value _board = Value::list();
    told_time _time;
    double _asked = 0;

    soft_label *_title = nullptr, *_subtitle = nullptr;
    soft_button *_leave = nullptr, *_return = nullptr;
    ShownList* _bosses = nullptr;
};
