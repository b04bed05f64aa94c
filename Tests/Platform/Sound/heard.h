// heard.h
// A tree whose sounds are written down instead of played. Time is held: `pass` moves it.
#pragma once
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "Platform/Core/clock.h"
#include "Platform/Scene/tree.h"
#include "Platform/Sound/speakers.h"

class Heard : public testing::Test {
protected:
    Heard() {
        Clock::hold();
        tree.emplace();
        speakers::record(&heard);
    }
    ~Heard() override {
        tree.reset();
        speakers::record(nullptr);
        Clock::let_go();
    }

    void pass(double seconds) {
        for (double left = seconds; left > 1e-6; left -= FRAME) {
            Clock::move(std::min(left, FRAME));
            tree->frame();
        }
    }
    // What is heard in the time to come: left and right.
    std::vector<float> hear(double seconds) {
        heard.clear();
        pass(seconds);
        return heard;
    }
    static double loudness(const std::vector<float>& sound, size_t channel) {
        double sum = 0;
        for (size_t i = channel; i < sound.size(); i += 2)
            sum += sound[i] * sound[i];
        return std::sqrt(sum / static_cast<double>(sound.size() / 2 + 1));
    }
    // The sharpest bend between neighbours: a click stands out.
    static double sharpest(const std::vector<float>& sound) {
        double most = 0;
        for (size_t i = 4; i < sound.size(); i += 2)
            most = std::max(most, std::abs(static_cast<double>(sound[i]) - 2 * sound[i - 2] + sound[i - 4]));
        return most;
    }

    static constexpr double FRAME = 1.0 / 60;
    std::vector<float> heard;
    std::optional<Tree> tree;
};

// A steady tone, half as loud as can be.
inline Sound hum(double pitch, double seconds, int rate = 48000) {
    std::vector<int16_t> samples(static_cast<size_t>(seconds * rate));
    for (size_t i = 0; i < samples.size(); i++)
        samples[i] = static_cast<int16_t>(16384 * std::sin(6.283185307179586 * pitch * static_cast<double>(i) / rate));
    return Sound::of(samples, rate);
}
