// shelter_stash_view.h
// What lies in the dresser at home, in the window of the bank.
#pragma once
#include "Systems/Trading/bank_view.h"

class shelter_stash_view : public bank_view {
public:
    shelter_stash_view() : bank_view("") { set_name("ShelterStashView"); }

protected:
    std::string store_title() const override;
    std::string store_hint() const override;
    std::string pane_title() const override { return "КОМОД"; }
    Value tiers() const override { return {}; }
    Value state() const override;
    int64_t cells() const override;
    bool open_here() const override;
    bool storable(const Value& item) const override;
    const char* put_action() const override { return "shelter_stash_put"; }
    const char* take_action() const override { return "shelter_stash_take"; }
};
