// boss_departure.h
// How long the way out of a beaten boss's lair takes to open by itself.
#pragma once
#include "Platform/Interface/panel.h"

class soft_label;

class boss_departure : public Panel {
public:
    boss_departure();

    // Whether the character stands in such a lair and fights nobody.
    static bool applies(const Value& profile);
    void update_profile(const Value& profile);

protected:
    void update(double seconds) override;

private:
    soft_label* _caption;
    double _deadline = 0;
    // The server's clock, as it goes on here.
    double _now = 0;
};
