/*
 * Writes a picture as a PNG with a palette. Pixels are first gathered by shade, the upper five
 * bits of each channel, so that the splitting works on at most 32768 weighted colours however
 * large the picture is. `grouped` splits these into as many groups as there may be palette
 * entries. The order of the groups is the order of the palette, and the pixels are then written as
 * places in it.
 */
#include "Tools/Art/few_colours.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

// Colours are counted and replaced by their upper five bits.
constexpr size_t SHADES = 1 << 15;

// Five bits each of red, green and blue, red uppermost: (255, 128, 7) gives 31 << 10 | 16 << 5 | 0
// = 32256, so the result is below `SHADES`.
size_t shade(const Pixel& pixel) {
    return static_cast<size_t>(pixel.r >> 3) << 10 | static_cast<size_t>(pixel.g >> 3) << 5 | pixel.b >> 3;
}

// One shade that occurs in the picture: the mean of its pixels' full colours, and how many pixels
// have it.
struct Used {
    std::array<int, 3> colour;
    size_t shade;
    int64_t count;
};

// Colours that share one place in the palette.
struct Group {
    std::vector<Used> all;

    int64_t count() const {
        int64_t sum = 0;
        for (const Used& one : all)
            sum += one.count;
        return sum;
    }
    // The channel in which they differ most, and by how much.
    std::pair<size_t, int> widest() const {
        // Starting at -1 lets the first channel win even when the width is 0; on a tie the earlier
        // channel stays. The group must not be empty.
        std::pair<size_t, int> found = {0, -1};
        for (size_t channel = 0; channel < 3; channel++) {
            const auto [least, most] =
                std::ranges::minmax(all, {}, [channel](const Used& one) { return one.colour[channel]; });
            if (most.colour[channel] - least.colour[channel] > found.second)
                found = {channel, most.colour[channel] - least.colour[channel]};
        }
        return found;
    }
    Pixel mean() const {
        std::array<int64_t, 3> sum = {};
        for (const Used& one : all)
            for (size_t channel = 0; channel < 3; channel++)
                sum[channel] += one.colour[channel] * one.count;
        // Weighed by pixels, not by shades, and rounded down.
        const auto share = [&](size_t channel) { return static_cast<uint8_t>(sum[channel] / count()); };
        return {share(0), share(1), share(2), 255};
    }
};

// Halves the group that varies most, weighed by how often it is seen, until there are enough.
std::vector<Group> grouped(std::vector<Used> all, size_t most) {
    std::vector<Group> groups = {{std::move(all)}};
    while (groups.size() < most) {
        // The root dampens the count, so a large even area doesn't take all the splits: width 10
        // seen 10000 times is worth 1000, width 100 seen 400 times 2000.
        const auto worth = [](const Group& group) {
            return static_cast<double>(group.widest().second) * std::sqrt(static_cast<double>(group.count()));
        };
        Group& next = *std::ranges::max_element(groups, {}, worth);
        const auto [channel, width] = next.widest();
        // The group of greatest worth has no width, so no group has any left to split; the palette
        // then stays smaller than `most`.
        if (width <= 0)
            break;
        std::ranges::sort(next.all, {}, [channel = channel](const Used& one) { return one.colour[channel]; });
        // Cuts where half the pixels are reached, but leaves at least one shade on either side:
        // counts 1, 1, 1, 5 are cut into three shades and one, counts 5, 1, 1, 1 into one and
        // three.
        const int64_t half = next.count() / 2;
        size_t kept = 1;
        for (int64_t sum = next.all[0].count; kept + 1 < next.all.size() && sum < half; kept++)
            sum += next.all[kept].count;
        // Taken out before `push_back`, which may move the groups and leave `next` dangling.
        Group rest{{next.all.begin() + static_cast<ptrdiff_t>(kept), next.all.end()}};
        next.all.resize(kept);
        groups.push_back(std::move(rest));
    }
    return groups;
}

// Most significant byte first, as PNG wants its numbers: 258 becomes 0, 0, 1, 2.
std::string number(uint32_t value) {
    return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
            static_cast<char>(value)};
}

// The length counts the content alone, while the checksum covers the kind as well.
std::string chunk(const std::string& kind, const std::string& content) {
    const std::string body = kind + content;
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(body.data()), static_cast<uInt>(body.size()));
    return number(static_cast<uint32_t>(content.size())) + body + number(static_cast<uint32_t>(sum));
}

}

std::string few_colours(const Image& picture, size_t most) {
    std::vector<int64_t> counts(SHADES);
    std::vector<std::array<int64_t, 3>> sums(SHADES);
    const size_t size = static_cast<size_t>(picture.width()) * static_cast<size_t>(picture.height());
    for (size_t i = 0; i < size; i++) {
        const Pixel& pixel = picture.pixels()[i];
        const size_t own = shade(pixel);
        counts[own]++;
        sums[own][0] += pixel.r;
        sums[own][1] += pixel.g;
        sums[own][2] += pixel.b;
    }
    std::vector<Used> used;
    for (size_t i = 0; i < SHADES; i++)
        if (counts[i] > 0)
            used.push_back({{static_cast<int>(sums[i][0] / counts[i]), static_cast<int>(sums[i][1] / counts[i]),
                             static_cast<int>(sums[i][2] / counts[i])},
                            i,
                            counts[i]});

    std::vector<uint8_t> places(SHADES);
    std::string palette;
    size_t place = 0;
    for (const Group& group : grouped(std::move(used), most)) {
        // A place is one byte, which is why `most` may not exceed 256.
        for (const Used& one : group.all)
            places[one.shade] = static_cast<uint8_t>(place);
        const Pixel mean = group.mean();
        palette += {static_cast<char>(mean.r), static_cast<char>(mean.g), static_cast<char>(mean.b)};
        place++;
    }

    std::string rows;
    for (size_t i = 0; i < size; i++) {
        // Each row of a PNG begins with the number of its filter; 0 leaves the bytes as they are.
        if (i % static_cast<size_t>(picture.width()) == 0)
            rows += '\0';
        rows += static_cast<char>(places[shade(picture.pixels()[i])]);
    }
    // `compressBound` gives room for the worst case; `compress2` then sets `packed_size` to what
    // was really used.
    uLongf packed_size = compressBound(static_cast<uLong>(rows.size()));
    std::string packed(packed_size, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &packed_size, reinterpret_cast<const Bytef*>(rows.data()),
              static_cast<uLong>(rows.size()), Z_BEST_COMPRESSION);
    packed.resize(packed_size);
    // Eight bits for each pixel, colour type 3 for a palette. The length is given because the text
    // holds zero bytes, at the first of which it would otherwise end.
    const std::string header = number(static_cast<uint32_t>(picture.width())) +
                               number(static_cast<uint32_t>(picture.height())) + std::string("\x08\x03\0\0\0", 5);
    return "\x89PNG\r\n\x1a\n" + chunk("IHDR", header) + chunk("PLTE", palette) + chunk("IDAT", packed) +
           chunk("IEND", "");
}
