// patience.h
// For tests that wait for something: how long they do, in seconds of their own work and rest. What a busy machine does
// for others meanwhile doesn't count.
//
//     for (const Patience patience(20); !server.heard(); Patience::rest(0.001))
//         ASSERT_FALSE(patience.over());
#pragma once
#include <atomic>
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
    static double _spent() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC + _rested; }
    static inline std::atomic<double> _rested = 0;
    double _end;
};
