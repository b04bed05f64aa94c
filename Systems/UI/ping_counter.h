// ping_counter.h
// How well the server answers: a lamp and the milliseconds, left of the frames a second. Its node stands at the root as
// `PingCounter`.
#pragma once
#include "Systems/UI/corner_counter.h"

class ping_counter : public corner_counter {
public:
    enum class State { idle, good, slow, bad };

    ping_counter();
    // Once there is one, it follows the settings anew.
    static void install();

    // For a response time, -1 for none, and the answers that were lost in the last minute.
    static State state(int milliseconds, int losses);

protected:
    void assemble() override;
    void begin() override;
    void update(double seconds) override;

private:
    void _measure();

    Control* _lamp = nullptr;
    State _state = State::idle;
    double _next = 0;
};
