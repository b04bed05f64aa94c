// ping_counter.h
// How well the server answers: a lamp and the milliseconds, left of the frames a second.
#pragma once
#include "Systems/UI/corner_counter.h"

class ping_counter : public corner_counter {
public:
    enum State { IDLE, GOOD, SLOW, BAD };

    ping_counter();
    // At the root, as `PingCounter`; or the one there follows the settings anew.
    static void install();

    // For a response time, -1 for none, and the answers that were lost in the last minute.
    static State state(int milliseconds, int losses);
    void show(int milliseconds, int losses);

protected:
    void begin() override { _next = 0; }
    void fit_content(double height) override;
    void update(double seconds) override;

private:
    Control* _lamp;
    State _state = IDLE;
    double _next = 0;
};
