// retro_navigator.h
// The map of the Sector: where the player is, where his quest wants him, which roads lead on, and which anomaly is open
// near enough to step into.
#pragma once
#include <vector>

#include "Systems/Landscape/device_page.h"

class NavigatorCanvas;
class soft_label;

class retro_navigator : public device_page {
public:
    retro_navigator() { set_name("RetroNavigator"); }

    Signal<std::string, Value> travel_requested;

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    void _add_column(Control& parent);
    void _show();
    void _show_place();
    void _show_goal();
    void _show_roads();
    void _add_road(const Value& road);
    void _show_anomalies();
    void _add_anomaly(const Value& row, bool enterable);

    // Where he is on the roads: whoever has stepped aside is still where he will come back.
    Value _on_road;
    NavigatorCanvas* _canvas = nullptr;
    soft_label* _goal = nullptr;
    soft_label* _why = nullptr;
    soft_label* _place = nullptr;
    soft_label* _facts = nullptr;
    soft_label* _square = nullptr;
    Control* _roads = nullptr;
    Control* _anomalies = nullptr;
    // The place that the way to the goal leads to next; empty when none does.
    std::string _next;
    // What the rows were built from.
    Value _roads_shown;
    Value _anomalies_shown;
};
