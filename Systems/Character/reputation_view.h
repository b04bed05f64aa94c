// reputation_view.h
// Everybody who knows the character, how much they trust him, and what that is worth in trade.
#pragma once
#include "Systems/Landscape/device_page.h"

class ShownList;
class soft_label;

class reputation_view : public device_page {
public:
    reputation_view() { set_name("ReputationView"); }

    Signal<std::string, Value> action_requested;

    void update_profile(const Value& newer) override;

protected:
    void assemble() override;

private:
    void _show();

    ShownList* _people = nullptr;
    Control* _nobody = nullptr;
};
