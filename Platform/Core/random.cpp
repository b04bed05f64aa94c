// A PCG generator: 64 bits of state, 32 a draw, whole-number arithmetic only.
#include "Platform/Core/random.h"

#include <sys/random.h>

#include <bit>
#include <cstdlib>

Random::Random(uint64_t seed) {
    next();
    _state += seed;
    next();
}

Random Random::free() {
    uint64_t seed = 0;
    const std::string bytes = random_bytes(sizeof seed);
    for (const char byte : bytes)
        seed = seed << 8 | static_cast<uint8_t>(byte);
    return Random(seed);
}

uint32_t Random::next() {
    const uint64_t old = _state;
    _state = old * 6364136223846793005u + 1442695040888963407u;
    const auto mixed = static_cast<uint32_t>((old >> 18 ^ old) >> 27);
    return std::rotr(mixed, static_cast<int>(old >> 59));
}

double Random::real() {
    return next() / 4294967296.0;
}

int64_t Random::whole(int64_t from, int64_t to) {
    if (to <= from)
        return from;
    const uint64_t count = static_cast<uint64_t>(to) - static_cast<uint64_t>(from) + 1;
    if (count != 0 && count <= 0xFFFFFFFFu)
        return from + static_cast<int64_t>(static_cast<uint64_t>(next()) * count >> 32);
    const uint64_t wide = static_cast<uint64_t>(next()) << 32 | next();
    return static_cast<int64_t>(static_cast<uint64_t>(from) + (count ? wide % count : wide));
}

std::string random_bytes(size_t count) {
    std::string bytes(count, '\0');
    size_t done = 0;
    while (done < count) {
        const ssize_t got = getrandom(bytes.data() + done, count - done, 0);
        // Without its random source the system is broken; going on would give guessable secrets.
        if (got < 0)
            std::abort();
        done += static_cast<size_t>(got);
    }
    return bytes;
}

std::string random_hex(size_t bytes) {
    static constexpr char DIGITS[] = "0123456789abcdef";
    std::string text;
    for (const char byte : random_bytes(bytes)) {
        text += DIGITS[static_cast<uint8_t>(byte) >> 4];
        text += DIGITS[byte & 15];
    }
    return text;
}
