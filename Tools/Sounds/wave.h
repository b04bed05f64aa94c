// wave.h
// A decoded sound, and its pitches over time.
#pragma once
#include <string>
#include <vector>

#include "Platform/Picture/image.h"

struct Wave {
    int rate = 48000;
    size_t channels = 1;
    // Those of all channels side by side.
    std::vector<float> samples;

    // As the game decodes it; empty when it can't.
    static Wave of(const std::string& path);

    size_t frames() const { return samples.size() / channels; }
    double seconds() const { return static_cast<double>(frames()) / rate; }
    // Both channels as one.
    float at(size_t frame) const {
        return channels == 1 ? samples[frame] : (samples[2 * frame] + samples[2 * frame + 1]) / 2;
    }

    // Decibels around a moment, in so many bands from 60 Hz to 16 kHz, evenly to the ear.
    std::vector<float> bands(double second, size_t count) const;
    // Brighter where louder, low pitches below.
    Image picture(int width, int height) const;
};
