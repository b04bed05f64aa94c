// random.h
// Random numbers. A seeded `Random` gives the same draws on every device and build; never use the standard library's.
#pragma once
#include <cstdint>
#include <string>

class Random {
public:
    explicit Random(uint64_t seed);
    // Seeded from the system.
    static Random free();

    uint32_t next();
    // From 0 up to, not including, 1.
    double real();
    double real(double from, double to) { return from + (to - from) * real(); }
    // Both ends included.
    int64_t whole(int64_t from, int64_t to);
    bool chance(double share) { return real() < share; }

private:
    uint64_t _state = 0;
};

// From the system's secure source.
std::string random_bytes(size_t count);
// The same as lower-case hexadecimal digits, two a byte.
std::string random_hex(size_t bytes);
