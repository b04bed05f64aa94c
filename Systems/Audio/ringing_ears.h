// ringing_ears.h
// What a blast near by does to the ears: everything is muffled, and a high tone dies away.
#pragma once
#include "Platform/Sound/player.h"

class ringing_ears : public Node {
public:
    void begin(double seconds);

protected:
    void update(double seconds) override;

private:
    // Seconds until all is clear again.
    double _left = 0;
    Player* _ring = nullptr;
};
