/*
 * Gives the time since the start and the calendar time, from the system's clocks or, while held,
 * from a stored pair. Holding copies both, moving adds the same seconds to both, and letting go
 * returns at once to the real ones, so the time may then jump.
 */
#include "Platform/Core/clock.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace {

const auto START = std::chrono::steady_clock::now();

// What a test holds: both clocks as they stood, and how far they were moved since. Read by the presence worker too.
std::atomic<bool> held = false;
std::atomic<double> held_now = 0;
std::atomic<double> held_epoch = 0;

double real_now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - START).count();
}

double real_epoch() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

}

double Clock::now() {
    return held ? held_now.load() : real_now();
}

int64_t Clock::milliseconds() {
    return static_cast<int64_t>(now() * 1e3);
}

int64_t Clock::microseconds() {
    return static_cast<int64_t>(now() * 1e6);
}

double Clock::epoch() {
    return held ? held_epoch.load() : real_epoch();
}

int Clock::utc_offset() {
    const std::time_t moment = static_cast<std::time_t>(epoch());
    std::tm local{};
    localtime_r(&moment, &local);
    // The system gives seconds: 19800 becomes 330. The offset is that of the clock's own moment,
    // held or real.
    return static_cast<int>(local.tm_gmtoff / 60);
}

void Clock::hold() {
    if (held)
        return;
    held_now = real_now();
    held_epoch = real_epoch();
    // Set last, so a thread that sees the flag finds both values in place.
    held = true;
}

void Clock::move(double seconds) {
    // Does nothing if time is held already, so moves add up.
    hold();
    held_now = held_now + seconds;
    held_epoch = held_epoch + seconds;
}

void Clock::let_go() {
    held = false;
}
