// fps_counter.h
// Frames a second, in the upper right corner. Its node stands at the root as `FPSCounter`.
#pragma once
#include "Systems/UI/corner_counter.h"

class fps_counter : public corner_counter {
public:
    fps_counter();
    // Once there is one, it follows the settings anew.
    static void install();

protected:
    void begin() override;
    void update(double seconds) override;

private:
    int _frames = 0;
    double _since = 0;
};
