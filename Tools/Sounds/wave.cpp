#include "Tools/Sounds/wave.h"

#include <algorithm>
#include <cmath>
#include <complex>

#include "Platform/Sound/content.h"

namespace {

constexpr double TURN = 6.283185307179586;
constexpr size_t WINDOW = 2048;
constexpr double LOWEST = 60;
constexpr double HIGHEST = 16000;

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

}

std::vector<float> Wave::bands(double second, size_t count) const {
    std::vector<std::complex<float>> values(WINDOW);
    const auto middle = static_cast<ptrdiff_t>(second * rate);
    for (size_t i = 0; i < WINDOW; i++) {
        const ptrdiff_t frame = middle + static_cast<ptrdiff_t>(i) - static_cast<ptrdiff_t>(WINDOW / 2);
        const double window = 0.5 - 0.5 * std::cos(TURN * static_cast<double>(i) / WINDOW);
        if (frame >= 0 && frame < static_cast<ptrdiff_t>(frames()))
            values[i] = at(static_cast<size_t>(frame)) * static_cast<float>(window);
    }
    transform(values);
    std::vector<float> heard(count);
    for (size_t band = 0; band < count; band++) {
        const auto edge = [&](size_t number) {
            const double pitch =
                LOWEST * std::pow(HIGHEST / LOWEST, static_cast<double>(number) / static_cast<double>(count));
            return pitch * WINDOW / rate;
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

Wave Wave::of(const std::string& path) {
    sound_parts::Content content(path);
    const auto source = content.open();
    if (!source)
        return {};
    Wave wave{content.rate(), static_cast<size_t>(content.channels()), {}};
    wave.samples.resize(content.frames() * wave.channels);
    wave.samples.resize(source->read(0, wave.samples.data(), content.frames()) * wave.channels);
    return wave;
}

Image Wave::picture(int width, int height) const {
    Image picture(width, height, {14, 17, 20, 255});
    for (int x = 0; x < width && frames() > 0; x++) {
        const std::vector<float> heard = bands(seconds() * (x + 0.5) / width, static_cast<size_t>(height));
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
