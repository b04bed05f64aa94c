// told_time.h
// The server's time by its latest word: what countdowns of a page run on.
#pragma once
#include "Platform/Core/clock.h"
#include "Platform/Core/value.h"

class told_time {
public:
    // An older word, which pages are shown again, tells nothing about the time by now.
    void hear(const Value& word) {
        if (word.real() <= _latest)
            return;
        _latest = word.real();
        _ahead = _latest - Clock::now();
    }
    double now() const { return Clock::now() + _ahead; }

private:
    double _latest = 0;
    double _ahead = 0;
};
