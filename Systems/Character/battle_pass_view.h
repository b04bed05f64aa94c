// battle_pass_view.h
// The season's pass: its tasks and rewards.
#pragma once
#include "Systems/Landscape/device_page.h"

class battle_pass_view : public device_page {
public:
    battle_pass_view() { set_name("BattlePassView"); }

    Signal<std::string, Value> action_requested;

protected:
    void assemble() override;
};
