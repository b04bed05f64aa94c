#include "Tools/Sounds/sound_facts.h"

#include <algorithm>
#include <cmath>
#include <complex>

#include "Platform/Files/packaged.h"
#include "Platform/Sound/content.h"
#include "Tools/Sounds/loudness.h"

namespace {

using sound_parts::Content;
using sound_parts::Samples;

constexpr double TURN = 6.283185307179586;
constexpr size_t WINDOW = 2048;
constexpr double LOWEST = 60;
constexpr double HIGHEST = 16000;
// What is softer belongs to no sound's print.
constexpr float FLOOR = -60;

struct Decoded {
    int rate = 0;
    size_t channels = 1;
    Samples samples;

    size_t frames() const { return samples.size() / channels; }
    float at(size_t frame) const {
        return channels == 1 ? samples[frame] : (samples[2 * frame] + samples[2 * frame + 1]) / 2;
    }
};

Decoded decode(const std::string& path) {
    const std::shared_ptr<Content> content = Content::of(packaged::text(path));
    if (!content)
        return {};
    Decoded all{content->rate(), static_cast<size_t>(content->channels()), {}};
    all.samples.resize(content->frames() * all.channels);
    all.samples.resize(content->open()->read(0, all.samples.data(), content->frames()) * all.channels);
    return all;
}

double decibels(double size) {
    return 20 * std::log10(std::max(size, 1e-5));
}

// Length a power of two.
void transform(std::vector<std::complex<float>>& values) {
    const size_t count = values.size();
    for (size_t i = 1, j = 0; i < count; i++) {
        size_t bit = count / 2;
        for (; j & bit; bit /= 2)
            j ^= bit;
        j ^= bit;
        if (i < j)
            std::swap(values[i], values[j]);
    }
    for (size_t length = 2; length <= count; length *= 2) {
        const std::complex<float> step = std::polar(1.f, static_cast<float>(-TURN / static_cast<double>(length)));
        for (size_t from = 0; from < count; from += length) {
            std::complex<float> turn = 1;
            for (size_t i = from; i < from + length / 2; i++, turn *= step) {
                const std::complex<float> odd = values[i + length / 2] * turn;
                values[i + length / 2] = values[i] - odd;
                values[i] += odd;
            }
        }
    }
}

// Decibels of so many bands around a moment.
std::vector<float> spectrum(const Decoded& sound, double second, size_t bands) {
    std::vector<std::complex<float>> values(WINDOW);
    const auto middle = static_cast<ptrdiff_t>(second * sound.rate);
    for (size_t i = 0; i < WINDOW; i++) {
        const ptrdiff_t at = middle + static_cast<ptrdiff_t>(i) - static_cast<ptrdiff_t>(WINDOW / 2);
        const double window = 0.5 - 0.5 * std::cos(TURN * static_cast<double>(i) / WINDOW);
        if (at >= 0 && at < static_cast<ptrdiff_t>(sound.frames()))
            values[i] = sound.at(static_cast<size_t>(at)) * static_cast<float>(window);
    }
    transform(values);
    std::vector<float> heard(bands);
    for (size_t band = 0; band < bands; band++) {
        const auto edge = [&](size_t number) {
            const double pitch = LOWEST * std::pow(HIGHEST / LOWEST, static_cast<double>(number) / bands);
            return pitch * WINDOW / sound.rate;
        };
        const auto from = static_cast<size_t>(edge(band));
        const size_t to = std::max(from + 1, static_cast<size_t>(edge(band + 1)));
        double power = 0;
        for (size_t i = from; i < std::min(to, WINDOW / 2); i++)
            power += std::norm(values[i]);
        heard[band] = static_cast<float>(10 * std::log10(power / (WINDOW * WINDOW / 16.0) + 1e-12));
    }
    return heard;
}

double size_of(const Decoded& sound, size_t from, size_t to) {
    double sum = 0;
    for (size_t i = from; i < to; i++)
        sum += sound.at(i) * sound.at(i);
    return std::sqrt(sum / static_cast<double>(std::max<size_t>(1, to - from)));
}

// A player fades the last 50 ms into the first and goes on behind them: what remains is whether both are alike.
void measure_seam(const Decoded& sound, SoundFacts& facts) {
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
    const Decoded sound = decode(path);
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
        const std::vector<float> heard = spectrum(sound, facts.silence + at, BANDS);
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

Image sound_picture(const std::string& path, int width, int height) {
    Image picture(width, height, {14, 17, 20, 255});
    const Decoded sound = decode(path);
    const double seconds = sound.rate > 0 ? static_cast<double>(sound.frames()) / sound.rate : 0;
    for (int x = 0; x < width && seconds > 0; x++) {
        const std::vector<float> heard = spectrum(sound, seconds * (x + 0.5) / width, static_cast<size_t>(height));
        for (int y = 0; y < height; y++) {
            const double share = std::clamp((heard[static_cast<size_t>(height - 1 - y)] + 75) / 65.0, 0.0, 1.0);
            const auto tone = [share](double from, double to) {
                return static_cast<uint8_t>(255 * std::clamp((share - from) / (to - from), 0.0, 1.0));
            };
            picture.set(x, y, {tone(0.1, 0.75), tone(0.35, 1), std::max<uint8_t>(20, tone(0, 0.4) / 3), 255});
        }
    }
    return picture;
}
