#include "Tools/Sounds/sound_facts.h"

#include <algorithm>
#include <cmath>

#include "Tools/Sounds/loudness.h"
#include "Tools/Sounds/wave.h"

namespace {

// What is softer belongs to no sound's print.
constexpr float FLOOR = -60;

double decibels(double size) {
    return 20 * std::log10(std::max(size, 1e-5));
}

double size_of(const Wave& sound, size_t from, size_t to) {
    double sum = 0;
    for (size_t i = from; i < to; i++)
        sum += sound.at(i) * sound.at(i);
    return std::sqrt(sum / static_cast<double>(std::max<size_t>(1, to - from)));
}

// A player fades the last 50 ms into the first and goes on behind them: what remains is whether both are alike.
void measure_seam(const Wave& sound, SoundFacts& facts) {
    const auto seam = static_cast<size_t>(sound.rate / 20);
    const size_t half = static_cast<size_t>(sound.rate) * 2 / 5;
    if (sound.frames() < 4 * half)
        return;
    const size_t end = sound.frames() - seam;
    const auto level = [&](size_t from) { return decibels(size_of(sound, from, from + half)); };
    facts.step = std::abs(level(end - half) - level(0));
    for (size_t from = 0; from + 2 * half < end; from += half)
        facts.usual_step = std::max(facts.usual_step, std::abs(level(from + half) - level(from)));
    double usual = 1e-6;
    for (size_t i = 1; i < sound.frames(); i++)
        usual = std::max(usual, static_cast<double>(std::abs(sound.at(i) - sound.at(i - 1))));
    facts.jump = std::abs(sound.at(end) - sound.at(0)) / usual;
}

}

bool SoundFacts::measure(const std::string& path, SoundFacts& facts) {
    const Wave sound = Wave::of(path);
    if (sound.frames() == 0)
        return false;
    const size_t count = sound.frames();
    facts.seconds = static_cast<double>(count) / sound.rate;
    facts.loudness = ::loudness(sound.samples.data(), count, sound.channels, sound.rate);
    double most = 0, sum = 0;
    for (const float sample : sound.samples)
        most = std::max(most, static_cast<double>(std::abs(sample)));
    for (size_t i = 0; i < count; i++)
        sum += sound.at(i);
    facts.peak = decibels(most);
    facts.constant = std::abs(sum / static_cast<double>(count));
    size_t first = 0;
    while (first < count && std::abs(sound.at(first)) < most * 0.03)
        first++;
    facts.silence = static_cast<double>(first) / sound.rate;
    facts.end = decibels(size_of(sound, count - std::min(count, static_cast<size_t>(sound.rate / 100)), count) /
                         std::max(most, 1e-5));
    if (facts.loops)
        measure_seam(sound, facts);
    // Of long ones as many moments as of a short one, all over it.
    constexpr double STEP = 0.04, SHORT = 4;
    const double step = STEP * std::max(1.0, facts.seconds / SHORT);
    for (double at = STEP / 2; at < facts.seconds; at += step) {
        const std::vector<float> heard = sound.bands(facts.silence + at, BANDS);
        std::copy_n(heard.begin(), BANDS, facts.print.emplace_back().begin());
    }
    return true;
}

double SoundFacts::difference(const SoundFacts& other) const {
    const size_t count = std::min(print.size(), other.print.size());
    // Twice as long is another sound.
    if (count == 0 || std::max(seconds, other.seconds) > 1.5 * std::min(seconds, other.seconds))
        return 100;
    double sum = 0, weight = 0;
    for (size_t i = 0; i < count; i++)
        for (size_t band = 0; band < BANDS; band++) {
            const float a = print[i][band] - static_cast<float>(loudness),
                        b = other.print[i][band] - static_cast<float>(other.loudness);
            if (std::max(a, b) < FLOOR + 16)
                continue;
            sum += std::abs(std::max(a, FLOOR) - std::max(b, FLOOR));
            weight++;
        }
    return weight > 0 ? sum / weight : 100;
}

double SoundFacts::difference_at_once(const SoundFacts& other) const {
    constexpr double DEPTH = 50;
    const size_t count = std::min(print.size(), other.print.size());
    double sum = 0;
    for (size_t i = 0; i < count; i++)
        for (size_t band = 0; band < BANDS; band++)
            sum += std::abs(std::max(print[i][band] - loudness, -DEPTH) -
                            std::max(other.print[i][band] - other.loudness, -DEPTH));
    return count > 0 ? sum / static_cast<double>(count * BANDS) : 100;
}
