// view.h
// The field: the place where the character stands, lived through in real time.
#pragma once
#include "Systems/Landscape/device_page.h"

class view : public field_page {
public:
    view() { set_name("Field"); }

    Signal<std::string, Value> travel_requested;
    Signal<std::string, Value> action_requested;
    // Commands for the radio towers.
    Signal<std::string, Value> radio_action_requested;
    Signal<std::string, Value> shelter_work_requested;
    // What the character stands at and wants opened: a camp, a well by its region, somebody to talk to, somebody behind a
    // barrier, a place for furniture.
    Signal<std::string> camp_requested;
    Signal<std::string> well_requested;
    Signal<std::string> merchant_requested;
    Signal<std::string> parley_requested;
    Signal<std::string> shelter_requested;

    void suspend() override {}
    void resume(const Value& newer) override { update_profile(newer); }
    bool cancel_action() override { return false; }
    bool loading() const override { return false; }
    Picture snapshot() override { return {}; }

protected:
    void assemble() override;
};
