// landscape_resident.h
// Somebody to talk to, with all that he offers.
#pragma once
#include "Systems/Landscape/device_page.h"

class landscape_resident : public device_page {
public:
    landscape_resident() { set_name("LandscapeResident"); }

    // Where he lives; `resident` in it is he, as `resident_view::presentation` gives it.
    Value region;
    // He says hello: the visit has just begun.
    bool show_greeting = false;

    Signal<std::string, Value> action_requested;
    Signal<std::string, Value> workshop_requested;
    // The profession.
    Signal<std::string> bench_requested;
    Signal<std::string, Value> travel_requested;
    Signal<> trade_requested;
    Signal<> quests_requested;

protected:
    void assemble() override;
};
