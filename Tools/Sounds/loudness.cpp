#include "Tools/Sounds/loudness.h"

#include <ebur128.h>

#include <algorithm>
#include <cmath>
#include <vector>

double loudness(const float* samples, size_t frames, size_t channels, int rate) {
    constexpr size_t LONG = 11;
    const bool is_long = frames > LONG * static_cast<size_t>(rate);
    ebur128_state* state = ebur128_init(static_cast<unsigned>(channels), static_cast<unsigned long>(rate),
                                        is_long ? EBUR128_MODE_I : EBUR128_MODE_M);
    if (channels == 1)
        ebur128_set_channel(state, 0, EBUR128_DUAL_MONO);
    double most = -70;
    const auto step = static_cast<size_t>(rate / 20);
    std::vector<float> piece(step * channels);
    // Silence behind it, so that a short one fills the 400 ms, too.
    for (size_t from = 0; from < frames + 8 * step; from += step) {
        std::ranges::fill(piece, 0.f);
        if (from < frames)
            std::copy_n(samples + from * channels, std::min(step, frames - from) * channels, piece.data());
        double now = 0;
        ebur128_add_frames_float(state, piece.data(), step);
        if (!is_long && ebur128_loudness_momentary(state, &now) == EBUR128_SUCCESS && std::isfinite(now))
            most = std::max(most, now);
    }
    if (double all = 0; is_long && ebur128_loudness_global(state, &all) == EBUR128_SUCCESS && std::isfinite(all))
        most = all;
    ebur128_destroy(&state);
    return most;
}
