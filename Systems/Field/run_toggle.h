// run_toggle.h
// Walks or runs; and below it, how much breath is left.
#pragma once
#include "Systems/UI/soft_controls.h"

class run_toggle : public soft_button {
public:
    run_toggle();

    // `share` of the stamina; `rested` enough to begin to run.
    void show(bool running, double share, bool rested);

protected:
    void draw_above(Canvas& canvas) override;

private:
    bool _running = false;
    double _share = 1;
    bool _rested = true;
};
