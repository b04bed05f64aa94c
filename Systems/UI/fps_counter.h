// fps_counter.h
// Frames a second, in the upper right corner.
#pragma once
#include "Systems/UI/corner_counter.h"

class fps_counter : public corner_counter {
public:
    fps_counter();
    // At the root, as `FPSCounter`; or the one there follows the settings anew.
    static void install();

protected:
    void begin() override;
    void update(double seconds) override;

private:
    int _frames = 0;
    double _since = 0;
};
