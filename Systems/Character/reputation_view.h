// reputation_view.h
// How much the people of the Sector trust the character.
#pragma once
#include "Systems/Landscape/device_page.h"

class reputation_view : public device_page {
public:
    reputation_view() { set_name("ReputationView"); }

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
