// remote_motion.h
// How others glide between the places that the server tells a few times a second, irregularly and at times out of
// order.
#pragma once
#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

class remote_motion {
public:
    // Offers a player's field record: `point`, `seq`, `sample_at`. False for one older than what is known: then nothing
    // changed.
    bool receive(const Value& field);
    // Goes on, and gives the place where he is shown.
    Point advance(double seconds);

    bool known() const { return _known; }
    Point point() const { return _point; }
    // The newest place that the server told.
    Point target() const { return _target; }

private:
    bool _known = false;
    int64_t _seq = -1;
    double _at = 0;
    // When the last record arrived, by the device's clock.
    double _received = 0;
    Point _point;
    Point _from;
    Point _target;
    double _elapsed = 0;
    double _span = 0.1;
};
