// patience.h
// For tests that wait for something: how long they do, in seconds of their own work and rest. What a busy machine does
// for others meanwhile doesn't count, nor what the graphics driver compiles on other threads.
//
//     for (const Patience patience(20); !server.heard(); Patience::rest(0.001))
//         ASSERT_FALSE(patience.over());
#pragma once
#include <chrono>
#include <ctime>
#include <thread>

class Patience {
public:
    explicit Patience(double seconds) : _end(_spent() + seconds) {}
    bool over() const { return _spent() > _end; }
    // Others get the processor: threads of the same program, and the other side of a line.
    static void rest(double seconds) {
        _rested += seconds;
        std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    }

private:
    static double _spent() {
        std::timespec worked{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
        return static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9 + _rested;
    }
    static inline thread_local double _rested = 0;
    double _end;
};
