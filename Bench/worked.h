// worked.h
// For measurements on a busy machine: other programs don't count.
#pragma once
#include <ctime>

// Milliseconds that this thread has worked, or all threads of the program with CLOCK_PROCESS_CPUTIME_ID: those that
// draw without a graphics card, too.
inline double worked(clockid_t whose = CLOCK_THREAD_CPUTIME_ID) {
    timespec time{};
    clock_gettime(whose, &time);
    return static_cast<double>(time.tv_sec) * 1000 + static_cast<double>(time.tv_nsec) * 1e-6;
}
